#pragma once
#include "data/Base.h"
#include "grid/GridCtrlTable.h"
#include "ui/Window.h"

/// Asks which activity a new competition has: slalom, descent ...
///
///     CActivite dialog(base, this);
///     if (dialog.exec()) Create(dialog.code, dialog.label);
class CActivite : public CResizingDialog {
public:
    CActivite(CBase& base, QWidget* parent);
    void accept() override;
    QString code, label;

private:
    CSqlTable activities;
    CGridCtrlTable grid;
};

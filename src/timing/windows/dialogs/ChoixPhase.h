#pragma once
#include "grid/ComboTable.h"
#include "ui/Window.h"

/// Asks for one of the freestyle phases that the competition has reached. Proposes the current one, else the latest.
class CChoixPhase : public CResizingDialog {
public:
    CChoixPhase(CBase& base, QWidget* parent);
    void accept() override;
    int GetPhase() const { return phases.GetCellInt(choice.GetCurrentRow(), "Code_manche"); }
    QString GetLabel() const { return phases.GetCell(choice.GetCurrentRow(), "Libelle"); }

private:
    CSqlTable phases;
    CComboTable choice;
};

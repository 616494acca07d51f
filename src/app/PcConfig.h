#pragma once
#include "ui/Window.h"

/// Backup folder, editor and browser of this computer.
class CPcConfig : public CResizingDialog {
public:
    explicit CPcConfig(QWidget* parent);
    void accept() override;
    QLineEdit folder, editor, browser;
};

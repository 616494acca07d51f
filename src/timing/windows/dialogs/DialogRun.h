#pragma once
#include "ui/Window.h"

/// Asks for a run within a freestyle phase, from 0 to the highest; any when that is below 0.
class CDialogRun : public CResizingDialog {
public:
    CDialogRun(int highest, QWidget* parent);
    void accept() override;
    NumberEdit run{3};

private:
    const int highest;
};

#pragma once
#include "timing/tools/ClockSynchro.h"
#include "ui/MaskEdit.h"
#include "ui/Window.h"

/// Shows and edits the two durations whose ratio corrects the pace of the computer's clock. One that was just measured
/// cannot be changed.
class CCalibrationChronoDlg : public CResizingDialog {
public:
    CCalibrationChronoDlg(const Calibration& calibration, bool isMeasured, QWidget* parent);
    Calibration GetCalibration() const;

private:
    CMaskEdit computed, reference;
};

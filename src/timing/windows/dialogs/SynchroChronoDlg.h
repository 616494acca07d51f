#pragma once
#include "timing/tools/ClockSynchro.h"
#include "ui/Indicators.h"
#include "ui/MaskEdit.h"
#include "ui/Window.h"

/// Sets the timing device and the running clock to one time of day, and calibrates the computer's clock. It closes by
/// itself once the clocks are set.
class CSynchroChronoDlg : public CResizingDialog {
public:
    CSynchroChronoDlg(RunTiming& timing, DeviceLink* device, Clock clock, QWidget* parent); // null: timing by hand
    void done(int result) override;

private:
    void GoToHour();
    void ProposeHour();
    bool IsMeant(); // also by whoever has boats on the course
    void SetDeviceClock();
    void TellUnreachable();
    void AwaitTop();
    void ShowStep(ClockSynchro::CalibrationStep step);
    void EditCalibration(const Calibration& calibration, bool isMeasured);

    RunTiming& timing;
    const Clock clock;
    QTimer ticker; // until an hour is typed
    ClockSynchro synchro;
    CStaticCounter counter;
    CMaskEdit hour;
    CKeyButton setClock{"Synchro. Horloge (@F2@)"}, awaitTop{"Synchro. Top (@F4@)"};
    CKeyButton calibrate, showCalibration{"Calibration Info.(@F6@)"};
};

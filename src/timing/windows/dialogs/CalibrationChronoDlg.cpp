#include "timing/windows/dialogs/CalibrationChronoDlg.h"

static const char* const durationFormat = "[P1]%ok0%2h:%2m:%2s.%3f";

CCalibrationChronoDlg::CCalibrationChronoDlg(const Calibration& calibration, bool isMeasured, QWidget* parent)
    : CResizingDialog(5025, parent)
{
    ok.SetText("Validation (@F2@)");
    cancel.SetText("Annulation (@Esc@)");
    for (CMaskEdit* duration : {&computed, &reference})
        duration->SetMask("29:59:99.999", "__:__:__.___", "00:00:00.000");
    Build("Calibration Horloge PC",
        Row("Durée Calculée", &computed),
        Row("Durée Référence", &reference),
        Row(&ok, Gap, &cancel));
    AddKey("F2", &ok);

    computed.setText(FormatChrono(calibration.computed, durationFormat));
    reference.setText(FormatChrono(calibration.reference, durationFormat));
    computed.setReadOnly(isMeasured);
    (isMeasured ? reference : computed).setFocus();
}

Calibration CCalibrationChronoDlg::GetCalibration() const
{
    return {ParseChrono(computed.GetText(), durationFormat), ParseChrono(reference.GetText(), durationFormat)};
}

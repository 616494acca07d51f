#include "timing/windows/dialogs/SynchroChronoDlg.h"
#include "timing/windows/dialogs/CalibrationChronoDlg.h"

CSynchroChronoDlg::CSynchroChronoDlg(RunTiming& timing, DeviceLink* device, Clock clock, QWidget* parent)
    : CResizingDialog(5006, parent), timing(timing), clock(clock), synchro(timing, device, clock)
{
    cancel.SetText("Annulation (@Esc@)");
    counter.SetColor(Qt::green);
    counter.SetText("--:--:--");
    counter.setFixedSize(390, 76); // what its eight signs take
    hour.SetMask("29:59:99", "__:__:__");
    hour.whenReplaced = "00:00:00";
    ProposeHour();
    connect(&ticker, &QTimer::timeout, this, &CSynchroChronoDlg::ProposeHour);
    connect(&hour, &QLineEdit::textEdited, &ticker, &QTimer::stop);
    ticker.start(100);
    QFont large = font();
    large.setPixelSize(24);
    hour.setFont(large);
    hour.setAlignment(Qt::AlignCenter);
    setClock.setDefault(true);
    ShowStep(ClockSynchro::SecondTop); // its longest caption gives the buttons their width
    for (CKeyButton* button : {&calibrate, &showCalibration, &setClock, &awaitTop, &cancel})
        button->setMinimumWidth(calibrate.sizeHint().width());
    ShowStep(ClockSynchro::Idle);
    Build("Synchronisation des Chronomètres",
        Row(Gap, &counter, Gap),
        Row(Gap, "Heure de synchronisation", &hour, Gap),
        Row(&calibrate, &showCalibration),
        Row(&setClock, &awaitTop, Gap, &cancel));
    AddKey("F2", &setClock);
    AddKey("F4", &awaitTop);
    AddKey("F5", &calibrate);
    AddKey("F6", &showCalibration);
    connect(&setClock, &QPushButton::clicked, this, [this] { SetDeviceClock(); });
    connect(&awaitTop, &QPushButton::clicked, this, [this] { AwaitTop(); });
    connect(&calibrate, &QPushButton::clicked, &synchro, &ClockSynchro::Calibrate);
    connect(
        &showCalibration, &QPushButton::clicked, this, [this] { EditCalibration(Calibration::FromProfile(), false); });

    const auto measured = [this](int duration) { EditCalibration({duration, duration}, true); };
    connect(&synchro, &ClockSynchro::Measured, this, measured, Qt::QueuedConnection);
    connect(&synchro, &ClockSynchro::StartFailed, this, &CSynchroChronoDlg::TellUnreachable, Qt::QueuedConnection);
    connect(&synchro, &ClockSynchro::HourChanged, &counter, &CStaticCounter::SetText);
    connect(&synchro, &ClockSynchro::StepChanged, this, &CSynchroChronoDlg::ShowStep);
    connect(&synchro, &ClockSynchro::Synchronised, this, [this] {
        if (synchro.kind == ClockSynchro::RadioReceiver) QApplication::beep();
        accept();
    });

    setClock.setEnabled(synchro.kind != ClockSynchro::Other);
    awaitTop.setEnabled(synchro.kind == ClockSynchro::ContactBox);
    GoToHour();
}

void CSynchroChronoDlg::done(int result)
{
    synchro.End();
    CResizingDialog::done(result);
}

void CSynchroChronoDlg::GoToHour()
{
    hour.setFocus();
    hour.selectAll();
}

void CSynchroChronoDlg::ProposeHour()
{
    if (!hour.isEnabled()) return;
    const bool isSelected = hour.selectedText() == hour.text();
    hour.setText(clock().toString("HH:mm:ss"));
    if (isSelected) hour.selectAll();
}

bool CSynchroChronoDlg::IsMeant()
{
    return timing.GetOnCourse().GetNbRows() == 0 ||
           Ask(this, "Des bateaux sont en course, partis à l'ancienne heure : leurs temps seraient faux.\nContinuer ?");
}

void CSynchroChronoDlg::SetDeviceClock()
{
    if (!IsMeant()) return;
    setClock.setEnabled(false);
    hour.setEnabled(false);
    if (!synchro.SetDeviceClock(hour.GetText())) TellUnreachable();
}

void CSynchroChronoDlg::TellUnreachable()
{
    Tell(this, "Le chronomètre n'a pas été mis à l'heure : il n'est pas connecté.", "Attention", Icon::Warning);
    setClock.setEnabled(true);
    hour.setEnabled(true);
    GoToHour();
}

void CSynchroChronoDlg::AwaitTop()
{
    if (!IsMeant()) return;
    awaitTop.setEnabled(false);
    hour.setEnabled(false);
    synchro.AwaitTop(hour.GetText());
}

void CSynchroChronoDlg::ShowStep(ClockSynchro::CalibrationStep step)
{
    static const char* const captions[] = {"Calibration (@F5@)", "Attente du 1er TOP ...", "Attente du 2ème TOP ..."};
    calibrate.SetText(captions[step]);
    calibrate.setEnabled(step == ClockSynchro::Idle);
}

void CSynchroChronoDlg::EditCalibration(const Calibration& calibration, bool isMeasured)
{
    CCalibrationChronoDlg dialog(calibration, isMeasured, this);
    if (dialog.exec() && !synchro.Apply(dialog.GetCalibration()))
        Tell(this, "La calibration n'a pas pu être enregistrée.", "Erreur", Icon::Error);
    GoToHour();
}

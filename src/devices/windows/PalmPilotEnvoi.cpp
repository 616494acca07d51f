#include "devices/windows/PalmPilotEnvoi.h"

CPalmPilotEnvoi::CPalmPilotEnvoi(const CSqlTable& boats, bool isTeamRace, const QString& report, QWidget* parent)
    : CResizingDialog(1003, parent), boats(boats), order{.report = report, .isTeamRace = isTeamRace}
{
    for (size_t i = 0; i < handhelds.size(); ++i) handhelds[i].setText(QString("N° %1").arg(i + 1));
    auto& [first, second, third, fourth, fifth, sixth, seventh] = handhelds;
    first.setChecked(true);
    run.SetValue(0);
    gate.required = false;
    gate.setEnabled(order.NeedsGate());
    progress.setAccessibleName("Avancement");
    progress.setTextVisible(false);
    send.setDefault(true);
    cancel.SetText("Sortie (@Esc@)");
    Build("Envoi des Informations vers le Palm Pilot",
        Group("Manche", &run),
        Group("Palm Pilot", Row(&first, &second, &third, &fourth, &fifth, &sixth, &seventh)),
        Row("Porte de réference", &gate),
        &progress,
        Row(&send, Gap, &cancel));
    AddKey("F8", &send);
    connect(&send, &QPushButton::clicked, this, &CPalmPilotEnvoi::Send);
    connect(&sender, &HandheldSender::Progressed, this, [this](int done, int all) {
        progress.setRange(0, done ? all : 0); // until the first text has gone, it only moves to and fro
        progress.setValue(done);
    });
    // Queued: no box opens while the port is being read.
    connect(&sender, &HandheldSender::Ended, this, &CPalmPilotEnvoi::ShowEnd, Qt::QueuedConnection);
}

void CPalmPilotEnvoi::Send()
{
    if (order.NeedsGate() && gate.text().isEmpty()) return Tell(this, "Saisir une porte");
    const auto served = std::ranges::find_if(handhelds, &QCheckBox::isChecked);
    if (served == handhelds.end()) return Tell(this, "Cocher un Palm Pilot");
    if (!Ask(this, "Confirmation de l'Envoi ?")) return;
    order.handheld = int(served - handhelds.begin()) + 1;
    order.run = run.Value() + 1;
    order.gate = gate.Value();
    if (!sender.Send(boats, order))
        ShowEnd("Rien n'a été envoyé : voir la section [PALMPILOT] du fichier ondalis.ini.");
}

void CPalmPilotEnvoi::ShowEnd(const QString& message)
{
    if (progress.maximum() == 0) progress.setMaximum(1);
    Tell(this, message, "Information");
    progress.reset();
}

void CPalmPilotEnvoi::reject()
{
    sender.Stop();
    CResizingDialog::reject();
}

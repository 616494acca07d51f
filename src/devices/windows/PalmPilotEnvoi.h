#pragma once
#include "devices/handhelds/HandheldSender.h"
#include "ui/Window.h"

/// Sends a gate judge's handheld what the name of a report asks for: the start list, its gate, or the list by rank.
class CPalmPilotEnvoi : public CResizingDialog {
public:
    CPalmPilotEnvoi(const CSqlTable& boats, bool isTeamRace, const QString& report, QWidget* parent);
    void reject() override; // ends the sending

private:
    void Send();
    void ShowEnd(const QString& message);

    const CSqlTable& boats;
    HandheldOrder order;
    HandheldSender sender;
    Choice run{"Manche 1 (Dossard)", "Manche 2 (Heure depart 2)", "Manche 3 (Rang)", "Manche 4 (Rang)"};
    std::array<QCheckBox, 7> handhelds;
    NumberEdit gate{3};
    QProgressBar progress;
    CKeyButton send{"Envoi (@F8@)"};
};

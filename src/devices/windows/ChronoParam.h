#pragma once
#include "data/OrpaDoc.h"
#include "devices/drivers/TimingDrivers.h"
#include "devices/windows/PortBoxes.h"
#include "ui/Banner.h"
#include "ui/Window.h"

/// Which timing device is used, on which port and with which line settings. The opener stores `timing`; the options of
/// on-line timing are stored here.
class CChronoParam : public CResizingDialog {
public:
    CChronoParam(const TimingPort& timing, QWidget* parent);
    void accept() override;

    TimingPort timing;

private:
    void ShowReceived();
    void ShowModels();
    void ChooseModel();
    void ShowPorts();
    void EnableControls();
    void Configure();
    std::optional<TimingDrivers::Device> ChosenDevice() const;
    std::vector<std::pair<QComboBox*, QString*>> LineBoxes(); // each with its text in `timing`

    const TimingDrivers drivers;
    bool hasChosen = false, usesPort = true;

    CWndBanner banner{"Configuration Chronomètre"};
    QCheckBox useDevice{"Utilisation d'un Chronomètre"};
    QListWidget brands, models;
    PortBoxes boxes;
    CKeyButton configure{"&Configuration"};
    QCheckBox backup{"Sauvegarde des Impulsions en continue ..."}, deviceBibs{"Lecture des Dossards en Base de Temps"},
        secondBox{"Chronomètre de Doublage"}, tracking{"Bande Chrono (Tracking)"},
        printing{"Impression des Impulsions en continue ...."};

    struct Option {
        QCheckBox& box;
        const char *section, *key;
    };
    const Option options[5] = {{backup, "PORT1", "PRINTER_SOS"},
        {deviceBibs, "PORT1", "CHRONO_DOSSARD"},
        {secondBox, "PORT1", "PRINTER_DOUBLAGE"},
        {tracking, "CHRONO_ONLINE", "SPYCHRONO"},
        {printing, "PORT1", "PRINTER_ONLINE"}};
};

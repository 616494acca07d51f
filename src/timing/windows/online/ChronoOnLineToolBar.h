#pragma once
#include "timing/RunTiming.h"
#include "ui/Banner.h"
#include "ui/Frame.h"
#include "ui/Indicators.h"
#include "ui/Pictures.h"

/// Above the panes of on-line timing: the modes and commands that are used most, then what is read from a step away, the
/// clock and the last time, and what the window works on and with.
class CChronoOnLineToolBar : public QToolBar {
public:
    CChronoOnLineToolBar(MainFrame& main, RunTiming& timing);
    void ShowDevice(const QString& brand, const QString& model);
    void ShowClock();
    void Refresh(); // after each step

    CLabel title;

private:
    void AddModes();
    void AddButtons(MainFrame& main);
    void AddDisplays();
    void ShowLastTime();

    RunTiming& timing;
    QCheckBox autoStart{"Départ Auto"}, autoFinish{"Arrivée Auto"};
    QCheckBox relay{"Mode Relais"}, multiFinish{"Arrivée Multi-Dossards"};
    const std::pair<QCheckBox*, Mode> boxes[4]{{&autoStart, Mode::AutoStart},
        {&autoFinish, Mode::AutoFinish},
        {&relay, Mode::Relay},
        {&multiFinish, Mode::MultiFinish}};
    CStaticCounter clock;
    CWndBanner lastBoat{{}, 13}, lastTime{{}, 26}, device{{}, 11};
    CWndImage logo;
};

// On-line timing with its window shown and the backup on, from a radio receiver on a pseudo terminal: a finish beside the
// bare cost of its two commits and its line, and how late the last of a hundred finishes in a second is on the screen.
#include "core/Profile.h"
#include "data/OrpaDoc.h"
#include "PseudoTerminal.h"
#include "timing/Slalom.h"
#include "timing/windows/online/ChronoOnLineChild.h"
#include "ui/Look.h"
#include <poll.h>
#include <thread>

using namespace std::chrono;

namespace {

constexpr int nbPaced = 100, nbInBurst = 100;

double MillisecondsSince(steady_clock::time_point then)
{
    return duration<double, std::milli>(steady_clock::now() - then).count();
}

/// Used from a thread of its own, as a device does not wait for the window.
struct Receiver : PseudoTerminal {
    void SendFinish(int bib)
    {
        const QString time = QTime::fromMSecsSinceStartOfDay(ten + 150000 + bib * 200).toString("hh:mm:ss.zzz");
        QByteArray frame = QString("I%1%2 %3 0").arg(bib, 4, 10, QChar('0')).arg("02", time).toLatin1();
        frame += '*' + QByteArray(1, std::accumulate(frame.begin(), frame.end(), char(0))).toHex().toUpper() + '\r';
        Require(write(descriptor, frame.data(), size_t(frame.size())) == frame.size(), "sending a frame");
    }

    void AwaitAnswer()
    {
        pollfd line{descriptor, POLLIN, 0};
        char answer = 0;
        Require(poll(&line, 1, 30000) == 1 && read(descriptor, &answer, 1) == 1 && answer == '\x06', "an answer");
    }
};

/// Ends the event loop once the grid of the finishes was painted with so many rows.
struct Screen : QObject {
    Screen(CGridTable& grid, int nbRows) : grid(grid), nbRows(nbRows) { grid.viewport()->installEventFilter(this); }
    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() == QEvent::Paint && grid.GetTable()->GetNbRows() == nbRows) loop.quit();
        return false;
    }
    CGridTable& grid;
    const int nbRows;
    QEventLoop loop;
};

// All but the first boats have finished.
void RunMostOfTheRace(Slalom& race, int nbBoats)
{
    const int nbLeft = nbPaced + nbInBurst;
    Transaction filling(race.driver);
    for (int bib = 1; bib <= nbBoats; ++bib) {
        const int time = 90000 + bib * 7919 % 60000;
        const auto add = [&](const char* origin, int number, int hour) {
            race.Insert("Resultat_Chrono",
                {{"Code_evenement", 1}, {"Code_manche", 1}, {"Origine", origin}, {"Seq", number * seqStep}},
                {{"Heure", hour}, {"Dossard", bib}});
        };
        add("D", bib, ten);
        if (bib <= nbLeft) continue;
        add("A", nbBoats + bib, ten + time);
        race.driver.Execute(QString("Update Resultat_Manche Set Tps_chrono = %1 Where Code_evenement = 1 "
                                    "And Code_coureur = '%2'")
                .arg(time)
                .arg(bib));
    }
    filling.Commit();
}

void Finishes(int nbBoats, Limit toAnswer, Limit toScreen)
{
    Slalom race(nbBoats), other(nbBoats);
    BareWrites bare(other);
    RunMostOfTheRace(race, nbBoats);
    Receiver receiver;
    MainFrame main("ONDALIS", {});
    main.resize(1366, 716);
    main.show();
    CChronoOnLineChild::Open(main, std::make_shared<COrpaDoc>(race.base));
    receiver.Receive(6); // the greeting
    Screen screen(static_cast<CChronoOnLineView*>(main.ActiveFrame()->view)->Grid(Channel::Finish), nbBoats);

    std::vector<double> ours, baseline;
    std::atomic<steady_clock::time_point> lastSent;
    std::jthread device([&] {
        for (int bib = 1; bib <= nbPaced; ++bib) {
            std::this_thread::sleep_for(67ms); // the window has painted, and its clock ticks at any moment
            auto began = steady_clock::now();
            bare.Finish(bib);
            baseline.push_back(MillisecondsSince(began));
            began = steady_clock::now();
            receiver.SendFinish(bib);
            receiver.AwaitAnswer();
            ours.push_back(MillisecondsSince(began));
        }
        const auto first = steady_clock::now() + 200ms;
        for (int i = 1; i <= nbInBurst; ++i) {
            std::this_thread::sleep_until(first + i * 10ms);
            lastSent = steady_clock::now();
            receiver.SendFinish(nbPaced + i);
        }
    });
    screen.loop.exec();
    const double delay = MillisecondsSince(lastSent);
    device.join();

    const QString boats = QString(", %1 boats").arg(nbBoats);
    Report({"window shown: a finish to its answer" + boats + " / two commits and a line",
               Percentile(ours, 50),
               Percentile(baseline, 50)},
        toAnswer);
    Report({"the last of 100 finishes in a second on the screen" + boats, delay}, toScreen);
}

}

void Measure()
{
    ApplyLook();
    profile().Write(
        "PORT1", {{"Dll", "Rendax"}, {"Port", "COM3"}, {"Vitesse", "2400"}, {"PRINTER_SOS", 1}, {"CHRONO_DOSSARD", 1}});
    profile().Write("CHRONO_ONLINE", {{"FEU", 2}});
    Finishes(500, Ratio(1.5), AtMost(100));
    Finishes(5000, Ratio(3), {});
}

// The slalom window on a race of 25 gates and two runs: a key and a record beside the bare commit of their row, the
// painting after them, the opening, a burst from the device, and the memory over a long day.
#include "Bench.h"
#include "core/Profile.h"
#include "Fixture.h"
#include "PseudoTerminal.h"
#include "timing/windows/race/ChronoChild.h"
#include "ui/Look.h"
#include <malloc.h>
#include <sqlite3.h>
#include <thread>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

/// In its second run; every boat has a result in both, so that each change moves ranks.
struct Race : Database {
    explicit Race(int nbBoats)
    {
        AddCompetition("SLA", 2, 25);
        Transaction filling(driver);
        driver.Execute("Update Evenement Set Type_penalite = 1");
        for (int bib = 1; bib <= nbBoats; ++bib) {
            const QString code = QString::number(bib);
            AddBoat(code, bib, "K1H" + QString::number(bib % 20));
            for (const int run : {1, 2})
                AddRun(code, run, {{"Tps_chrono", 90000 + bib * run * 7919 % 60000}, {"Penalite", QString(25, '0')}});
        }
        filling.Commit();
        base.SelectEvenement(1);
        base.currentRun = 2;
    }
};

struct Window : MainFrame {
    Window() : MainFrame("ONDALIS", {})
    {
        resize(1366, 716);
        show();
    }
    RaceDesk& OpenOn(const std::shared_ptr<COrpaDoc>& document)
    {
        RaceFrame::Open<CChronoChild>(*this, document);
        Paint();
        return static_cast<RaceFrame*>(ActiveFrame())->desk;
    }
    RaceDesk& OpenOn(const Race& race) { return OpenOn(std::make_shared<COrpaDoc>(race.base)); }
    static void Paint()
    {
        for (int round = 0; round < 2; ++round) QCoreApplication::processEvents(); // columns are fitted first
    }
};

class BareLibrary {
public:
    explicit BareLibrary(const Database& database)
    {
        sqlite3_open(database.path.toUtf8(), &connection);
        Execute("Pragma synchronous = Full; Pragma journal_mode = Persist");
    }
    ~BareLibrary() { sqlite3_close(connection); }
    void Update(int bib, const QString& assignment)
    {
        Execute(QString(
            "Update Resultat_Manche Set %1 Where Code_evenement = 1 And Code_coureur = '%2' And Code_manche = 2")
                .arg(assignment)
                .arg(bib));
    }

private:
    void Execute(const QString& statement)
    {
        Require(sqlite3_exec(connection, statement.toUtf8(), nullptr, nullptr, nullptr) == SQLITE_OK, "bare statement");
    }
    sqlite3* connection = nullptr;
};

QElapsedTimer sinceEntry;
double storedAt = 0; // when the first commit after it had ended

double Elapsed() { return double(sinceEntry.nsecsElapsed()) / 1e6; }

int WatchCommits(sqlite3* connection, char**, const sqlite3_api_routines*)
{
    const auto ended = [](unsigned, void*, void* statement, void*) {
        if (storedAt == 0 && qstrnicmp(sqlite3_sql(static_cast<sqlite3_stmt*>(statement)), "Commit", 6) == 0)
            storedAt = Elapsed();
        return 0;
    };
    return sqlite3_trace_v2(connection, SQLITE_TRACE_PROFILE, ended, nullptr);
}

void Entries(int nbBoats)
{
    sinceEntry.start();
    sqlite3_auto_extension(reinterpret_cast<void (*)()>(WatchCommits));
    Race race(nbBoats), other(nbBoats);
    sqlite3_reset_auto_extension();
    BareLibrary bare(other);
    Window window;
    SlalomRules rules(window.OpenOn(race));
    CGridTableCourse& grid = *window.findChild<CGridTableCourse*>();

    const auto measure = [&](const QString& what, auto ours, auto assignment) {
        std::vector<double> stored, painted, baseline;
        for (int bib = 1; bib <= 100; ++bib) {
            sinceEntry.start();
            bare.Update(bib, assignment(bib));
            baseline.push_back(Elapsed());
            storedAt = 0;
            sinceEntry.start();
            ours(bib);
            Window::Paint();
            Require(storedAt > 0, "storing");
            stored.push_back(storedAt);
            painted.push_back(Elapsed() - storedAt);
        }
        const QString name = QString("%1, %2 boats: ").arg(what).arg(nbBoats);
        Report({name + "stored / a bare commit", Percentile(stored, 50), Percentile(baseline, 50)}, Ratio(1.5));
        Report({name + "both panes painted after that", Percentile(painted, 50)}, AtMost(16));
    };
    const auto key = [&](int row) {
        grid.SetFocusCell(row, grid.FindColumn("PenaM2-3"));
        QKeyEvent two(QEvent::KeyPress, Qt::Key_2, Qt::NoModifier, "2");
        QCoreApplication::sendEvent(&grid, &two);
    };
    measure("a gate's key", key, [](int) { return "Penalite = '002" + QString(22, '0') + "'"; });
    measure(
        "a finish",
        [&](int bib) { rules.OnTimingFrame({bib, -1, 'A', 80000 + bib * 700}); },
        [](int bib) { return "Tps_chrono = " + QString::number(80000 + bib * 700); });
}

void Opening(int nbBoats)
{
    Race race(nbBoats);
    Window window;
    const auto document = std::make_shared<COrpaDoc>(race.base);
    const auto close = [&] { std::unique_ptr<Frame>(window.ActiveFrame()).reset(); };
    std::optional<CSqlTableChrono> results;
    Compare(QString("the window opens and is painted, %1 boats / Load").arg(nbBoats),
        {[&] { window.OpenOn(document); }, close},
        {[&] { results->Load(race.base); }, [&] { results.emplace(); }},
        Ratio(2));
}

void Send(const PseudoTerminal& device, const QByteArray& line)
{
    for (QByteArray rest = line + '\r'; !rest.isEmpty(); std::this_thread::sleep_for(1ms))
        rest.remove(0, std::max<ssize_t>(write(device.descriptor, rest.data(), size_t(rest.size())), 0));
}

// The devices have a thread of their own, as they do not wait for the window.
void Burst()
{
    Race race(500);
    race.AddBoat("501", 501, "K1H1"); // is awaited: else the window asks whether it hears the terminals
    PseudoTerminal chronometer("COM3"), terminals("COM4");
    profile().Write("PORT1", {{"Dll", "Quorva"}, {"Port", "COM3"}, {"Vitesse", "9600"}});
    profile().Write("DIRECTPENA", {{"Gestion", 1}, {"Port", 4}});
    Window window;
    const RaceDesk& desk = window.OpenOn(race);

    int nbStored = 0;
    QEventLoop loop;
    QObject::connect(&desk, &RaceDesk::FrameToSend, &loop, [&] {
        if (++nbStored == 600) loop.quit();
    });
    QTimer::singleShot(5min, &loop, &QEventLoop::quit);
    QElapsedTimer clock;
    clock.start();
    const std::jthread devices([&] {
        for (int bib = 1; bib <= 500; ++bib) {
            Send(terminals, "P,A," + QByteArray::number(bib) + ",1=5,1,4");
            if (bib % 5) continue;
            const QByteArray frame = QString("RR %1 00 00:01:00.000").arg(bib, 4, 10, QChar('0')).toLatin1();
            const char sum = std::accumulate(frame.begin(), frame.end(), char(0));
            Send(chronometer, frame + '*' + QByteArray(1, sum).toHex().toUpper());
        }
    });
    loop.exec();
    const QString count = "Select Count(*) From Resultat_Manche Where ";
    Require(race.driver.SelectInt(count + "Tps_chrono = 60000") == 100, "all finishes");
    Require(race.driver.SelectInt(count + "Penalite Like '5%'") == 500, "all penalties");
    Report({"100 finishes and 500 terminal lines of one second: all stored after", double(clock.elapsed())});
}

void Memory()
{
    Race race(500);
    Window window;
    SlalomRules rules(window.OpenOn(race));
    race.driver.Execute("Pragma synchronous = Off; Pragma cache_size = 50"); // the cache would grow with the log
    auto play = [&, done = 0](int count) mutable {
        for (; count > 0; --count, ++done) {
            const int bib = done / 2 % 500 + 1;
            if (done % 2) rules.OnTimingFrame({bib, -1, 'A', 90000 + done});
            else rules.OnTimingFrame({bib, -1, 'P', done % 3 ? 0 : 2, 1 + done % 25});
            if (done % 100 == 0) Window::Paint();
        }
        std::this_thread::sleep_for(600ms); // the log is written
        Window::Paint();
        const auto memory = mallinfo2();
        return double(memory.uordblks + memory.hblkhd) / 1000;
    };
    const double before = play(5000), after = play(100000);
    Report({"memory after 100,000 records / before", after, before, "kB"}, Ratio(1.05));
}

}

void Measure()
{
    ApplyLook();
    Entries(500);
    Entries(5000);
    Opening(500);
    Opening(5000);
    Memory();
    Burst();
}

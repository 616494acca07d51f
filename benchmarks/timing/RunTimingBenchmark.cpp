// On-line timing without its window, with the backup on: a finish beside the bare cost of its two commits and its line,
// a mass start, what changes all boats at once, here and at a desk, and the memory that impulses leave behind.
#include "DistantServer.h"
#include "plugins/Driver.h"
#include "timing/race/SlalomRules.h"
#include "timing/RunTiming.h"
#include "timing/Slalom.h"
#include <malloc.h>
#include <QElapsedTimer>

namespace {

struct Race : Slalom, TimingListener {
    explicit Race(int nbBoats, CSqlDriver::Code engine = CSqlDriver::Sqlite) : Slalom(nbBoats, engine)
    {
        stopwatch.start();
        Open();
    }

    void Open()
    {
        TimingSettings settings{.light = Light::WithBib, .usesDeviceBibs = true, .keepsBackup = true};
        settings.backupFolder = settings.waitingFolder = folder.path() + "/";
        timing = std::make_unique<RunTiming>(base, settings, *this);
        Require(timing->Open().isEmpty(), "open");
    }

    void Record(char code, int time, int bib = -1) { timing->OnTimingFrame({bib, -1, code, time}); }
    int Count(Channel channel) const { return timing->GetSequences(channel).GetNbRows(); }

    void Answer(bool) override { answered = stopwatch.nsecsElapsed(); }
    void SendFrame(const CInfoTrameTCPIP&) override {}
    void Log(const QString&) override {}
    void Beep() override {}
    void ShowReceiverLevel(int) override {}
    void ShowReceiverStatus(int) override {}
    void RunLoaded() override {}
    void Changed() override {}
    void RunningTimesChanged() override {}
    void ShowRow(Channel, int, bool) override {}
    void SoundImpulse(Channel) override {}
    void PrintLine(const QString&, const QString&) override {}
    void Refuse(const QString&, const QString&) override {}
    void TellFailure(const QString&) override {}

    std::unique_ptr<RunTiming> timing;
    QElapsedTimer stopwatch;
    qint64 answered = 0;
};

void Finishes(int nbBoats, double limit)
{
    Race race(nbBoats);
    const Slalom other(nbBoats);
    BareWrites bare(other);
    constexpr int nbLeft = 200; // most of the race is over
    race.timing->ImportSequences(WriteBackup(race, nbBoats, nbLeft));

    std::vector<double> toAnswer, whole, baseline;
    for (int bib = 1; bib <= nbLeft; ++bib) {
        race.stopwatch.start();
        race.Record('F', ten + 150000 + bib * 200, bib);
        whole.push_back(double(race.stopwatch.nsecsElapsed()) / 1e6);
        toAnswer.push_back(double(race.answered) / 1e6);
        race.stopwatch.start();
        bare.Finish(bib);
        baseline.push_back(double(race.stopwatch.nsecsElapsed()) / 1e6);
    }
    Require(race.Count(Channel::Finish) == nbBoats, "finishes");
    const QString boats = QString(", %1 boats").arg(nbBoats);
    Report({"a finish to its answer" + boats + " / two commits and a line",
               Percentile(toAnswer, 50),
               Percentile(baseline, 50)},
        Ratio(limit));
    Report({"a finish with its ranks and lists" + boats, Percentile(whole, 50)});
}

void MassStart()
{
    Race race(500);
    const auto start = [&] {
        race.timing->MassStart({1000, 1}, 2, 500);
        Require(race.Count(Channel::Start) == 500, "mass start");
    };
    const auto prepare = [&] {
        race.timing->ClearRun();
        race.Record('H', ten);
    };
    Report({"a mass start of 500 boats", Time({start, prepare})}, AtMost(100));
}

/// What changes all its boats at once.
struct FullRace : Race {
    explicit FullRace(int nbBoats, CSqlDriver::Code engine = CSqlDriver::Sqlite)
        : Race(nbBoats, engine), nbBoats(nbBoats), backup(WriteBackup(*this, nbBoats, 0))
    {
        Import();
        desk.emplace(base);
        rules.emplace(*desk);
    }

    void Import()
    {
        timing->ImportSequences(backup);
        Require(Count(Channel::Finish) == nbBoats, "import");
    }

    void EnterAtDesk()
    {
        driver.Execute("Delete From Resultat_Manche_Dit"); // in the rounds before: a race is entered once
        std::vector<RunEntry> entries;
        for (int bib = 1; bib <= nbBoats; ++bib) entries.push_back({.bib = bib, .time = 90000 + bib, .total = 2});
        Require(desk->Store(entries), "entries");
    }

    void Hear(int first) // from another computer that has regenerated its times
    {
        std::vector<CInfoTrameTCPIP> frames;
        for (int bib = 1; bib <= nbBoats; ++bib) frames.push_back({1, bib, 1, 'A', first + bib * 10});
        rules->OnNetworkFrames(frames);
        Require(desk->GetInt(0, "Tps_chrono") == first + desk->GetBib(0) * 10, "frames");
    }

    const int nbBoats;
    const QString backup;
    std::optional<RaceDesk> desk;
    std::optional<SlalomRules> rules;
};

struct Command {
    const char* name;
    std::function<void(FullRace&)> run, prepare = [](FullRace&) {};
};
const Command commands[] = {
    {"an import", &FullRace::Import, [](FullRace& race) { race.timing->ClearRun(); }},
    {"all net times again", [](FullRace& race) { race.timing->RegenerateNetTimes(); }},
    {"all times deleted at a desk",
        [](FullRace& race) { race.rules->Delete(1, race.nbBoats, SlalomRules::Both); },
        &FullRace::EnterAtDesk},
};

void AllBoats()
{
    FullRace few(500), many(5000);
    const auto compare = [&](const Command& command) {
        const auto work = [&](FullRace& race) {
            return Work{[&] { command.run(race); }, [&] { command.prepare(race); }};
        };
        Compare(QString("%1, 5,000 boats / 500").arg(command.name), work(many), work(few), Ratio(12));
    };
    for (const Command& command : commands) compare(command);
    compare({"opening", &Race::Open});
    compare({"a desk hears them again", [](FullRace& race) { race.Hear(90000); }});
    compare(
        {"a desk hears that all have changed", [first = 90000](FullRace& race) mutable { race.Hear(first += 1000); }});
}

void AllBoatsOnAServer()
{
    const DistantServer server;
    FullRace race(1000, CSqlDriver::MySql);
    DistantServer::delay = 3;
    for (const auto& [name, run, prepare] : commands)
        Report({QString("%1, 1,000 boats on a server 3 ms away").arg(name),
                   Time({[&] { run(race); }, [&] { prepare(race); }})},
            AtMost(500));
}

void Memory()
{
    Race race(500);
    race.driver.Execute("Pragma synchronous = Off; Pragma cache_size = 50"); // the cache would grow with the file
    auto play = [&, done = 0](int count) mutable {
        for (; count > 0; --count, ++done) race.Record(done % 2 ? 'F' : 'H', ten + done * 1100, done / 2 % 500 + 1);
        const auto memory = mallinfo2();
        return double(memory.uordblks + memory.hblkhd);
    };
    const double before = play(2000), after = play(20000);
    const auto row =
        double(sizeof(CSqlRow) + sizeof(CSqlCell) * size_t(race.timing->GetSequences(Channel::Start).GetNbColumns()));
    Report(
        {"memory of an impulse, over 20,000 / the cells of its row", (after - before) / 20000, row, "B"}, Ratio(1.5));
}

}

void Measure()
{
    Finishes(500, 1.5);
    Finishes(5000, 3);
    MassStart();
    AllBoats();
    AllBoatsOnAServer();
    Memory();
}

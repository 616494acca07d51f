#pragma once

#include "devices/link/InfoTrameTCPIP.h"
#include "Fixture.h"
#include "plugins/Driver.h"
#include "timing/RunTiming.h"

/// Milliseconds since midnight.
constexpr int At(int hours, int minutes, int seconds = 0, int milliseconds = 0)
{
    return ((hours * 60 + minutes) * 60 + seconds) * 1000 + milliseconds;
}
inline constexpr int ten = At(10, 0);

/// The on-line timing of a slalom of two runs and three gates, whose boats are "B1", "B2" ..., with a window that only
/// notes what it is told. Lights are open, the backup and the network are on.
///
///     Timing race;
///     race.Open();
///     race.Record('H', ten);
///     EXPECT_EQ(race.Rows("D"), "1000 7");
class Timing : public Database, public TimingListener {
public:
    explicit Timing(int nbBoats = 12, CSqlDriver::Code engine = CSqlDriver::Sqlite, const QString& activity = "SLA");

    TimingSettings settings;
    QDateTime now{{2024, 5, 17}, {10, 0}};
    void Open(int run = 1); // anew; what was open ends as in a crash
    // By another computer, which has the results of that one, or its own, and knows of no impulse.
    void OpenReplaced(Timing* saved = nullptr);
    void ShareDatabaseOf(Timing& other); // on a server, before they are opened
    Clock serverClock = [this] { return now; };
    void LinkTo(Timing& other); // each hears what the other sends
    std::unique_ptr<RunTiming> timing;
    RunTiming* operator->() const { return timing.get(); }

    void Record(char code, int time, int bib = -1, int extra = -1);
    void Frame(char code, int bib, int time, int extra = 0, int run = 1);
    void Race(int bib, int start, int time); // a start and a finish, with this bib in their boxes
    RunTiming::Reference Reference(Channel channel, int seq = -1);
    void Import(const QByteArray& file);

    // ---- What is stored: values are separated by blanks, rows by commas, and null is "-"

    QString Query(const QString& query);
    QString Rows(const QString& origin, const QString& columns = "Seq, Dossard"); // of the open run
    QString Times();                                                              // "B7 83450"; those that are not 0
    QString Shown(Channel channel);                                               // as Rows, from its table
    static QString Column(const CSqlTable& table, const QString& column = "Dossard");
    QString BackupPath() const;
    QStringList BackupLines() const; // after those that say whose and of which run; no counters, "|" for a tabulation

    // ---- What the window was told

    QString answers;                                      // "+" accepted, "-" not
    QString sounds;                                       // the letters of their channels
    QStringList frames, log, printed, refusals, failures; // frames as "code bib time extra"
    int beeps = 0, level = -1, status = -1;
    std::function<void()> onAnswer = [] {};
    std::function<void(const CInfoTrameTCPIP&)> onFrame = [](const CInfoTrameTCPIP&) {};
    QStringList TakeRefusals();
    bool WaitFor(const std::function<bool()>& condition);

    void Answer(bool accepted) override;
    void SendFrame(const CInfoTrameTCPIP& frame) override;
    void Log(const QString& line) override { log << line; }
    void Beep() override { ++beeps; }
    void ShowReceiverLevel(int value) override { level = value; }
    void ShowReceiverStatus(int bits) override { status = bits; }
    void RunLoaded() override {}
    void Changed() override {}
    void RunningTimesChanged() override {}
    void ShowRow(Channel, int row, bool awaitsBib) override { shownRow = {row, awaitsBib}; }
    void SoundImpulse(Channel channel) override { sounds += channelNames[channel].origin; }
    void PrintLine(const QString& title, const QString& text) override { printed << title + "|" + text; }
    void Refuse(const QString& text, const QString&) override { refusals << text; }
    void TellFailure(const QString& text) override { failures << text; }
    std::pair<int, bool> shownRow{-1, false};
};

/// Another program that holds the database for as long as it lives.
class Holder {
public:
    explicit Holder(const Database& database, const QString& statement = "Begin Exclusive");
    CSqlDriver driver;
};

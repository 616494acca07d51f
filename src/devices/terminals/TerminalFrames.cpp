#include "devices/terminals/TerminalFrames.h"
#include "core/Number.h"
#include "core/Text.h"
#include "core/Text1252.h"

// ---- From a terminal

static constexpr int teamSize = 3;

static std::optional<int> SecondsOf(const QString& field)
{
    const int value = LeadingInt(field);
    if (value == 5) return 50;
    return value == 0 || value == 2 ? std::optional(value) : std::nullopt;
}

static bool ReadItem(const QString& item, bool isTeamMode, TerminalReport& report)
{
    const QStringList sides = SplitToArray(item, '=');
    if (sides.size() != 2) return false;
    const QStringList values = SplitToArray(sides[1], ':');
    if (!isTeamMode && values.size() != 1) return false;
    if (isTeamMode && values.size() != teamSize) {
        report.list = TerminalReport::ItemsSkipped;
        return true;
    }
    for (int boat = isTeamMode; const QString& value : values) {
        const auto seconds = SecondsOf(value);
        if (!seconds) return false;
        report.penalties.push_back({LeadingInt(sides[0]), boat++, *seconds});
    }
    return true;
}

std::optional<TerminalReport> ReadTerminalLine(const QString& line, bool isTeamMode)
{
    const auto start = std::ranges::find_if(line, [](QChar c) { return c != '<'; });
    const QStringList fields = SplitToArray(line.mid(start - line.begin()), ',');
    const bool isBattery = fields.size() == 5 && fields[0].startsWith('B');
    const bool isPenalty = fields.size() == 6 && fields[0].startsWith('P');
    if (!(isBattery || isPenalty) || fields[1].size() != 1 || fields[1][0] < 'A') return {};

    TerminalReport report;
    report.sector = fields[1][0].unicode() - 'A';
    report.counters[0] = LeadingInt(fields[fields.size() - 2]);
    report.counters[1] = LeadingInt(fields.back());
    if (isBattery) {
        report.battery = std::min(LeadingInt(fields[2]), 100);
        return report;
    }
    report.bib = LeadingInt(fields[2]);
    const QStringList items = SplitToArray(fields[3], '/');
    if (report.bib < 1 || items.isEmpty()) return {};
    if (!std::ranges::all_of(items, [&](const QString& item) { return ReadItem(item, isTeamMode, report); }))
        report.list = TerminalReport::BrokenOff;
    return report;
}

// ---- To the terminals

static QByteArray Frame(const QStringList& fields) { return To1252(fields.join(',')) + '\r'; }

QByteArray PollFrame(int sector, int lastBib) { return Frame({"p", QChar('A' + sector), QString::number(lastBib)}); }

// A comma would shift the fields, and a carriage return end the frame.
static QString Field(const QString& text, int longest)
{
    QString field = text.left(longest);
    for (QChar& c : field)
        if (c == ',' || c.category() == QChar::Other_Control) c = ' ';
    while (field.endsWith(' ')) field.chop(1);
    return field;
}

static QString Progress(size_t nbSent, size_t total) { return QString("Envoi n°%1/%2").arg(nbSent).arg(total); }

static void SortByStart(std::vector<TerminalBoat>& boats)
{
    std::ranges::stable_sort(boats, {}, [](const TerminalBoat& boat) {
        return std::tuple(!boat.startRank, boat.startRank, boat.bib.isEmpty(), LeadingInt(boat.bib));
    });
}

static std::vector<ListFrame> Enclosed(std::vector<ListFrame> frames, int run, size_t count, int pause)
{
    constexpr int longPause = 1000;
    const auto mark = [&](const char* code) { return Frame({code, QString::number(run), QString::number(count)}); };
    frames.insert(frames.begin(), {{{}, pause}, {mark("i"), longPause, Progress(0, count)}});
    frames.back().pause += pause;
    frames.push_back({mark("x"), longPause});
    return frames;
}

std::vector<ListFrame> StartListFrames(int run, std::vector<TerminalBoat> boats, int pause)
{
    SortByStart(boats);
    std::vector<ListFrame> frames;
    for (const TerminalBoat& boat : boats) {
        const size_t place = frames.size() + 1;
        frames.push_back({Frame({"d", boat.bib, Field(boat.name, 14), Field(boat.category, 6), QString::number(place)}),
            pause,
            Progress(place, boats.size())});
    }
    return Enclosed(std::move(frames), run, boats.size(), pause);
}

std::vector<ListFrame> StartRankFrames(int run, std::vector<TerminalBoat> boats, int pause)
{
    constexpr int fullLength = 55;
    SortByStart(boats);
    std::vector<ListFrame> frames;
    QString text;
    size_t nbRanked = 0;
    for (size_t row = 0; row < boats.size(); ++row) {
        if (boats[row].startRank >= 1) {
            ++nbRanked;
            if (text.isEmpty()) text = "r," + QString::number(nbRanked);
            text += "," + boats[row].bib;
        }
        if (text.size() > fullLength || (!text.isEmpty() && row + 1 == boats.size()))
            frames.push_back({Frame({std::exchange(text, {})}), pause, Progress(row + 1, boats.size())});
    }
    return Enclosed(std::move(frames), run, nbRanked, pause);
}

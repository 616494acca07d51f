#include "devices/board/BoardTemplate.h"
#include "core/Number.h"
#include "core/Profile.h"
#include "core/Text1252.h"
#include "devices/board/BoardOutput.h"

QString BoardField::FitToField(const QString& text) const
{
    const QString cut = FromPlain1252(To1252(text)).left(Width()); // one character a column, as on the board
    return alignment == "L" ? cut.leftJustified(Width()) : alignment == "R" ? cut.rightJustified(Width()) : cut;
}

QString BoardTemplate::RunColumnName(const BoardField& field, int run) const
{
    const QString& column = field.column;
    if (field.source.isEmpty() || column.isEmpty()) return column;
    if (column == timeColumn || column == rankColumn) return column.chopped(1) + QString::number(run);
    if (column == timeColumn + "@SEC") return timeColumn.left(timeColumn.size() - 1) + QString::number(run) + "@SEC";
    return column == orderColumn ? column + QString::number(run) : column;
}

namespace {

constexpr int shortestPeriod = 20;

// What stands between the bars of a value, from left to right.
class Tokens {
public:
    explicit Tokens(const QString& value) : left(value.split('|')) {}
    QString Text() { return left.isEmpty() ? QString() : left.takeFirst(); }
    int Number() { return LeadingInt(Text()); }

private:
    QStringList left;
};

bool ReadColumns(Tokens& tokens, BoardField& field)
{
    field.first = tokens.Number();
    field.last = tokens.Number();
    return field.first >= 1 && field.first <= field.last && std::max(field.last, field.line) <= BoardOutput::farthest;
}

void ReadAlignment(Tokens& tokens, BoardField& field)
{
    if (const QString alignment = tokens.Text(); !alignment.isEmpty()) field.alignment = alignment;
}

bool AddFixedField(BoardTemplate::Fields& page, BoardField field, Tokens tokens)
{
    if (tokens.Text().startsWith('B')) field.kind = BoardField::Banner;
    field.source = tokens.Text();
    if (!ReadColumns(tokens, field)) return false;
    if (field.kind == BoardField::Banner) {
        field.period = std::max(tokens.Number(), shortestPeriod);
        ReadAlignment(tokens, field);
    }
    page.push_back(field);
    return true;
}

// "C3" and "C_M3" are the third place; "O_M1" is the boat before, "O_P2" and "O2" the second one after.
bool FileRaceField(BoardTemplate& pages, BoardField field, const QString& kind)
{
    const QString afterBar = kind.mid(kind.indexOf('_') + 1);
    field.place = std::max(LeadingInt(afterBar.mid(1)), -INT_MAX);
    if (kind.startsWith('E')) {
        pages.running.push_back(field);
    } else if (kind.startsWith('A')) {
        (kind.contains("SsPena") ? pages.penaltyFree : pages.result).push_back(field);
    } else if (kind.startsWith('C')) {
        field.kind = BoardField::Ranking;
        pages.ranking.push_back(field);
    } else if (kind.startsWith('O')) {
        field.kind = BoardField::Order;
        if (afterBar.startsWith('M')) field.place = -field.place;
        pages.order.push_back(field);
    } else {
        return false;
    }
    return true;
}

bool AddRaceField(BoardTemplate& pages, BoardField field, Tokens tokens)
{
    const QString kind = tokens.Text();
    if (pages.version > 1 && kind.startsWith('A')) field.run = tokens.Number();
    const QString content = tokens.Text();
    field.source = content.section("::", 0, 0);
    field.column = content.section("::", 1);
    if (!ReadColumns(tokens, field)) return false;
    ReadAlignment(tokens, field);
    if (pages.version > 1) {
        field.hasDot = tokens.Number() & 1;
        field.seconds = tokens.Number();
    }
    return FileRaceField(pages, field, kind);
}

// A line ends at its first field that is missing or malformed, and the section at its first line without a field.
template <class Add> void ReadSection(BoardTemplate& pages, const Profile& file, const QString& section, Add add)
{
    const auto read = [&](int line, int index) {
        const QString key = QString("Ligne_%1_%2").arg(line).arg(index), value = file.Text(section, key, "-");
        if (value == "-") return false;
        BoardField field;
        field.line = line;
        if (add(field, Tokens(value))) return true;
        pages.malformed << "[" + section + "] " + key;
        return false;
    };
    for (int line = 1; read(line, 1); ++line) {
        pages.lineCount = std::max(pages.lineCount, line);
        for (int index = 2; read(line, index);) ++index;
    }
}

}

BoardTemplate LoadTemplate(const QString& path)
{
    const Profile file(path);
    BoardTemplate pages;
    pages.version = file.Number("Version", "Version", 1);
    pages.bibColumn = file.Text("Course", "Dossard", pages.bibColumn);
    pages.timeColumn = file.Text("Course", "Tps", pages.timeColumn);
    pages.rankColumn = file.Text("Course", "Clt", pages.rankColumn);
    pages.orderColumn = file.Text("Course", "Ordre", pages.orderColumn);
    ReadSection(pages, file, "HorsCourse", std::bind_front(AddFixedField, std::ref(pages.offRace)));
    ReadSection(pages, file, "ApresCourse", std::bind_front(AddFixedField, std::ref(pages.afterRace)));
    ReadSection(pages, file, "Course", std::bind_front(AddRaceField, std::ref(pages)));
    return pages;
}

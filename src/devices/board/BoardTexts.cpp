#include "devices/board/BoardTexts.h"
#include "core/Number.h"
#include "data/Base.h"

namespace {

const QString inSeconds = "[P10]%xs,%2f", passageColumn = "Ordre";

// A template may name any column, and one of texts would tell the operator that it holds no numbers.
int NumberAt(const CSqlTable& table, int row, int column)
{
    const CSqlData* cell = table.GetCellData(row, column);
    return !cell ? 0 : cell->GetType() == CSqlData::Long ? cell->GetLong() : LeadingInt(cell->GetPlainText());
}

int NumberAt(const CSqlTable& table, int row, const QString& column)
{
    return NumberAt(table, row, table.GetColumnIndex(column));
}

QString GetSumOfRuns(const CSqlTable& table, int row, bool withFirstPenalty, const QString& format)
{
    qint64 sum = 0;
    for (const char* column : {"Tps_chrono1", "Tps_chrono2"}) sum += std::max(NumberAt(table, row, column), 0);
    if (sum == 0) return {};
    if (withFirstPenalty) sum += NumberAt(table, row, "PenaM1") * qint64(1000);
    return sum < 0 ? QString() : FormatChrono(Saturated(sum), format);
}

QString GetCellText(const CSqlTable& table, int row, QString name)
{
    const qsizetype suffix = name.indexOf(u"@SEC", 0, Qt::CaseInsensitive);
    const bool wantsSeconds = suffix >= 0;
    if (wantsSeconds) name.truncate(suffix);

    const int column = table.GetColumnIndex(name);
    if (column < 0 && name.contains(u"TPS_CHRONO", Qt::CaseInsensitive))
        return GetSumOfRuns(table, row, name.contains(u"PENA1", Qt::CaseInsensitive), wantsSeconds ? inSeconds : "");
    if (column < 0) return "?";
    if (wantsSeconds) return FormatChrono(NumberAt(table, row, column), inSeconds);
    const CSqlData& cell = *table.GetCellData(row, column);
    return qstrcmp(cell.GetTypeName(), "chrono") == 0 ? cell.Format("[P10]%-1h%-1m%2s.%2f")
                                                      : table.GetCell(row, column);
}

// Each keyword is a sum of some of these.
enum Term { Running = 1, ThisRun = 2, SecondRun = 4, FirstRun = 8, Penalty = 16, FirstPenalty = 32 };
constexpr struct Keyword {
    const char* name;
    int terms;
    bool hasGivenFormat = false; // that of the running time; else in seconds
} keywords[] = {
    {"TPSM", Running, true},
    {"TPS", Running, true},
    {"TPS@SEC", Running},
    {"TPSPENA", Running | Penalty},
    {"TPSMPENA", ThisRun | Penalty},
    {"TPSMPENATOT", SecondRun | Penalty | FirstRun | FirstPenalty},
    {"PENA", Penalty},
    {"PENATOT", Penalty | FirstPenalty},
    {"TPSPENATOT", Running | Penalty | FirstRun | FirstPenalty},
    {"TPSTOTPENA1", Running | FirstRun | FirstPenalty},
    {"TPSTOT", Running | FirstRun, true},
    {"TPSTOT@SEC", Running | FirstRun},
};

}

void BoardTexts::Begin(const Boards::Competitor& competitor)
{
    shown = competitor;
    penalty.reset();
    hasTime.clear();
}

QString BoardTexts::GetText(const BoardField& field)
{
    if (field.column.isEmpty()) return field.source;
    if (field.source.isEmpty() && field.kind == BoardField::Plain) return GetKeywordText(field.column.toUpper());

    CSqlTable* table = FindTable(field.source);
    if (!table) return {};
    const QString column = pages.RunColumnName(field, host.GetRun());
    if (field.kind == BoardField::Ranking) return GetRankingText(*table, column, field.place);
    if (field.kind == BoardField::Order) return GetOrderText(*table, column, field.place);

    const int row = FindRowOfBib(*table);
    const QString text = row < 0 ? QString() : GetCellText(*table, row, column);
    return text.compare(u"NT", Qt::CaseInsensitive) == 0 ? QString() : text;
}

bool BoardTexts::HasFinished(int bib)
{
    const CSqlTable& results = host.GetChronoGeneral();
    const int column = results.GetColumnIndex("Tps_chrono" + QString::number(host.GetRun()));
    return column < 0 || NumberAt(results, FindRow(results, pages.bibColumn, bib), column) != ChronoNone;
}

CSqlTable* BoardTexts::FindTable(const QString& name) const
{
    return name == u"ChronoGeneral" ? &host.GetChronoGeneral() : host.GetBase().GetTable(name);
}

int BoardTexts::FindRow(const CSqlTable& table, const QString& name, qint64 value, int offset)
{
    const int column = table.GetColumnIndex(name);
    const auto holds = [&](int row) {
        return NumberAt(table, row, column) == value + offset && !table.IsCellNull(row, column);
    };
    int& last = found[{table.GetName(), name, offset}];
    if (holds(last)) return last;
    for (int row = 0; row < table.GetNbRows(); ++row)
        if (holds(row)) return last = row;
    return -1;
}

QString BoardTexts::GetKeywordText(const QString& name)
{
    const auto* keyword = std::ranges::find_if(keywords, [&](const Keyword& each) { return name == each.name; });
    if (keyword == std::end(keywords)) return {};
    const auto has = [&](int terms) { return keyword->terms & terms; };
    const CSqlTable& results = host.GetChronoGeneral();
    const int row = FindRowOfBib(results), first = NumberAt(results, row, "Tps_chrono1");

    if (has(Penalty) && !penalty) penalty = host.GetPenalty(shown.bib);
    qint64 seconds = has(Penalty) ? *penalty : 0;
    if (has(FirstPenalty) && first >= 0) seconds += NumberAt(results, row, "PenaM1");
    if (!has(Running | ThisRun | SecondRun)) return QString::number(seconds);

    const int run = has(SecondRun) ? 2 : host.GetRun();
    qint64 time = has(Running) ? shown.time : NumberAt(results, row, "Tps_chrono" + QString::number(run));
    if (has(ThisRun) && time == ChronoNone) return {};
    if (time >= 0) time += seconds * 1000 + (has(FirstRun) ? std::max(first, 0) : 0); // nothing is added to a status
    return FormatChrono(Saturated(time), keyword->hasGivenFormat ? shown.text : inSeconds);
}

QString BoardTexts::GetRankingText(const CSqlTable& table, const QString& column, int place)
{
    if (place < 1 || place > table.GetNbRows()) return {};
    const int bib = NumberAt(table, place - 1, pages.bibColumn);
    if (!hasTime.contains(bib)) hasTime[bib] = host.HasTime(bib, "Tps" + QString::number(host.GetRun()));
    return hasTime[bib] ? table.GetCell(place - 1, column) : QString();
}

// The boats before are those that the board has shown; those after follow in the start list.
QString BoardTexts::GetOrderText(CSqlTable& table, const QString& column, int offset)
{
    const int row = FindRowOfBib(table);
    if (row < 0) return {};
    NumberPassage(table, row);
    const QString order = offset < 0 ? passageColumn : pages.orderColumn + QString::number(host.GetRun());
    if (table.IsCellNull(row, order)) return {};
    const int other = FindRow(table, order, NumberAt(table, row, order), offset);
    return other < 0 ? QString() : table.GetCell(other, column);
}

// The boat that is shown gets the highest number; when it had one, those after it move up.
void BoardTexts::NumberPassage(CSqlTable& table, int row)
{
    const int column = table.GetColumnIndex(passageColumn);
    if (column < 0 || table.GetCellData(row, column)->GetType() != CSqlData::Long) return;
    auto& [count, lastBib] = passages[table.GetName()];
    const bool isAgain = std::exchange(lastBib, shown.bib) == shown.bib;
    if (table.IsCellNull(row, column)) ++count;
    else if (isAgain) return;
    else
        for (int each = 0, former = table.GetCellInt(row, column); each < table.GetNbRows(); ++each)
            if (const int number = table.GetCellInt(each, column); number > former)
                table.SetCellInt(each, column, number - 1);
    table.SetCellInt(row, column, count);
}

// The capitals at the beginning, but for the first letter of the first name. Empty when there is nothing else.
static QString SurnameIn(const QString& text)
{
    const auto stop =
        std::ranges::find_if_not(text, [](QChar c) { return c.isUpper() || QStringView(u" -'").contains(c); });
    if (stop == text.end() || stop == text.begin()) return {};
    return text.left(stop - text.begin() - (*stop == '/' ? 0 : 1)).trimmed();
}

QString CrewSurnames(const QString& name)
{
    const QString first = SurnameIn(name), second = SurnameIn(name.section('/', 1));
    return first.isEmpty() || second.isEmpty() ? name : first + "/" + second;
}

QString ListQualified(CBase& base, bool onlyFinalA)
{
    const auto qualified = base.driver.SelectTable(
        QString("Select Dossard From Resultat Where Code_evenement = %1 And Dossard Is Not Null And Critere %2 "
                "Order By Dossard")
            .arg(QString::number(base.GetIdEvenement()), onlyFinalA ? "Like 'A%'" : "<> ''"));
    QStringList bibs;
    for (int row = 0; qualified && row < qualified->GetNbRows(); ++row) bibs << qualified->GetCell(row, 0);
    return bibs.join(',');
}

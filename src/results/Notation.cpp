#include "results/Notation.h"
#include "core/Places.h"
#include "results/FreestyleHeats.h"
#include <algorithm>
#include <cmath>

std::optional<double> SumOfBest(std::span<const std::optional<double>> values, int best)
{
    std::vector<double> present;
    for (const auto& value : values)
        if (value) present.push_back(*value);
    const size_t needed = best < 1 ? values.size() : size_t(best);
    if (present.size() < needed) return {};
    std::sort(present.begin(), present.end(), std::greater());
    double sum = 0;
    for (size_t i = 0; i < needed; ++i) sum += present[i];
    return sum;
}

// ---- Columns

QString ScoreName(int course, int run, int judge)
{
    QString name = "Notation";
    if (course > 0) name += "_C" + QString::number(course);
    if (run > 0) name += "_M" + QString::number(run);
    if (judge > 0) name += "_J" + QString::number(judge);
    return name;
}

static CSqlField NoteColumn(const QString& name, const QString& title, const QString& format, int width)
{
    return {CSqlDouble(), name, format, title, width};
}

static void AddScoreColumns(
    CSqlTableChrono& results, const QString& name, const QString& title, const QString& format, int width)
{
    if (results.GetColumn(name)) return;
    const auto formatOf = [&](const char* column) {
        return results.GetColumn(column) ? results.GetColumn(column)->GetFormat() : QString();
    };
    results.AddColumn(NoteColumn(name, title, format, width));
    results.AddColumn({CSqlClt(), name + "_Clt", formatOf("Clt"), "Clt", 3});
    results.AddColumn({CSqlClt(), name + "_Cltc", formatOf("Cltc")});
}

static int Between1And20(int count) { return std::clamp(count, 1, 20); }

// ---- Stored notes: a number below 0 stands for the score above that level

static void LoadNotes(CSqlTableChrono& results)
{
    results.base->LoadEventTable("Resultat_Notation");
    const CSqlTable& notes = *results.base->GetTable("Resultat_Notation");
    const QHash<QString, int> rows = results.GetRowsByCode();
    const int code = notes.GetColumnIndex("Code_coureur"), note = notes.GetColumnIndex("Note"),
              courses = notes.GetColumnIndex("Code_course"), runs = notes.GetColumnIndex("Code_manche"),
              judges = notes.GetColumnIndex("Code_juge");
    for (int i = 0; i < notes.GetNbRows(); ++i) {
        const int row = rows.value(notes.GetCell(i, code), -1), course = notes.GetCellInt(i, courses),
                  run = course < 0 ? -1 : notes.GetCellInt(i, runs), judge = run < 0 ? -1 : notes.GetCellInt(i, judges);
        if (row < 0 || course == 0 || run == 0 || judge == 0) continue; // they count from 1
        const QString name = ScoreName(course, run, judge);
        const auto copy = [&](int from, const QString& to) {
            if (CSqlData* cell = results.GetCellData(row, results.GetColumnIndex(to)))
                notes.GetCellData(i, from)->CopyTo(*cell);
        };
        copy(note, name);
        if (judge >= 0) continue;
        copy(notes.GetColumnIndex("Clt"), name + "_Clt");
        copy(notes.GetColumnIndex("Cltc"), name + "_Cltc");
    }
}

void ComputeNotation(CSqlTableChrono& results, const CSqlTable& settings, const QString& noteFormat, CBase& race)
{
    results.base = &race;
    for (int course = 1; course <= settings.GetNbRows(); ++course) {
        const int nbRuns = Between1And20(settings.GetCellInt(course - 1, "Nb_manche")),
                  nbJudges = Between1And20(settings.GetCellInt(course - 1, "Nb_juge"));
        for (int run = 1; run <= nbRuns; ++run) {
            for (int judge = 1; judge <= nbJudges; ++judge)
                if (const QString name = ScoreName(course, run, judge); !results.GetColumn(name))
                    results.AddColumn(NoteColumn(name, "J" + QString::number(judge), noteFormat, 3));
            AddScoreColumns(results, ScoreName(course, run), "R" + QString::number(run), noteFormat, 3);
        }
        AddScoreColumns(results, ScoreName(course), "C" + QString::number(course), noteFormat, 3);
    }
    AddScoreColumns(results, ScoreName(0), "Score", noteFormat, 5);
    LoadNotes(results);
}

// ---- Scores

static std::optional<double> ScoreIn(const CSqlTableChrono& results, int row, const QString& column)
{
    const int at = results.GetColumnIndex(column);
    if (results.IsCellNull(row, at)) return {};
    return results.GetCellDouble(row, at);
}

static bool SetScore(CSqlTableChrono& results, int row, const QString& column, const std::optional<double>& score)
{
    const int at = results.GetColumnIndex(column);
    return score ? results.SetCellDouble(row, at, *score) : results.SetCellNull(row, at);
}

bool ComputeRunScore(CSqlTableChrono& results, int row, int course, int run, int nbJudges, int best)
{
    std::vector<std::optional<double>> notes;
    for (int judge = 1; judge <= nbJudges; ++judge)
        notes.push_back(ScoreIn(results, row, ScoreName(course, run, judge)));
    return SetScore(results, row, ScoreName(course, run), SumOfBest(notes, best));
}

bool ComputeCourseScore(CSqlTableChrono& results, int row, int course, int nbRuns, int best)
{
    std::vector<std::optional<double>> runs;
    for (int run = 1; run <= nbRuns; ++run) runs.push_back(ScoreIn(results, row, ScoreName(course, run)));
    return SetScore(results, row, ScoreName(course), SumOfBest(runs, best));
}

bool ComputeTotalScore(CSqlTableChrono& results, int row, const CSqlTable& settings, int best)
{
    std::vector<std::optional<double>> courses;
    for (int course = 1; course <= settings.GetNbRows(); ++course)
        if (settings.GetCell(course - 1, "Qualification") != "Q")
            courses.push_back(ScoreIn(results, row, ScoreName(course)));
    return SetScore(results, row, ScoreName(0), SumOfBest(courses, best));
}

// ---- Places

bool RankNotation(CSqlTableChrono& results, int course, int run, const ScoreGroup& group)
{
    const QString name = ScoreName(course, course > 0 ? run : 0);
    const int score = results.GetColumnIndex(name), place = results.GetColumnIndex(name + "_Clt");
    if (score < 0 || place < 0 || !results.GetColumn(name + "_Cltc")) return false;
    RankScoresInGroup(results, place, score, group);
    return true;
}

void RankScoresInGroup(CSqlTableChrono& results, int place, int score, const ScoreGroup& group)
{
    const int category = results.GetColumnIndex("Categ"), sex = results.GetColumnIndex("Sexe");
    const bool everybody = group.sex.isEmpty() || group.sex == "T" || group.sex == "A";
    const auto tieBreakOf = [&](int row) { return std::max(results.GetCellInt(row, group.tieBreak), 0); };
    std::vector<std::tuple<double, int, int>> order;
    for (int row = 0; row < results.GetNbRows(); ++row) {
        if (!group.category.isEmpty() && results.GetCell(row, category) != group.category) continue;
        if (!everybody && results.GetCell(row, sex) != group.sex) continue;
        if (results.IsCellNull(row, score)) results.SetCellInt(row, place, -1);
        else order.emplace_back(results.GetCellDouble(row, score) * (group.ascending ? 1 : -1), -tieBreakOf(row), row);
    }
    std::sort(order.begin(), order.end());

    Places places;
    std::optional<double> opened; // the score that opened the current place
    int before = 0;
    for (const auto& [value, tieBreak, row] : order) {
        const bool isEqual = opened && std::abs(value - *opened) <= group.tolerance;
        if (!isEqual) opened = value;
        results.SetCellInt(row, place, places.Next(isEqual && SharesPlace(-tieBreak, -before)));
        before = tieBreak;
    }
}

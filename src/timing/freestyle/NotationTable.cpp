#include "timing/freestyle/NotationTable.h"
#include "results/FreestyleHeats.h"
#include "results/Notation.h"

void NotationTable::ReadSettings(CBase& race)
{
    base = &race;
    settings = ReadJudgingSettings(race);
    levels = settings.Levels();
}

void NotationTable::ReadLevel(CBase& race, int wanted)
{
    ReadSettings(race);
    level = CourseOf(wanted) ? wanted : levels.value(0);
    if (level != wanted)
        for (int noted : ReadNotedLevels(race))
            if (CourseOf(noted)) level = noted;
    if (!level) return RemoveAllRows();

    race.currentRun = level;
    Load(race);
    ReadScores();
    RankFreestyleLevel(*this, level);
    RankOverCategories();
    OrderBy(QString("Rang%1,Dossard").arg(level));
}

void NotationTable::ReadEveryBoat(CBase& race)
{
    ReadSettings(race);
    LoadEveryBoat(race);
    ReadScores();
}

// All levels but the last only qualify.
CSqlTable NotationTable::DescribeCourses() const
{
    CSqlTable courses;
    const int runs = courses.AddColumn({CSqlLong(), "Nb_manche"}), judges = courses.AddColumn({CSqlLong(), "Nb_juge"}),
              qualifies = courses.AddColumn({CSqlString(), "Qualification"});
    for (int held : levels) {
        const int row = courses.AddRow();
        courses.SetCellInt(row, runs, settings.RunsAt(held));
        courses.SetCellInt(row, judges, settings.nbJudges);
        if (held != levels.last()) courses.SetCellString(row, qualifies, "Q");
    }
    return courses;
}

void NotationTable::ReadScores()
{
    ComputeNotation(*this, DescribeCourses(), "%-.1lf", *base);
    ReadStored("Select Code_coureur, Code_manche, 0, 0, Total_freestyle From Resultat_Manche");
    ReadStored("Select Code_coureur, Code_manche, Code_run, 0, Total_freestyle From Resultat_Manche_Run");
    ReadStored("Select Code_coureur, Code_manche, Code_run, Code_juge, Total_run_juge From Resultat_manche_run_juges");
}

// The query gives a boat, a key and its score. A note prevails over its rounding.
void NotationTable::ReadStored(const QString& query)
{
    CSqlTable stored;
    stored.AddColumn({CSqlString(), "Code_coureur"});
    for (const char* name : {"Code_manche", "Code_run", "Code_juge"}) stored.AddColumn({CSqlLong(), name});
    const int score = stored.AddColumn({CSqlDouble(), "Score"});
    base->driver.LoadTable(stored, query + " Where Code_evenement = " + QString::number(base->GetIdEvenement()));

    const QHash<QString, int> rows = GetRowsByCode();
    for (int i = 0; i < stored.GetNbRows(); ++i) {
        const ScoreKey key{stored.GetCellInt(i, 1), stored.GetCellInt(i, 2), stored.GetCellInt(i, 3)};
        CSqlData* cell = GetCellData(rows.value(stored.GetCell(i, 0), -1), ColumnOf(key));
        if (cell && (!key.judge || cell->IsNull())) stored.GetCellData(i, score)->CopyTo(*cell);
    }
}

void NotationTable::RankOverCategories()
{
    const CSqlTable courses = DescribeCourses();
    for (int row = 0; row < GetNbRows(); ++row)
        if (IsAbsent(row)) SetCellNull(row, ScoreName(0));
        else ComputeTotalScore(*this, row, courses, 0);
    RankNotation(*this, 0, 0, {.tieBreak = GetRunColumn("Clt_chrono", level)});
}

int NotationTable::ColumnOf(const ScoreKey& key) const
{
    const int course = CourseOf(key.level);
    return course ? GetColumnIndex(ScoreName(course, key.run, key.judge)) : -1;
}

std::optional<double> NotationTable::GetScore(int row, const ScoreKey& key) const
{
    const int column = ColumnOf(key);
    return IsCellNull(row, column) ? std::nullopt : std::optional(GetCellDouble(row, column));
}

void NotationTable::SetScore(int row, const ScoreKey& key, std::optional<double> score)
{
    if (score) SetCellDouble(row, ColumnOf(key), *score);
    else SetCellNull(row, ColumnOf(key));
}

LevelRule NotationTable::RuleOf(int row, int heatLevel) const
{
    return settings.RuleOf(GetCell(row, "Code_categorie"), heatLevel);
}

int NotationTable::RunsOf(int row, int heatLevel) const
{
    return settings.RunsOf(GetCell(row, "Code_categorie"), heatLevel);
}

bool NotationTable::IsAbsent(int row) const
{
    return GetCellInt(row, GetRunColumn("Tps_chrono", level)) == ChronoAbsent;
}

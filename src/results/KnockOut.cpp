#include "results/KnockOut.h"
#include "core/Bits.h"
#include "data/Rounds.h"
#include <algorithm>
#include <ranges>

static constexpr const char *stageColumn = "@ETAPE", *judgedStageColumn = "@ETAPE_JUGEE", *startColumn = "@DEPART_TOUR";

bool IsKnockOut(const CBase& race) { return race.GetIdDiscipline() == knockOutDiscipline; }

bool MarkKnockOut(const CBase& race, bool isKnockOut)
{
    const QString marked = QString("'%1'").arg(knockOutDiscipline), before = isKnockOut ? "''" : marked;
    return race.driver.Execute("Update Epreuve Set Id_discipline = " + (isKnockOut ? marked : "null") +
                               QString(" Where Id = %1 And Coalesce(Id_discipline, '') = ").arg(race.GetIdEpreuve()) +
                               before);
}

// Of a sum with a run too many, no boat would have a total.
bool FollowKnockOut(const CBase& race, bool isKnockOut, int nbRuns)
{
    const QString differs = isKnockOut ? QString("Nombre_de_manche < %1").arg(nbRuns)
                                       : QString("Id_discipline = '%1'").arg(knockOutDiscipline);
    return race.driver.Execute(QString("Update Epreuve Set Nombre_de_manche = %1 Where Id = %2 And ")
                                   .arg(nbRuns)
                                   .arg(race.GetIdEpreuve()) +
                               differs) &&
           MarkKnockOut(race, isKnockOut);
}

// ---- Columns

void AddRoundColumns(CSqlTableChrono& results)
{
    for (const char* column : {stageColumn, judgedStageColumn}) results.AddColumn({CSqlLong(0), column});
    for (int round = 1; round <= results.nbRuns; ++round)
        results.AddColumn({CSqlLong(), startColumn + QString::number(round)});
}

void ReadStartsOfRounds(CSqlTableChrono& results)
{
    enum { Round, Bib, Hour };
    const auto starts = results.base->driver.SelectTable(
        QString("Select Code_manche, Dossard, Heure From Resultat_Chrono Where Code_evenement = %1 And Origine = 'D' "
                "And Heure > 0 And Dossard Is Not Null Order By Seq")
            .arg(results.base->GetIdEvenement()));
    for (int row = 0; starts && row < starts->GetNbRows(); ++row)
        if (const int bib = starts->GetCell(row, Bib).toInt(); bib > 0)
            results.SetCellInt(results.FindRowByBib(bib),
                results.GetRunColumn(startColumn, starts->GetCellInt(row, Round)),
                starts->GetCellInt(row, Hour));
}

static int ReadStage(const CSqlTable& results, int row, const char* column)
{
    return results.GetCellInt(row, results.GetColumnIndex(column));
}

// ---- Rounds

namespace {

struct Start {
    int row, hour;
};
using Heat = std::vector<Start>;

int GetTime(const CSqlTableChrono& results, int row, int round)
{
    const int time = results.GetCellInt(row, results.GetRunColumn("Tps", round));
    return time != ChronoNone ? time : results.GetCellInt(row, results.GetRunColumn("Tps_chrono", round)); // not judged
}

// Another computer may know the starts, and this one only the times.
std::vector<Start> GetStarts(const CSqlTableChrono& results, int round)
{
    std::vector<Start> starts, finishes;
    for (int row = 0, start = results.GetRunColumn(startColumn, round); row < results.GetNbRows(); ++row) {
        if (const int hour = results.GetCellInt(row, start); hour > 0) starts.push_back({row, hour});
        if (GetTime(results, row, round) > 0) finishes.push_back({row, 0});
    }
    std::ranges::stable_sort(starts, {}, &Start::hour);
    return starts.empty() ? finishes : starts;
}

// Boats that start together; where each starts alone, they all race against each other.
std::vector<Heat> GetHeats(const std::vector<Start>& starts)
{
    constexpr int together = 5000; // two lanes do not start in the same thousandth
    std::vector<Heat> heats;
    for (const Start& start : starts)
        if (heats.empty() || start.hour - heats.back().back().hour > together) heats.push_back({start});
        else heats.back().push_back(start);
    if (heats.size() == starts.size()) heats.assign(1, starts);
    return heats;
}

/// How the boats stand after some rounds, by row.
class Rounds {
public:
    explicit Rounds(const CSqlTableChrono& results)
        : beaten(size_t(results.GetNbRows())), stages(beaten.size()), results(results)
    {}
    std::vector<bool> beaten;
    std::vector<int> stages;

    void Play(int round)
    {
        for (size_t row = 0; row < beaten.size(); ++row) {
            const int time = GetTime(results, int(row), round);
            if (time != ChronoNone) stages[row] = StageOf(round, beaten[row] ? ForPlaces : InRace);
            if (time < 0) beaten[row] = true; // it may not have started
        }
        const std::vector<Start> starts = GetStarts(results, round);
        if (!starts.empty()) awaited.clear(); // who starts now tells who has gone on
        const std::vector<Heat> heats = GetHeats(starts);
        const int nbLeft = std::max(nbRounds - round, 0);
        for (const Heat& heat : heats) {
            const size_t places = heats.size() > 1 ? (heat.size() + 1) / 2 : size_t(1) << nbLeft;
            const bool isForPlaces =
                std::ranges::all_of(heat, [&](const Start& start) { return beaten[size_t(start.row)]; });
            for (const Start& start : heat)
                if (heats.size() > 1 ? !IsDecided(round, heat, start.row, places) : IsAwaited(start.row, round))
                    awaited[size_t(start.row)] = StageOf(round, isForPlaces ? AwaitedForPlaces : Awaited);
            PlayHeat(round, heat, places, isForPlaces);
        }
    }

    // The last of a category has won.
    void EndCategories()
    {
        const int category = results.GetColumnIndex("Code_categorie");
        QHash<QString, std::vector<size_t>> left;
        for (size_t row = 0; row < beaten.size(); ++row)
            if (!beaten[row]) left[results.GetCell(int(row), category)].push_back(row);
        for (const std::vector<size_t>& rows : std::as_const(left))
            if (int& stage = stages[rows[0]]; rows.size() == 1 && stage % perRound == GoesOn) stage += HasWon - GoesOn;
    }

    std::vector<int> GetJudgedStages() const
    {
        std::vector<int> judged = stages;
        for (const auto& [row, stage] : awaited) judged[row] = stage;
        return judged;
    }

    enum Stage { AwaitedForPlaces = 1, ForPlaces, Awaited, InRace, GoesOn, HasWon, perRound };
    static constexpr int StageOf(int round, Stage stage) { return perRound * round + stage; }
    static bool HasPlace(int stage) { return stage % perRound != AwaitedForPlaces && stage % perRound != Awaited; }

private:
    void PlayHeat(int round, const Heat& heat, size_t places, bool isForPlaces)
    {
        std::vector<std::pair<int, size_t>> arrived;
        for (const Start& start : heat) {
            const size_t row = size_t(start.row);
            const int time = GetTime(results, start.row, round);
            beaten[row] = true;
            if (time > 0) arrived.emplace_back(time, row);
            if (time != ChronoNone) stages[row] = StageOf(round, isForPlaces ? ForPlaces : InRace);
        }
        if (isForPlaces) return;
        std::ranges::sort(arrived);
        for (const auto& [time, row] : arrived | std::views::take(places)) {
            beaten[row] = false;
            if (round < nbRounds) stages[row] = StageOf(round, GoesOn); // in the final the times decide
        }
    }

    bool IsAwaited(int row, int round) const
    {
        return GetTime(results, row, round) > 0 &&
               results.GetCellInt(row, results.GetRunColumn("Tps", round)) == ChronoNone;
    }

    // Penalties can only make a time longer.
    bool IsDecided(int round, const Heat& heat, int row, size_t places) const
    {
        const int own = GetTime(results, row, round);
        size_t nbAhead = 0, nbPerhapsAhead = 0;
        for (const Start& other : heat) {
            const int time = GetTime(results, other.row, round);
            if (other.row == row || time <= 0) continue;
            nbAhead += time < own && !IsAwaited(other.row, round);
            nbPerhapsAhead += time < own || IsAwaited(row, round);
        }
        return own <= 0 || nbPerhapsAhead < places || nbAhead >= places;
    }

    std::map<size_t, int> awaited; // by row
    const CSqlTableChrono& results;
    const int nbRounds = Log2OfPowerOfTwo(results.GetNbRows());
};

}

std::vector<bool> FindBeaten(const CSqlTableChrono& results, int round)
{
    Rounds rounds(results);
    for (int each = 1; each < round; ++each) rounds.Play(each);
    return std::move(rounds.beaten);
}

bool IsInRound(const CSqlTableChrono& results, int row, int round)
{
    return round == 1 || GetTime(results, row, round) != ChronoNone ||
           ReadStage(results, row, stageColumn) == Rounds::StageOf(round - 1, Rounds::GoesOn);
}

// ---- Totals

// Who is the last of his category has come as far as those of others who go on.
int GetStageOfKnockOut(const CSqlTable& results, int row, bool asJudged)
{
    const int stage = ReadStage(results, row, asJudged ? judgedStageColumn : stageColumn);
    return stage % Rounds::perRound == Rounds::HasWon ? stage - Rounds::HasWon + Rounds::GoesOn : stage;
}

static int GetLastRound(const CSqlTable& results, int row)
{
    return GetStageOfKnockOut(results, row, false) / Rounds::perRound;
}

int GetLastContest(const CSqlTable& results, int row)
{
    const int stage = GetStageOfKnockOut(results, row, false);
    return 2 * (stage / Rounds::perRound) + (stage % Rounds::perRound > Rounds::ForPlaces);
}

void SetTotalsOfRounds(CSqlTableChrono& results)
{
    if (results.GetNbRows() >= results.nbEntrants) {
        Rounds rounds(results);
        for (int round = 1; round <= results.nbRuns; ++round) rounds.Play(round);
        rounds.EndCategories();
        const std::vector<int> judged = rounds.GetJudgedStages();
        for (int row = 0; row < results.GetNbRows(); ++row) {
            results.SetCellInt(row, stageColumn, rounds.stages[size_t(row)]);
            results.SetCellInt(row, judgedStageColumn, judged[size_t(row)]);
        }
    }
    for (int row = 0; row < results.GetNbRows(); ++row) {
        const int round = std::max(GetLastRound(results, row), 1);
        const bool hasPlace = Rounds::HasPlace(GetStageOfKnockOut(results, row, true));
        results.SetCellInt(
            row, "Tps", hasPlace ? results.GetCellInt(row, results.GetRunColumn("Tps", round)) : ChronoNone);
        results.SetCellInt(row, "Tps_chrono", results.GetCellInt(row, results.GetRunColumn("Tps_chrono", round)));
    }
}

#include "results/KnockOut.h"
#include "core/Bits.h"
#include "data/Rounds.h"
#include "results/RunTimes.h"
#include <algorithm>
#include <ranges>

static constexpr const char *stageColumn = "@ETAPE", *judgedStageColumn = "@ETAPE_JUGEE", *startColumn = "@DEPART_TOUR",
                            *laneColumn = "@COULOIR_TOUR", *contestColumn = "@COURSE_TOUR";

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
        for (const char* column : {startColumn, laneColumn, contestColumn})
            results.AddColumn({CSqlLong(), column + QString::number(round)});
}

QString GetStartColumn(int round) { return startColumn + QString::number(round); }

static void ReadStarts(CSqlTableChrono& results, const QString& query)
{
    enum { Round, Bib, Hour, Lane };
    const auto starts = results.base->driver.SelectTable(query.arg(results.base->GetIdEvenement()));
    for (int row = 0; starts && row < starts->GetNbRows(); ++row)
        if (const int bib = starts->GetCell(row, Bib).toInt(); bib > 0) {
            const int boat = results.FindRowByBib(bib), round = starts->GetCellInt(row, Round);
            results.SetCellInt(boat, results.GetRunColumn(startColumn, round), starts->GetCellInt(row, Hour));
            results.SetCellInt(boat, results.GetRunColumn(laneColumn, round), !starts->IsCellNull(row, Lane));
        }
}

// The start of a second lane is also stored as an intermediate impulse, right behind.
void ReadStartsOfRounds(CSqlTableChrono& results)
{
    ReadStarts(results,
        QString("Select Code_manche, Dossard, Valeur From Resultat_Manche_Dit Where Code_evenement = %2 And "
                "Sujet = %1 Order By Jour, Heure")
            .arg(toldStart));
    ReadStarts(results,
        "Select s.Code_manche, s.Dossard, s.Heure, l.Seq From Resultat_Chrono s Left Join Resultat_Chrono l On "
        "l.Code_evenement = s.Code_evenement And l.Code_manche = s.Code_manche And l.Seq = s.Seq + 1 And "
        "l.Origine = '1' And l.Heure = s.Heure Where s.Code_evenement = %1 And s.Origine = 'D' And s.Heure > 0 "
        "And s.Dossard Is Not Null Order By s.Seq");
}

static int ReadStage(const CSqlTable& results, int row, const char* column)
{
    return results.GetCellInt(row, results.GetColumnIndex(column));
}

// ---- Rounds

namespace {

int GetTime(const CSqlTableChrono& results, int row, int round)
{
    const int time = results.GetCellInt(row, results.GetRunColumn("Tps", round));
    return time != ChronoNone ? time : results.GetCellInt(row, results.GetRunColumn("Tps_chrono", round)); // not judged
}

/// Rows of boats that start together. One signal or lanes tell it; by their hours, one may just be soon behind another.
struct StartGroup {
    std::vector<int> rows;
    bool isHeat;
};

std::vector<StartGroup> GroupStarts(const CSqlTableChrono& results, int round)
{
    constexpr int together = 5000; // two lanes do not start in the same thousandth
    const int start = results.GetRunColumn(startColumn, round), lane = results.GetRunColumn(laneColumn, round);
    std::map<int, std::vector<int>> signals;
    for (int row = 0; row < results.GetNbRows(); ++row)
        if (const int hour = results.GetCellInt(row, start); hour > 0) signals[hour].push_back(row);
    std::vector<StartGroup> groups;
    int before = -together;
    for (const auto& [hour, rows] : signals) {
        const bool isOne = rows.size() == 1, isOnLanes = results.GetCellInt(rows[0], lane) > 0;
        if (!isOne || hour - before > together) groups.push_back({rows, !isOne || isOnLanes});
        else {
            groups.back().rows.push_back(rows[0]);
            groups.back().isHeat |= isOnLanes;
        }
        before = hour;
    }
    return groups;
}

// Where only the hours are known.
bool StartByHeats(const std::vector<StartGroup>& groups)
{
    size_t nbBoats = 0, nbAlone = 0;
    for (const StartGroup& group : groups) {
        if (group.isHeat) continue;
        nbBoats += group.rows.size();
        nbAlone += group.rows.size() == 1;
    }
    return nbBoats > 2 * nbAlone;
}

/// Boats of a category that race against each other: those that start together, or that start one by one for the same.
struct Heat {
    std::optional<QString> category; // none: each is of another one
    std::vector<int> rows;
    size_t places; // of those who go on
    bool isForPlaces, isCategory = false;
};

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
        const std::vector<Heat> heats = GetHeats(round);
        LeaveOutReplaced(round, heats);
        const QSet<QString> racing = GetRacing(round);
        for (size_t row = 0; row < beaten.size(); ++row) {
            const int time = GetTime(results, int(row), round);
            if (time != ChronoNone && !HasStayedAway(int(row), round) && racing.contains(GetCategory(int(row))))
                stages[row] = StageOf(round, beaten[row] ? ForPlaces : InRace);
            if (time < 0) beaten[row] = true; // it may not have started
        }
        if (!heats.empty()) awaited.clear(); // who starts now tells who has gone on
        for (const Heat& heat : heats) {
            for (const int row : heat.rows)
                if (heat.isCategory ? IsAwaited(row, round) : !IsDecided(round, heat, row))
                    awaited[size_t(row)] = StageOf(round, heat.isForPlaces ? AwaitedForPlaces : Awaited);
            PlayHeat(round, heat);
            areMixed |= !heat.category;
        }
        areStartsKnown = !GroupStarts(results, round).empty();
    }

    // Once as many have started as had gone on, nobody waits for who has gone on by a later correction, or was replaced.
    void LeaveOutReplaced(int round) { LeaveOutReplaced(round, GetHeats(round)); }

    // Nobody awaits those who did not race in the round before when others of their category did.
    void LeaveOutAbsent(int round)
    {
        const QSet<QString> categories = GetRacing(round - 1);
        for (int row = 0; row < results.GetNbRows(); ++row)
            if (categories.contains(GetCategory(row)) && HasStayedAway(row, round)) beaten[size_t(row)] = true;
    }

    // Nor the last of a category while others still race for theirs, unless the categories race each other.
    void LeaveOutWinners()
    {
        const auto left = GetLeft();
        const auto goOn = std::ranges::count_if(left, [](const std::vector<size_t>& rows) { return rows.size() > 1; });
        for (const std::vector<size_t>& rows : left)
            if (rows.size() == 1 && (left.size() == 1 || (goOn > 0 && !areMixed))) beaten[rows[0]] = true;
    }

    // The last of a category has won.
    void EndCategories()
    {
        for (const std::vector<size_t>& rows : GetLeft())
            if (int& stage = stages[rows[0]]; rows.size() == 1 && stage % perRound == GoesOn) stage += HasWon - GoesOn;
    }

    // 2: it races on, 1: for the places behind, 0: neither
    int GetContest(size_t row, int round) const
    {
        if (stages[row] / perRound != round) return 0;
        return stages[row] == StageOf(round, ForPlaces) ? 1 : 2;
    }

    std::vector<int> GetJudgedStages() const
    {
        std::vector<int> judged = stages;
        for (const auto& [row, stage] : awaited) judged[row] = stage;
        return judged;
    }

    // Who has won has come as far as who goes on, and is not awaited.
    enum Stage { AwaitedForPlaces = 1, ForPlaces, Awaited, InRace, GoesOn, HasWon, perRound };
    static constexpr int StageOf(int round, Stage stage) { return perRound * round + stage; }
    static bool HasPlace(int stage) { return stage % perRound != AwaitedForPlaces && stage % perRound != Awaited; }

private:
    std::vector<Heat> GetHeats(int round) const
    {
        std::vector<StartGroup> groups = GroupStarts(results, round);
        const bool areKnown = !groups.empty(); // here, and not on another computer alone
        for (int row = 0; !areKnown && row < results.GetNbRows(); ++row)
            if (HasRaced(GetTime(results, row, round))) groups.push_back({{row}, false});
        const bool byHeats = StartByHeats(groups);
        std::vector<Heat> heats;
        std::map<QString, std::vector<int>> categories;
        for (const auto& [rows, isHeat] : groups)
            if (isHeat || byHeats) AddHeats(heats, rows);
            else
                for (const int row : rows) categories[GetCategory(row)].push_back(row);
        for (const auto& [category, rows] : categories) AddCategory(heats, round, category, rows);
        KeepFinals(heats, round);
        return heats;
    }

    // A correction can spread those who have gone on over several heats though one had room for all of them but the
    // absent. The others were for the places.
    void KeepFinals(std::vector<Heat>& heats, int round) const
    {
        std::map<std::optional<QString>, std::vector<Heat*>> contests;
        for (Heat& heat : heats)
            if (!heat.isForPlaces) contests[heat.category].push_back(&heat);
        for (const auto& [category, own] : contests) {
            Heat* final = nullptr;
            size_t nbLeft = 0, most = 0;
            for (Heat* heat : own) {
                const auto count =
                    size_t(std::ranges::count_if(heat->rows, [this](int row) { return !beaten[size_t(row)]; }));
                nbLeft += count;
                if (count >= most) final = heat; // of equals the last to start
                most = std::max(most, count);
            }
            if (final->rows.size() < std::max(nbLeft, CountGoneOn(round, category, false))) continue;
            for (Heat* heat : own) heat->isForPlaces = heat != final;
        }
    }

    void LeaveOutReplaced(int round, const std::vector<Heat>& heats)
    {
        std::map<std::optional<QString>, std::vector<int>> started;
        for (const Heat& heat : heats)
            if (!heat.isForPlaces) std::ranges::copy(heat.rows, std::back_inserter(started[heat.category]));
        for (const auto& [category, rows] : started) {
            if (rows.size() < CountGoneOn(round, category)) continue;
            for (size_t row = 0; row < stages.size(); ++row)
                if (HasGoneOn(row, round, category) && std::ranges::count(rows, int(row)) == 0 &&
                    GetTime(results, int(row), round) == ChronoNone) {
                    stages[row] += HasWon - GoesOn;
                    beaten[row] = true;
                }
        }
    }

    bool HasGoneOn(size_t row, int round, const std::optional<QString>& category) const
    {
        return stages[row] == StageOf(round - 1, GoesOn) && (!category || GetCategory(int(row)) == category);
    }

    // It had no opponent in the round before. Until it is there again, it may as well have stayed at home.
    bool HasRested(size_t row, int round, const std::optional<QString>& category) const
    {
        const auto isThere = [&](int in) {
            return GetTime(results, int(row), in) != ChronoNone ||
                   results.GetCellInt(int(row), results.GetRunColumn(startColumn, in)) > 0;
        };
        return areStartsKnown && !beaten[row] && !isThere(round - 1) && isThere(round) &&
               (!category || GetCategory(int(row)) == category);
    }

    size_t CountGoneOn(int round, const std::optional<QString>& category, bool withAbsent = true) const
    {
        size_t count = 0;
        for (size_t row = 0; row < stages.size(); ++row)
            if (withAbsent || GetTime(results, int(row), round) != ChronoAbsent)
                count += HasGoneOn(row, round, category) || HasRested(row, round, category);
        return count;
    }

    QSet<QString> GetRacing(int round) const // categories
    {
        QSet<QString> racing;
        for (int row = 0; row < results.GetNbRows(); ++row)
            if (HasRaced(GetTime(results, row, round))) racing << GetCategory(row);
        return racing;
    }

    std::vector<std::vector<size_t>> GetLeft() const // by category
    {
        std::map<QString, std::vector<size_t>> left;
        for (size_t row = 0; row < beaten.size(); ++row)
            if (!beaten[row]) left[GetCategory(int(row))].push_back(row);
        const auto rows = std::views::values(left);
        return {rows.begin(), rows.end()};
    }

    // Also from the round before: it came no further, whatever it is marked.
    bool HasStayedAway(int row, int round) const
    {
        return round > 1 && !HasRaced(GetTime(results, row, round)) && !HasRaced(GetTime(results, row, round - 1));
    }

    bool IsBeaten(int row) const { return beaten[size_t(row)]; }

    bool AreBeaten(const std::vector<int>& rows) const
    {
        return std::ranges::all_of(rows, [this](int row) { return IsBeaten(row); });
    }

    // When more boats start than have gone on, those that were beaten before race for the places behind. Else they were
    // called up, and have the place of a boat that did not start.
    void AddCategory(std::vector<Heat>& heats, int round, const QString& category, std::vector<int> started) const
    {
        const size_t places = size_t(1) << std::max(GetNbRoundsOfCategories() - round, 0);
        const size_t nbGoneOn = CountGoneOn(round, category);
        std::vector<int> others;
        if (started.size() > nbGoneOn) {
            const auto final =
                places == 1 && AreMixed(started, round)
                    ? started.end() - ptrdiff_t(nbGoneOn)
                    : std::ranges::stable_partition(started, [this](int row) { return IsBeaten(row); }).begin();
            others.assign(started.begin(), final);
            started.erase(started.begin(), final);
        }
        for (const std::vector<int>& rows : {others, started})
            if (!rows.empty()) heats.push_back({category, rows, places, AreBeaten(rows), true});
    }

    // Nobody starts a boat of the final between those that race for the places: a correction has come later.
    bool AreMixed(const std::vector<int>& started, int round) const
    {
        const bool isInOrder = results.GetCellInt(started[0], results.GetRunColumn(startColumn, round)) > 0;
        const auto isBeaten = [this](int row) { return IsBeaten(row); };
        return isInOrder && !std::ranges::is_partitioned(started, isBeaten) &&
               !std::ranges::is_partitioned(started, std::not_fn(isBeaten));
    }

    // The best of each category go on; but boats of which none has another of its own race against each other.
    void AddHeats(std::vector<Heat>& heats, const std::vector<int>& together) const
    {
        std::map<std::optional<QString>, std::vector<int>> categories;
        for (const int row : together) categories[GetCategory(row)].push_back(row);
        if (together.size() > 1 && categories.size() == together.size()) categories = {{{}, together}};
        for (const auto& [category, rows] : categories)
            heats.push_back({category, rows, (rows.size() + 1) / 2, AreBeaten(rows)});
    }

    QString GetCategory(int row) const { return results.GetCell(row, results.GetColumnIndex("Code_categorie")); }

    // As many as the largest needs, since their finals are in the same one, or as a boat has raced. Who has not raced makes it
    // no larger, unless his whole category is still to come; who has no bib never does.
    int GetNbRoundsOfCategories() const
    {
        struct Boats {
            int raced = 0, expected = 0;
        };
        QHash<QString, Boats> categories;
        int nbRounds = 0;
        for (int row = 0; row < results.GetNbRows(); ++row) {
            int own = 0; // rounds: it may have rested between them
            for (int round = 1; round <= results.nbRuns; ++round) own += HasRaced(GetTime(results, row, round));
            Boats& boats = categories[GetCategory(row)];
            boats.raced += own > 0;
            boats.expected += GetTime(results, row, 1) == ChronoNone && results.GetCellInt(row, "Dossard") > 0;
            nbRounds = std::max(nbRounds, own);
        }
        for (const auto& [raced, expected] : categories)
            nbRounds = std::max(nbRounds, Log2OfPowerOfTwo(raced ? raced : expected));
        return nbRounds;
    }

    void PlayHeat(int round, const Heat& heat)
    {
        std::vector<std::pair<int, size_t>> arrived;
        for (const int row : heat.rows) {
            const int time = GetTime(results, row, round);
            beaten[size_t(row)] = true;
            if (time > 0) arrived.emplace_back(time, row);
            if (time != ChronoNone) stages[size_t(row)] = StageOf(round, heat.isForPlaces ? ForPlaces : InRace);
        }
        if (heat.isForPlaces || arrived.empty()) return;
        std::ranges::sort(arrived);
        const int slowest = arrived[std::min(heat.places, arrived.size()) - 1].first; // who equals it is not beaten
        for (const auto& [time, row] : arrived) {
            if (time > slowest) break;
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
    bool IsDecided(int round, const Heat& heat, int row) const
    {
        const int own = GetTime(results, row, round);
        size_t nbAhead = 0, nbPerhapsAhead = 0;
        for (const int other : heat.rows) {
            const int time = GetTime(results, other, round);
            if (other == row || time <= 0) continue;
            nbAhead += time < own && !IsAwaited(other, round);
            nbPerhapsAhead += time < own || IsAwaited(row, round);
        }
        return own <= 0 || nbPerhapsAhead < heat.places || nbAhead >= heat.places;
    }

    std::map<size_t, int> awaited; // by row
    bool areMixed = false;         // the categories race each other
    bool areStartsKnown = false;   // of the round that was played last
    const CSqlTableChrono& results;
    const int nbRounds = Log2OfPowerOfTwo(results.GetNbRows());
};

}

std::vector<bool> FindBeaten(const CSqlTableChrono& results, int round)
{
    Rounds rounds(results);
    for (int each = 1; each < round; ++each) rounds.Play(each);
    if (round > 1) rounds.LeaveOutWinners();
    rounds.LeaveOutReplaced(round);
    rounds.LeaveOutAbsent(round);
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

int GetStageInRound(const CSqlTableChrono& results, int row, int round)
{
    return results.GetCellInt(row, results.GetRunColumn(contestColumn, round));
}

void SetTotalsOfRounds(CSqlTableChrono& results)
{
    if (results.GetNbRows() >= results.nbEntrants) {
        Rounds rounds(results);
        for (int round = 1; round <= results.nbRuns; ++round) {
            rounds.Play(round);
            for (int row = 0; row < results.GetNbRows(); ++row)
                results.SetCellInt(
                    row, results.GetRunColumn(contestColumn, round), rounds.GetContest(size_t(row), round));
        }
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

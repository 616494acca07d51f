#include "timing/run/RunResults.h"
#include "core/Number.h"
#include "data/values/SqlText.h"
#include "results/Progress.h"
#include "results/Ranks.h"
#include "results/RunTimes.h"
#include <algorithm>
#include <ranges>

static const QString rankingName = "ChronoOrder";

static std::unique_ptr<CSqlTableChrono> MakeTable(const CBase& base)
{
    if (base.GetCodeActivite() == "SLA") return std::make_unique<CSqlTableChrono>();
    return std::make_unique<CSqlTableChronoLD>();
}

static CSqlTableChrono& AddRanking(CBase& base)
{
    auto table = MakeTable(base);
    table->SetName(rankingName);
    return static_cast<CSqlTableChrono&>(*base.AddTable(std::move(table)));
}

RunResults::RunResults(CBase& base)
    : base(base), all(MakeTable(base)), ranking(AddRanking(base)), sortedBy(base.currentRun <= 1 ? 1 : -1)
{}

// ---- Loading

static void ReadSplits(CSqlTableChrono& results, int run, int code, const QString& name, const QString& title)
{
    const auto formatOf = [&](const char* column) { return results.GetColumn(column)->GetFormat(); };
    const int time = results.AddColumn({CSqlChrono(), "Tps_" + name, formatOf("Tps"), "Tps " + title});
    results.AddColumn({CSqlClt(), "Clt_" + name, formatOf("Clt"), "Clt " + title});

    const CSqlTable& stored = *results.base->GetTable("Resultat_Inter");
    const QString clause = QString(" And Code_manche = %1 And Code_inter = %2").arg(run).arg(code);
    if (results.base->LoadEventTable(stored.GetName(), -1, clause) <= 0) return;
    const QHash<QString, int> rows = results.GetRowsByCode();
    const int boat = stored.GetColumnIndex("Code_coureur"), split = stored.GetColumnIndex("Tps_chrono");
    for (int i = 0; i < stored.GetNbRows(); ++i)
        results.SetCellInt(rows.value(stored.GetCell(i, boat), -1), time, stored.GetCellInt(i, split));
}

static QSet<int> ReadPassed(const CBase& base, int run)
{
    const auto found = base.driver.SelectTable(
        QString("Select Distinct Dossard From Resultat_Chrono Where Code_evenement = %1 And Code_manche = %2")
            .arg(base.GetIdEvenement())
            .arg(run));
    QSet<int> bibs;
    for (int row = 0; found && row < found->GetNbRows(); ++row) bibs << LeadingInt(found->GetCell(row, 0));
    return bibs;
}

// Of two boats that share a bib for a moment, one keeps its own. And a run goes on while a desk clears the bibs and draws
// them anew; but while others have theirs, a boat without one that has not started is not in the race.
static void TakeTimedBibs(CSqlTableChrono& results, const CBase& base, int run)
{
    const TimedBibs bibs = ReadTimedBibs(base.driver, base.GetIdEvenement()).value_or(TimedBibs());
    const QSet<int> passed = ReadPassed(base, run);
    const int code = results.GetColumnIndex("Code_coureur"), bib = results.GetColumnIndex("Dossard");
    const auto isWithout = [&](int row) { return results.IsCellNull(row, bib); };
    const auto hasStarted = [&](int row, int timed) {
        return passed.contains(timed) || HasRaced(results.GetCellInt(row, results.GetRunColumn("Tps_chrono", run)));
    };
    const bool areCleared = std::ranges::all_of(std::views::iota(0, results.GetNbRows()), isWithout),
               goesOn = areCleared && (!passed.isEmpty() || HasBegun(results, run));
    for (int row = 0; row < results.GetNbRows(); ++row)
        if (const int timed = bibs.value(results.GetCell(row, code));
            timed > 0 && (!isWithout(row) || goesOn || hasStarted(row, timed)))
            results.SetCellInt(row, bib, timed);
}

static void LoadInStartOrder(CSqlTableChrono& results, CBase& base, int run)
{
    results.Load(base);
    TakeTimedBibs(results, base, run);
    if (const int rank = results.GetRunColumn("Rang", run); rank >= 0)
        results.Sort({{rank}, {results.GetColumnIndex("Dossard")}});
}

// A late entry cannot be timed before it has its bib, by which it is then found.
static void RemoveBoatsWithoutBib(CSqlTableChrono& results)
{
    const int bib = results.GetColumnIndex("Dossard"), nbBoats = results.GetNbRows();
    for (int row = nbBoats - 1; row >= 0; --row)
        if (results.IsCellNull(row, bib)) results.RemoveRowAt(row);
    results.nbEntrants -= nbBoats - results.GetNbRows(); // those who are left make a whole race
    if (results.GetNbRows() < nbBoats) RankAllTimes(results);
}

std::unique_ptr<CSqlTableChrono> RunResults::Read(CBase& base, int run, bool withCumuls)
{
    auto results = MakeTable(base);
    LoadInStartOrder(*results, base, run);
    RemoveBoatsWithoutBib(*results);
    for (const int point : {1, 2}) {
        const QString number = QString::number(point);
        ReadSplits(*results, run, point, "inter" + number, "Inter" + number);
        if (withCumuls) ReadSplits(*results, run, CumulCode(point), "cumul" + number, "Cumul " + number);
    }
    return results;
}

void RunResults::Fill(CSqlTableChrono&& read)
{
    *all = std::move(read);
    Filter(CSqlTableChrono::Selection(ranking.selection));
}

static void LoadAtPoint(CSqlTableChrono& results, CBase& base, int run, int point)
{
    LoadInStartOrder(results, base, run);
    if (point > 0) ReadSplits(results, run, point, "inter", "Inter");
}

void RunResults::Load(int run, int point)
{
    LoadAtPoint(*all, base, run, point);
    sortedBy = run;
    Filter({});
}

static void CopyRow(const CSqlTable& from, int row, CSqlTable& to, int toRow)
{
    for (int column = 0; column < to.GetNbColumns(); ++column)
        if (const CSqlData* cell = from.GetCellData(row, from.GetColumnIndex(to.GetColumnName(column))))
            cell->CopyTo(*to.GetCellData(toRow, column));
}

std::optional<std::vector<int>> RunResults::FollowCodes(int run, int point)
{
    const Reading reading(base.driver);
    const auto now = MakeTable(base);
    LoadAtPoint(*now, base, run, point);
    if (!reading.IsWhole()) return {};
    QHash<QString, int> added = now->GetRowsByCode();
    std::vector<int> changed;
    for (int row = 0; row < all->GetNbRows(); ++row)
        if (!added.remove(all->GetCell(row, "Code_coureur"))) changed.push_back(row);
    std::vector<int> gone = changed;
    for (const char* column : {"Bateau", "Dossard"})
        std::erase_if(gone, [&](int row) {
            const auto isHeir = [&](int each) { return now->GetCell(each, column) == all->GetCell(row, column); };
            const auto heir = std::ranges::find_if(added, isHeir);
            if (heir == added.end()) return false;
            CopyRow(*now, *heir, *all, row);
            added.erase(heir);
            return true;
        });
    RankAllTimes(*all);
    Filter(CSqlTableChrono::Selection(ranking.selection));
    return changed;
}

int RunResults::FindRow(const QString& bib) const
{
    const int number = LeadingInt(bib);
    return number < 1 ? -1 : all->FindRowByBib(number);
}

QString RunResults::GetBib(int row) const { return QString::number(all->GetCellInt(row, "Dossard")); }

int RunResults::GetInt(int row, const char* column, int run) const
{
    return all->GetCellInt(row, all->GetRunColumn(column, run));
}

std::optional<EnteredTime> RunResults::GetTime(int bib, int run) const
{
    const int time = all->GetRunColumn("Tps_chrono", run), row = all->FindRowByBib(bib);
    if (time < 0) return {};
    if (row < 0) return EnteredTime();
    return EnteredTime{all->GetCellInt(row, time), !all->IsCellNull(row, all->GetRunColumn("Modif_manuel", run))};
}

// ---- Boats that are not among the results

bool InsertBoat(CSqlDriver& driver, int competition, const Boat& boat)
{
    return driver.Execute(
        QString("Insert Into Resultat (Code_evenement, Code_coureur, Dossard, Bateau) Values (%1, %2, %3, %4)")
            .arg(QString::number(competition), SqlText(boat.code), QString::number(boat.bib), SqlText(boat.name)));
}

Boat MakeUnnamed(CSqlDriver& driver, int competition, int bib)
{
    Boat boat{bib, QString("EXT-%1").arg(bib % aboveAllBibs), unnamedBoat};
    const QString count =
        QString("Select Count(*) From Resultat Where Code_evenement = %1 And Code_coureur = ").arg(competition);
    while (driver.SelectInt(count + SqlText(boat.code)) > 0) boat.code += '+'; // that one has another bib by now
    return boat;
}

std::optional<Boat> RunResults::Find(int bib) const
{
    if (const int row = all->FindRowByBib(bib); row >= 0) return Boat{bib, all->GetCell(row, "Code_coureur")};

    const auto found = base.driver.SelectTable(
        QString("Select Code_coureur, Bateau From Resultat Where Code_evenement = %1 And (Dossard = %2 Or Code_coureur "
                "In (Select Code_coureur From Resultat_Dossard Where Code_evenement = %1 And Dossard = %2))")
            .arg(base.GetIdEvenement())
            .arg(bib));
    if (!found || found->GetNbRows() == 0) return {};
    return Boat{bib, found->GetCell(0, 0), found->GetCell(0, 1)};
}

QSet<int> RunResults::FindBibs(int first, int last) const
{
    const auto found = base.driver.SelectTable(
        QString("Select Dossard From Resultat Where Code_evenement = %1 And Dossard Between %2 And %3")
            .arg(base.GetIdEvenement())
            .arg(first)
            .arg(last));
    QSet<int> bibs;
    for (int row = 0; found && row < found->GetNbRows(); ++row) bibs << found->GetCellInt(row, 0);
    return bibs;
}

Boat RunResults::FindOrRegister(int bib)
{
    if (const std::optional<Boat> boat = Find(bib)) return *boat;
    const Boat boat = MakeUnnamed(base.driver, base.GetIdEvenement(), bib);
    InsertBoat(base.driver, base.GetIdEvenement(), boat);
    return boat;
}

bool RunResults::Forget(const Boat& boat)
{
    const int row = all->FindRowByBib(boat.bib);
    if (row < 0 || all->GetCell(row, "Bateau") != unnamedBoat) return false;
    const QString ofBoat =
        QString(" Where Code_evenement = %1 And Code_coureur = ").arg(base.GetIdEvenement()) + SqlText(boat.code);
    const int known = base.driver.SelectInt("Select Count(*) From Resultat_Manche" + ofBoat +
                                            " And (Coalesce(Tps_chrono, 0) <> 0 Or Coalesce(Penalite, '') <> '')");
    return known == 0 && base.driver.Execute("Delete From Resultat_Manche" + ofBoat) &&
           base.driver.Execute("Delete From Resultat" + ofBoat);
}

void RunResults::Remove(int bib)
{
    for (CSqlTableChrono* table : Both()) table->RemoveRowAt(table->FindRowByBib(bib));
    isSorted = false;
}

void RunResults::Add(const Boat& boat)
{
    const QString ofBoat =
        QString(" Where Code_evenement = %1 And Code_coureur = ").arg(base.GetIdEvenement()) + SqlText(boat.code);
    const auto registered = base.driver.SelectTable("Select * From Resultat" + ofBoat);
    for (CSqlTableChrono* table : Both()) {
        const int row = table->AddRow(CSqlRecord());
        for (int c = 0; registered && registered->GetNbRows() > 0 && c < registered->GetNbColumns(); ++c)
            if (CSqlData* cell = table->GetCellData(row, table->GetColumnIndex(registered->GetColumnName(c))))
                registered->GetCellData(0, c)->CopyTo(*cell);
        table->SetCellInt(row, "Code_evenement", base.GetIdEvenement());
        table->SetCellInt(row, "Dossard", boat.bib);
        table->SetCellString(row, "Code_coureur", boat.code);
        table->SetCellString(row, "Bateau", boat.name);
    }
    isSorted = false;

    enum { Run, Time, Manual, Penalties };
    const auto runs =
        base.driver.SelectTable("Select Code_manche, Tps_chrono, Modif_manuel, Penalite From Resultat_Manche" + ofBoat);
    for (int row = 0; runs && row < runs->GetNbRows(); ++row) {
        const int run = runs->GetCellInt(row, Run);
        if (all->GetRunColumn("Tps_chrono", run) < 0) continue; // beyond those of the race
        for (CSqlTableChrono* table : Both())
            SetRunTime(*table, boat.bib, run, runs->GetCellInt(row, Time), !runs->IsCellNull(row, Manual));
        if (!runs->IsCellNull(row, Penalties)) SetPenalties(boat.bib, run, runs->GetCell(row, Penalties));
    }
}

// ---- Changes

void RunResults::SetTime(const Boat& boat, int run, int time, bool manual)
{
    if (all->FindRowByBib(boat.bib) < 0) Add(boat);
    const int row = all->FindRowByBib(boat.bib);
    const bool wasManual = !all->IsCellNull(row, all->GetRunColumn("Modif_manuel", run));
    if (GetInt(row, "Tps_chrono", run) == time && wasManual == manual) return; // as at every start
    for (CSqlTableChrono* table : Both()) SetRunTime(*table, boat.bib, run, time, manual);
    isSorted = false;
}

void RunResults::SetPenalties(int bib, int run, const QString& text)
{
    for (CSqlTableChrono* table : Both()) SetPenaltyText(*table, bib, run, text);
    isSorted = false;
}

void RunResults::SetNumber(int bib, const QString& column, int value)
{
    for (CSqlTableChrono* table : Both()) // a split has no place in some
        table->SetCellInt(table->FindRowByBib(bib), table->GetColumnIndex(column), value);
    areSplitsRanked &= !column.startsWith("Tps_");
}

void RunResults::SetName(int bib, const QString& name)
{
    for (CSqlTableChrono* table : Both()) table->SetCellString(table->FindRowByBib(bib), "Bateau", name);
}

void RunResults::SetBib(const QString& code, int bib)
{
    for (CSqlTableChrono* table : Both()) {
        const int row = table->GetRowsByCode().value(code, -1), column = table->GetColumnIndex("Dossard");
        table->SetCellInt(row, column, bib);
        if (bib > 0) continue;
        table->SetCellNull(row, column);
        for (int run = 1; run <= table->nbRuns; ++run) // it is gone, and takes no place from another
            table->SetCellNull(row, table->GetRunColumn("Tps_chrono", run));
        RecomputeBib(*table, row);
    }
}

void RunResults::ReadRuns()
{
    enum { Boat, Run, Time, Manual, Penalties };
    const auto stored = base.driver.SelectTable(
        "Select Code_coureur, Code_manche, Tps_chrono, Modif_manuel, Penalite From Resultat_Manche Where "
        "Code_evenement = " +
        QString::number(base.GetIdEvenement()));
    if (!stored) return;
    std::map<std::pair<QString, int>, int> rows;
    for (int row = 0; row < stored->GetNbRows(); ++row)
        rows[{stored->GetCell(row, Boat), stored->GetCellInt(row, Run)}] = row;
    const auto read = [&](int boat, int bib, int run) {
        const auto found = rows.find({all->GetCell(boat, "Code_coureur"), run});
        const int row = found == rows.end() ? -1 : found->second;
        const QString penalties = row < 0 ? QString() : stored->GetCell(row, Penalties);
        SetTime({bib},
            run,
            row < 0 ? int(ChronoNone) : stored->GetCellInt(row, Time),
            row >= 0 && !stored->IsCellNull(row, Manual));
        if (penalties != all->GetCell(boat, all->GetRunColumn("Penalite", run))) SetPenalties(bib, run, penalties);
    };
    ChangeTogether(size_t(all->GetNbRows()), [&] {
        for (int boat = 0; boat < all->GetNbRows(); ++boat)
            if (const int bib = all->GetCellInt(boat, "Dossard"); bib > 0 && all->FindRowByBib(bib) == boat)
                for (int run = 1; run <= all->nbRuns; ++run) read(boat, bib, run);
    });
}

void RunResults::ChangeTogether(size_t count, const std::function<void()>& changes)
{
    if (count <= fewChanges) return changes();
    for (CSqlTableChrono* table : Both()) table->ranksWait = true;
    changes();
    for (CSqlTableChrono* table : Both()) {
        table->ranksWait = false;
        RankAllTimes(*table);
    }
}

// ---- The ranking

void RunResults::RankSplits()
{
    if (std::exchange(areSplitsRanked, true)) return;
    for (CSqlTableChrono* table : Both()) {
        std::vector<RankColumns> columns;
        for (const QString& name : splitNames + QStringList{"inter"}) // which a desk has
            if (const int time = table->GetColumnIndex("Tps_" + name); time >= 0)
                columns.push_back({time, table->GetColumnIndex("Clt_" + name), -1});
        if (!columns.empty()) RankTimes(*table, columns);
    }
}

void RunResults::Sort()
{
    RankSplits();
    if (!std::exchange(isSorted, true)) SortByTime(ranking, sortedBy);
}

void RunResults::SortBy(int run)
{
    sortedBy = run;
    isSorted = false;
    Sort();
}

void RunResults::Filter(const CSqlTableChrono::Selection& selection)
{
    precision = GetFormatPrecision(all->GetColumn("Tps")->GetFormat());
    ranking = *all;
    ranking.SetName(rankingName);
    ranking.selection = selection;
    ApplyFilterAndRank(ranking);
    if (ranking.GetNbRows() != all->GetNbRows()) RankAllTimes(ranking);
    areSplitsRanked = false;
    SortBy(sortedBy);
}

QString RunResults::GetTitle() const
{
    const QString& filter = ranking.selection.condition;
    return (sortedBy < 0 ? "Classement Total " : QString("Classement Manche %1").arg(sortedBy)) +
           (filter.isEmpty() ? "..." : " (" + filter + ")");
}

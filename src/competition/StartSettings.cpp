#include "competition/StartSettings.h"
#include "competition/CompetitionStore.h"
#include "competition/StartPlan.h"
#include "data/engines/LiveWrites.h"
#include "data/values/SqlText.h"
#include "results/BoatCategories.h"
#include "results/SaveResults.h"
#include "results/StartOrder.h"
#include "results/TimedBibs.h"
#include "timing/freestyle/Judging.h"
#include <map>

// ---- Loading

// The registered boats of each category, in the order of their bibs.
static CSqlTable CountBoats(CBase& base)
{
    enum { Code, Name, Bib };
    CSqlTable boats, counts;
    for (const char* column : {"Code_categorie", "Categorie"}) boats.AddColumn({CSqlString(), column});
    boats.AddColumn({CSqlLong(), "Dossard"});
    base.driver.LoadTable(boats,
        "Select Code_categorie, Categorie, Nullif(Dossard, 0) From Resultat Where Code_evenement = " +
            QString::number(base.GetIdEvenement()));
    UniteCategories(base, boats);
    boats.OrderBy("Code_categorie,Dossard"); // who has none comes last

    counts.AddColumn({CSqlString(), "Code_critere"});
    for (const char* column : {"Inscrit", "MinDossard", "MaxDossard"}) counts.AddColumn({CSqlLong(), column});
    for (const auto [first, last] : boats.GroupBy({Code})) {
        int highest = last;
        while (highest > first && boats.IsCellNull(highest, Bib)) --highest;
        CSqlRecord& count = counts.GetRecord();
        count.SetLong("Inscrit", last - first + 1);
        for (const auto& [column, row, from] :
            {std::tuple("Code_critere", first, Code), {"MinDossard", first, Bib}, {"MaxDossard", highest, Bib}})
            boats.GetCellData(row, from)->CopyTo(count[column].GetData());
        counts.AddRow();
    }
    counts.OrderBy("MinDossard,Code_critere");
    return counts;
}

static void AddColumns(CSqlTable& categories)
{
    const char *timeOfDay = "[P1000]%ok0%2hh%2m:%2s", *interval = "[P1000]%ok0%2m:%2s";
    for (const auto& [name, title] : {std::pair("Inscrit", "Inscrit"),
             {"MinDossard", "Dos. Min"},
             {"MaxDossard", "Dos. Max"},
             {"VideDossard", "Dos. Vide"}})
        categories.AddColumn({CSqlLong(), name, "%-d", title, 6});
    categories.AddColumn({CSqlChronoOk0(), "Heure_fin", timeOfDay, "Heure Fin", 8});
    for (const char* hidden : {"Former", "Proposed"})
        categories.SetColumnVisible(categories.AddColumn({CSqlLong(), hidden}), false);
    for (const auto& [name, title, format, width] : {std::tuple("Code_critere", "Categ.", "", 6),
             {"Heure_depart", "Heure Départ", timeOfDay, 10},
             {"Duree_inter_depart", "Durée Inter Départ", interval, 14}}) {
        categories.SetColumnTitle(name, title);
        categories.SetColumnFormat(name, format);
        categories.SetColumnWidth(name, width);
    }
}

static void FillCategories(CSqlTable& categories, const CSqlTable& counts, const CSqlTable& stored, int defaultInterval)
{
    QHash<QString, int> rows;
    for (int row = 0, code = stored.GetColumnIndex("Code_critere"); row < stored.GetNbRows(); ++row)
        rows[stored.GetCell(row, code)] = row;
    CSqlRecord& category = categories.GetRecord();
    for (int row = 0; row < counts.GetNbRows(); ++row) {
        category.SetNull();
        for (int c = 0; c < counts.GetNbColumns(); ++c)
            counts.GetCellData(row, c)->CopyTo(category[counts.GetColumnName(c)].GetData());
        const int known = rows.value(category.GetString("Code_critere"), -1);
        if (known >= 0) category.SetLong("Heure_depart", stored.GetCellInt(known, "Heure_depart"));
        category.SetLong("Proposed", known < 0);
        category.SetLong(
            "Duree_inter_depart", known < 0 ? defaultInterval : stored.GetCellInt(known, "Duree_inter_depart"));
        categories.AddRow();
    }
}

static std::vector<CategoryStart> ReadPlan(const CSqlTable& categories)
{
    std::vector<CategoryStart> plan;
    for (int row = 0; row < categories.GetNbRows(); ++row)
        plan.push_back({categories.GetCellInt(row, "Inscrit"),
            categories.GetCellInt(row, "MinDossard"),
            categories.GetCellInt(row, "MaxDossard"),
            categories.GetCellInt(row, "Heure_depart"),
            categories.GetCellInt(row, "Duree_inter_depart")});
    return plan;
}

static void ShowPlan(const std::vector<CategoryStart>& plan, RunStarts& run)
{
    CSqlTable& categories = run.categories;
    for (int row = 0; row < categories.GetNbRows(); ++row) {
        const CategoryStart& category = plan[size_t(row)];
        if (category.start != categories.GetCellInt(row, "Former")) run.typedRow = -1;
        categories.SetCellInt(row, "Heure_depart", category.start);
        categories.SetCellInt(row, "Heure_fin", category.end);
        categories.SetCellInt(row, "VideDossard", category.EmptyBibs());
        categories.SetCellInt(row, "Former", category.start);
    }
}

// What is stored stays as it is. A category without an hour is proposed behind all others.
static void ProposeStarts(RunStarts& run, int first)
{
    std::vector<CategoryStart> plan = ReadPlan(run.categories);
    int end = first;
    for (const bool proposes : {false, true})
        for (size_t row = 0; row < plan.size(); ++row) {
            if (run.categories.GetCellInt(int(row), "Proposed") != proposes) continue;
            if (proposes) plan[row].start = end;
            FindEnds(plan, run.closesGaps);
            end = std::max(end, plan[row].end);
        }
    ShowPlan(plan, run);
}

std::vector<RunStarts> LoadStarts(CBase& base)
{
    const QString activity = base.GetCodeActivite();
    if (activity == "FRE") return {};
    const int interval = activity == "SLA" || activity == "DES" ? 30000 : 0;
    const CSqlTable counts = CountBoats(base);
    const CSqlTable& settings = *base.GetTable("Epreuve_Manche");
    std::vector<RunStarts> runs(size_t(std::max(base.nbRuns, 0)));
    for (int i = 0; i < int(runs.size()); ++i) {
        RunStarts& run = runs[size_t(i)];
        const int row = settings.FindRow(settings.GetColumnIndex("Code_manche"), CSqlLong(i + 1));
        run.listType = settings.GetCellInt(row, "type_liste_depart");
        run.closesGaps = row < 0 || settings.GetCell(row, "Combler_dossard") != "N";
        base.LoadRunCategories(base.GetIdEpreuve(), i + 1);
        CSqlTable& stored = *base.GetTable("Epreuve_Manche_Categorie");
        run.categories = CSqlTable(*stored.CopyStructure());
        AddColumns(run.categories);
        const bool isOne = StartsAsOne(base, i + 1);
        if (isOne) stored.RemoveAllRows();
        const int ofRun = settings.GetCellInt(row, "Duree_inter_depart");
        FillCategories(run.categories, counts, stored, ofRun > 0 ? ofRun : interval);
        ProposeStarts(run, isOne ? settings.GetCellInt(row, "Heure_depart") : 0);
    }
    base.LoadEpreuves(); // the categories of all runs again
    return runs;
}

std::vector<RunStarts> LoadStartsAgain(CBase& base)
{
    const Reading reading(base.driver);
    std::vector<RunStarts> runs;
    if (ReadAgain(base)) runs = LoadStarts(base);
    return reading.IsWhole() ? runs : std::vector<RunStarts>();
}

// ---- Changing

void Change(RunStarts& run, const std::function<void(RunStarts& run)>& change)
{
    change(run);
    run.changes.push_back(change);
}

void ChangeRow(RunStarts& run, int row, const std::function<void(RunStarts& run, int row)>& change)
{
    const QString category = run.categories.GetCell(row, "Code_critere");
    Change(run, [=](RunStarts& now) {
        const int found = now.categories.FindRowText(now.categories.GetColumnIndex("Code_critere"), category);
        if (found >= 0) change(now, found);
    });
}

void RepeatChanges(const std::vector<RunStarts>& changed, std::vector<RunStarts>& runs)
{
    for (size_t i = 0; i < std::min(runs.size(), changed.size()); ++i)
        for (const auto& change : changed[i].changes) Change(runs[i], change);
}

void Recalculate(RunStarts& run, int row)
{
    if (row < 0 || row >= run.categories.GetNbRows()) return;
    std::vector<CategoryStart> plan = ReadPlan(run.categories);
    MakeRoom(plan, size_t(row), run.categories.GetCellInt(row, "Former"), run.closesGaps);
    ShowPlan(plan, run);
}

// Who mistypes the first hour and then types the right one wants the others to follow that one alone.
void RecalculateTyped(RunStarts& run, int row)
{
    std::vector<CategoryStart> plan = ReadPlan(run.categories);
    std::vector<int>& before = run.hoursBeforeTyping;
    if (row != run.typedRow) {
        before.clear();
        for (int i = 0; i < run.categories.GetNbRows(); ++i) before.push_back(run.categories.GetCellInt(i, "Former"));
    }
    for (size_t i = 0; i < plan.size(); ++i)
        if (int(i) != row) plan[i].start = before[i];
    MakeRoom(plan, size_t(row), before[size_t(row)], run.closesGaps);
    ShowPlan(plan, run);
    run.typedRow = row;
}

void RecalculateFrom(RunStarts& run, int row)
{
    for (; row < run.categories.GetNbRows(); ++row) Recalculate(run, row);
}

void CloseUpStarts(RunStarts& run, int from)
{
    const int start = run.categories.GetCellInt(from, "Heure_depart");
    for (int row = from + 1; row < run.categories.GetNbRows(); ++row)
        if (run.categories.GetCellInt(row, "Heure_depart") >= start) run.categories.SetCellInt(row, "Heure_depart", 0);
    Recalculate(run, from);
}

void CopyInterval(RunStarts& run, int from)
{
    const int interval = run.categories.GetColumnIndex("Duree_inter_depart");
    for (int row = from + 1; row < run.categories.GetNbRows(); ++row)
        run.categories.SetCellInt(row, interval, run.categories.GetCellInt(from, interval));
    RecalculateFrom(run, from);
}

// The categories that have got boats since their hours were stored, or copied; none in a run that has begun.
static QSet<QString> FindGrown(CBase& base, int run)
{
    const auto grown = base.driver.SelectTable(
        QString("Select Code_categorie From Resultat r Left Join Resultat_Manche m On m.Code_manche = %2 And "
                "m.Code_evenement = r.Code_evenement And m.Code_coureur = r.Code_coureur Where r.Code_evenement = %1 "
                "And Not Exists (Select * From Resultat_Manche Where Code_evenement = %1 And Code_manche = %2 And "
                "Coalesce(Tps_chrono, 0) <> 0) Group By Code_categorie "
                "Having Count(m.Heure_depart) < Count(*)")
            .arg(base.GetIdEvenement())
            .arg(run));
    QSet<QString> codes;
    for (int row = 0; grown && row < grown->GetNbRows(); ++row) codes << grown->GetCell(row, 0);
    return codes;
}

QStringList MakeRoomForLate(CBase& base, std::vector<RunStarts>& runs)
{
    QStringList codes;
    for (size_t i = 0; i < runs.size(); ++i) {
        RunStarts& run = runs[i];
        const QSet<QString> grown = FindGrown(base, int(i) + 1);
        std::vector<CategoryStart> plan = ReadPlan(run.categories);
        FindEnds(plan, run.closesGaps);
        for (size_t row = 0; row < plan.size(); ++row) {
            const QString code = run.categories.GetCell(int(row), "Code_critere");
            const bool isStored = !run.categories.GetCellInt(int(row), "Proposed");
            if (!isStored || !grown.contains(code) || plan[row].start == 0) continue;
            const std::vector<CategoryStart> before = plan;
            MakeRoom(plan, row, plan[row].start, run.closesGaps);
            if (plan != before && !codes.contains(code)) codes << code;
        }
        ShowPlan(plan, run);
    }
    return codes;
}

QString AdviseRoom(CBase& base)
{
    std::vector<RunStarts> runs = LoadStarts(base);
    if (MakeRoomForLate(base, runs).isEmpty()) return {};
    return "Des bateaux partiraient avec la catégorie suivante : « Heure départ », F2 leur fait une place.";
}

// ---- Saving

// What was not changed stays as it is, and so does the start of a category that has no boats at present.
static bool StoreRun(CBase& base, const RunStarts& run, int number)
{
    const int race = base.GetIdEpreuve();
    const CSqlTable& before = *base.GetTable("Epreuve_Manche");
    const auto settings = before.CopyStructure(),
               categories = base.GetTable("Epreuve_Manche_Categorie")->CopyStructure();
    CSqlRecord& record = settings->GetRecord();
    record.SetNull();
    const int known = before.FindRow(before.GetColumnIndex("Code_manche"), CSqlLong(number));
    if (known >= 0) before.CopyRowToRecord(known, record);
    record.SetLong("Code_epreuve", race);
    record.SetLong("Code_manche", number);
    const bool keepsList = known >= 0 && run.listType == record.GetLong("type_liste_depart"),
               keepsGaps = known >= 0 && run.closesGaps == (record.GetString("Combler_dossard") != "N");
    if (!keepsList) record.SetLong("type_liste_depart", run.listType);
    if (!keepsGaps) record.SetString("Combler_dossard", run.closesGaps ? "X" : "N");

    for (int row = 0; row < run.categories.GetNbRows(); ++row) {
        if (run.categories.IsCellNull(row, "Code_critere")) continue; // a file that carried such a row would be refused
        run.categories.CopyRowToRecord(row, categories->GetRecord()); // its columns come first in both
        categories->GetRecord().SetLong("Id", race);
        categories->GetRecord().SetLong("Code_manche", number);
        categories->AddRow();
    }
    return ((keepsList && keepsGaps) || base.driver.FlushRow(*settings)) && base.driver.FlushAllRows(*categories);
}

static bool StoreBoats(CBase& base, int nbRuns)
{
    base.LoadEpreuves();
    CSqlTableChrono results;
    results.LoadEveryBoat(base);
    for (int run = 1; run <= nbRuns; ++run)
        if (!SaveRunStart(results, run)) return false;
    return true;
}

static bool StoreStartKind(CBase& base, bool reverses)
{
    return (!reverses && !ReversesPreviousRound(base)) ||
           base.driver.Execute(QString("Update Evenement Set Type_depart = %1 Where Id = %2")
                   .arg(reverses ? reversedStart : 0)
                   .arg(base.GetIdEvenement()));
}

static bool StoreAll(CBase& base, const std::vector<RunStarts>& runs, bool reversesPreviousRound)
{
    const QString beyond = QString(" = %1 And Code_manche > %2").arg(base.GetIdEpreuve()).arg(runs.size());
    Transaction transaction(base.driver);
    if (!base.driver.Execute("Delete From Epreuve_Manche_Categorie Where Id" + beyond) ||
        !base.driver.Execute("Delete From Epreuve_Manche Where Code_epreuve" + beyond))
        return false;
    for (size_t i = 0; i < runs.size(); ++i)
        if (!StoreRun(base, runs[i], int(i) + 1)) return false;
    return StoreStartKind(base, reversesPreviousRound) && StoreBoats(base, int(runs.size())) && transaction.Commit();
}

bool SaveStarts(CBase& base, const std::vector<RunStarts>& runs, bool reversesPreviousRound)
{
    if (runs.empty()) return true;
    const bool saved = StoreAll(base, runs, reversesPreviousRound);
    base.SelectEvenement(base.GetIdEvenement()); // as they are stored now, whatever happened
    base.LoadEpreuves();
    return saved;
}

// ---- Categories that changed

using FormerCategories = QHash<QString, QSet<QString>>; // of the boats of each new one

// Where their boats started: the earliest of the rows that have one of these categories and a stored hour; -1: none.
static int FindSource(const CSqlTable& before, const QSet<QString>& categories)
{
    int source = -1;
    for (int row = 0; row < before.GetNbRows(); ++row)
        if (!before.GetCellInt(row, "Proposed") && categories.contains(before.GetCell(row, "Code_critere")) &&
            (source < 0 || before.GetCellInt(row, "Heure_depart") < before.GetCellInt(source, "Heure_depart")))
            source = row;
    return source;
}

// Answers whether a category did.
static bool Inherit(RunStarts& run, const CSqlTable& before, const FormerCategories& former)
{
    CSqlTable& categories = run.categories;
    const int code = categories.GetColumnIndex("Code_critere");
    std::vector<CategoryStart> plan = ReadPlan(categories);
    FindEnds(plan, run.closesGaps);
    std::map<int, int> free; // when the next one starts that comes from the same row
    std::vector<size_t> longer;
    for (int row = 0; row < categories.GetNbRows(); ++row) {
        const int source = FindSource(before, former.value(categories.GetCell(row, code)));
        if (source < 0) continue;
        const int rest =
            categories.FindRowText(code, before.GetCell(source, "Code_critere")); // its other boats go first
        const int first = rest < 0 ? before.GetCellInt(source, "Heure_depart") : plan[size_t(rest)].end;
        int& start = free.try_emplace(source, first).first->second;

        CategoryStart& heir = plan[size_t(row)];
        heir.start = start;
        heir.interval = before.GetCellInt(source, "Duree_inter_depart");
        categories.SetCellInt(row, "Duree_inter_depart", heir.interval);
        categories.SetCellInt(row, "Proposed", false);
        FindEnds(plan, run.closesGaps);
        start = heir.end;
        if (heir.end > before.GetCellInt(source, "Heure_fin")) longer.push_back(size_t(row));
    }
    for (const size_t row : longer) MakeRoom(plan, row, plan[row].start, run.closesGaps);
    ShowPlan(plan, run);
    return !free.empty();
}

// Of categories that no boat has any more.
static bool DropStarts(CBase& base, const FormerCategories& former)
{
    QStringList codes;
    for (const QSet<QString>& categories : former)
        for (const QString& category : categories) codes << SqlText(category);
    return base.driver.Execute(
        QString("Delete From Epreuve_Manche_Categorie Where Id = %1 And Code_critere In (%2) And "
                "Not Exists (Select * From Resultat Where Code_evenement = %3 And "
                "Code_categorie = Code_critere)")
            .arg(base.GetIdEpreuve())
            .arg(codes.join(", "))
            .arg(base.GetIdEvenement()));
}

static bool InheritStarts(CBase& base, const std::vector<RunStarts>& before, const FormerCategories& former)
{
    std::vector<RunStarts> runs = LoadStarts(base);
    bool hasHeirs = false;
    Transaction transaction(base.driver);
    for (size_t i = 0; i < runs.size(); ++i) {
        if (!Inherit(runs[i], before[i].categories, former)) continue;
        hasHeirs = true;
        CSqlTable& categories = runs[i].categories;
        for (int row = categories.GetNbRows() - 1; row >= 0; --row)
            if (categories.GetCellInt(row, "Proposed")) categories.RemoveRowAt(row);
        if (!StoreRun(base, runs[i], int(i) + 1)) return false;
    }
    const bool isDone = !hasHeirs || (DropStarts(base, former) && StoreBoats(base, int(runs.size())));
    return isDone && transaction.Commit();
}

static QHash<QString, QString> ReadCategories(CBase& base) // by the codes of the boats
{
    const auto boats =
        base.driver.SelectTable("Select Code_coureur, Code_categorie From Resultat Where Code_evenement = " +
                                QString::number(base.GetIdEvenement()));
    QHash<QString, QString> categories;
    for (int row = 0; boats && row < boats->GetNbRows(); ++row)
        categories[boats->GetCell(row, 0)] = boats->GetCell(row, 1);
    return categories;
}

// The hours of boats that come late into their categories.
static bool ForgetStarts(CBase& base, const QStringList& boats)
{
    return boats.isEmpty() ||
           base.driver.Execute("Update Resultat_Manche Set Heure_depart = Null Where Code_evenement = " +
                               QString::number(base.GetIdEvenement()) + " And Code_coureur In (" + SqlTexts(boats) +
                               ")");
}

bool KeepStarts(CBase& base, const std::function<bool()>& change, const QHash<QString, QString>& formerCodes)
{
    const std::vector<RunStarts> starts = LoadStarts(base);
    const QHash<QString, QString> before = ReadCategories(base);
    const QSet<QString> known(before.begin(), before.end());
    Transaction transaction(base.driver);
    // Two desks that register at once wait for each other's boats, but an empty race has none.
    if (!base.driver.SelectTable(
            "Select Id From Evenement Where Id = " + QString::number(base.GetIdEvenement()) + ForUpdate(base.driver)))
        return false;
    if (!ChangeBibs(base.driver, base.GetIdEvenement(), change)) return false;
    FormerCategories former;
    QStringList moved, late;
    for (const auto& [code, category] : ReadCategories(base).asKeyValueRange()) {
        const QString boat = formerCodes.value(code, code);
        if (!before.contains(boat) || category.isEmpty() || category == before[boat]) continue;
        moved << code;
        if (known.contains(category)) late << code;
        else former[category].insert(before[boat]);
    }
    return (former.isEmpty() || InheritStarts(base, starts, former)) && ForgetStarts(base, late) &&
           FollowCategories(base, moved) && transaction.Commit();
}

// ---- Asking

bool HasPreviousRound(CBase& base)
{
    return base.driver.SelectInt(
               QString("Select Exists(Select * From Resultat_Qualif Where Code_evenement = %1) Or "
                       "Exists(Select * From Resultat Where Code_evenement = %1 And OrdreEdition > 0)")
                   .arg(base.GetIdEvenement())) > 0;
}

bool ReversesPreviousRound(CBase& base)
{
    const CSqlRecord& competition = *base.GetTableRecord("Evenement");
    if (competition.IsNull("Type_depart")) return base.LoadEventTable("Resultat_Qualif") > 0;
    return competition.GetLong("Type_depart") == reversedStart;
}

int CountWithoutCategory(const RunStarts& run)
{
    int count = 0;
    for (int row = 0; row < run.categories.GetNbRows(); ++row)
        if (run.categories.IsCellNull(row, "Code_critere")) count += run.categories.GetCellInt(row, "Inscrit");
    return count;
}

QStringList ListWithoutStart(CBase& base)
{
    QStringList codes;
    for (const RunStarts& run : LoadStarts(base)) {
        const auto list = [&](bool isProposed) {
            QStringList found;
            for (int row = 0; row < run.categories.GetNbRows(); ++row)
                if (!run.categories.IsCellNull(row, "Code_critere") &&
                    run.categories.GetCellInt(row, "Proposed") == isProposed)
                    found << run.categories.GetCell(row, "Code_critere");
            return found;
        };
        if (!list(false).isEmpty()) codes << list(true);
    }
    codes.removeDuplicates();
    return codes;
}

bool HasStartTimes(CBase& base)
{
    const QString race = QString::number(base.GetIdEpreuve());
    return base.driver.SelectInt(
               "Select Count(*) From Epreuve_Manche Where Heure_depart > 0 And Code_epreuve = " + race) +
               base.driver.SelectInt(
                   "Select Count(*) From Epreuve_Manche_Categorie Where Heure_depart > 0 And Id = " + race) >
           0;
}

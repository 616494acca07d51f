#include "competition/FinalRace.h"
#include "competition/Deletion.h"
#include "competition/Registration.h"
#include "core/Notify.h"
#include "data/ExportName.h"
#include "data/values/Chrono.h"
#include "data/values/SqlText.h"
#include "results/BoatUpdates.h"
#include "results/FinalRun.h"
#include "results/KnockOut.h"
#include "results/Progress.h"
#include "results/SaveResults.h"
#include "timing/impulses/SequenceStore.h"

// ---- How many qualify

static CSqlTable& Counts(CBase& base) { return *base.GetTable("Epreuve_Manche_Categorie_Qualifie"); }

static QString OfTarget(const CBase& base, int target)
{
    return QString(" Where Code_manche = %1 And Code_epreuve = %2 ").arg(target).arg(base.GetIdEpreuve());
}

void LoadQualifiedCounts(CBase& base, int target)
{
    constexpr int withoutBoats = 1000000; // behind all bibs
    const auto boats =
        base.driver.SelectTable("Select Code_categorie, Categorie, Dossard From Resultat Where Code_evenement = " +
                                QString::number(base.GetIdEvenement()) + " Order By Code_coureur");
    if (boats) UniteCategories(base, *boats); // before the settings by which it goes are replaced
    CSqlTable& counts = Counts(base);
    base.driver.LoadTable(counts, "Select * From " + counts.GetName() + OfTarget(base, target) + "Order By Ordre");
    for (int row = 0; row < counts.GetNbRows(); ++row) {
        counts.SetCellInt(row, "Nombre_total", 0);
        counts.SetCellInt(row, "Ordre", withoutBoats + row);
    }
    for (int boat = 0; boats && boat < boats->GetNbRows(); ++boat) {
        const QString category = boats->GetCell(boat, "Code_categorie");
        int row = counts.FindRowText(counts.GetColumnIndex("Code_categorie"), category);
        if (row < 0) {
            counts.GetRecord().SetNull();
            row = counts.AddRow();
            counts.SetCellString(row, "Code_categorie", category);
            counts.SetCellInt(row, "Ordre", withoutBoats);
        }
        const int bib = boats->GetCellInt(boat, "Dossard");
        counts.SetCellInt(row, "Nombre_total", counts.GetCellInt(row, "Nombre_total") + 1);
        counts.SetCellInt(row, "Ordre", std::min(bib > 0 ? bib : withoutBoats - 1, counts.GetCellInt(row, "Ordre")));
    }
    counts.OrderBy("Ordre");
}

bool SaveQualifiedCounts(CBase& base, int target)
{
    CSqlTable& counts = Counts(base);
    for (int row = 0; row < counts.GetNbRows(); ++row) {
        counts.SetCellInt(row, "Code_epreuve", base.GetIdEpreuve());
        counts.SetCellInt(row, "Code_manche", target);
        counts.SetCellInt(row, "Ordre", row + 1);
        counts.SetCellNull(row, "Code_categorie", false); // boats without one are ranked together
    }
    Transaction transaction(base.driver);
    return base.driver.Execute("Delete From " + counts.GetName() + OfTarget(base, target)) &&
           base.driver.InsertAllRows(counts) && transaction.Commit();
}

static bool HasStarted(const CBase& base, int run)
{
    const auto isBoat = [](const Sequence& row) {
        return row.channel == Channel::Start && row.time > 0 && !row.bib.isEmpty() && !IsOuvreur(row.bib);
    };
    const QString results = "Select Count(*) From Resultat_Manche Where Code_evenement = %1 And Code_manche = %2 And "
                            "Tps_chrono <> 0 And Tps_chrono <> %3";
    return std::ranges::any_of(SequenceStore(base.driver, base.GetIdEvenement()).Read(run), isBoat) ||
           base.driver.SelectInt(results.arg(base.GetIdEvenement()).arg(run).arg(int(ChronoAbsent))) > 0;
}

bool AsksForQualified(const CBase& base)
{
    return base.currentRun == 2 && IsTypeFinale(base) && (!ChoosesFinalists(base) || !HasStarted(base, 2));
}

// ---- The final

// The round just run becomes round 1, after those before it moved one back.
static bool ArchiveRound(CBase& base, int competition)
{
    const QString ofCompetition = QString("Code_evenement = %1").arg(competition);
    for (const auto& [from, to] :
        {std::pair("Resultat", "Resultat_Qualif"), {"Resultat_Manche", "Resultat_Manche_Qualif"}}) {
        const QString table = to;
        int round = base.driver.SelectInt("Select Max(Code_qualif) From " + table + " Where " + ofCompetition);
        for (; round > 0; --round) // from the highest down: no two rounds may meet
            if (!base.driver.Execute(QString("Update %1 Set Code_qualif = %2 Where %3 And Code_qualif = %4")
                        .arg(table)
                        .arg(round + 1)
                        .arg(ofCompetition)
                        .arg(round)))
                return false;
        if (!base.CopyRows(from, to, ofCompetition, {{"Code_qualif", 1}})) return false;
    }
    return true;
}

namespace {

struct ResultColumns {
    int time, rank, categoryRank;
};

// Qualified boats start the final with the time and ranks that they have; the others leave it. Answers how many stay.
std::optional<int> KeepQualified(CBase& base, const CSqlTableChrono& results, const ResultColumns& from)
{
    LoadQualifiedCounts(base, toFinal);
    const CSqlTable& counts = Counts(base);
    QHash<QString, int> places;
    for (int row = 0; row < counts.GetNbRows(); ++row)
        places[counts.GetCell(row, "Code_categorie")] = counts.GetCellInt(row, "Nombre_qualifie");

    const QString ofFinal = QString(" Where Code_evenement = %1").arg(base.GetIdEvenement());
    BoatUpdates updates(base.driver, "Resultat", ofFinal, {"Tps", "Clt", "Cltc", "OrdreEdition"});
    QStringList qualified;
    const int code = results.GetColumnIndex("Code_coureur"), category = results.GetColumnIndex("Code_categorie");
    for (int row = 0; row < results.GetNbRows(); ++row) {
        const int place = results.GetCellInt(row, from.categoryRank);
        if (!IsQualified(place, places.value(results.GetCell(row, category)))) continue;
        const QString boat = results.GetCell(row, code), rank = QString::number(results.GetCellInt(row, from.rank));
        if (!updates.Set(
                boat, {QString::number(results.GetCellInt(row, from.time)), rank, QString::number(place), rank}))
            return {};
        qualified << SqlText(boat);
    }
    if (qualified.isEmpty()) return 0;
    for (const char* table : {"Resultat_Equipe", "Resultat"})
        if (!base.driver.Execute(
                "Delete From " + QString(table) + ofFinal + " And Code_coureur Not In (" + qualified.join(", ") + ")"))
            return {};
    if (!updates.Finish()) return {};
    return int(qualified.size());
}

// It is one run, whose hours are still to be chosen.
bool KeepOneRun(CBase& base)
{
    const QString race = QString::number(base.GetIdEpreuve());
    return MarkKnockOut(base, false) &&
           base.driver.Execute("Update Epreuve Set Nombre_de_manche = 1 Where Id = " + race) &&
           base.driver.Execute("Delete From Epreuve_Manche Where Code_manche > 1 And Code_epreuve = " + race) &&
           base.driver.Execute(
               "Update Epreuve_Manche Set Heure_depart = Null, Duree_inter_depart = Coalesce("
               "(Select Max(Duree_inter_depart) From Epreuve_Manche_Categorie Where Id = Code_epreuve), "
               "Duree_inter_depart) Where Code_epreuve = " +
               race) &&
           base.driver.Execute("Delete From Epreuve_Manche_Categorie Where Id = " + race);
}

std::optional<int> TurnIntoFinal(CBase& base) // the number of its boats
{
    if (base.GetIdEpreuve() < 0) return {};
    const int competition = base.GetIdEvenement();
    base.InitCurrentEvent();
    base.currentRun = 1;
    CSqlTableChrono results;
    results.LoadEveryBoat(base);
    const auto column = [&](const char* ofBestRun, const char* ofSum) {
        return results.GetColumnIndex(results.bestRunCounts ? ofBestRun : ofSum);
    };
    const ResultColumns columns{
        column("@BEST_TIME", "Tps"), column("@BEST_TIME_CLT", "Clt"), column("@BEST_TIME_CLTC", "Cltc")};
    if (!SaveResultsByColumns(results, columns.time, columns.rank, columns.categoryRank)) return {};
    for (int run = 1; run <= results.nbRuns; ++run)
        if (!SaveRunResults(results, run)) return {};
    if (!ArchiveRound(base, competition) || !DeleteRunResults(base, competition)) return {};
    CSqlRecord& final = *base.GetTableRecord("Evenement");
    final.SetNull("Type_depart"); // its start order is still to be chosen
    final.SetString("Nom", FinalName(base));
    for (const char* column : {"Type_depart", "Nom"})
        if (!base.driver.UpdateCell(*base.GetTable("Evenement"), -1, column)) return {};
    if (!KeepOneRun(base)) return {};
    return KeepQualified(base, results, columns);
}

}

int MakeFinal(CBase& base, int competition)
{
    std::optional<int> nbBoats;
    {
        Transaction transaction(base.driver);
        const int final = base.DuplicateEvenement(competition, true);
        if (final >= 0) nbBoats = TurnIntoFinal(base);
        if (nbBoats.value_or(0) > 0 && transaction.Commit()) {
            base.InitCurrentEvent();
            return final;
        }
    }
    base.SelectEvenement(competition);
    base.InitCurrentEvent();
    if (nbBoats == 0)
        Notify("Aucun bateau n'est qualifié : cette compétition n'a pas encore de classement, ou tous les nombres de "
               "qualifiés sont nuls !" +
                   AdviseOnMissingRun(base),
            "Information Course");
    return -1;
}

// ---- Who is called up

static QString OfRoundBefore(const CBase& base)
{
    return QString(" From Resultat_Qualif Where Code_evenement = %1 And Code_qualif = 1").arg(base.GetIdEvenement());
}

QString FindEliminated(CBase& base, const CSqlRecord& boat)
{
    const auto eliminated = base.driver.SelectTable(
        "Select Code_coureur, Bateau" + OfRoundBefore(base) +
        " And Code_categorie = " + SqlText(boat.GetString("Code_categorie")) +
        QString(" And Code_coureur Not In (Select Code_coureur From Resultat Where Code_evenement = %1)")
            .arg(base.GetIdEvenement()));
    for (int row = 0; eliminated && row < eliminated->GetNbRows(); ++row)
        if (IsSamePerson(eliminated->GetCell(row, "Bateau"), boat.GetString("Bateau")))
            return eliminated->GetCell(row, "Code_coureur");
    return {};
}

void TakeFormerEntry(CBase& base, CSqlRecord& boat)
{
    CSqlRecord former = *base.GetTableRecord("Resultat_Qualif");
    if (!base.driver.Select(
            "Select *" + OfRoundBefore(base) + " And Code_coureur = " + SqlText(boat.GetString("Code_coureur")),
            former))
        return;
    const auto take = [&](const char* column) { former[column]->CopyTo(boat[column].GetData()); };
    for (const char* column : {"Point",
             "Code_age",
             "Age",
             "Code_categorie",
             "Categorie",
             "Division",
             "Equipe",
             "Critere",
             "Sexe",
             "An",
             "Info"})
        if (boat.IsNull(column)) take(column);
    if (boat.IsNull("Club") || BareCode(boat.GetString("Club")) == BareCode(former.GetString("Club")))
        TakePlaces(former, boat);
    for (const char* column : {"Code_pays", "Nation"})
        if (boat.GetString(column) == "FRA") take(column); // which it is when none is entered

    const int bib = former.GetLong("Dossard");
    const QString wearers = QString("Select Count(*) From Resultat Where Code_evenement = %1 And Dossard = %2");
    if (boat.GetLong("Dossard") < 1 && bib > 0 &&
        base.driver.SelectInt(wearers.arg(base.GetIdEvenement()).arg(bib)) == 0)
        boat.SetLong("Dossard", bib);
}

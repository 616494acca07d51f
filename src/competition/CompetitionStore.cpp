#include "competition/CompetitionStore.h"
#include "competition/ChangedColumns.h"
#include "core/Notify.h"
#include "data/values/SqlText.h"
#include "results/SaveResults.h"
#include <algorithm>

void StartCompetition(CBase& base, const QString& activity, const QString& label)
{
    for (const char* name : {"Evenement", "Epreuve", "Epreuve_Freestyle"}) base.GetTableRecord(name)->SetNull();
    for (const char* name :
        {"Epreuve_Freestyle_Categorie", "Epreuve_Manche", "Epreuve_Manche_Categorie", "Evenement_Intervenant"}) {
        base.GetTableRecord(name)->SetNull();
        base.GetTable(name)->RemoveAllRows();
    }
    CSqlRecord& competition = *base.GetTableRecord("Evenement");
    competition.SetString("Code_activite", activity);
    competition.SetString("Activite", label);
}

static bool IsNew(const CBase& base) { return base.GetIdEpreuve() < 0; }

int GetNbMarks(const CBase& base)
{
    const CSqlRecord& race = *base.GetTableRecord("Epreuve");
    return race.GetLong("Nombre_de_penalite") * std::max(race.GetLong("Nombre_de_bateau"), 1);
}

int CountLeftOut(const CBase& base)
{
    const int nbRuns = base.GetTableRecord("Epreuve")->GetLong("Nombre_de_manche"), nbMarks = GetNbMarks(base);
    if (IsNew(base) || base.GetCodeActivite() == "FRE" || nbRuns < 1) return 0;
    return base.driver.SelectInt(
        QString("Select Count(Distinct Code_coureur) From Resultat_Manche Where Code_evenement = %1 "
                "And ((Code_manche > %2 And Coalesce(Tps_chrono, 0) <> 0) "
                "Or Trim(Replace(Substr(Coalesce(Penalite, ''), %3), '0', '')) <> '')")
            .arg(base.GetIdEvenement())
            .arg(nbRuns)
            .arg(nbMarks + 1));
}

int CountLacking(const CBase& base, int nbMarksBefore)
{
    if (IsNew(base) || GetRaceOptions(base).penalties == 0 || nbMarksBefore < 1) return 0;
    return base.driver.SelectInt(
        QString("Select Count(Distinct Code_coureur) From Resultat_Manche Where Code_evenement = %1 "
                "And Length(Replace(Substr(Penalite, 1, %2), ' ', '')) = %2 "
                "And Length(Replace(Substr(Penalite, 1, %3), ' ', '')) < %3")
            .arg(base.GetIdEvenement())
            .arg(nbMarksBefore)
            .arg(GetNbMarks(base)));
}

bool KeepTotals(CBase& base, int nbMarksBefore)
{
    const int added = GetNbMarks(base) - nbMarksBefore;
    if (nbMarksBefore < 1 || added < 1) return true;
    const QString ofRace = QString(" Where Code_evenement = %1 And ").arg(base.GetIdEvenement());
    Transaction transaction(base.driver);
    const auto known = base.driver.SelectTable(
        "Select Distinct Penalite From Resultat_Manche" + ofRace + QString("Length(Penalite) = %1").arg(nbMarksBefore));
    for (int row = 0; known && row < known->GetNbRows(); ++row) {
        const QString text = known->GetCell(row, 0), longer = text + QString(added, '0');
        if (!text.contains(' ') && !base.driver.Execute("Update Resultat_Manche Set Penalite = " + SqlText(longer) +
                                                        ofRace + "Penalite = " + SqlText(text)))
            return false;
    }
    return known && transaction.Commit();
}

void SetNbRuns(CBase& base, int count)
{
    if (base.GetCodeActivite() == "FRE" && !IsNew(base)) return;
    CSqlTable& runs = *base.GetTable("Epreuve_Manche");
    const int known = runs.GetNbRows();
    runs.SetNbRows(count);
    for (int row = known; row < count; ++row) {
        runs.SetCellInt(row, "Code_manche", row + 1);
        runs.SetCellInt(row, "type_liste_depart", 0);
    }
}

// The levels of a freestyle and the rounds of a challenge have numbers of their own.
QString DescribeMissingRun(CBase& base, int competition, int run)
{
    const int nbRuns = base.driver.SelectInt(
        QString("Select Coalesce(b.Nombre_de_manche, 2) From Evenement a, Epreuve b Where a.Id = %1 And b.Id = %2 And "
                "a.Code_activite Not In ('FRE', 'CHA-CMB')")
            .arg(competition)
            .arg(base.GetFirstEpreuveId(competition)),
        run);
    return run <= nbRuns ? QString() : QString("La course n°%1 n'a pas de manche %2 !").arg(competition).arg(run);
}

QString DescribeUnranked(CBase& base)
{
    const CSqlRecord &competition = *base.GetTableRecord("Evenement"), &type = *base.GetTableRecord("Type");
    const QString level = competition.GetString("Code_niveau"), code = competition.GetString("Code_type_competition");
    const bool isKnown = base.SelectType(base.GetCodeActivite(), level, code);
    if (isKnown && type.GetLong("Methode_calcul") == (base.GetCodeActivite() == "DES" ? 2 : 1)) return {};
    const QString label = isKnown ? type.GetString("Libelle") : QString();
    return "La compétition de Type " + level + " - " + code + " " + (label.isEmpty() ? "" : "(" + label + ") ") +
           "ne peut pas être transférée sur le site FTP !\nType de compétition non pris en compte pour le Classement !";
}

void LoadTypes(CBase& base, const QString& level)
{
    base.driver.LoadTable(*base.GetTable("Type"),
        QString("Select * From Type Where Code_activite = %1 And Code_niveau = %2")
            .arg(SqlText(base.GetCodeActivite()), SqlText(level)));
}

// ---- Options

RaceOptions GetRaceOptions(const CBase& base)
{
    if (IsNew(base)) return {0, base.GetCodeActivite() == "DES", 1, 2, base.GetCodeActivite() == "SLA"};
    const CSqlRecord &competition = *base.GetTableRecord("Evenement"), &race = *base.GetTableRecord("Epreuve");
    const QString format = race.GetString("Format_precision");
    const int decimals = format.isEmpty() || format.contains("%2f") ? 2 : format.contains("%1f");
    return {competition.GetLong("Type_penalite") != 0,
        std::clamp(competition.GetLong("Type_categorie_course"), 0, 2),
        race.GetLong("Presentation_heure_reel") != 0,
        decimals,
        race.GetString("Calcul_Total") == "M"};
}

void SetRaceOptions(CBase& base, const RaceOptions& options)
{
    static constexpr const char* precisions[] = {"[P1000]%s", "[P100]%s.%1f", "[P10]%s.%2f"};
    CSqlRecord &competition = *base.GetTableRecord("Evenement"), &race = *base.GetTableRecord("Epreuve");
    const RaceOptions before = IsNew(base) ? RaceOptions{-1, -1, -1, -1, -1} : GetRaceOptions(base);
    if (options.penalties != before.penalties) competition.SetLong("Type_penalite", options.penalties);
    if (options.categories != before.categories) competition.SetLong("Type_categorie_course", options.categories);
    if (options.groups != before.groups) race.SetLong("Presentation_heure_reel", options.groups);
    if (options.precision != before.precision) race.SetString("Format_precision", precisions[options.precision]);
    if (options.total != before.total) race.SetString("Calcul_Total", options.total ? "M" : "S");
}

bool LacksDecimals(const CBase& base, int precision)
{
    static constexpr int steps[] = {1000, 100, 10};
    const int before = GetRaceOptions(base).precision;
    if (IsNew(base) || precision <= before) return false;
    const QString query =
        "Select Max(Tps_chrono % %1) From Resultat_Manche Where Tps_chrono > 0 And Code_evenement = %2";
    return base.driver.SelectInt(query.arg(steps[before]).arg(base.GetIdEvenement()), -1) == 0;
}

ChallengeOptions GetChallengeOptions(const CBase& base)
{
    if (IsNew(base)) return {1, ChallengeOptions::Challenge, 0};
    const CSqlRecord& race = *base.GetTableRecord("Epreuve");
    return {race.GetLong("Presentation_heure_reel") != 0,
        race.GetString("Reserve2") == "CMB" ? ChallengeOptions::Combined : ChallengeOptions::Challenge,
        race.GetLong("Dossard_couleur_freestyle") != 0};
}

void SetChallengeOptions(CBase& base, const ChallengeOptions& options)
{
    CSqlRecord &competition = *base.GetTableRecord("Evenement"), &race = *base.GetTableRecord("Epreuve");
    const ChallengeOptions before = IsNew(base) ? ChallengeOptions{-1, -1, -1} : GetChallengeOptions(base);
    if (options.categories != before.categories) race.SetLong("Presentation_heure_reel", options.categories);
    if (options.kind != before.kind) race.SetString("Reserve2", options.kind == options.Combined ? "CMB" : "CHA");
    if (options.sum != before.sum) race.SetLong("Dossard_couleur_freestyle", options.sum);
    if (!IsNew(base)) return;

    for (const char* column : {"Code_entite", "Code_origine"}) {
        competition.SetString(column, "QZV");
        race.SetString(column, "Orpa");
    }
    race.SetString("Code_activite", "CHA-CMB");
    race.SetString("Sexe", "T");
    static_cast<CSqlGenericDate&>(race["Date_epreuve"].GetData()).SetNow();
}

// ---- Storing

// Inserts the current record of a table when it has no number yet.
static bool StoreRecord(CBase& base, const char* name)
{
    const CSqlTable& table = *base.GetTable(name);
    CSqlRecord& record = *base.GetTableRecord(name);
    if (!record.IsNull("Id")) return base.driver.UpdateRow(table);
    if (!base.driver.InsertRow(table)) return false;
    record.SetLong("Id", base.driver.GetLastInsertId());
    return true;
}

// The loaded rows take the place of those that the database has.
static bool ReplaceRows(CBase& base, const char* name, const char* key, int owner)
{
    CSqlTable& table = *base.GetTable(name);
    for (int row = 0; row < table.GetNbRows(); ++row) table.SetCellInt(row, key, owner);
    return base.driver.Execute(QString("Delete From %1 Where %2 = %3").arg(name, key).arg(owner)) &&
           base.driver.InsertAllRows(table);
}

// Another station may be setting the start times. So the runs are written only when their number has changed.
static bool HasStoredRuns(CBase& base, int race)
{
    return base.driver.SelectInt("Select Count(*) From Epreuve_Manche Where Code_epreuve = " + QString::number(race)) ==
           base.GetTable("Epreuve_Manche")->GetNbRows();
}

// By what a challenge gives its points; empty when it gives none.
static QString GetPointsRule(CBase& base)
{
    const auto rule = base.driver.SelectTable(
        QString("Select Coalesce(a.Presentation_heure_reel, 0), a.Reserve1 From Epreuve a, Evenement b Where a.Id = %1 "
                "And b.Id = a.Id_evenement And b.Code_activite = 'CHA-CMB' And Coalesce(a.Reserve2, '') <> 'CMB'")
            .arg(base.GetIdEpreuve()));
    return rule && rule->GetNbRows() ? rule->RowText(0, "|") : QString();
}

static bool StoreAll(CBase& base)
{
    if (!StoreRecord(base, "Evenement")) return false;
    const CSqlRecord& competition = *base.GetTableRecord("Evenement");
    const int id = competition.GetLong("Id");

    CSqlRecord& race = *base.GetTableRecord("Epreuve");
    race.SetLong("Id_evenement", id);
    const auto complete = [&](const char* column, const QString& text) {
        if (IsNew(base) && race.IsNull(column)) race.SetString(column, text);
    };
    complete("Sexe", "-");
    complete("Nom", ".");
    complete("Date_epreuve", competition.GetString("Date_debut"));
    complete("Date_epreuve", "01/01/1980");
    const QString formerRule = GetPointsRule(base);
    if (!StoreRecord(base, "Epreuve")) return false;
    const QString rule = GetPointsRule(base);
    if (!rule.isEmpty() && rule != formerRule && !GiveChallengePoints(base, id)) return false;

    const int raceId = race.GetLong("Id");
    return (HasStoredRuns(base, raceId) || ReplaceRows(base, "Epreuve_Manche", "Code_epreuve", raceId)) &&
           ReplaceRows(base, "Evenement_Intervenant", "Code_evenement", id);
}

bool StoreCompetition(CBase& base)
{
    CSqlRecord &competition = *base.GetTableRecord("Evenement"), &race = *base.GetTableRecord("Epreuve");
    const bool isNew = competition.IsNull("Id"), hasNewRace = race.IsNull("Id");
    Transaction transaction(base.driver);
    if (StoreAll(base) && transaction.Commit()) return true;
    if (isNew) competition.SetNull("Id"); // numbers that the database does not know
    if (hasNewRace) race.SetNull("Id");
    return false;
}

// ---- Beside another station

bool ReadAgain(CBase& base)
{
    CSqlRecord& competition = *base.GetTableRecord("Evenement");
    const CSqlRecord known = competition;
    const Reading reading(base.driver);
    if (base.SelectEvenement(base.GetIdEvenement())) return base.InitCurrentEvent();
    known.CopyValuesTo(competition);
    if (reading.IsWhole()) Notify("Cette course a été supprimée sur un autre poste.", "Information Course");
    return false;
}

static QStringList ListRows(const CSqlTable& table)
{
    QStringList rows;
    for (int row = 0; row < table.GetNbRows(); ++row) rows << table.RowText(row, "|");
    return rows;
}

static bool TakeOthersChanges(CBase& base, const CBase& before)
{
    CBase stored(base);
    if (!ReadAgain(stored)) return false;
    for (const char* name : {"Evenement", "Epreuve"}) {
        CSqlRecord &edited = *base.GetTableRecord(name), &merged = *stored.GetTableRecord(name);
        for (const QString& column : FindChanged(*before.GetTableRecord(name), edited))
            edited[column]->CopyTo(merged[column].GetData());
        merged.CopyValuesTo(edited);
    }
    *base.GetTable("Epreuve_Manche") = *stored.GetTable("Epreuve_Manche");
    CSqlTable& officials = *base.GetTable("Evenement_Intervenant");
    if (ListRows(officials) == ListRows(*before.GetTable("Evenement_Intervenant")))
        officials = *stored.GetTable("Evenement_Intervenant");
    return true;
}

bool StoreChanges(CBase& base, const CBase& before)
{
    if (!IsNew(base) && !TakeOthersChanges(base, before)) return false;
    const auto nbRuns = [](const CBase& of) { return of.GetTableRecord("Epreuve")->GetLong("Nombre_de_manche"); };
    if (nbRuns(base) != nbRuns(before)) SetNbRuns(base, nbRuns(base));
    return StoreCompetition(base);
}

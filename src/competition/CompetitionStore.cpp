#include "competition/CompetitionStore.h"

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

void SetNbRuns(CBase& base, int count)
{
    CSqlTable& runs = *base.GetTable("Epreuve_Manche");
    const int known = runs.GetNbRows();
    runs.SetNbRows(count);
    for (int row = known; row < count; ++row) {
        runs.SetCellInt(row, "Code_manche", row + 1);
        runs.SetCellInt(row, "type_liste_depart", 0);
    }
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

static bool StoreAll(CBase& base)
{
    if (!StoreRecord(base, "Evenement")) return false;
    const CSqlRecord& competition = *base.GetTableRecord("Evenement");
    const int id = competition.GetLong("Id");

    CSqlRecord& race = *base.GetTableRecord("Epreuve");
    race.SetLong("Id_evenement", id);
    const auto complete = [&](const char* column, const QString& text) {
        if (race.IsNull(column)) race.SetString(column, text);
    };
    complete("Sexe", "-");
    complete("Nom", ".");
    complete("Date_epreuve", competition.GetString("Date_debut"));
    complete("Date_epreuve", "01/01/1980");
    if (!StoreRecord(base, "Epreuve")) return false;

    const int raceId = race.GetLong("Id");
    return ReplaceRows(base, "Epreuve_Manche", "Code_epreuve", raceId) &&
           ReplaceRows(base, "Epreuve_Manche_Categorie", "Id", raceId) &&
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

// ---- Officials

JudgeCheck CheckChiefJudge(CBase& base, int licence, const QString& activity, const QString& level)
{
    if (!base.SelectJuge(licence, activity)) return JudgeCheck::NotListed;
    const CSqlRecord& judge = *base.GetTableRecord("Liste_Juge");
    const bool isNational = judge.GetString("Flag_national") == "O" || judge.GetString("Flag_international") == "O";
    const bool mustBe = activity == "SLA" ? QStringList{"REG", "NAT", "INT"}.contains(level) : level == "NAT";
    return mustBe && !isNational ? JudgeCheck::TooLow : JudgeCheck::Sufficient;
}

#include "results/SaveResults.h"
#include "results/BoatUpdates.h"
#include "results/Ranks.h"
#include "results/RunWriters.h"
#include "results/StartOrder.h"
#include <QSet>

// ---- Ranks and times

namespace {

/// A column of the database and the one here whose values it takes.
using ColumnToSave = std::pair<const char*, int>;

// The rows of its boats, or those of one run.
QString OfRun(const CSqlTableChrono& results, int run = 0)
{
    const QString ofRace = " Where Code_evenement = " + QString::number(results.GetCellInt(0, "Code_evenement"));
    return run < 1 ? ofRace : ofRace + " And Code_manche = " + QString::number(run);
}

bool SaveRows(const CSqlTableChrono& results, int first, int count, const QString& table,
    const std::vector<ColumnToSave>& columns, int run = 0)
{
    if (first < 0 || first + count > results.GetNbRows()) return false;
    QStringList names;
    for (const auto& [name, column] : columns) {
        if (!results.GetColumn(column)) return false;
        names << name;
    }
    CSqlDriver& driver = results.base->driver;
    Transaction transaction(driver);
    BoatUpdates updates(driver, table, OfRun(results, run), names);
    const int boat = results.GetColumnIndex("Code_coureur");
    for (int row = first; row < first + count; ++row) {
        QStringList values;
        for (const auto& [name, column] : columns) values << results.GetCellData(row, column)->GetSqlValue();
        if (!updates.Set(results.GetCell(row, boat), values)) return false;
    }
    return updates.Finish() && transaction.Commit();
}

bool SaveTotals(const CSqlTableChrono& results, int first, int count, int time, int rank, int categoryRank)
{
    return SaveRows(results,
        first,
        count,
        "Resultat",
        {{"Clt", rank}, {"Cltc", categoryRank}, {"Pts", results.GetColumnIndex("Pts")}, {"Tps", time}});
}

}

bool SaveRowResult(const CSqlTableChrono& results, int row)
{
    return SaveTotals(
        results, row, 1, results.GetColumnIndex("Tps"), results.GetColumnIndex("Clt"), results.GetColumnIndex("Cltc"));
}

bool SaveResultsByColumns(const CSqlTableChrono& results, int time, int rank, int categoryRank)
{
    return SaveTotals(results, 0, results.GetNbRows(), time, rank, categoryRank);
}

bool SaveResults(CSqlTableChrono& results)
{
    SortByTime(results, 0);
    return SaveResultsByColumns(
        results, results.GetColumnIndex("Tps"), results.GetColumnIndex("Clt"), results.GetColumnIndex("Cltc"));
}

bool SaveRunResults(const CSqlTableChrono& results, int run)
{
    return SaveRows(results,
        0,
        results.GetNbRows(),
        "Resultat_Manche",
        {{"Clt", results.GetRunColumn("Clt", run)},
            {"Cltc", results.GetRunColumn("Cltc", run)},
            {"Tps", results.GetRunColumn("Tps", run)}},
        run);
}

// A boat that has not started may have no row yet.
static bool AddRunRows(const CSqlTableChrono& results, int run)
{
    return results.base->driver.Execute("Insert Into Resultat_Manche (Code_evenement, Code_coureur, Code_manche) "
                                        "Select Code_evenement, Code_coureur, " +
                                        QString::number(run) + " From Resultat" + OfRun(results) +
                                        " And Code_coureur Not In (Select Code_coureur From Resultat_Manche" +
                                        OfRun(results, run) + ")");
}

bool SaveRunStart(const CSqlTableChrono& results, int run)
{
    std::vector<ColumnToSave> columns{{"Heure_depart", results.GetRunColumn("Heure_depart", run)}};
    if (!HasGivenRanks(results, run)) columns.emplace_back("Rang", results.GetRunColumn("Rang", run));
    Transaction transaction(results.base->driver);
    return AddRunRows(results, run) && SaveRows(results, 0, results.GetNbRows(), "Resultat_Manche", columns, run) &&
           transaction.Commit();
}

// ---- Whole rows

namespace {

/// Columns that go from a row here to the current record of a table of the database.
class CopiedColumns {
public:
    CopiedColumns(const CSqlTableChrono& results, int run, CSqlTable& table, std::initializer_list<const char*> names)
        : results(results)
    {
        for (const char* name : names)
            if (const int column = results.GetRunColumn(name, run); column >= 0)
                columns.emplace_back(column, table.GetColumn(name));
    }
    void Copy(int row) const
    {
        for (const auto& [column, field] : columns) results.GetCellData(row, column)->CopyTo(field->GetData());
    }

private:
    const CSqlTableChrono& results;
    std::vector<std::pair<int, CSqlField*>> columns;
};

// Run 0: of the boat itself.
void SetKeys(CSqlRecord& record, int competition, const QString& boat, int run)
{
    record.SetNull();
    record.SetLong("Code_evenement", competition);
    record.SetString("Code_coureur", boat);
    if (run) record.SetLong("Code_manche", run);
}

// Makes the row with these keys the table's current record, or a new one with nothing but the keys.
void SelectRow(CSqlDriver& driver, CSqlTable& table, int competition, const QString& boat, int run = 0)
{
    CSqlRecord& record = table.GetRecord();
    SetKeys(record, competition, boat, run);
    if (!driver.Select("Select * From " + table.GetName() + table.WhereClause(-1), record))
        SetKeys(record, competition, boat, run);
}

// Of the rounds in which a boat takes part, the latest tells its category, name and club, whenever it was added.
QSet<QString> GetBoatsOfLaterRounds(CBase& base, int challenge, int round)
{
    const auto boats = base.driver.SelectTable(QString(
        "Select Distinct a.Code_coureur From Resultat_Manche a, Epreuve b, Epreuve c Where a.Code_evenement = %1 "
        "And b.Id = a.Code_manche And c.Id = %2 And b.Date_epreuve > c.Date_epreuve")
            .arg(challenge)
            .arg(round));
    QSet<QString> codes;
    for (int row = 0; boats && row < boats->GetNbRows(); ++row) codes << boats->GetCell(row, 0);
    return codes;
}

}

bool SaveRunColumns(const CSqlTableChrono& results, int row, int run, std::initializer_list<const char*> columns)
{
    if (row < 0 || row >= results.GetNbRows()) return false;
    QStringList values;
    for (const char* column : columns) {
        const CSqlData* cell = results.GetCellData(row, results.GetRunColumn(column, run));
        if (!cell) return false;
        values << QString(column) + " = " + cell->GetSqlValue();
    }
    return UpdateRunColumns(results.base->driver, GetBoatRun(results, row, run), values.join(", "));
}

// By the places that the rounds brought.
bool GiveChallengePoints(CBase& base, int challenge, int targetRun)
{
    constexpr int anyOtherPlace = 9999;
    const CSqlTable& grid = *base.LoadPlaceValeur(challenge);
    QString points = "When 0 Then 0", others = "0";
    for (int row = 0; row < grid.GetNbRows(); ++row) {
        const int place = grid.GetCellInt(row, "Place");
        const QString point = QString::number(grid.GetCellInt(row, "Point"));
        if (place == anyOtherPlace) others = point;
        else points += QString(" When %1 Then %2").arg(place).arg(point);
    }
    // A freestyle has places in the categories only.
    const QString place = base.GetPresentationHeureReel(challenge) ? "" : "When Clt > 0 Then Clt ";
    return base.driver.Execute("Update Resultat_Manche Set PtsClt = Case Case " + place +
                               "When Cltc > 0 Then Cltc Else 0 End " + points + " Else " + others +
                               " End Where Code_evenement = " + QString::number(challenge) +
                               (targetRun < 0 ? QString() : " And Code_manche = " + QString::number(targetRun)));
}

bool CopyResultsToChallenge(
    const CSqlTableChrono& results, int run, int targetRun, int competition, const QStringList& codes, bool withPoints)
{
    CBase& base = *results.base;
    const QSet<QString> known = GetBoatsOfLaterRounds(base, competition, targetRun);

    CSqlTable &boats = *base.GetTable("Resultat"), &runs = *base.GetTable("Resultat_Manche");
    const CopiedColumns registration(results, 0, boats, registrationColumns);
    const CopiedColumns result(results,
        run,
        runs,
        {"Tps_chrono",
            "Clt_chrono",
            "Cltc_chrono",
            "Tps",
            "Dsq",
            "Penalite",
            "Clt",
            "Cltc",
            "Pts",
            "PtsClt",
            "Info",
            "Reserve"});

    Transaction transaction(base.driver);
    for (int row = 0; row < results.GetNbRows(); ++row) {
        const QString& boat = codes[row];
        SelectRow(base.driver, boats, competition, boat);
        if (!known.contains(boat)) {
            const CSqlRecord before = boats.GetRecord();
            registration.Copy(row);
            if (boats.GetRecord().GetString("Code_embarcation").isEmpty()) // not every race tells it
                for (const char* column : {"Code_embarcation", "Embarcation"})
                    boats.GetRecord().SetString(column, before.GetString(column));
            for (const char* column : {"Equipe", "Critere"}) // which may have been entered here alone
                if (const QString text = results.GetCell(row, column); !text.isEmpty())
                    boats.GetRecord().SetString(column, text);
        }
        SelectRow(base.driver, runs, competition, boat, targetRun);
        result.Copy(row);
        runs.GetRecord().SetLong("Rang", row + 1);
        if (!base.driver.FlushRow(boats) || !base.driver.FlushRow(runs)) return false;
    }
    return (!withPoints || GiveChallengePoints(base, competition, targetRun)) && transaction.Commit();
}

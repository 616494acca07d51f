#include "results/SaveResults.h"
#include "data/SqlText.h"
#include "results/Ranks.h"

// ---- Ranks and times

static QString BoatClause(const CSqlTableChrono& results, int row)
{
    return QString(" Where Code_evenement = %1 And Code_coureur = ").arg(results.GetCellInt(row, "Code_evenement")) +
           SqlText(results.GetCell(row, "Code_coureur"));
}

static bool SaveRow(const CSqlTableChrono& results, int row, int time, int rank, int categoryRank)
{
    const CSqlData* points = results.GetCellData(row, results.GetColumnIndex("Pts"));
    return points && results.base->driver.Execute(QString("Update Resultat Set Clt = %1, Cltc = %2, Pts = %3, Tps = %4")
                                                      .arg(results.GetCellInt(row, rank))
                                                      .arg(results.GetCellInt(row, categoryRank))
                                                      .arg(points->GetSqlValue())
                                                      .arg(results.GetCellInt(row, time)) +
                                                  BoatClause(results, row));
}

bool SaveRowResult(const CSqlTableChrono& results, int row)
{
    return SaveRow(
        results, row, results.GetColumnIndex("Tps"), results.GetColumnIndex("Clt"), results.GetColumnIndex("Cltc"));
}

bool SaveResultsByColumns(const CSqlTableChrono& results, int time, int rank, int categoryRank)
{
    Transaction transaction(results.base->driver);
    for (int row = 0; row < results.GetNbRows(); ++row)
        if (!SaveRow(results, row, time, rank, categoryRank)) return false;
    return transaction.Commit();
}

bool SaveResults(CSqlTableChrono& results)
{
    SortByTime(results, 0);
    return SaveResultsByColumns(
        results, results.GetColumnIndex("Tps"), results.GetColumnIndex("Clt"), results.GetColumnIndex("Cltc"));
}

bool SaveRunResults(const CSqlTableChrono& results, int run)
{
    const int time = results.GetRunColumn("Tps", run), rank = results.GetRunColumn("Clt", run),
              categoryRank = results.GetRunColumn("Cltc", run);
    Transaction transaction(results.base->driver);
    for (int row = 0; row < results.GetNbRows(); ++row)
        if (!results.base->driver.Execute(QString("Update Resultat_Manche Set Clt = %1, Cltc = %2, Tps = %3")
                                              .arg(results.GetCellInt(row, rank))
                                              .arg(results.GetCellInt(row, categoryRank))
                                              .arg(results.GetCellInt(row, time)) +
                                          BoatClause(results, row) + QString(" And Code_manche = %1").arg(run)))
            return false;
    return transaction.Commit();
}

// ---- Whole rows

static void CopyCell(const CSqlTable& from, int row, const QString& column, CSqlRecord& record, const QString& field)
{
    const CSqlData* cell = from.GetCellData(row, from.GetColumnIndex(column));
    if (CSqlField* target = record.GetField(field); cell && target) cell->CopyTo(target->GetData());
}

// Makes the row with these keys the table's current record, or a new one with nothing but the keys.
static CSqlRecord& SelectRow(CSqlDriver& driver, CSqlTable& table, int competition, const QString& boat, int run = 0)
{
    CSqlRecord& record = table.GetRecord();
    const auto setKeys = [&] {
        record.SetNull();
        record.SetLong("Code_evenement", competition);
        record.SetString("Code_coureur", boat);
        record.SetLong("Code_manche", run);
    };
    setKeys();
    if (!driver.Select("Select * From " + table.GetName() + table.WhereClause(-1), record)) setKeys();
    return record;
}

bool SaveRunStart(const CSqlTableChrono& results, int row, int run)
{
    if (row < 0 || row >= results.GetNbRows()) return false;
    CSqlDriver& driver = results.base->driver;
    CSqlTable& runs = *results.base->GetTable("Resultat_Manche");
    CSqlRecord& record =
        SelectRow(driver, runs, results.GetCellInt(row, "Code_evenement"), results.GetCell(row, "Code_coureur"), run);
    for (const char* column : {"Rang", "Heure_depart"})
        CopyCell(results, row, column + QString::number(run), record, column);
    return driver.FlushRow(runs);
}

bool CopyResultsToChallenge(const CSqlTableChrono& results, int run, int targetRun, int competition, bool withPoints)
{
    CBase& base = *results.base;
    QHash<int, int> points;
    if (withPoints) {
        const CSqlTable& grid = *base.LoadPlaceValeur(competition);
        for (int row = grid.GetNbRows() - 1; row >= 0; --row)
            points[grid.GetCellInt(row, "Place")] = grid.GetCellInt(row, "Point");
    }
    constexpr int anyOtherPlace = 9999;
    const int rank = results.GetRunColumn(base.GetPresentationHeureReel(competition) ? "Cltc" : "Clt", run);
    const QString suffix = run < 1 ? QString() : QString::number(run);

    CSqlTable &boats = *base.GetTable("Resultat"), &runs = *base.GetTable("Resultat_Manche");
    Transaction transaction(base.driver);
    for (int row = 0; row < results.GetNbRows(); ++row) {
        const QString code = results.GetCell(row, "Code_coureur");
        CSqlRecord& boat = SelectRow(base.driver, boats, competition, code);
        for (const char* column : {"Bateau",
                 "Club",
                 "Numero_club",
                 "Comite_dept",
                 "Numero_comite_dept",
                 "Comite_reg",
                 "Numero_comite_reg",
                 "Point",
                 "Code_embarcation",
                 "Embarcation",
                 "Code_age",
                 "Age",
                 "Code_categorie",
                 "Categorie",
                 "Division",
                 "Equipe",
                 "Critere"})
            CopyCell(results, row, column, boat, column);

        CSqlRecord& result = SelectRow(base.driver, runs, competition, code, targetRun);
        result.SetLong("Rang", row + 1);
        for (const char* column : {"Tps_chrono",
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
                 "Reserve"})
            CopyCell(results, row, column + suffix, result, column);
        if (const int place = results.GetCellInt(row, rank); withPoints)
            result.SetDouble("PtsClt", place < 1 ? 0 : points.value(place, points.value(anyOtherPlace)));
        if (!base.driver.FlushRow(boats) || !base.driver.FlushRow(runs)) return false;
    }
    return transaction.Commit() && base.driver.FlushTables();
}

#include "results/Qualification.h"
#include "core/Number.h"
#include "data/ExportName.h"
#include "data/values/SqlText.h"
#include "results/Penalties.h"
#include "results/Ranks.h"

// ---- Times as a line

QString RunTimeLine(int raw, const QString& penalty, int time)
{
    const QString format = "[P10]%xs,%2f";
    return FormatChrono(raw, format).rightJustified(7) + " +" + penalty.rightJustified(4) + " =" +
           FormatChrono(time, format).rightJustified(7);
}

static void BuildTexts(CSqlTableChrono& results, const QString& column, const QString& rawColumn,
    const QString& timeColumn, const std::function<QString(int row)>& penalty)
{
    if (results.GetColumn(column)) return;
    const int text = results.AddColumn({CSqlChar(30), column}), raw = results.GetColumnIndex(rawColumn),
              time = results.GetColumnIndex(timeColumn);
    for (int row = 0; row < results.GetNbRows(); ++row) {
        const int value = results.GetCellInt(row, time);
        const QString added = penalty(row); // empty where there are no gates
        results.SetCellString(row,
            text,
            value > 0 && !added.isEmpty() ? RunTimeLine(results.GetCellInt(row, raw), added, value)
                                          : results.GetCell(row, time).rightJustified(20).leftJustified(22));
    }
}

void BuildRunTimeText(CSqlTableChrono& results, int run)
{
    const QString number = QString::number(run);
    const int penalty = results.GetRunColumn("PenaM", run);
    BuildTexts(results, "@STRING_TPS" + number, "Tps_chrono" + number, "Tps" + number, [&](int row) {
        return results.GetCell(row, penalty);
    });
}

static QString RoundColumn(int round, const char* column, int run = 0)
{
    return QString("@QUALIF%1_%2").arg(round).arg(column) + (run > 0 ? QString::number(run) : "");
}

void BuildQualificationRunText(CSqlTableChrono& results, int round, int run)
{
    const int penalty = results.GetColumnIndex(RoundColumn(round, "PENALITE", run));
    BuildTexts(results,
        QString("@STRING_QUALIF%1_TPS%2").arg(round).arg(run),
        RoundColumn(round, "TPS_CHRONO", run),
        RoundColumn(round, "TPS", run),
        [&](int row) {
            int sum = 0;
            for (const QChar gate : results.GetCell(row, penalty)) sum += PenaltyOf(gate).value_or(0);
            return QString::number(sum);
        });
}

// ---- Rounds

static constexpr struct {
    const char *stored, *column;
} archived[] = {
    {"Tps", "TPS"}, {"Tps_chrono", "TPS_CHRONO"}, {"Penalite", "PENALITE"}, {"Clt", "CLT"}, {"Cltc", "CLTC"}};

static void AddQualificationColumns(CSqlTableChrono& results, const QString& prefix, const QString& run = {})
{
    if (results.GetColumn(prefix + "_TPS" + run)) return;
    for (const auto& [stored, column] : archived) {
        const CSqlField* like = results.GetColumn(stored);
        const QString name = prefix + "_" + column + run, format = like->GetFormat();
        if (column == QString("PENALITE")) results.AddColumn({CSqlString(), name, format, {}, like->GetWidth()});
        else if (QString(column).startsWith("CLT")) results.AddColumn({CSqlClt(), name, format});
        else results.AddColumn({CSqlChrono(), name, format});
    }
}

// Copies the archived rows into the columns of their round; `missing` answers the row of a boat that the table lacks.
static void Copy(CSqlTableChrono& results, const CSqlTable& rows, const QString& prefix, const QString& run,
    const std::function<int(int)>& missing)
{
    const QHash<QString, int> known = results.GetRowsByCode();
    const int code = rows.GetColumnIndex("Code_coureur");
    for (int i = 0; i < rows.GetNbRows(); ++i) {
        int row = known.value(rows.GetCell(i, code), -1);
        if (row < 0) row = missing(i);
        if (row < 0) continue;
        for (const auto& [stored, column] : archived)
            rows.GetCellData(i, rows.GetColumnIndex(stored))
                ->CopyTo(*results.GetCellData(row, results.GetColumnIndex(prefix + "_" + column + run)));
        results.SetCellNull(row, prefix + "_TPS" + run, false); // also without a time it was in this round
    }
}

static constexpr const char* eliminatedColumn = "@QUALIF_ELIMINE"; // 1 for who is not in this round

static int AddEliminated(CSqlTableChrono& results, CSqlTable& rows, int row)
{
    rows.CopyRowToRecord(row);
    CSqlRecord boat = results.GetRecord();
    boat.SetNull();
    rows.GetRecord().CopyValuesByNameTo(boat);
    for (const char* column : {"Tps", "Clt", "Cltc", "Tps_chrono", "Clt_chrono", "Cltc_chrono", "Critere"})
        boat.SetNull(column);
    boat.SetLong(eliminatedColumn, 1);
    return results.AddRow(boat);
}

static void LoadRound(CSqlTableChrono& results, int round)
{
    CBase& base = *results.base;
    const QString prefix = QString("@QUALIF%1").arg(round), ofRound = QString("And Code_qualif = %1").arg(round);
    AddQualificationColumns(results, prefix);
    base.LoadEventTable("Resultat_Qualif", -1, ofRound);
    CSqlTable& boats = *base.GetTable("Resultat_Qualif");
    Copy(results, boats, prefix, {}, [&](int i) { return AddEliminated(results, boats, i); });

    const int nbRuns =
        base.driver.SelectInt(QString("Select Max(Code_manche) From Resultat_Manche_Qualif Where Code_evenement = %1 ")
                                  .arg(base.GetIdEvenement()) +
                              ofRound);
    for (int run = 1; run <= nbRuns; ++run) {
        const QString number = QString::number(run);
        AddQualificationColumns(results, prefix, number);
        base.LoadEventTable("Resultat_Manche_Qualif", -1, ofRound + " And Code_manche = " + number);
        Copy(results, *base.GetTable("Resultat_Manche_Qualif"), prefix, number, [](int) { return -1; });
        BuildQualificationRunText(results, round, run);
    }
}

void ComputeQualification(CSqlTableChrono& results)
{
    CBase& base = *results.base;
    // Whoever takes part in this round stands before the eliminated, also while he has no time.
    if (!results.GetColumn(eliminatedColumn)) results.AddColumn({CSqlLong(0), eliminatedColumn});
    const int best = results.GetColumnIndex("@BEST_TIME"), eliminated = results.GetColumnIndex(eliminatedColumn);
    for (int row = 0; row < results.GetNbRows(); ++row)
        if (!results.GetCellInt(row, eliminated)) results.SetCellNull(row, best, false);

    const int nbRounds = GetNbRoundsBefore(base);
    for (int round = 1; round <= nbRounds; ++round) LoadRound(results, round);
    ApplyFilterAndRank(results); // a round has every boat, also those that the user does not want to see
    AddQualificationColumns(results, "@QUALIF_FINAL");

    // The final time keeps the order of the rounds: 100 seconds more for each round back.
    const int final = results.GetColumnIndex("@QUALIF_FINAL_TPS");
    QString order = QString(eliminatedColumn) + ",@BEST_TIME";
    std::vector<int> times;
    for (int round = 1; round <= nbRounds; ++round) {
        order += "," + RoundColumn(round, "TPS");
        times.push_back(results.GetColumnIndex(RoundColumn(round, "TPS")));
    }
    for (int row = 0; row < results.GetNbRows(); ++row) {
        int time = results.GetCellInt(row, best);
        for (size_t i = 0; i < times.size() && !time; ++i)
            if (const int before = results.GetCellInt(row, times[i]))
                time = before > 0 ? Saturated(before + qint64(i + 1) * 100000) : before;
        results.SetCellInt(row, final, time);
    }

    results.SetRanking(results.GetColumnIndex("@QUALIF_FINAL_CLT"), order, false);
    BuildCategoryList(results); // with those that were eliminated altogether
    const CSqlTable* categories = base.GetTable("CritereEvenement");
    for (int row = 0; row < categories->GetNbRows(); ++row)
        results.SetRanking(results.GetColumnIndex("@QUALIF_FINAL_CLTC"),
            order,
            false,
            "Code_categorie = " + SqlText(categories->GetCell(row, 0)));
}

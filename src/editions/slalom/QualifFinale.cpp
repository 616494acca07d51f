#include "editions/slalom/QualifFinale.h"
#include "core/Places.h"

// ---- Who stayed behind

static std::optional<CSqlTable> LoadQualifyingCompetition(const CBase& final)
{
    const CSqlRecord& competition = *final.GetTableRecord("Evenement");
    if (competition.IsNull("Code_evt_qualif")) return {};
    CBase base(final);
    if (!base.SelectEvenement(competition.GetLong("Code_evt_qualif"))) return {};
    CSqlTableChrono qualifying;
    qualifying.LoadEveryBoat(base);
    return CSqlTable(qualifying);
}

// As it was stored: the final may have other gates, so nothing is computed anew.
static CSqlTable LoadLastRound(const CSqlTableChrono& final)
{
    CBase& base = *final.base;
    CSqlTableChrono round(*final.CopyStructure());
    base.LoadEventTable("Resultat_Qualif", -1, "And Code_qualif = 1");
    CSqlTable& boats = *base.GetTable("Resultat_Qualif");
    for (int row = 0; row < boats.GetNbRows(); ++row) {
        boats.CopyRowToRecord(row);
        round.GetRecord().SetNull();
        boats.GetRecord().CopyValuesByNameTo(round.GetRecord());
        round.AddRow();
    }

    const QHash<QString, int> rows = round.GetRowsByCode();
    for (int run = 1; run <= final.nbRuns; ++run) {
        base.LoadEventTable("Resultat_Manche_Qualif", -1, QString("And Code_qualif = 1 And Code_manche = %1").arg(run));
        const CSqlTable& runs = *base.GetTable("Resultat_Manche_Qualif");
        const int code = runs.GetColumnIndex("Code_coureur");
        for (int from = 0; from < runs.GetNbColumns(); ++from)
            for (int i = 0, to = round.GetRunColumn(runs.GetColumnName(from), run); i < runs.GetNbRows(); ++i)
                if (CSqlData* cell = round.GetCellData(rows.value(runs.GetCell(i, code), -1), to))
                    runs.GetCellData(i, from)->CopyTo(*cell);

        const int raw = round.GetRunColumn("Tps_chrono", run), time = round.GetRunColumn("Tps", run),
                  penalty = round.GetRunColumn("PenaM", run);
        for (int row = 0; row < round.GetNbRows(); ++row)
            if (round.GetCellInt(row, time) > 0)
                round.SetCellInt(row, penalty, (round.GetCellInt(row, time) - round.GetCellInt(row, raw)) / 1000);
    }
    return CSqlTable(round);
}

CSqlTable LoadNonFinalists(const CSqlTableChrono& final)
{
    std::optional<CSqlTable> boats = LoadQualifyingCompetition(*final.base);
    if (!boats) boats = LoadLastRound(final);
    const QHash<QString, int> finalists = final.GetRowsByCode();
    const int code = boats->GetColumnIndex("Code_coureur");
    for (int row = boats->GetNbRows() - 1; row >= 0; --row)
        if (finalists.contains(boats->GetCell(row, code))) boats->RemoveRowAt(row);
    return *boats;
}

// ---- Their ranks

static void RankFinalists(CSqlTable& final, CSqlTable::Group category, int rank)
{
    const int total = final.GetColumnIndex("Tps"), firstRun = final.GetColumnIndex("Tps1");
    const auto standing = [&](int row) {
        const int time = final.GetCellInt(row, total);
        return time > 0 ? std::pair(time, 0) : std::pair(0, final.GetCellInt(row, firstRun));
    };
    if (standing(category.first) <= std::pair(0, 0)) return; // nobody wins without a time
    Places places;
    for (int row = category.first; row <= category.last; ++row)
        final.SetCellInt(row, rank, places.Next(standing(row) == standing(row - 1)));
}

static void AppendQualifNonFinalists(CSqlTable& final, CSqlTable::Group finalists, int rank, CSqlTable& others)
{
    const QString category = final.GetCell(finalists.first, "Code_categorie");
    if (category.isEmpty()) return;
    const int code = others.GetColumnIndex("Code_categorie"), total = others.GetColumnIndex("Tps"),
              nbFinalists = finalists.last - finalists.first + 1;
    Places places;
    for (int row = 0, position = finalists.last + 1, before = 0; row < others.GetNbRows(); ++row) {
        const int time = others.GetCellInt(row, total);
        if (time <= 0 || others.GetCell(row, code) != category) continue;
        others.CopyRowToRecord(row);
        final.GetRecord().SetNull();
        others.GetRecord().CopyValuesByNameTo(final.GetRecord());
        final.InsertRowAt(position, final.GetRecord());
        final.SetCellInt(position++, rank, nbFinalists + places.Next(time == std::exchange(before, time)));
    }
}

void ComputeQualifFinaleRanks(CSqlTableChrono& final, const CSqlTable* nonFinalists, const QString& order)
{
    const int rank = final.GetColumnIndex("@CLTC_QUALIFFINALE");
    if (rank < 0) return;
    CSqlTable others = nonFinalists ? *nonFinalists : CSqlTable();
    others.OrderBy(order);
    const std::vector<CSqlTable::Group> categories = final.GroupBy({final.GetColumnIndex("Code_categorie")});
    for (auto category = categories.rbegin(); category != categories.rend(); ++category) { // the others stay in place
        RankFinalists(final, *category, rank);
        AppendQualifNonFinalists(final, *category, rank, others);
    }
}

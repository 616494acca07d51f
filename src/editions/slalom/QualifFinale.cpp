#include "editions/slalom/QualifFinale.h"
#include "core/Places.h"
#include "results/BoatCategories.h"
#include "results/FinalRun.h"
#include "results/ListOrder.h"
#include <QSet>
#include <ranges>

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

// ---- The standing

static const char* const roundColumn = "@TOUR"; // how far a boat came
enum Round { Finalist = 1, SemiFinalist, Qualification };
static int RoundOf(const CSqlTable& boats, int row) { return boats.GetCellInt(row, boats.GetColumnIndex(roundColumn)); }

static void AddNonFinalists(CSqlTableChrono& final, CSqlTable others)
{
    const int category = final.GetColumnIndex("Code_categorie");
    QSet<QString> categories;
    for (int row = 0; row < final.GetNbRows(); ++row) categories << BareCode(final.GetCell(row, category));
    for (int row = 0; row < others.GetNbRows(); ++row) {
        others.CopyRowToRecord(row);
        const CSqlRecord& boat = others.GetRecord();
        if (boat.GetLong("Tps") <= 0 || !categories.contains(BareCode(boat.GetString("Code_categorie")))) continue;
        final.GetRecord().SetNull();
        boat.CopyValuesByNameTo(final.GetRecord());
        final.GetRecord().SetLong(roundColumn, Qualification);
        final.AddRow();
    }
    UniteCategories(*final.base, final);
}

// A finalist who gave up is behind those with a time. Who is disqualified has no place, and still counts for those behind.
static void RankRounds(CSqlTableChrono& final, int rank)
{
    const int category = final.GetColumnIndex("Code_categorie"), total = final.GetColumnIndex("Tps"),
              firstRun = final.GetColumnIndex("Tps1");
    const auto standing = [&](int row) {
        const int time = final.GetCellInt(row, total);
        return std::pair(time, time > 0 ? 0 : final.GetCellInt(row, firstRun));
    };
    const auto hasTime = [&](int row) {
        return final.GetCellInt(row, total) > 0 || final.GetCellInt(row, firstRun) > 0 || IsUnderway(final, row, 0);
    };
    const auto hasPlace = [&](int row) {
        const int time = final.GetCellInt(row, total);
        if (time == ChronoNone) return IsUnderway(final, row, 0);
        return time > 0 || (RoundOf(final, row) == Finalist && GetChronoClass(time) != ChronoDisqualified);
    };
    for (const auto [begin, end] : final.GroupBy({category})) {
        if (std::ranges::none_of(std::views::iota(begin, end + 1), hasTime)) continue; // nobody wins without one
        int ahead = 0;
        Places places;
        for (int row = begin; row <= end; ++row) {
            const bool isNewRound = row > begin && RoundOf(final, row) != RoundOf(final, row - 1);
            if (isNewRound) {
                ahead = row - begin;
                places = {};
            }
            const int place = places.Next(row > begin && standing(row) == standing(row - 1));
            if (hasPlace(row)) final.SetCellInt(row, rank, ahead + place);
        }
    }
}

void ComputeQualifFinaleRanks(CSqlTableChrono& final, const CSqlTable* nonFinalists)
{
    const int rank = final.GetColumnIndex("@CLTC_QUALIFFINALE");
    if (rank < 0) return;
    const int reached = final.AddColumn({CSqlLong(Finalist), roundColumn});
    for (int row = 0; row < final.GetNbRows(); ++row)
        if (IsEliminated(final, row)) final.SetCellInt(row, reached, SemiFinalist);
    if (nonFinalists) AddNonFinalists(final, *nonFinalists);
    OrderAsRead(final, QString("Code_categorie,%1,Tps,Tps1,Dossard").arg(roundColumn));
    RankRounds(final, rank);
}

QString DescribeRound(const CSqlTable& boats, int row)
{
    const int round = boats.GetColumn(roundColumn) ? RoundOf(boats, row) : Finalist;
    return round == SemiFinalist    ? "éliminés en demi-finale"
           : round == Qualification ? "éliminés en qualification"
                                    : "";
}

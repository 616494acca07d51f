#include "editions/freestyle/RunDetail.h"
#include "data/values/SqlText.h"
#include "timing/freestyle/NotationTable.h"

static constexpr int organiserBonus = 999999;

static std::optional<int> NumberAt(const CSqlTable& table, int row, int column)
{
    return table.IsCellNull(row, column) ? std::nullopt : std::optional(table.GetCellInt(row, column));
}

static CSqlTable ReadNumbers(CBase& base, const QStringList& columns, const QString& from)
{
    CSqlTable table;
    for (const QString& name : columns) table.AddColumn({CSqlLong(), name});
    base.driver.LoadTable(table, "Select " + columns.join(", ") + " From " + from);
    return table;
}

static std::vector<RunDetail::Move> ReadMoves(CBase& base, const QString& name)
{
    CSqlTable table = *base.GetTable(name);
    base.driver.LoadTable(table, "Select * From " + name);
    table.OrderBy("Libelle,Code");
    const int code = table.GetColumnIndex("Code"), label = table.GetColumnIndex("Libelle"),
              points = table.GetColumnIndex("Points");
    std::vector<RunDetail::Move> moves;
    for (int row = 0; row < table.GetNbRows(); ++row)
        moves.push_back({table.GetCellInt(row, code), table.GetCell(row, label), NumberAt(table, row, points)});
    return moves;
}

// A judge who gave nothing has no row, or that of a file, which is empty. False: nobody gave anything.
static bool ReadJudges(CBase& base, const QString& ofRun, std::vector<RunDetail::Judge>& judges)
{
    const QString where = ofRun + " And Code_juge Between 1 And " + QString::number(judges.size());
    const CSqlTable given = ReadNumbers(base,
        {"Code_juge", "Entry_move", "Fluidite", "Bonus_spectacle", "Total_run_juge"},
        "Resultat_manche_run_juges" + where +
            " And Coalesce(Entry_move, Fluidite, Bonus_spectacle, Total_run_juge) Is Not Null");
    for (int row = 0; row < given.GetNbRows(); ++row) {
        const auto cell = [&](int column) { return given.GetCellInt(row, column); };
        judges[size_t(cell(0) - 1)] = {{}, cell(1), cell(2), NumberAt(given, row, 3), double(cell(4))};
    }
    const CSqlTable marks = ReadNumbers(
        base, {"Code_juge", "Code_figure", "Code_bonus", "Gauche", "Droit"}, "Resultat_manche_run_figure" + where);
    for (int row = 0; row < marks.GetNbRows(); ++row) {
        const auto cell = [&](int column) { return marks.GetCellInt(row, column); };
        judges[size_t(cell(0) - 1)].marks[{cell(1), cell(2)}] = {cell(3) == 1, cell(4) == 1};
    }
    return given.GetNbRows() + marks.GetNbRows() > 0;
}

RunDetail::RunDetail(CBase& base, const QString& boat, int phase, int run)
    : figures(ReadMoves(base, "Freestyle_Figures")), bonuses(ReadMoves(base, "Freestyle_Bonus"))
{
    NotationTable notes;
    notes.ReadEveryBoat(base);
    const CSqlTable& race = *base.GetTable("Epreuve_Freestyle");
    if (!race.IsCellNull(0, "Bonus_Organisateur"))
        bonuses.push_back({organiserBonus, race.GetCell(0, "Libelle_Bonus_Organisateur")});

    const int nbJudges = NumberAt(race, 0, race.GetColumnIndex("Nb_juges_variete")).value_or(notes.settings.nbJudges);
    judges.resize(size_t(std::clamp(nbJudges, 0, JudgingSettings::mostJudges)));
    const QString ofRun =
        QString(" Where Code_evenement = %1 And Code_manche = %2 And Code_run = %3 And Code_coureur = ")
            .arg(base.GetIdEvenement())
            .arg(phase)
            .arg(run);
    isJudged = ReadJudges(base, ofRun + SqlText(boat), judges);

    // A note that was typed has decimals, which the total of the run adds up.
    const int row = notes.GetRowsByCode().value(boat, -1);
    for (int number = 0; Judge & judge : judges)
        judge.total = notes.GetScore(row, {phase, run, ++number}).value_or(judge.total);
}

qint64 RunDetail::TotalOf(const Judge& judge, const Move& figure) const
{
    const auto earned = [&](int bonus, std::optional<int> points) {
        const Sides sides = judge.marks.value({figure.code, bonus});
        return qint64(points.value_or(0)) * (sides.left + sides.right);
    };
    qint64 total = earned(0, figure.points);
    for (const Move& bonus : bonuses) total += earned(bonus.code, bonus.points);
    return total;
}

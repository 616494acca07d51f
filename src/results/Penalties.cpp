#include "results/Penalties.h"
#include "results/RunTimes.h"
#include <span>

static constexpr struct {
    char character;
    int seconds;
} penalties[] = {{'0', 0}, {'2', gateTouched}, {'5', gateMissed}};

std::optional<int> PenaltyOf(QChar character)
{
    for (const auto& penalty : penalties)
        if (character == penalty.character) return penalty.seconds;
    return {};
}

QChar PenaltyCharacter(std::optional<int> seconds)
{
    for (const auto& penalty : penalties)
        if (seconds == penalty.seconds) return penalty.character;
    return ' ';
}

bool IsGateByGate(const CBase& base) { return base.GetTableRecord("Evenement")->GetLong("Type_penalite") != 0; }

// ---- Columns: PenaM1-1, EtatPenaM1-1, PenaM1-2 ..., in a team race PenaM1-1-1, EtatPenaM1-1-1, PenaM1-1-2 ...

static QString GateColumn(int run, int gate) { return QString("PenaM%1-%2").arg(run).arg(gate); }

void AddPenaltyColumns(CSqlTableChrono& results)
{
    const auto addWithState = [&](const CSqlField& field) {
        const QString name = field.GetName();
        results.AddColumn(field);
        results.AddColumn({CSqlChar(1), "Etat" + name});
    };
    for (int run = 1; run <= results.nbRuns; ++run) {
        for (int gate = 1; gate <= results.nbGates; ++gate) {
            const QString name = GateColumn(run, gate);
            const CSqlField field(CSqlLong(), name, "%-d", QString("P%1-%2").arg(run).arg(gate), 1);
            if (results.nbBoats > 1) {
                for (int boat = 1; boat <= results.nbBoats; ++boat)
                    addWithState({CSqlLong(), QString("%1-%2").arg(name).arg(boat)});
                results.AddColumn(field);
            } else {
                addWithState(field);
            }
        }
        const QString number = QString::number(run);
        results.AddColumn({CSqlLong(), "PenaM" + number, "%-d", "Péna M" + number, 3});
    }
}

PenaltyColumns::PenaltyColumns(const CSqlTableChrono& results, int run)
    : text(results.GetRunColumn("Penalite", run)), total(results.GetRunColumn("PenaM", run))
{
    // Each search goes on where the last one ended: a team race has thousands of these columns.
    auto findNext = [&, column = 0](const QString& name) mutable {
        for (; column < results.GetNbColumns(); ++column)
            if (results.GetColumn(column)->GetName() == name) return column;
        return -1;
    };
    for (int gate = 1; gate <= results.nbGates; ++gate) {
        const QString name = GateColumn(run, gate);
        for (int boat = 1; results.nbBoats > 1 && boat <= results.nbBoats; ++boat)
            judged.push_back(findNext(name + QString("-%1").arg(boat)));
        gates.push_back(findNext(name));
    }
    if (judged.empty()) judged = gates;
}

int GetGateColumnIndex(const CSqlTableChrono& results, int run, int gate)
{
    return results.GetColumnIndex(GateColumn(run < 0 ? results.base->currentRun : run, gate));
}

int GetColumnGate(const CSqlTableChrono& results, int column)
{
    const QString name = results.GetColumnName(column);
    const qsizetype dash = name.lastIndexOf('-');
    return dash < 0 ? 1 : name.mid(dash + 1).toInt();
}

// ---- Cells

static void ParseRow(CSqlTableChrono& results, int row, const PenaltyColumns& columns)
{
    const QString text = results.GetCell(row, columns.text);
    for (size_t i = 0; i < columns.judged.size(); ++i) {
        const auto seconds = qsizetype(i) < text.size() ? PenaltyOf(text[qsizetype(i)]) : std::nullopt;
        if (seconds) results.SetCellInt(row, columns.judged[i], *seconds);
        else results.SetCellNull(row, columns.judged[i]);
    }
}

void ParsePenalties(CSqlTableChrono& results, int run)
{
    const PenaltyColumns columns(results, run);
    for (int row = 0; row < results.GetNbRows(); ++row) ParseRow(results, row, columns);
}

int SumPenalties(CSqlTableChrono& results, int row, const PenaltyColumns& columns)
{
    if (!results.IsSlalom()) return 0;
    const auto sum = [&](std::span<const int> parts, int target) {
        int total = 0;
        for (int part : parts) {
            const CSqlData* gate = results.GetCellData(row, part);
            if (!gate || gate->IsNull()) return results.SetCellNull(row, target), -1;
            total += gate->GetLong();
        }
        results.SetCellInt(row, target, total);
        return total;
    };
    const auto boats = size_t(results.nbBoats);
    for (size_t gate = 0; boats > 1 && gate < columns.gates.size(); ++gate)
        sum(std::span(columns.judged).subspan(gate * boats, boats), columns.gates[gate]);
    return sum(columns.gates, columns.total);
}

int GetRunPenalty(const CSqlTableChrono& results, int run, int row)
{
    int total = 0;
    for (int column : PenaltyColumns(results, run).judged)
        if (!results.IsCellNull(row, column)) total += results.GetCellInt(row, column);
    return total;
}

// ---- Changes

QString GetPenaltyText(CSqlTableChrono& results, int run, int row)
{
    const PenaltyColumns columns(results, run);
    QString text;
    for (int column : columns.judged)
        text += results.IsCellNull(row, column) ? QChar(' ') : PenaltyCharacter(results.GetCellInt(row, column));
    results.SetCellString(row, columns.text, text);
    return text;
}

int SetPenaltyText(CSqlTableChrono& results, int bib, int run, const QString& text)
{
    const int row = results.FindRowByBib(bib);
    if (row < 0) return -1;
    const PenaltyColumns columns(results, run);
    results.SetCellString(row, columns.text, text);
    ParseRow(results, row, columns);
    RecomputeBib(results, row);
    return row;
}

Replaced SetGatePenalty(CSqlTableChrono& results, int bib, int column, int seconds)
{
    const int row = results.FindRowByBib(bib);
    if (row < 0) return {};
    const int before = results.IsCellNull(row, column) ? -1 : results.GetCellInt(row, column);
    if (seconds < 0) {
        results.SetCellNull(row, column);
    } else {
        results.SetCellInt(row, column, seconds);
        results.SetCell(row, "Etat" + results.GetColumnName(column), "V");
    }
    RecomputeBib(results, row);
    return {row, before};
}

#include "grid/ShowTableDlg.h"
#include "script/LuaEngine.h"
#include "script/modules/SqlCells.h"

// A table that the program lends is const: the timing goes on with it.
using Table = const CSqlTable&;
using OwnTable = CSqlTable&;
using Text = const QString&;
using MaybeText = std::optional<QString>;

static std::unique_ptr<CSqlTable> Matching(Table table, Text condition)
{
    std::unique_ptr<CSqlTable> rows = table.Select(condition);
    if (!rows) throw LuaError("condition illisible : " + condition);
    return rows;
}

// The table itself passes over a misspelt column in silence, and the ranking would be wrong.
static const QString& Checked(Table table, Text order)
{
    if (std::ssize(table.ParseOrder(order)) != order.count(',') + 1) throw LuaError("ordre illisible : " + order);
    return order;
}

static void SetRanking(OwnTable table, LuaColumn target, Text order, bool keepOrder, MaybeText condition)
{
    const int column = target.In(table);
    if (table.GetColumn(column)->GetData().GetType() != CSqlData::Long)
        throw LuaError("la colonne " + table.GetColumnName(column) + " n'est pas de type clt ou int");
    if (condition && !table.SelectRows(*condition)) throw LuaError("condition illisible : " + *condition);
    table.SetRanking(column, Checked(table, order), keepOrder, condition.value_or(""));
}

static int AddColumn(OwnTable table, Text name, MaybeText type, MaybeText title, MaybeText format)
{
    CSqlField field = NewField(name, type.value_or("text"));
    if (title) field.SetTitle(*title);
    if (format) field.SetFormat(*format);
    return table.AddColumn(std::move(field));
}

static int AddRow(OwnTable table, const LuaRest& values)
{
    if (std::ssize(values) > table.GetNbColumns()) throw LuaError("plus de valeurs que de colonnes");
    const int row = table.GetNbRows();
    table.SetNbRows(row + 1);
    for (int column = 0; const LuaValue& value : values) SetCell(table, row, column++, value);
    return row;
}

static void ShowTable(CLuaEngine& engine, Table table)
{
    const auto pause = engine.PauseForDialog();
    CSqlTable shown(table); // a timer of the script may delete its own meanwhile
    CShowTableDlg(shown, QApplication::activeModalWidget()).exec();
}

const LuaModule& SqlTableModule()
{
    static const LuaModule module{"sql",
        {
            {"NewTable", [](MaybeText name) { return std::make_unique<CSqlTable>(name.value_or("")); }},
            {"Copy", [](Table table) { return std::make_unique<CSqlTable>(table); }},
            {"SelectRows", &Matching},
            {"Delete", [](CLuaEngine& engine, OwnTable table) { engine.machine.handles.TakeBack(&table); }},
            {"GetName", [](Table table) { return table.GetName(); }},
            {"ShowTable", &ShowTable},

            {"GetNbColumns", [](Table table) { return table.GetNbColumns(); }},
            {"GetColumnIndex", [](Table table, Text name) { return table.GetColumnIndex(name); }},
            {"GetColumnName", [](Table table, LuaColumn column) { return table.GetColumnName(column.In(table)); }},
            {"GetColumnTitle",
                [](Table table, LuaColumn column) { return table.GetColumn(column.In(table))->GetTitle(); }},
            {"GetColumnFormat",
                [](Table table, LuaColumn column) { return table.GetColumn(column.In(table))->GetFormat(); }},
            {"SetColumnTitle",
                [](OwnTable table, LuaColumn column, Text title) {
                    table.GetColumn(column.In(table))->SetTitle(title);
                }},
            {"SetColumnFormat",
                [](OwnTable table, LuaColumn column, Text format) {
                    table.GetColumn(column.In(table))->SetFormat(format);
                }},
            {"AddColumn", &AddColumn},

            {"GetNbRows", [](Table table) { return table.GetNbRows(); }},
            {"AddRow", &AddRow},
            {"RemoveRowAt", [](OwnTable table, int row) { table.RemoveRowAt(row); }},
            {"FindRow",
                [](Table table, LuaColumn column, Text text) { return table.FindRowText(column.In(table), text); }},

            {"GetCell",
                [](Table table, int row, LuaColumn named) {
                    const int column = named.In(table);
                    return row >= 0 && row < table.GetNbRows() ? table.GetCell(row, column) : QString();
                }},
            {"GetCellInt",
                [](Table table, int row, LuaColumn column) {
                    return std::trunc(NumberOf(table.GetCellData(row, column.In(table))));
                }},
            {"GetCellDouble",
                [](Table table, int row, LuaColumn column) {
                    return NumberOf(table.GetCellData(row, column.In(table)));
                }},
            {"IsCellNull",
                [](Table table, int row, LuaColumn column) { return table.IsCellNull(row, column.In(table)); }},
            {"SetCell",
                [](OwnTable table, int row, LuaColumn column, LuaValue value) {
                    SetCell(table, row, column.In(table), value);
                }},

            {"OrderBy", [](OwnTable table, Text order) { table.OrderBy(Checked(table, order)); }},
            {"OrderRandom",
                [](OwnTable table, std::optional<int> seed) {
                    table.Shuffle(Random(seed ? quint32(*seed) : QRandomGenerator::global()->generate()));
                }},
            {"SetRanking", &SetRanking},

            {"FormatChrono",
                [](int time, MaybeText format) { return FormatChrono(time, format.value_or("%-1h%-1m%2s.%2f")); }},
        }};
    return module;
}

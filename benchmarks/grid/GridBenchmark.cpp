// The grids over a table of 100,000 licensees, beside a QTableView over the same table.
#include "grid/GridCtrlTable.h"
#include "grid/GridTable.h"
#include <benchmark/benchmark.h>

namespace {

CSqlTable& Licensees()
{
    static CSqlTable table("Liste_Coureur");
    if (table.GetNbRows()) return table;
    const char* texts[] = {"Nom", "Prenom", "Club", "Categorie", "Sexe", "Ville", "Adresse", "Comite"};
    for (const char* name : {"Matric", "Numero_club", "Naissance"}) table.AddColumn({CSqlLong(), name, "", name, 8});
    table.AddColumn({CSqlDouble(), "Point", "", "Points", 8});
    for (const char* name : texts) table.AddColumn({CSqlString(), name, "", name, 15});
    for (int i = 0; i < 100000; ++i) {
        const int mixed = int(i * 7919LL % 100003);
        for (int column = 0; column < 3; ++column)
            table.GetRecord().GetField(column)->GetData().SetLong(mixed + column);
        table.GetRecord().GetField(3)->GetData().SetDouble(mixed / 7.0);
        for (int column = 4; column < 12; ++column)
            table.GetRecord().GetField(column)->SetString(
                QString("%1 %2").arg(texts[column - 4]).arg(mixed * column % 9973));
        table.AddRow();
    }
    return table;
}

struct Model : QAbstractTableModel {
    int rowCount(const QModelIndex&) const override { return Licensees().GetNbRows(); }
    int columnCount(const QModelIndex&) const override { return Licensees().GetNbColumns(); }
    QVariant data(const QModelIndex& at, int role) const override
    {
        return role == Qt::DisplayRole ? Licensees().GetCell(at.row(), at.column()) : QVariant();
    }
};

struct Grid : CGridCtrlTable {
    Grid()
    {
        resize(1280, 900);
        SetTable(&Licensees());
        onNotice = [](GridDispInfo& notice) { // as most windows do
            if (notice.code == GCN_GETDISPINFO && notice.row == 3) notice.cell->background2 = Qt::red;
            return 0;
        };
    }
    void Fit() { AutoSize(3); }
    void Sort(bool ascending) { SortByColumn(4, ascending); }
    void SelectEverything() { SelectAll(); }
    void ScrollTo(int row) { EnsureVisible(row, 0); }
    QString Copied() { return GetSelectedText(); }
};

struct Light : CGridTable {
    Light()
    {
        resize(1280, 900);
        SetTable(&Licensees());
    }
    void Fit() { AutoFitColumns(); }
    void ScrollTo(int row) { EnsureVisible(row, 0); }
};

struct View : QTableView {
    View()
    {
        resize(1280, 900);
        sorted.setSourceModel(&model);
        setModel(&sorted);
        horizontalHeader()->setResizeContentsPrecision(-1);
    }
    void Fit() { resizeColumnsToContents(); }
    void Sort(bool ascending) { sortByColumn(4, ascending ? Qt::AscendingOrder : Qt::DescendingOrder); }
    void SelectEverything() { selectAll(); }
    void ScrollTo(int row) { scrollTo(sorted.index(row, 0)); }
    QString Copied()
    {
        QString text;
        for (int row = 0; row < sorted.rowCount(); ++row)
            for (int column = 0; column < sorted.columnCount(); ++column)
                text += sorted.index(row, column).data().toString() + (column < 11 ? '\t' : '\n');
        return text;
    }
    Model model;
    QSortFilterProxyModel sorted;
};

void Paint(QWidget& widget)
{
    QPixmap picture(widget.size());
    widget.render(&picture);
}

template <class Table> void FirstPaint(benchmark::State& state)
{
    Licensees();
    for (auto _ : state) {
        Table table;
        Paint(table);
    }
}

template <class Table> void ScrolledFrame(benchmark::State& state)
{
    Table table;
    Paint(table);
    int row = 0;
    for (auto _ : state) {
        table.ScrollTo(row = (row + 997) % 100000);
        Paint(table);
    }
}

template <class Table> void FitColumns(benchmark::State& state)
{
    Table table;
    for (auto _ : state) table.Fit();
}

template <class Table> void SelectAll(benchmark::State& state)
{
    Table table;
    Paint(table);
    for (auto _ : state) {
        table.clearFocus();
        table.SelectEverything();
    }
}

template <class Table> void Sort(benchmark::State& state)
{
    Table table;
    bool ascending = false;
    for (auto _ : state) table.Sort(ascending = !ascending);
}

template <class Table> void CopyAll(benchmark::State& state)
{
    Table table;
    table.SelectEverything();
    for (auto _ : state) benchmark::DoNotOptimize(table.Copied());
}

}

#define BESIDE(what)                                                                                                   \
    BENCHMARK(what<Grid>)->Unit(benchmark::kMillisecond);                                                              \
    BENCHMARK(what<View>)->Unit(benchmark::kMillisecond)
BESIDE(FirstPaint);
BESIDE(ScrolledFrame);
BESIDE(FitColumns);
BESIDE(SelectAll);
BESIDE(Sort);
BESIDE(CopyAll);
BENCHMARK(FirstPaint<Light>)->Unit(benchmark::kMillisecond);
BENCHMARK(ScrolledFrame<Light>)->Unit(benchmark::kMillisecond);
BENCHMARK(FitColumns<Light>)->Unit(benchmark::kMillisecond);

int main(int argc, char** argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication app(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}

#include "views/race/ResultsExcerpt.h"
#include <numeric>

// ---- Columns

int ResultsExcerpt::Add(const QString& name, const QString& title, int width, Use use)
{
    const CSqlField* field = source.GetColumn(name);
    if (!field) return -1;
    sourceColumns.push_back(source.GetColumnIndex(name));
    if (use == Usual) usual << name;
    return AddColumn({field->GetData(), name, field->GetFormat(), title, width});
}

int ResultsExcerpt::AddOfRun(const char* name, const QString& title, int width, Use use)
{
    return Add(name + QString::number(desk.run), title, width, use);
}

void ResultsExcerpt::AddBoat(Use club)
{
    Add("Dossard", "Dos", 4);
    Add("Bateau", "Bateau", 26);
    Add("Club", "Club", 20, club);
    Add("Code_categorie", "Catég", 6);
}

int ResultsExcerpt::AddTime()
{
    const int column = AddOfRun("Tps_chrono", "Temps", 8);
    if (column >= 0 && source.IsSlalom()) GetColumn(column)->SetFormat("[P10]%xs,%2f");
    return column;
}

int ResultsExcerpt::AddPenalty() { return source.IsSlalom() ? AddOfRun("PenaM", "Péna", 5) : -1; }

void ResultsExcerpt::AddResult()
{
    if (source.IsSlalom()) AddOfRun("Tps", "Total", 7);
    AddOfRun("Cltc", "Clt/Cat", 5);
    if (desk.run < 2) return;
    for (int run = 1; run < desk.run; ++run) Add(QString("Tps%1").arg(run), QString("M%1").arg(run), 7);
    Add("Tps", "Général", 7);
    Add("Cltc", "Clt/Cat G.", 5);
}

QString ResultsExcerpt::GetLayoutName() const
{
    return QString("%1_%2_%3_%4_").arg(source.activity).arg(desk.run).arg(desk.gates.nbBoats).arg(usual.size());
}

// ---- Rows

void ResultsExcerpt::Fill(const char* required)
{
    const int code = source.GetColumnIndex("Code_coureur");
    const int needed = required ? source.GetRunColumn(required, desk.run) : code;
    sourceRows.resize(size_t(source.GetNbRows()));
    std::iota(sourceRows.begin(), sourceRows.end(), 0);
    if (&source == &desk.GetResults()) sourceRows = desk.GetStartList();
    std::erase_if(sourceRows, [&](int row) {
        return source.IsCellNull(row, needed) || (!hidden.isEmpty() && hidden.contains(source.GetCell(row, code)));
    });
    SetNbRows(int(sourceRows.size()));
}

int ResultsExcerpt::FindSourceRow(int sourceRow) const
{
    const auto found = std::ranges::find(sourceRows, sourceRow);
    return found == sourceRows.end() ? -1 : int(found - sourceRows.begin());
}

// ---- Cells

const CSqlData* ResultsExcerpt::GetValue(int row, int column) const
{
    const CSqlData* value =
        GetColumn(column) ? source.GetCellData(GetSourceRow(row), sourceColumns[size_t(column)]) : nullptr;
    return value && !value->IsNull() ? value : nullptr;
}

QString ResultsExcerpt::GetCell(int row, int column) const
{
    if (GetSourceRow(row) < 0) return CSqlTable::GetCell(row, column);
    const CSqlData* value = GetValue(row, column);
    return value ? value->Format(GetColumn(column)->GetFormat()) : QString();
}

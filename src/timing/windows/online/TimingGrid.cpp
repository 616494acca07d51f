#include "timing/windows/online/TimingGrid.h"
#include "core/Profile.h"
#include "ui/FontText.h"

TimingGrid::TimingGrid()
{
    EnableSort(false);
    connect(this, &CGridTable::RowLeft, this, [this] {
        if (!HasKeyboard()) SetCurRow(-1); // a key must not act on a row that was chosen long ago
    });
}

void TimingGrid::Show(CSqlTable& shownRows, const QString& columnNames, const QString& section, const QString& prefix)
{
    if (section != layoutSection || prefix != layoutPrefix) {
        SaveLayout();
        SetTableColumns(&shownRows, columnNames, layoutSection = section, layoutPrefix = prefix);
    }
    ReplaceTable(&shownRows);
}

void TimingGrid::SaveLayout() const { SaveColumnLayout(layoutSection, layoutPrefix); }

void TimingGrid::KeepFont(const QString& section, const char* key)
{
    if (const QString kept = profile().Text(section, key); !kept.isEmpty()) setFont(StringToFont(kept));
    connect(this, &CGridTable::FontChanged, this, [=](const QFont& font) {
        profile().Write(section, {{key, FontToString(font)}});
    });
}

void TimingGrid::GoTo(int row, const QString& columnName)
{
    const int column = std::max(FindColumn(columnName), 0);
    StopInPlaceEdit();
    setFocus();
    SetFocusCell(row, column);
    SetCurRow(row);
    SetCurCol(column);
    EnsureVisible(row, column);
}

int TimingGrid::FindText(const QString& columnName, const QString& text) const
{
    for (int row = 0, column = table->GetColumnIndex(columnName); row < table->GetNbRows(); ++row)
        if (table->GetCell(row, column) == text) return row;
    return -1;
}

QString TimingGrid::GetColumnName(int column) const
{
    const CSqlField* field = table ? table->GetColumn(TableColumn(column)) : nullptr;
    return field ? field->GetName() : QString();
}

void TimingGrid::EditCell(int row, int column)
{
    textBefore = GetCellText(row, column);
    CGridTable::EditCell(row, column);
}

void TimingGrid::OnEndEdit(GridEditResult& result)
{
    if (!IsInPlaceEditing() && result.key != Qt::Key_Escape && result.text.trimmed() != textBefore.trimmed())
        StoreText(GetColumnName(result.column), result.text);
}

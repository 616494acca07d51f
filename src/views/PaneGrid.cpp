#include "views/PaneGrid.h"
#include "core/Profile.h"
#include "ui/FontText.h"
#include <QScopedValueRollback>

void PaneGrid::Show(CSqlTable& shownRows, const QString& columnNames, const QString& section, const QString& prefix)
{
    if (section != layoutSection || prefix != layoutPrefix) {
        SaveLayout();
        SetTableColumns(&shownRows, columnNames, layoutSection = section, layoutPrefix = prefix);
        shape = CSqlTable(shownRows.GetName());
        shape.GetRecord() = shownRows.GetRecord();
    }
    FollowColumns();
    ReplaceTable(&shownRows);
}

void PaneGrid::FollowColumns()
{
    if (table->GetNbColumns() != shape.GetNbColumns() && MoveColumns(shape)) shape.GetRecord() = table->GetRecord();
}

void PaneGrid::SaveLayout()
{
    const QScopedValueRollback kept(table, &shape);
    SaveColumnLayout(layoutSection, layoutPrefix);
}

void PaneGrid::KeepFont(const QString& section, const char* key)
{
    if (const QString kept = profile().Text(section, key); !kept.isEmpty()) setFont(StringToFont(kept));
    connect(this, &CGridTable::FontChanged, this, [=](const QFont& font) {
        profile().Write(section, {{key, FontToString(font)}});
    });
}

void PaneGrid::Copy() const
{
    QStringList lines;
    for (int row = 0; table && row < table->GetNbRows(); ++row) {
        QStringList cells;
        for (int column = 0; column < GetColumnCount(); ++column) cells << GetCellText(row, column);
        lines << cells.join('\t');
    }
    QApplication::clipboard()->setText(lines.join('\n'));
}

void PaneGrid::keyPressEvent(QKeyEvent* event)
{
    if (event->matches(QKeySequence::Copy)) Copy();
    else CGridTable::keyPressEvent(event);
}

void PaneGrid::EditCell(int row, int column)
{
    CGridTable::EditCell(row, column);
    typedText.clear();
    if (const QLineEdit* line = GetEditorLine())
        connect(line, &QLineEdit::textEdited, this, [this](const QString& text) { typedText = text; });
}

QString PaneGrid::GetColumnName(int column) const
{
    const CSqlField* field = table ? table->GetColumn(TableColumn(column)) : nullptr;
    return field ? field->GetName() : QString();
}

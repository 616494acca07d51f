#include "grid/GridPasteDlg.h"
#include "grid/CellText.h"

void PasteWithDialog(CGridCtrl& grid) { CGridCtrlPasteDlg(grid, QApplication::clipboard()->text()).exec(); }

CGridCtrlPasteDlg::CGridCtrlPasteDlg(CGridCtrl& grid, const QString& text)
    : CResizingDialog(3003, grid.window()), grid(grid), text(text)
{
    preview.trackFocusCell = preview.headerSort = preview.dragRows = preview.dragColumns = false;
    preview.SetFixedColumnCount();
    preview.setAccessibleName("Aperçu");
    preview.resize(820, 340);
    characters.setAccessibleName("Autres séparateurs");
    characters.setEnabled(false);
    Build("Coller",
        Row(Group("Séparateur", Row(&tab, &semicolon, &other, &characters)),
            Column(&headings, &dropColumns, &dropLines)),
        &preview,
        Row(&ok, Gap, &cancel));
    AddAnchor(Wide | High, &preview);
    AddAnchor(Bottom, &ok);
    AddAnchor(Right | Bottom, &cancel);
    AddKey("F2", &ok);

    for (QCheckBox* on : {&tab, &headings, &dropColumns, &dropLines}) on->setChecked(true);
    for (QCheckBox* box : {&tab, &semicolon, &other, &headings, &dropColumns, &dropLines})
        connect(box, &QCheckBox::toggled, this, &CGridCtrlPasteDlg::Cut);
    connect(&other, &QCheckBox::toggled, &characters, &QWidget::setEnabled);
    connect(&characters, &QLineEdit::textEdited, this, &CGridCtrlPasteDlg::Cut);
    preview.onNotice = [this](GridDispInfo& notice) {
        if (notice.code == NM_CLICK || notice.code == NM_RCLICK) AskForTitle({notice.row, notice.column});
        return 0;
    };
    Cut();
}

void CGridCtrlPasteDlg::Cut()
{
    PasteRules rules{"", headings.isChecked(), dropColumns.isChecked(), dropLines.isChecked()};
    if (tab.isChecked()) rules.separators += '\t';
    if (semicolon.isChecked()) rules.separators += ';';
    if (other.isChecked()) rules.separators += characters.text();
    const PastedTable cut = CutPastedText(text, rules);

    preview.SetTable(nullptr);
    table.RemoveAllRows();
    table.RemoveColumns(0, table.GetNbColumns());
    for (int column = 0; column < cut.titles.size(); ++column) {
        const QString number = QString::number(column + 1), &title = cut.titles[column];
        table.AddColumn({CSqlString(), "Col" + number, "", title.isEmpty() ? "Col." + number : title});
    }
    for (const QStringList& line : cut.lines) {
        for (int column = 0; column < line.size(); ++column)
            table.GetRecord().GetField(column)->SetString(line[column]);
        table.AddRow();
    }
    preview.SetShownColumns({});
    preview.SetTable(&table);
    preview.AutoSize(3);
}

int CGridCtrlPasteDlg::Send(GridNotice code, CCellID cell, QString* title)
{
    if (!grid.onNotice) return 0;
    GridDispInfo notice{grid, code, cell.row, cell.column, title ? *title : QString(), nullptr, this};
    const int answer = grid.onNotice(notice);
    if (title) *title = notice.text;
    return answer;
}

void CGridCtrlPasteDlg::AskForTitle(CCellID cell)
{
    CSqlField* field = table.GetColumn(preview.TableColumn(cell.column));
    if (!field) return;
    QString title = field->GetTitle();
    if (Send(GCN_PASTECOLUMN, {cell.row, preview.TableColumn(cell.column)}, &title) == 0) return;
    field->SetTitle(title);
    preview.AutoSize(3);
}

void CGridCtrlPasteDlg::accept()
{
    if (Send(GCN_PASTEOK) != 0) CResizingDialog::accept();
}

void CGridCtrlPasteDlg::showEvent(QShowEvent* event)
{
    CResizingDialog::showEvent(event);
    if (!std::exchange(told, true)) Send(GCN_PASTEINIT);
}

void CGridCtrlPasteDlg::resizeEvent(QResizeEvent* event)
{
    CResizingDialog::resizeEvent(event);
    preview.AutoSize(3);
}

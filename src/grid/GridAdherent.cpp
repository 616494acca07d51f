#include "grid/GridAdherent.h"
#include "grid/RowCount.h"

CGridAdherent::CGridAdherent(
    CSqlTable& table, const QString& columns, const QString& title, QWidget* parent, int templateId)
    : CResizingDialog(templateId, parent)
{
    grid.setAccessibleName(title);
    grid.SetFixedColumnCount();
    grid.SetListMode(true);
    grid.singleRow = true;
    grid.resize(900, 420);
    Build(title, &grid, Row(&ok, Gap, &cancel));
    AddAnchor(Wide | High, &grid);
    AddAnchor(Bottom, &ok);
    AddAnchor(Right | Bottom, &cancel);
    AddKey("F2", &ok);

    for (int c = 0; c < table.GetNbColumns(); ++c)
        table.GetColumn(c)->SetWidth(std::clamp(table.GetColumn(c)->GetWidth(), 4, 15));
    grid.SetTableColumns(&table, columns);
    const auto update = [this] { ok.setEnabled(grid.GetCurrentRow() >= 0); };
    grid.onNotice = [=, this](const GridDispInfo& notice) {
        if (notice.code == GCN_GETDISPINFO) ShowRowCount(notice);
        if (notice.code == GCN_SELCHANGED) update();
        if (notice.code == NM_DBLCLK && grid.TableRow(notice.row) >= 0)
            QMetaObject::invokeMethod(&ok, &QPushButton::click, Qt::QueuedConnection);
        return 0;
    };
    update();
}

void CGridAdherent::accept()
{
    if (GetRow() >= 0) CResizingDialog::accept();
}

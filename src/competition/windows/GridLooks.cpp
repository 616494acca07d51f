#include "competition/windows/GridLooks.h"
#include "core/Profile.h"
#include "ui/FontText.h"

void ShowRowCount(const GridDispInfo& notice)
{
    if (notice.row != 0 || notice.column != 0) return;
    CGridCell& cell = *notice.cell;
    const QPalette& colours = notice.grid.palette();
    cell.text = QString::number(notice.grid.GetRowCount() - notice.grid.rows.fixed);
    cell.format = DrawCentre;
    cell.font = notice.grid.normal.font;
    cell.font->setBold(true);
    cell.textColour = colours.color(QPalette::HighlightedText);
    cell.background = cell.background2 = colours.color(QPalette::Highlight);
}

void Fade(CGridCell& cell, const QColor& to)
{
    cell.background = Qt::white;
    cell.background2 = to;
    cell.gradient = Qt::Horizontal;
}

void ShowReadOnly(CGridCell& cell)
{
    cell.state |= GCS_READONLY;
    cell.textColour = Qt::black;
    Fade(cell, {200, 200, 216});
}

void AddGridItems(QMenu& menu, CGridCtrlTable& grid, const QString& fontSection)
{
    menu.addAction("Réorganisation Colonnes", [&grid] { grid.ChooseColumns(grid.window()); });
    menu.addAction("Configuration Police", [&grid, fontSection] {
        if (grid.ChooseFont()) profile().Write(fontSection, {{"Font", FontToString(*grid.normal.font)}});
    });
}

void AddSelectionItems(QMenu& menu, CGridCtrlTable& grid)
{
    menu.addAction("Sélection Totale", [&grid] { grid.SelectAll(); });
    menu.addAction("Désélection Totale", [&grid] { grid.SelectAll(false); });
}

void RestoreFont(CGridCtrlTable& grid, const QString& fontSection)
{
    if (const QString font = profile().Text(fontSection, "Font"); !font.isEmpty()) grid.SetGridFont(StringToFont(font));
}

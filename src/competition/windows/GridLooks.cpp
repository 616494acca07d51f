#include "competition/windows/GridLooks.h"
#include "core/Profile.h"
#include "grid/GridCells.h"
#include "ui/FontText.h"
#include "ui/Openers.h"

void ShowReadOnly(CGridCell& cell)
{
    cell.state |= GCS_READONLY;
    cell.textColour = Colours::faintInk;
    cell.background = Colours::ground;
}

std::unique_ptr<CGridCell> NumberCell()
{
    auto cell = std::make_unique<CGridCellNumeric>();
    cell->state = GCS_EDITABLE;
    return cell;
}

void AddGridItems(QMenu& menu, CGridCtrlTable& grid, const QString& fontSection)
{
    menu.addAction("Réorganisation Colonnes", [&grid] { grid.ChooseColumns(grid.window()); });
    menu.addAction("Configuration Police", [&grid, fontSection] {
        if (grid.ChooseFont()) profile().Write(fontSection, {{"Font", FontToString(*grid.normal.font)}});
    });
    openers.appendPreviewMenu(menu, grid);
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

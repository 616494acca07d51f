#include "devices/windows/ToolSimulateur.h"
#include "core/Profile.h"
#include "devices/board/BoardOutput.h"
#include "report/style/Looks.h"
#include "ui/Aside.h"
#include "ui/FontText.h"

static const char* const section = "ToolSimulateur";

static QFont DefaultFont()
{
    QFont font = QFontDatabase::systemFont(QFontDatabase::FixedFont);
    font.setStyleHint(QFont::Monospace);
    font.setPixelSize(20);
    font.setBold(true);
    return font;
}

CToolSimulateur::CToolSimulateur(int nbLines, int nbColumns, QWidget* parent)
    : CResizingDialog(5026, parent), nbColumns(nbColumns)
{
    StandAside(*this);
    grid.setAccessibleName("Tableau");
    grid.setFocusPolicy(Qt::NoFocus);
    grid.setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    grid.setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    grid.editable = grid.selectionEnabled = grid.sizesColumns = grid.titleTips = grid.frameFocusCell = false;
    grid.gridLines = CGridCtrl::NoLines;
    grid.normal.format = DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX;
    grid.SetColumnCount(1);
    grid.SetRowCount(std::min(nbLines, BoardOutput::farthest));
    grid.onNotice = [this](const GridDispInfo& notice) {
        if (notice.code == NM_RCLICK) OfferMenu();
        return 0;
    };
    ApplySettings();

    grid.resize(BoardSize());
    Build("Simulateur Tableau / TV", &grid);
    AddAnchor(Wide | High, &grid);
    for (const char* key : {"Return", "Esc"}) AddKey(key, [] {});

    // Until the user puts it elsewhere: over the last rows, and not over the boat that is being timed
    const QRect room = screen()->availableGeometry();
    move(room.center().x() - BoardSize().width() / 2, std::max(room.bottom() - sizeHint().height() - 130, room.top()));
}

QSize CToolSimulateur::BoardSize() const
{
    const int width = grid.fontMetrics().horizontalAdvance(QString(std::clamp(nbColumns, 16, 200) + 1, 'M'));
    return QSize(width, grid.GetRowsHeight() + 8).boundedTo(screen()->availableSize() * 0.9);
}

void CToolSimulateur::ShowRows(const QStringList& rows)
{
    for (int row = 0; row < grid.GetRowCount(); ++row) grid.SetItemText(row, 0, rows.value(row));
    grid.Refresh();
}

void CToolSimulateur::ApplySettings()
{
    const QString font = profile().Text(section, "Font");
    grid.SetGridFont(font.isEmpty() ? DefaultFont() : QFont(StringToFont(font)));
    grid.background = grid.normal.background = ToQColor(profile().Number(section, "ColorBk", 0xFF0000));
    grid.normal.textColour = ToQColor(profile().Number(section, "ColorTxt", 0xFFFFFF));
    grid.normal.margin = 2;
    for (int row = 0; row < grid.GetRowCount(); ++row) grid.SetRowHeight(row, grid.fontMetrics().height() + 4);
    grid.SetColumnWidth(0, screen()->virtualSize().width()); // a line is never wider than its column
    grid.Refresh();
}

void CToolSimulateur::OfferMenu()
{
    QMenu menu(this);
    menu.addAction("Configuration Police", this, [this] { ChooseFont(); });
    menu.addAction("Configuration Couleur de Fond", this, [this] { ChooseColour("ColorBk", grid.background); });
    menu.addAction(
        "Configuration Couleur du Texte", this, [this] { ChooseColour("ColorTxt", grid.normal.textColour); });
    menu.exec(QCursor::pos());
}

void CToolSimulateur::ChooseFont()
{
    bool isChosen = false;
    const QFont font = QFontDialog::getFont(&isChosen, grid.font(), parentWidget());
    if (!isChosen || !profile().Write(section, {{"Font", FontToString(font)}})) return;
    ApplySettings();
    resize(size().expandedTo(size() - grid.size() + BoardSize())); // it has no scroll bars
}

void CToolSimulateur::ChooseColour(const char* key, const QColor& present)
{
    const QColor colour = QColorDialog::getColor(present, parentWidget());
    if (colour.isValid() && profile().Write(section, {{key, ToColorRef(colour)}})) ApplySettings();
}

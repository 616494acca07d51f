#include "timing/windows/race/ToolBarDirectPena.h"
#include "core/Profile.h"
#include "ui/Pictures.h"
#include "ui/Prompts.h"

static constexpr auto section = "DIRECTPENA";
static constexpr int stateRow = 0, batteryRow = 1, iconWidth = 24, sectorWidth = 80, gridWidth = 420, nbLogLines = 500;
static constexpr QColor grey{96, 96, 96}, red{192, 0, 0}, orange{255, 128, 0}, green{0, 192, 0};

static void SetGround(CGridCell& cell, const QColor& ground)
{
    const CellColours colours = Readable({Qt::white, ground});
    cell.textColour = colours.text;
    cell.background = cell.background2 = colours.background;
}

CToolBarDirectPena::CToolBarDirectPena(RaceDesk& desk, QWidget* parent)
    : FloatingBar(1168, parent), desk(desk), link(TerminalStore(desk))
{
    setWindowFlags(windowFlags() | Qt::CustomizeWindowHint | Qt::WindowTitleHint); // no buttons
    SetUpSectors();
    SetUpLog();
    Build("Gestion des Pénalités :", &sectors, &log);
    AddAnchor(Wide, &sectors);
    AddAnchor(Wide | High, &log);

    connect(&link, &TerminalLink::PortChanged, this, &CToolBarDirectPena::ShowPort);
    connect(&link, &TerminalLink::SectorChanged, this, &CToolBarDirectPena::ShowSector);
    connect(&link, &TerminalLink::LineHandled, this, &CToolBarDirectPena::AddLogLine);
    connect(&link, &TerminalLink::ListProgress, this, [this](const QString& text) { progress->SetLastLine(text); });
    connect(&link, &TerminalLink::ListEnded, this, &CToolBarDirectPena::EndList);
    link.Open();
}

CToolBarDirectPena::~CToolBarDirectPena()
{
    if (progress) progress->stays = false;
}

void CToolBarDirectPena::SetUpSectors()
{
    const int count = int(link.GetSectors().size());
    sectors.setAccessibleName("Secteurs");
    sectors.editable = sectors.selectionEnabled = sectors.sizesColumns = false;
    sectors.SetRowCount(2);
    sectors.SetColumnCount(1 + count);
    sectors.SetFixedColumnCount(1);
    sectors.SetColumnWidth(0, iconWidth);
    sectors.images = {Picture("antenna").pixmap(16), Picture("battery").pixmap(16)};
    for (const int row : {stateRow, batteryRow}) sectors.GetCell(row, 0)->image = row;
    for (int sector = 0; sector < count; ++sector) ShowSector(sector);
    sectors.setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    sectors.resize(
        std::max(gridWidth, iconWidth + count * sectorWidth), sectors.GetRowsHeight() + 2 * sectors.frameWidth());
}

void CToolBarDirectPena::SetUpLog()
{
    lines.AddColumn({CSqlLong(), "Id"});
    lines.AddColumn({CSqlLong(), "Status"});
    lines.AddColumn({CSqlString(), "Info"});
    lines.SetColumnWidth("Id", 6);
    lines.SetColumnWidth("Info", 50);
    log.setAccessibleName("Trames reçues");
    log.SetTableColumns(&lines, "Id,Info");
    log.headerSort = log.selectionEnabled = false; // a selection would hide that a line is red
    log.onNotice = [this](GridDispInfo& notice) { return OnLogNotice(notice); };
    log.resize(gridWidth, 96);
}

int CToolBarDirectPena::OnLogNotice(GridDispInfo& notice)
{
    const int row = log.TableRow(notice.row);
    if (notice.code == GCN_GETDISPINFO && row >= 0 && notice.column == log.FindColumn("Info") &&
        lines.GetCellInt(row, "Status") == 0)
        SetGround(*notice.cell, red);
    if (notice.code == NM_RCLICK) QMetaObject::invokeMethod(this, [this] { ShowMenu(); }, Qt::QueuedConnection);
    return 0;
}

// No command would bring it back.
void CToolBarDirectPena::closeEvent(QCloseEvent* event) { event->setAccepted(!event->spontaneous()); }

void CToolBarDirectPena::resizeEvent(QResizeEvent* event)
{
    FloatingBar::resizeEvent(event);
    log.EnsureVisible(log.GetRowCount() - 1, -1);
}

// ---- What the link tells

void CToolBarDirectPena::ShowPort()
{
    const CPortChrono& port = link.GetPort();
    const QString counts = QString(" (Tm=%1,Nb=%2)").arg(link.pollPeriod).arg(desk.GetResults().GetNbRows());
    setWindowTitle("Gestion des Pénalités : " +
                   (port.IsOpen() ? port.GetSettingsText() + counts : "*** ERREUR *** " + port.GetSettingsText()));
    if (!port.IsOpen())
        AddLogLine(port.GetErrorText().isEmpty() ? "Problème liaison série." : port.GetErrorText(), false);
}

void CToolBarDirectPena::ShowSector(int sector)
{
    const auto show = [&](int row, const QString& text, const QColor& ground) {
        CGridCell& cell = *sectors.GetCell(row, 1 + sector);
        cell.text = text;
        cell.format = DrawCentre;
        SetGround(cell, ground);
    };
    const auto& [state, counters, battery, lastBib] = link.GetSectors()[sector];
    show(stateRow,
        QString("S%1 M%2 (%3)").arg(sector + 1).arg(counters[0]).arg(counters[1]),
        std::array{grey, red, green}[state]);
    if (battery < 0) show(batteryRow, "", grey);
    else show(batteryRow, QString::number(battery) + " %", battery < 10 ? red : battery < 30 ? orange : green);
    sectors.Refresh();
}

void CToolBarDirectPena::AddLogLine(const QString& line, bool isAccepted)
{
    static int lastId = 0; // of all bars
    if (lines.GetNbRows() == nbLogLines) lines.RemoveRowAt(0);
    const int row = lines.AddRow();
    lines.SetCellInt(row, "Id", ++lastId);
    lines.SetCellInt(row, "Status", isAccepted);
    lines.SetCellString(row, "Info", line);
    log.Refresh();
    log.EnsureVisible(log.GetRowCount() - 1, -1);
}

// ---- Commands

void CToolBarDirectPena::ShowMenu()
{
    QMenu menu(this);
    menu.addAction("Réinitialisation du Port de Communication", this, [this] { link.Open(); });
    menu.addSeparator();
    menu.addAction("Envoi de la Liste de Départ (Dossard, Nom, Cat, Rang)", this, [this] {
        SendList("Confirmation de l'envoi de la liste de départ ? ", StartListFrames);
    });
    menu.addAction("Envoi des Rangs de départ", this, [this] {
        SendList("Confirmation de l'envoi des rangs de départ ? ", StartRankFrames);
    });
    menu.addSeparator();
    menu.addAction("Simulateur", this, [this] { Simulate(); });
    menu.exec(QCursor::pos());
}

void CToolBarDirectPena::SendList(const QString& question, ListMaker makeFrames)
{
    if (progress || !Ask(parentWidget(), question, "Information")) return;
    progress.emplace(this, "Envoi de la Liste de départ complète");
    for (const char* line : {"Préparation en cours ...", "", ""}) progress->AddLine(line); // the last will count
    link.Send(makeFrames(desk.run, GetTerminalBoats(desk), profile().Number(section, "TimerEmissionList", 400)));
}

void CToolBarDirectPena::EndList(bool isSent)
{
    progress->AddLine("");
    if (isSent) progress->AddLine("Traitement terminé ...");
    else progress->AddLine("Echec de l'envoi sur le port " + link.GetPort().GetSettingsText(), ProgressLog::Failure);
    progress.reset();
}

void CToolBarDirectPena::Simulate()
{
    CSimulatorDlg dialog(profile().Text(section, "SIMULATOR"), parentWidget());
    if (!dialog.exec()) return;
    const QString line = dialog.frames.text().trimmed();
    profile().Write(section, {{"SIMULATOR", line}});
    if (!line.isEmpty()) link.HandleLine(line);
}

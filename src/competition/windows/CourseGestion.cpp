#include "competition/windows/CourseGestion.h"
#include "competition/CompetitionList.h"
#include "competition/windows/ColumnLook.h"
#include "competition/windows/GridLooks.h"
#include "core/Profile.h"
#include "data/OrpaDoc.h"
#include "ui/Later.h"
#include "ui/Pictures.h"

CCourseGestion::CCourseGestion(COrpaDoc& document)
    : CResizingView(1026), base(document.base), competitions(*base.GetTable("Evenement"))
{
    setWindowTitle("Gestion des Compétitions");
    BuildTree();
    BuildList();
    PlaceControls();
    setFocusProxy(&grid);
    AddCommands();
    connect(&outage, &QTimer::timeout, this, [this] {
        if (isAncestorOf(QApplication::focusWidget())) RefreshList(); // a timing in front has not to wait for it
    });
    competitions.RemoveAllRows(); // of a list that was closed
    RefreshList();
}

CCourseGestion::~CCourseGestion() { grid.SaveColumnLayout(GetProfileSection()); }

// ---- The tree: what the list shows

static constexpr struct {
    const char *text, *code, *picture;
} activities[] = {
    {"Slalom", "SLA", "slalom"},
    {"Descente", "DES", "descent"},
    {"Marathon", "MAR", "marathon"},
    {"Merathon", "MER", "sea"},
    {"FreeStyle", "FRE", "freestyle"},
    {"Challenge & Combiné", "CHA-CMB", "combined"},
    {"Toutes", nullptr, "all"},
};

static int PictureOf(const QString& activity)
{
    const auto* found = std::ranges::find_if(activities, [&](const auto& one) { return activity == one.code; });
    return int(std::min(found, std::end(activities) - 1) - activities);
}

static QTreeWidgetItem* AddItem(auto& parent, const QString& text, const char* picture, const CompetitionChoice& choice)
{
    auto* item = new QTreeWidgetItem(&parent, {text});
    item->setIcon(0, Picture(picture));
    item->setData(0, Qt::UserRole, QVariant::fromValue(choice));
    return item;
}

void CCourseGestion::BuildTree()
{
    static constexpr struct {
        const char *text, *code, *picture;
    } levels[] = {
        {"International", "INT", "international"}, {"National", "NAT", "national"}, {"Régional", "REG", "regional"}};

    tree.setHeaderHidden(true);
    tree.setIconSize({22, 22});
    tree.setIndentation(14);
    QPalette pale = tree.palette(); // its pictures are made for a light ground
    pale.setColor(QPalette::Highlight, Colours::paleAccent);
    pale.setColor(QPalette::HighlightedText, Colours::ink);
    tree.setPalette(pale);
    tree.setAccessibleName("Activités");
    for (const auto& [text, code, picture] : activities) {
        QTreeWidgetItem* item = AddItem(tree, text, picture, {code, {}, {}});
        if (code == QString("CHA-CMB")) {
            AddItem(*item, "Challenge", picture, {code, {}, "CHA"});
            AddItem(*item, "Combiné", picture, {code, {}, "CMB"});
            continue;
        }
        for (const auto& level : levels) AddItem(*item, level.text, level.picture, {code, level.code, {}});
    }
    tree.setCurrentItem(tree.topLevelItem(tree.topLevelItemCount() - 1));
    connect(&tree, &QTreeWidget::currentItemChanged, this, [this] { RefreshList(); });
}

// ---- The list

void CCourseGestion::BuildList()
{
    const ColumnLooks columns{{"Id", nullptr, 0},
        {"Code_activite", "Activité", 6},
        {"Type_course", "Type de course", 9},
        {"Numero", "Numéro", 5},
        {"Date_debut", "D.Début", 7},
        {"Date_fin", "D. Fin", 7},
        {"Nom", nullptr, 72},
        {"Ville", "Ville", 15},
        {"Riviere", "Rivière/Spot", 12},
        {"Organisateur", "Organisateur", 12},
        {"Niveau", nullptr, 12},
        {"Type_competition", "Type", 12}};
    competitions.SetColumnTitle("Departement", "Département"); // the user may show these two
    competitions.SetColumnTitle("Comite", "Comité");

    for (const auto& activity : activities) grid.images << Picture(activity.picture);
    grid.imageSize = {18, 18};
    grid.setAccessibleName("Compétitions");
    grid.SetListMode(true);
    grid.onNotice = [this](GridDispInfo& notice) { return OnGridNotice(notice); };
    RestoreFont(grid, "Course");
    grid.SetTableColumns(&competitions, DescribeColumns(competitions, columns), GetProfileSection());
}

int CCourseGestion::OnGridNotice(GridDispInfo& notice)
{
    const int row = grid.TableRow(notice.row);
    switch (notice.code) {
    case GCN_GETDISPINFO:
        if (row >= 0 && grid.GetColumnName(notice.column) == "Code_activite")
            notice.cell->image = PictureOf(competitions.GetCell(row, "Code_activite"));
        break;
    case GCN_SELCHANGED: UpdateButtons(); break;
    case NM_DBLCLK:
        if (row >= 0) Later(this, [this] { EditParameters(); });
        break;
    case NM_RCLICK: Later(this, [this] { ShowGridMenu(); }); break;
    default: break;
    }
    return 0;
}

void CCourseGestion::ShowGridMenu()
{
    QMenu menu;
    AddGridItems(menu, grid, "Course");
    QAction* refresh = menu.addAction("Rafraichissement des Compétitions", [this] { RefreshList(); });
    menu.insertAction(menu.actions().at(1), refresh);
    menu.addSeparator();
    AddSelectionItems(menu, grid);
    menu.addSeparator();
    menu.addAction("Réaffectation automatique des Points, des Ages, des Comités, des Clubs ...",
        [this] { RefreshRegistrations(); });
    menu.exec(QCursor::pos());
    UpdateButtons();
}

static constexpr const char* lastUsed = "Competition"; // it is chosen where the list was empty, as at the start

void CCourseGestion::RefreshList(bool keepsSelected)
{
    constexpr int shortestPause = 500;
    const int row = keepsSelected ? grid.GetCurrentRow() : -1;
    int selected = row < 0 ? -1 : competitions.GetCellInt(row, "Id");
    if (competitions.GetNbRows() == 0) selected = profile().Number(GetProfileSection(), lastUsed, -1);
    const QTreeWidgetItem* item = tree.currentItem();
    const auto choice = item ? item->data(0, Qt::UserRole).value<CompetitionChoice>() : CompetitionChoice();
    CSqlTable found(*competitions.CopyStructure()); // other windows work on the current record of the list
    const bool isOutage = outage.isActive();
    QElapsedTimer taken;
    taken.start();
    if (!LoadCompetitions(base, choice, found, isOutage)) // the next attempt leaves the window most of its time
        return outage.start(isOutage ? std::max(4 * int(taken.elapsed()), shortestPause) : shortestPause);
    outage.stop();
    competitions.RemoveAllRows();
    competitions.InsertRowsFrom(0, found);
    ShowRowOf(selected);
}

void CCourseGestion::SelectCompetition(int competition)
{
    if (FindRow(competition) < 0) {
        if (!base.SelectEvenement(competition)) return;
        competitions.AddRow();
    }
    ShowRowOf(competition);
    KeepAsLastUsed(competition);
}

void CCourseGestion::KeepAsLastUsed(int competition)
{
    profile().Write(GetProfileSection(), {{lastUsed, competition}});
}

int CCourseGestion::FindRow(int competition) const
{
    return competitions.FindRow(competitions.GetColumnIndex("Id"), CSqlLong(competition));
}

// The arrows go on from there.
void CCourseGestion::ShowRowOf(int competition)
{
    grid.ShowNewRows();
    const int row = FindRow(competition);
    grid.SetCurrentRow(row);
    grid.EnsureRowVisible(row);
    UpdateButtons();
}

// ---- Controls

void CCourseGestion::PlaceControls()
{
    const struct {
        CKeyButton& button;
        const char* picture;
        int row, column, rows;
    } places[] = {{create, "new", 0, 0, 1},
        {boats, "persons", 1, 0, 1},
        {importFile, "import", 2, 0, 1},
        {parameters, "edit", 0, 1, 1},
        {bibs, "bib", 1, 1, 1},
        {exportFile, "export", 2, 1, 1},
        {remove, "delete", 0, 2, 1},
        {finalRace, "final", 1, 2, 1},
        {duplicate, "duplicate", 2, 2, 1},
        {results, "results", 0, 3, 3},
        {editions, "print", 0, 4, 2},
        {leave, "quit", 2, 4, 1}};

    auto* buttons = new QGridLayout;
    buttons->setSpacing(6);
    editions.dropsMenu = exportFile.dropsMenu = true;
    editions.setToolTip("Scripts et autres éditions : la flèche, ou Maj+F9");
    for (const auto& [button, picture, row, column, rows] : places) {
        button.setIcon(Picture(picture));
        button.setIconSize({20, 20});
        button.setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Preferred);
        button.setAutoDefault(false);
        button.setFocusPolicy(Qt::NoFocus); // the arrows go on choosing a competition
        buttons->addWidget(&button, row, column, rows, 1);
        buttons->setColumnStretch(column, 1);
    }

    auto* layout = new QGridLayout(this);
    layout->setContentsMargins(8, 8, 8, 4);
    layout->setHorizontalSpacing(1); // as the bar keeps it
    layout->setVerticalSpacing(8);
    layout->addWidget(&grid, 0, 2); // the first one gets the focus
    layout->addWidget(&tree, 0, 0, 2, 1);
    layout->addWidget(&splitter, 0, 1, 2, 1);
    layout->addLayout(buttons, 1, 2);
    layout->setRowStretch(0, 1);
    layout->setColumnStretch(2, 1);

    // The tree takes the width that the bar leaves it, and in a small window gives way to the buttons.
    constexpr int narrowest = 60;
    auto* room = new QSpacerItem(profile().Number(GetProfileSection(), "xSplitter", 180), 0, QSizePolicy::Preferred);
    layout->addItem(room, 0, 0);
    layout->setColumnMinimumWidth(0, narrowest);
    tree.setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Expanding);
    grid.setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Expanding);
    splitter.Attach({&tree}, {&grid});
    splitter.SetMargins(narrowest, buttons->minimumSize().width());
    connect(&splitter, &SplitterBar::Moved, this, [this, layout, room] {
        room->changeSize(tree.width(), 0, QSizePolicy::Preferred);
        layout->invalidate();
        profile().Write(GetProfileSection(), {{"xSplitter", tree.width()}});
    });
}

void CCourseGestion::UpdateButtons()
{
    const bool hasCurrent = grid.GetCurrentRow() >= 0;
    for (CKeyButton* button :
        {&remove, &results, &parameters, &boats, &exportFile, &editions, &bibs, &duplicate, &finalRace})
        button->setEnabled(hasCurrent);
}

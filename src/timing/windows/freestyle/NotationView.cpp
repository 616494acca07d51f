#include "timing/windows/freestyle/NotationView.h"
#include "results/FreestyleHeats.h"
#include "timing/windows/freestyle/ParamFreestyle.h"
#include "ui/Keys.h"
#include "ui/Later.h"
#include "ui/Openers.h"
#include "ui/Prompts.h"
#include "views/BibFinder.h"

static const char* const keyHelp =
    "Entrée : note suivante    Bas : même juge, bateau suivant    Suppr : effacer    Espace : fiche de juge    "
    "Ctrl+Page préc. / suiv. : autre phase";

CNotationView::CNotationView(const CBase& competition) : CResizingView(223), judging(competition)
{
    const QString caption = TitleFor("Notation Freestyle", judging.base);
    title.SetText(caption);
    tabs.setAccessibleName("Phases");
    tabs.addTab(heatLevels[0].label);
    tabs.setMinimumHeight(tabs.sizeHint().height()); // it has no tab until there are settings
    tabs.setExpanding(false);
    tabs.setFocusPolicy(Qt::NoFocus);
    tabs.setContextMenuPolicy(Qt::CustomContextMenu);
    grid.setAccessibleName("Notes");
    grid.resize(960, 300);
    cursorBoat.setMinimumWidth(480);
    hint.setText(keyHelp);
    setContentsMargins(8, 8, 8, 4);

    Build(caption,
        Row(&title, &cursorBoat),
        &tabs,
        &grid,
        &hint,
        Row(&settings, &bib, &category, &absent, &recompute, &editions, Gap));
    AddAnchor(Wide, &title, &tabs);
    AddAnchor(Right, &cursorBoat);
    AddAnchor(Wide | High, &grid);
    AddAnchor(Wide | Bottom, &hint);
    AddCommand("F2", settings, &CNotationView::EditSettings);
    AddCommand("F3", bib, &CNotationView::FindBib);
    AddCommand("F4", category, &CNotationView::ChooseCategory);
    AddCommand("F6", absent, &CNotationView::ToggleAbsent);
    AddCommand("F7", recompute, &CNotationView::Recompute);
    AddCommand("F10", editions, &CNotationView::OpenEditions);
    AddKey("Ctrl+PgUp", [this] { tabs.setCurrentIndex(tabs.currentIndex() - 1); });
    AddKey("Ctrl+PgDown", [this] { tabs.setCurrentIndex(tabs.currentIndex() + 1); });
    connect(&tabs, &QTabBar::currentChanged, this, &CNotationView::ShowLevel);
    connect(&tabs, &QWidget::customContextMenuRequested, this, &CNotationView::RenameTab);
    connect(&grid, &CGridCtrlNotation::Stored, this, &CNotationView::ShowBoats);
    connect(&grid, &CGridCtrlNotation::CursorMoved, this, &CNotationView::ShowCursorBoat);
    judging.confirms = [this](const QString& question) {
        ShowBoats();
        return Ask(this, question, "Confirmation");
    };
    setFocusProxy(&grid);
    ShowBoats();
}

// The keyboard stays in the grid.
void CNotationView::AddCommand(const char* key, CKeyButton& button, void (CNotationView::*run)())
{
    button.setFocusPolicy(Qt::NoFocus);
    AddAnchor(Bottom, &button);
    AddKey(key, &button);
    connect(&button, &QPushButton::clicked, this, [this, run] {
        if (FinishTyping(*this)) (this->*run)();
    });
}

// F6 held down a little too long must not take back the absence that it gave.
bool CNotationView::OnKey(const QKeyEvent& key) { return IsHeldFunctionKey(key) || CResizingView::OnKey(key); }

void CNotationView::Start()
{
    grid.setFocus();
    if (boats.level || !judging.Reload()) return; // a database that did not answer says nothing of its settings
    ShowBoats();
    if (!boats.level) EditSettings();
}

void CNotationView::Reload()
{
    FinishEdit();
    judging.Reload();
    ShowBoats();
}

bool CNotationView::FollowOthers()
{
    if (grid.IsInPlaceEditing() || QApplication::activeModalWidget()) return true;
    const QString boat = grid.GetCursorBoat();
    if (!judging.Follow()) return false;
    ShowBoats();
    if (!boat.isEmpty() && grid.GetCursorBoat() != boat) grid.LeaveNotes();
    return true;
}

// ---- What it shows

void CNotationView::ShowBoats()
{
    ShowTabs();
    grid.ShowBoats();
    ShowCursorBoat();
    for (CKeyButton* button : {&bib, &category, &absent, &recompute}) button->setEnabled(boats.level != 0);

    bool lacksRules = !boats.level;
    for (int row = 0; row < boats.GetNbRows(); ++row) lacksRules |= boats.RunsOf(row, boats.level) == 0;
    QString text = keyHelp;
    if (lacksRules) text = "Un bateau n'est noté que si sa catégorie figure dans les paramètres (F2).";
    else if (boats.GetNbRows() == 0)
        text =
            boats.settings.Levels().contains(firstLevel)
                ? "Aucun bateau n'est encore qualifié pour cette phase."
                : QString("Les bateaux inscrits commencent par « %1 » : cochez cette phase dans les paramètres (F2).")
                      .arg(boats.settings.LabelOf(firstLevel));
    if (!boats.selection.condition.isEmpty()) text = "Liste filtrée (F4)    " + text;
    hint.setText(text);
}

void CNotationView::ShowTabs()
{
    const QSignalBlocker silent(tabs);
    const QList<int> levels = boats.settings.Levels();
    while (tabs.count() > levels.size()) tabs.removeTab(0);
    while (tabs.count() < levels.size()) tabs.addTab({});
    for (int tab = 0; tab < tabs.count(); ++tab)
        tabs.setTabText(tab, boats.settings.LabelOf(levels[tab]).replace("&", "&&"));
    tabs.setCurrentIndex(int(levels.indexOf(boats.level)));
}

// With many judges the grid scrolls the names out of sight.
void CNotationView::ShowCursorBoat()
{
    const int row = grid.GetCursorRow();
    const bool isBoat = row >= 0 && row < boats.GetNbRows();
    cursorBoat.SetText(isBoat ? (boats.GetCell(row, "Dossard") + "  " + boats.GetCell(row, "Bateau")).trimmed() : "");
}

void CNotationView::ShowLevel(int tab)
{
    const int level = boats.settings.Levels().value(tab);
    FinishEdit();
    judging.Show(level);
    ShowBoats();
    grid.GoToFirstNote();
    if (const QString tie = DescribeUndecided(boats); !tie.isEmpty())
        Later(this, [this, tie] { Tell(this, tie, "Qualification", Icon::Warning); });
}

void CNotationView::RenameTab(QPoint position)
{
    const int level = boats.settings.Levels().value(tabs.tabAt(position));
    if (!level) return;
    FinishEdit();
    CLabelOnglet dialog(tabs.mapToGlobal(position), boats.settings.LabelOf(level), this);
    dialog.label.setMaxLength(30);
    if (!dialog.exec()) return;
    if (const QString label = dialog.label.text().trimmed(); !label.isEmpty()) RenameLevel(judging.base, level, label);
    Reload();
}

// ---- Commands

void CNotationView::EditSettings()
{
    const JudgingSettings before = boats.settings;
    CParamFreestyle dialog(judging.base, this);
    if (!dialog.HasCategories())
        return Tell(this, "Inscrivez d'abord les bateaux, avec leur catégorie.", "Information");
    if (!dialog.exec()) return;
    Reload();
    if (OutdatesTotals(judging.base, before, boats.settings)) Recompute();
}

void CNotationView::FindBib()
{
    AskForBib(grid, [this](int number) { return GoToBib(number); });
}

bool CNotationView::GoToBib(int number)
{
    if (const auto selection = boats.selection; boats.FindRowByBib(number) < 0) { // a filter may hide it
        judging.Filter({});
        if (boats.FindRowByBib(number) < 0) judging.Filter(selection);
        ShowBoats();
    }
    const int row = boats.FindRowByBib(number);
    if (row >= 0) grid.GoToBoat(row);
    else Tell(this, QString("Le Dossard %1 n'existe pas dans cette phase ! ").arg(number), "Recherche Dossard");
    return row >= 0;
}

void CNotationView::ChooseCategory()
{
    CBase copy = judging.base;
    CSqlTableChrono everybody;
    everybody.LoadEveryBoat(copy);
    if (!openers.categories(this, everybody, false)) return;
    judging.Filter(everybody.selection);
    ShowBoats();
}

void CNotationView::ToggleAbsent()
{
    if (grid.GetCursorRow() < 0) return;
    judging.SetAbsent(grid.GetCursorBoat(), !boats.IsAbsent(grid.GetCursorRow()));
    ShowBoats();
    if (boats.IsAbsent(grid.GetCursorRow())) grid.GoToNextBoat(); // also one that was and stays it
}

void CNotationView::Recompute()
{
    if (!Ask(this,
            "Recalculer les totaux et les classements de toutes les phases d'après les notes affichées ?\n"
            "Un run auquel manque la note d'un juge perd son total.",
            "Confirmation Recalcul"))
        return;
    judging.Recompute();
    ShowBoats();
}

void CNotationView::OpenEditions() { openers.editions(this, judging.base, "FRE_RESULTAT"); }

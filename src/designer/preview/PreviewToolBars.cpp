#include "designer/preview/PreviewToolBars.h"
#include "designer/preview/ReportPreviewDialog.h"
#include "report/entities/ReportEntityGrid.h"
#include "report/entities/ReportEntityLabel.h"
#include "report/entities/ReportEntityPicture.h"
#include "report/entities/ReportShapes.h"
#include "ui/Pictures.h"

using Mode = CReportPreviewDialog::Mode;

static constexpr struct {
    const char *text, *picture;
} modes[]{{"Mode Aperçu", "preview"}, {"Mode Image", "picture"}, {"Mode Edit", "edit"}};

PreviewToolBars::PreviewToolBars(CReportPreviewDialog& preview) : preview(preview)
{
    auto* rows = new QVBoxLayout(this);
    rows->setContentsMargins({});
    rows->setSpacing(0);
    rows->addLayout(firstTwo = new QHBoxLayout);
    firstTwo->addWidget(&mainBar, 1);
    firstTwo->addWidget(&editBar);
    rows->addWidget(&designerBar);
    for (QToolBar* bar : {&mainBar, &editBar, &designerBar}) {
        bar->setIconSize({22, 22});
        bar->layout()->setContentsMargins(4, 3, 4, 3);
    }
    designerBar.hide();
    FillMainBar();
    FillEditBar();
    Refresh();
}

void PreviewToolBars::resizeEvent(QResizeEvent*)
{
    const bool fit = mainBar.sizeHint().width() + editBar.sizeHint().width() <= width();
    firstTwo->setDirection(fit ? QBoxLayout::LeftToRight : QBoxLayout::TopToBottom);
}

void PreviewToolBars::Refresh()
{
    for (const Run& update : updates) update();
}

// A button does not take the focus, so it has to store what is being typed.
QAction* PreviewToolBars::Add(
    QToolBar& bar, const char* picture, const char* tip, Run run, std::function<bool()> canRun)
{
    QAction* action = bar.addAction(Picture(picture), tip, this, [this, run] {
        preview.editor.EndInPlaceEdit();
        run();
    });
    action->setToolTip(tip);
    if (canRun) updates.push_back([=] { action->setEnabled(canRun()); });
    return action;
}

void PreviewToolBars::AddMenu(const char* picture, const char* tip, std::function<void(QMenu&)> fill)
{
    Add(mainBar, picture, tip, [=, this, position = mainBar.actions().size()] {
        const QWidget* button = mainBar.widgetForAction(mainBar.actions().at(position));
        QMenu menu(this);
        fill(menu);
        menu.exec(button->mapToGlobal(QPoint(0, button->height())));
    });
}

void PreviewToolBars::AddSwitch(const char* picture, const char* tip, bool& setting)
{
    QAction* action = Add(editBar, picture, tip, [this, &setting] {
        setting = !setting;
        preview.editor.Refresh();
    });
    action->setCheckable(true);
    updates.push_back([action, &setting] { action->setChecked(setting); });
}

// ---- Reading

void PreviewToolBars::FillMainBar()
{
    CReportEditor& editor = preview.editor;
    const ReportDocument& document = preview.document;
    AddMenu("save", "Enregistrer", [this](QMenu& menu) {
        menu.addAction("Enregistrer", [this] { preview.Save(); });
        menu.addAction("Enregistrer Sous", [this] { preview.SaveAs(); });
    });
    Add(mainBar, "print", "Impression", [this] { preview.Print(true); });
    mainBar.addSeparator();

    const auto addTurn = [&](const char* picture, const char* tip, int step) {
        Add(
            mainBar,
            picture,
            tip,
            [=, this] { preview.TurnPages(step); },
            [step, &document] {
                return step < 0 ? document.GetVisualPage() > 1 : document.GetVisualPage() < document.GetPageCount();
            });
    };
    addTurn("page-first", "Première Page", -ReportDocument::maxPages);
    addTurn("page-previous", "Page Précédente", -1);
    addTurn("page-next", "Page Suivante", 1);
    addTurn("page-last", "Dernière Page", ReportDocument::maxPages);
    mainBar.addSeparator();

    Add(mainBar, "zoom-in", "Agrandissement", [&editor] { editor.SetZoom(editor.GetZoom() + editor.zoomStep); });
    Add(mainBar, "zoom-out", "Réduction", [&editor] { editor.SetZoom(editor.GetZoom() - editor.zoomStep); });
    mainBar.addSeparator();
    Add(mainBar, "page-whole", "Pleine Page", [&editor] { editor.ZoomToPage(); });
    Add(mainBar, "page-width", "Echelle à largeur de page", [&editor] { editor.ZoomToPageWidth(); });
    mainBar.addSeparator();

    AddSearch();
    mainBar.addSeparator();
    AddMenu("options", "Options", [this](QMenu& menu) { FillOptions(menu); });
    mainBar.addSeparator();
    Add(mainBar, "close", "Fermer", [this] { preview.CloseDocument(); });
}

void PreviewToolBars::AddSearch()
{
    searchBox.setPlaceholderText("Rechercher");
    searchBox.setAccessibleName("Rechercher");
    searchBox.setFixedWidth(160);
    mainBar.addWidget(&searchBox);
    const auto hasText = [this] { return !searchBox.text().isEmpty(); };
    Add(mainBar, "search-next", "Recherche Suivante", [this] { preview.Search(true); }, hasText);
    Add(mainBar, "search-previous", "Recherche Précédente", [this] { preview.Search(false); }, hasText);
    connect(&searchBox, &QLineEdit::returnPressed, this, [this] { preview.Search(true); });
    connect(&searchBox, &QLineEdit::textChanged, this, [this](const QString& text) {
        preview.SetSearchText(text);
        Refresh();
    });
}

void PreviewToolBars::FillOptions(QMenu& menu)
{
    const auto add = [](QMenu* to, const char* text, bool isOn, std::function<void(bool)> run) {
        QAction* item = to->addAction(text, to, run);
        item->setCheckable(true);
        item->setChecked(isOn);
    };
    QMenu* modeMenu = menu.addMenu("Mode");
    for (const Mode each : {Mode::Preview, Mode::Picture})
        add(modeMenu, modes[int(each)].text, preview.GetMode() == each, [=, this](bool) { preview.SetMode(each); });
    modeMenu->addSeparator();
    add(modeMenu, "Ajustement Automatique Taille Fonte", preview.document.IsFitAll(), [this](bool on) {
        preview.document.ApplyFitAll(on);
        preview.RedrawObject();
    });
    QMenu* searchMenu = menu.addMenu("Recherche");
    LabelSearch::Query& query = preview.query;
    add(searchMenu, "Respect de la case", query.matchesCase, [&query](bool on) { query.matchesCase = on; });
    add(searchMenu, "Mot entier uniquement", query.wholeText, [&query](bool on) { query.wholeText = on; });
}

// ---- Arranging

template <class Entity> static std::function<void()> Drawing(CReportPreviewDialog& preview)
{
    return [&preview] { preview.StartDrawing(std::make_unique<Entity>()); };
}

void PreviewToolBars::FillEditBar()
{
    CReportEditor& editor = preview.editor;
    addPicture = Add(editBar, "picture", "Ajouter une Image", Drawing<CReportEntityPicture>(preview));
    editBar.addSeparator();
    const auto hasSeveral = [&editor] { return editor.IsLayoutMode() && editor.GetSelectCount() > 1; };
    Add(editBar, "group", "Grouper", [&editor] { editor.GroupSelected(); }, hasSeveral);
    Add(editBar, "ungroup", "Dégrouper", [&editor] { editor.UngroupSelected(); }, hasSeveral);
    editBar.addSeparator();
    for (const auto& [picture, tip, how] : {std::tuple("align-left", "Aligner gauche", Alignment::Left),
             {"align-right", "Aligner droit", Alignment::Right},
             {"align-top", "Aligner haut", Alignment::Top},
             {"align-bottom", "Aligner bas", Alignment::Bottom},
             {"same-size", "Taille Identique", Alignment::SameSize}})
        Add(editBar, picture, tip, [&editor, how = how] { editor.AlignSelected(how); }, hasSeveral);
    editBar.addSeparator();
    AddSwitch("snap", "Snap", editor.snapToGrid);
    AddSwitch("grid", "Grille", editor.gridVisible);
    AddSwitch("margins", "Marges", editor.marginsVisible);
    editBar.addSeparator();
    arranging = editBar.actions().mid(1);
    AddModeButton();
}

void PreviewToolBars::AddModeButton()
{
    QAction* mode = Add(editBar, "preview", "Affiche et Change le Mode", [this] {
        preview.SetMode(Mode((int(preview.GetMode()) + 1) % std::size(modes)));
    });
    auto* button = static_cast<QToolButton*>(editBar.widgetForAction(mode));
    button->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    button->setAutoRaise(false);
    button->setFixedWidth(fontMetrics().horizontalAdvance(modes[0].text) + 48);
    updates.push_back([=, this] {
        const auto [text, picture] = modes[int(preview.GetMode())];
        if (mode->text() == text) return;
        mode->setText(text);
        mode->setIcon(Picture(picture));
    });
}

void PreviewToolBars::ShowDesignerBar(bool withAllTools)
{
    if (!designerBar.actions().isEmpty()) return;
    for (QAction* action : arranging + QList{addPicture}) editBar.removeAction(action);
    CReportEditor& editor = preview.editor;
    const auto hasSelection = [&editor] { return editor.IsLayoutMode() && editor.GetSelectCount() > 0; };
    const auto canPaste = [&editor] { return editor.IsLayoutMode() && editor.CanPaste(); };
    Add(designerBar, "cut", "Couper", [&editor] { editor.Cut(); }, hasSelection);
    Add(designerBar, "duplicate", "Copier", [&editor] { editor.Copy(); }, hasSelection);
    Add(designerBar, "paste", "Coller", [&editor] { editor.Paste(); }, canPaste);
    designerBar.addSeparator();
    const auto addTool = [&](const char* picture, const char* tip, Run draw) {
        if (withAllTools) Add(designerBar, picture, tip, std::move(draw));
    };
    addTool("text", "Texte", Drawing<CReportEntityLabel>(preview));
    addTool("box", "Cadre", Drawing<CReportEntityBox>(preview));
    addTool("ellipse", "Ellipse", Drawing<CReportEntityEllipse>(preview));
    addTool("line", "Ligne", Drawing<CReportEntityLine>(preview));
    designerBar.addAction(addPicture);
    addTool("field", "Champ", Drawing<CReportEntityField>(preview));
    addTool("table", "Grille", Drawing<CReportEntityGrid>(preview));
    designerBar.addActions(arranging);
    addTool("margins-setting", "Marges", [this] { preview.EditMargins(); });
    designerBar.show();
    Refresh();
}

#include "designer/preview/ReportPreviewDialog.h"
#include "core/Text.h"
#include "designer/dialogs/SettingsDialogs.h"
#include "designer/Disposal.h"
#include "designer/preview/Previews.h"
#include "designer/preview/PrintChoice.h"
#include "report/entities/ReportEntityLabel.h"
#include "report/output/DocumentFiles.h"
#include "ui/BesideModal.h"
#include "ui/Files.h"
#include "ui/Frame.h"
#include "ui/Pictures.h"

static const char* const ready = "Prêt";

static Qt::WindowFlags FlagsFor(int features)
{
    const Qt::WindowFlags caption =
        features & PREVIEW_SYSMENU ? Qt::Window : Qt::Window | Qt::CustomizeWindowHint | Qt::WindowTitleHint;
    return features & PREVIEW_CAPTION ? caption : Qt::Window | Qt::FramelessWindowHint;
}

CReportPreviewDialog::CReportPreviewDialog(const QString& title, int features) : CResizingDialog(6013, nullptr)
{
    document.window = this;
    document.title = title;
    profileSection.clear();
    setWindowFlags(FlagsFor(features));
    setWindowTitle(title);
    setWindowIcon(Picture("preview"));
    setSizeGripEnabled(false);
    setAttribute(Qt::WA_QuitOnClose, false); // the program ends with its main window
    resize(800, 600);
    LayOut(features);
    FollowEditor();
    RelayToEngine();
    AddKey("F3", [this] { Search(true); });
    AddKey("Shift+F3", [this] { Search(false); });
    if (features & PREVIEW_TOOLBAR) {
        AddKey("Ctrl+F", [this] { bars.GoToSearchBox(); });
        AddKey("Ctrl+P", [this] { Print(true); });
        AddKey("Ctrl+S", [this] { Save(); });
    }
    status.state.setText(ready);
    ShowPageNumber();
    editor.SetupScrollbars();
    editor.setFocus();
}

// ---- The window

void CReportPreviewDialog::LayOut(int features)
{
    auto* grid = new QGridLayout(this);
    grid->setContentsMargins({});
    grid->setSpacing(0);
    grid->addWidget(&bars, 0, 0, 1, 2);
    grid->addWidget(&corner, 1, 0);
    grid->addWidget(&horzRuler, 1, 1);
    grid->addWidget(&vertRuler, 2, 0);
    grid->addWidget(&editor, 2, 1);
    grid->addWidget(&status, 3, 0, 1, 2);
    grid->setRowStretch(2, 1);
    bars.setVisible(features & PREVIEW_TOOLBAR);
    status.setVisible(features & PREVIEW_STATUS);
    for (QWidget* part : QWidgetList{&corner, &horzRuler, &vertRuler}) part->setVisible(features & PREVIEW_RULER);
}

void CReportPreviewDialog::FollowEditor()
{
    connect(&editor, &CDiagramEditor::Changed, &bars, &PreviewToolBars::Refresh);
    connect(&editor, &CDiagramEditor::PageWanted, this, &CReportPreviewDialog::TurnPages);
    connect(&editor, &CDiagramEditor::MouseMoved, this, &CReportPreviewDialog::ShowMouse);
    connect(&editor, &CDiagramEditor::MeasureChosen, this, &CReportPreviewDialog::SetMeasure);
    connect(&corner, &CCornerBox::UnitChosen, this, &CReportPreviewDialog::SetMeasure);
    connect(&editor, &CDiagramEditor::ViewChanged, this, [this] {
        horzRuler.SetView(editor.GetZoom(), -editor.PageOrigin().x());
        vertRuler.SetView(editor.GetZoom(), -editor.PageOrigin().y());
        status.zoom.setText(QString::number(editor.GetZoom(), 'f', 2));
    });
    connect(&document, &ReportDocument::PagesChanged, this, &CReportPreviewDialog::ShowPageNumber);
    connect(&document, &ReportDocument::PaperChanged, this, [this] {
        if (std::exchange(documentUnit, document.GetUnit()) == document.GetUnit()) return;
        SetMeasure(documentUnit == ReportDocument::UNIT_PIXEL ? MeasureUnit::Pixels : MeasureUnit::Centimetres);
    });
}

void CReportPreviewDialog::SetMeasure(MeasureUnit unit)
{
    horzRuler.SetUnit(unit);
    vertRuler.SetUnit(unit);
    corner.SetUnit(unit);
    editor.measure = unit;
}

void CReportPreviewDialog::ShowPageNumber()
{
    const int count = document.GetPageCount();
    status.page.setText(QString("%1/%2").arg(std::min(document.GetVisualPage(), count)).arg(count));
    bars.Refresh();
}

void CReportPreviewDialog::ShowMouse(std::optional<QPoint> point, bool isDragging)
{
    horzRuler.SetMark(point ? std::optional(point->x()) : std::nullopt, isDragging);
    vertRuler.SetMark(point ? std::optional(point->y()) : std::nullopt, isDragging);
    status.cursor.setText(point ? horzRuler.GetMarkText() + '/' + vertRuler.GetMarkText() : QString());
}

void CReportPreviewDialog::setVisible(bool visible)
{
    if (visible && isClosed) return;
    CResizingDialog::setVisible(visible);
    if (visible && !isModal()) StandBesideModalDialog(*this);
}

void CReportPreviewDialog::ShowDocument(bool visible)
{
    setVisible(visible);
    RedrawObject();
}

void CReportPreviewDialog::ShowCentered()
{
    const QSize size = screen()->availableSize() * 0.9;
    SetWindowSize(size.width(), size.height());
}

void CReportPreviewDialog::SetWindowSize(int width, int height)
{
    QRect place({}, QSize(width, height).boundedTo(screen()->virtualSize()).expandedTo({1, 1}));
    place.moveCenter(screen()->availableGeometry().center());
    setGeometry(place);
    show();
}

void CReportPreviewDialog::ShowCaption(bool on)
{
    if (windowFlags().testFlag(Qt::FramelessWindowHint) != on) return;
    // setWindowFlags would hide it, which ends DoModal, and take the keyboard when it is shown again.
    overrideWindowFlags(FlagsFor(on ? PREVIEW_ALL : 0));
    if (windowHandle()) windowHandle()->setFlags(windowFlags());
}

int CReportPreviewDialog::DoModal()
{
    if (isClosed) return result();
    hide(); // or it would not become modal
    QMetaObject::invokeMethod(this, [this] { editor.GoToInput(true); }, Qt::QueuedConnection);
    return exec();
}

void CReportPreviewDialog::resizeEvent(QResizeEvent* event)
{
    CResizingDialog::resizeEvent(event);
    document.SetViewSize(editor.maximumViewportSize());
    if (engine) engine->OnSize(*this);
}

// These paint at once and let no event in: the user could close the document that is being written.
void CReportPreviewDialog::OpenProgress(const QString& text)
{
    status.state.setText(text);
    status.progress.setValue(0);
    status.progress.show();
    status.repaint();
}

void CReportPreviewDialog::SetProgress(int percent) { status.progress.setValue(std::clamp(percent, 0, 100)); }

void CReportPreviewDialog::CloseProgress(const QString& text)
{
    status.progress.hide();
    status.state.setText(text);
    document.MarkSaved();
    RedrawObject();
}

// ---- Pages and modes

bool CReportPreviewDialog::GotoVisualPage(int number)
{
    if (number == document.GetVisualPage() || !document.FindPage(number)) return true;
    editor.EndInPlaceEdit();
    const SaveQuestion question{
        "Voulez vous enregistrer les modifications avant de changer de page ?", "Information Navigation ?", false};
    if (!editor.IsModified() || SaveBeforeLeaving(this, question, [this] { return Save(); }))
        document.SetVisualPage(number);
    return true;
}

void CReportPreviewDialog::TurnPages(int step)
{
    const int left = document.GetVisualPage();
    GotoVisualPage(std::max(1, std::min(left + step, document.GetPageCount())));
    if (document.GetVisualPage() != left) editor.verticalScrollBar()->setValue(0);
}

void CReportPreviewDialog::SetMode(Mode newMode)
{
    static const char* const hints[]{ready,
        "Déplacez une image avec la souris ; un double clic ouvre ses propriétés",
        "Cliquez sur un texte pour le corriger"};
    mode = newMode;
    editor.SetLayoutMode(mode == Mode::Picture);
    for (int id = 0; id < document.GetObjectCount(); ++id)
        if (auto* label = document.GetObjectAs<CReportEntityLabel>(id)) label->editable = mode == Mode::Edit;
    status.state.setText(hints[int(mode)]);
    editor.setFocus();
    RedrawObject();
}

void CReportPreviewDialog::StartDrawing(std::unique_ptr<CDiagramEntity> model)
{
    SetMode(Mode::Picture);
    status.state.setText("Tracez son cadre sur la page ; un double clic ouvrira ses propriétés");
    model->dockable = true;
    editor.StartDrawingObject(std::move(model));
}

bool CReportPreviewDialog::EditMargins()
{
    if (!editor.GetContainer()) return false;
    const PageMargins before = editor.GetContainer()->margins;
    CEditorSettingsDialog dialog(this);
    dialog.SetMargins(before);
    if (!dialog.exec()) return false;
    if (dialog.GetMargins() == before) return true;
    document.SetPageMargins(document.GetVisualPage(), dialog.GetMargins());
    editor.SetModified(true);
    return true;
}

// ---- Search

void CReportPreviewDialog::SetSearchText(const QString& text)
{
    query.text = text;
    search.Restart();
}

void CReportPreviewDialog::Search(bool forward)
{
    const QString caption = "Information Recherche";
    if (query.text.isEmpty()) return;
    editor.EndInPlaceEdit();
    const LabelSearch::Hit hit = search.Step(document, query, forward);
    status.state.setText(hit.count == 0   ? "Aucune occurrence trouvée ..."
                         : hit.count == 1 ? "1 occurrence trouvée"
                                          : QString("%1/%2 occurrences trouvées").arg(hit.number).arg(hit.count));
    editor.SelectOnly(nullptr);
    if (hit.count == 0) return Tell(this, "Aucun résultat trouvé ...", caption);

    GotoVisualPage(hit.page);
    if (document.GetVisualPage() != hit.page) return;
    if (hit.label >= 0) editor.SelectOnly(document.GetObjectAt(hit.label));
    else editor.Mark(hit.place);
    editor.EnsureVisible(hit.place);
    if (hit.isAtEnd) Tell(this, "Plus aucun résultat dans ce sens ...", caption);
}

// ---- Saving, printing, closing

bool CReportPreviewDialog::Save()
{
    editor.EndInPlaceEdit();
    if (!engine || !engine->OnSave(*this)) return SaveAs();
    document.MarkSaved();
    return true;
}

bool CReportPreviewDialog::SaveAs()
{
    static QString folder = QDir::homePath();
    const QString title = document.subject.isEmpty() ? document.title : document.subject + " - " + document.title;
    const QString name = MakeValidFileName(QString(title).replace(" – ", " - ")).remove('.').simplified();
    const QString path = AskNewFile(this,
        "Enregistrer Sous ...",
        folder + '/' + name,
        "Fichier PDF|*.pdf|Fichier Excel|*.xls|Fichier HTML|*.html;*.htm||");
    if (path.isEmpty() || !SaveDocument(document, path)) return false;
    folder = QFileInfo(path).path();
    if (isSavedByFiles) document.MarkSaved();
    status.state.setText("Enregistré : " + path);
    if (path.endsWith(".pdf", Qt::CaseInsensitive)) ShowFile(path);
    return true;
}

// The desktop's viewer comes in front a little later, when a time may be typed again.
void CReportPreviewDialog::ShowFile(const QString& path)
{
    if (!IsRaceOpen()) ShellOpen(this, path);
}

void CReportPreviewDialog::Print(bool withDialog)
{
    editor.EndInPlaceEdit();
    const auto job = ChoosePrintJob(document, withDialog, this);
    if (job && PrintDocument(document, *job)) status.state.setText("Document envoyé à l'impression");
}

bool CReportPreviewDialog::CloseDocument()
{
    editor.EndInPlaceEdit();
    const SaveQuestion question{
        "Voulez vous enregistrer les modifications avant de fermer ?", "Information Modification ?", false};
    if (document.IsModified() && !SaveBeforeLeaving(this, question, [this] { return Save(); })) return false;
    CloseUnasked();
    return true;
}

void CReportPreviewDialog::CloseUnasked()
{
    constexpr int closed = 2;
    if (std::exchange(isClosed, true)) return;
    editor.CancelInPlaceEdit();
    timers.clear();
    hide();
    setResult(closed);
    std::unique_ptr<CReportPreviewDialog> self = TakePreview(*this);
    if (PreviewEngine* script = std::exchange(engine, nullptr)) script->OnClosed(*this);
    RemoveAllPages();
    DisposeOf(std::move(self));
}

// ---- Its script

void CReportPreviewDialog::RelayToEngine()
{
    const auto relay = [this](auto signal, auto event) {
        connect(&editor, signal, this, [=, this](CDiagramEntity* entity) {
            if (engine) (engine->*event)(*this, *entity);
        });
    };
    relay(&CDiagramEditor::ClickObject, &PreviewEngine::OnClickObject);
    relay(&CDiagramEditor::MouseOverObject, &PreviewEngine::OnMouseOverObject);
    relay(&CDiagramEditor::MouseLeaveObject, &PreviewEngine::OnMouseLeaveObject);
    connect(&editor, &CDiagramEditor::InputObject, this, [this](CDiagramEntity* entity) {
        if (!engine || !engine->OnInputObject(*this, *entity)) editor.StartInPlaceEdit(entity);
    });
    connect(&editor, &CDiagramEditor::InputChange, this, [this](CDiagramEntity* entity, const QString& text) {
        if (engine) engine->OnInputChange(*this, *entity, text);
    });
    editor.keepsInput = [this](CDiagramEntity& entity, const QString& typed) {
        return !engine || engine->OnInputSave(*this, entity, typed);
    };
}

void CReportPreviewDialog::contextMenuEvent(QContextMenuEvent*)
{
    if (engine) engine->OnContextMenu(*this);
}

bool CReportPreviewDialog::SetTimer(int id, int milliseconds)
{
    constexpr size_t mostTimers = 100; // thousands would leave no time for anything else
    if (!engine || (timers.size() == mostTimers && !timers.contains(id))) return false;
    timers[id].start(std::max(milliseconds, 10), this);
    engine->AddTimer(*this, id);
    return true;
}

bool CReportPreviewDialog::KillTimer(int id)
{
    if (!timers.erase(id)) return false;
    if (engine) engine->RemoveTimer(*this, id);
    return true;
}

void CReportPreviewDialog::timerEvent(QTimerEvent* event)
{
    const auto due =
        std::ranges::find(timers, event->timerId(), [](const auto& timer) { return timer.second.timerId(); });
    if (due != timers.end() && engine) engine->OnTimer(*this, due->first);
}

#include "pagelib/preview/windows/Preview.h"
#include "pagelib/devices/Application.h"
#include "pagelib/preview/Dialogs.h"
#include "pagelib/preview/DocumentFile.h"
#include "pagelib/preview/mail/Mail.h"
#include "pagelib/preview/print/Printing.h"
#include "pagelib/preview/windows/FileDialogs.h"
#include "pagelib/preview/windows/Splash.h"
#include "pagelib/preview/windows/TyxFrameWindow.h"
#include "pagelib/preview/windows/UsageDialog.h"
#include "pagelib/tyx.h"
#include <QCoreApplication>
#include <QTimer>

namespace tyx {

namespace {

bool processIsEnding = false; // Qt may then be gone in part, and a window is better left alone

constexpr std::pair<PreviewAction, PreviewCommand> commandsOfActions[] = {
    {PreviewAction::Print, PreviewCommand::Print},
    {PreviewAction::Mail, PreviewCommand::Mail},
    {PreviewAction::FullPage, PreviewCommand::FullPage},
    {PreviewAction::PageWidth, PreviewCommand::PageWidth},
    {PreviewAction::ZoomOut, PreviewCommand::ZoomOut},
    {PreviewAction::Grid, PreviewCommand::Grid},
    {PreviewAction::FirstPage, PreviewCommand::FirstPage},
    {PreviewAction::PreviousPage, PreviewCommand::PreviousPage},
    {PreviewAction::NextPage, PreviewCommand::NextPage},
    {PreviewAction::LastPage, PreviewCommand::LastPage},
    {PreviewAction::Help, PreviewCommand::Help},
    {PreviewAction::About, PreviewCommand::About},
    {PreviewAction::Close, PreviewCommand::Close},
    {PreviewAction::Open, PreviewCommand::Open},
    {PreviewAction::Save, PreviewCommand::Save},
};

bool KeyNeedsButton(PreviewCommand command)
{
    using enum PreviewCommand;
    return command == Print || command == Mail || command == Grid || command == Close;
}

}

Preview& Preview::Of(DocData& document)
{
    if (!document.view) document.view = std::make_unique<Preview>(document);
    return static_cast<Preview&>(*document.view);
}

Preview::Preview(DocData& document) : document(document)
{
    state.closeEnabled = HasButton(document.openFlags, PreviewCommand::Close);
}

Preview::~Preview()
{
    if (!processIsEnding && QCoreApplication::instance()) delete std::exchange(window, nullptr);
}

Preview::Hold::~Hold()
{
    if (document.use_count() > 1) return;
    document->layout.Close(); // the host may end before the next event
    auto* keeper = new QObject(QCoreApplication::instance());
    QObject::connect(keeper, &QObject::destroyed, [kept = std::move(document)] {});
    keeper->deleteLater();
}

const TyxPage& Preview::GetShownPage() const
{
    const TyxError before = document.lastError;
    const TyxPage& page = document.layout.GetVisualPage();
    document.lastError = before;
    return page;
}

void Preview::Change(const std::function<void(PreviewState&)>& change)
{
    if (document.closing) return;
    state.model.SetPage(GetShownPage().size, document.settings.previewWithScrollers);
    change(state);
    if (window) window->Follow();
}

void Preview::Refresh()
{
    if (!GetShownWindow()) return;
    window->InvalidatePage();
    Change([](PreviewState&) {});
}

void Preview::ShowPage(int number)
{
    TyxLayout& layout = document.layout;
    const int before = layout.GetVisualPageNumber();
    layout.GotoVisualPage(number);
    const bool toTop = layout.GetVisualPageNumber() != before && document.settings.previewControl == 1;
    if (window) window->InvalidatePage();
    Change([&](PreviewState&) {
        if (toTop) state.model.ScrollTo(PreviewModel::Vertical, 0);
    });
}

// ---- Commands

void Preview::Run(PreviewCommand command)
{
    if (document.closing) return;
    const Hold hold(*this);
    if (window) window->EndInput();
    const int page = document.layout.GetVisualPageNumber();
    const bool hasZoomTool = state.model.GetMode() == ScaleMode::ZoomTool;
    using enum TyxHostMessage;
    switch (command) {
    case PreviewCommand::FullPage: return SetMode(ScaleMode::FullPage);
    case PreviewCommand::PageWidth: return SetMode(ScaleMode::PageWidth);
    case PreviewCommand::ZoomTool: return SetMode(hasZoomTool ? ScaleMode::Free : ScaleMode::ZoomTool);
    case PreviewCommand::ZoomOut:
        SetMode(ScaleMode::Free);
        return Change([](PreviewState& state) { state.model.ZoomOut(); });
    case PreviewCommand::Grid: return Change([](PreviewState& state) { state.gridVisible = !state.gridVisible; });
    case PreviewCommand::FirstPage: return ShowPage(1);
    case PreviewCommand::PreviousPage: return ShowPage(page - 1);
    case PreviewCommand::NextPage: return ShowPage(page + 1);
    case PreviewCommand::LastPage: return ShowPage(document.layout.GetPageCount());
    case PreviewCommand::Help: return ShowHelp();
    case PreviewCommand::About:
        if (CanShowWindows()) CSplash::ShowOver(OwnerOfDialogs(document));
        else document.lastError = TyxError::Failed;
        return;
    case PreviewCommand::Close:
        if (window) QTimer::singleShot(0, window, [this] { RequestClose(); });
        return;
    case PreviewCommand::Print:
        return PrintDocument(
            document, OwnerOfDialogs(document), state.asksForPrinter ? PrintDialog::Print : PrintDialog::None);
    case PreviewCommand::Mail:
        return RunAnnounced(BeforeMail, AfterMail, [&] { SendDocumentMail(document, OwnerOfDialogs(document)); });
    case PreviewCommand::Open: return RunAnnounced(BeforeOpenFile, AfterOpenFile, [&] { OpenDocumentFile(); });
    case PreviewCommand::Save: return RunAnnounced(BeforeSaveFile, AfterSaveFile, [&] { SaveDocumentFile(); });
    }
}

bool Preview::Perform(PreviewAction action)
{
    const ScaleMode mode = state.model.GetMode();
    switch (action) {
    case PreviewAction::ZoomIn:
        if (mode == ScaleMode::ZoomTool) Change([](PreviewState& state) { state.model.ZoomIn(); });
        else SetMode(ScaleMode::ZoomTool);
        return true;
    case PreviewAction::EndZoomTool:
        if (mode == ScaleMode::ZoomTool) SetMode(ScaleMode::Free);
        return false;
    case PreviewAction::PageEntry:
        if (GetShownWindow()) window->BeginPageEntry();
        return false;
    case PreviewAction::FullPage:
        if (mode == ScaleMode::FullPage) return false;
        break;
    default: break;
    }
    for (const auto& [candidate, command] : commandsOfActions) {
        if (candidate != action) continue;
        if (KeyNeedsButton(command) && !HasButton(document.openFlags, command)) return false;
        Run(command);
        return true;
    }
    return Scroll(action);
}

bool Preview::Scroll(PreviewAction action)
{
    using enum PreviewAction;
    if (action < LineLeft || action > Bottom || !document.settings.previewWithScrollers) return false;
    const auto direction = action < LineUp ? PreviewModel::Horizontal : PreviewModel::Vertical;
    Change([&](PreviewState&) {
        const PreviewModel::Axis& axis = state.model.Along(direction);
        const int screen = axis.GetPageStep();
        const int lines[] = {-1, -screen, 1, screen, -1, -screen, 1, screen, -axis.maximum, axis.maximum};
        state.model.ScrollBy(direction, lines[int(action)]);
    });
    return true;
}

void Preview::SetMode(ScaleMode mode)
{
    Change([&](PreviewState&) { state.model.SetMode(mode); });
}

void Preview::ShowHelp()
{
    if (state.helpRouting) document.host.Post(TyxHostMessage::Help);
    else if (CanShowWindows()) Modal<UsageDialog>(document)->exec();
    else document.lastError = TyxError::Failed;
}

void Preview::RunAnnounced(TyxHostMessage before, TyxHostMessage after, const std::function<void()>& work)
{
    if (document.printing || document.host.Send(before) == 1 || document.closing) return;
    work();
    document.host.Send(after, int(document.lastError));
}

void Preview::Click(Point point)
{
    if (!state.clickEvents) return;
    const Hold hold(*this);
    const int id = ObjectIdAt(GetShownPage(), state.model.ToPage(point));
    document.clickedObjectId = id ? id : -1;
    if (id) document.host.Post(TyxHostMessage::ObjectClicked);
}

bool Preview::IsClickable(Point point) const
{
    return state.clickEvents && document.host.IsListening() && ObjectIdAt(GetShownPage(), state.model.ToPage(point));
}

// ---- Files

std::optional<std::string> Preview::AskForFile(bool toSave)
{
    document.lastError = TyxError::Failed;
    if (document.printing || !CanShowWindows()) return std::nullopt;
    std::string& name = toSave ? state.saveFileName : state.openFileName;
    const auto chosen = toSave ? ShowSaveFileDialog(document, name) : ShowOpenFileDialog(document, name);
    QCoreApplication::processEvents(
        QEventLoop::ExcludeUserInputEvents); // what the dialog hid is painted before the wait
    document.lastError = TyxError::Cancelled;
    if (!chosen || document.closing) return std::nullopt;
    return name = *chosen;
}

void Preview::OpenDocumentFile()
{
    const std::optional<std::string> path = AskForFile(false);
    if (!path) return;
    const PreviewModel before = state.model; // pages that come and go meanwhile may move it
    const TyxError error = OpenInPlace(document, *path);
    if (error == TyxError::None) state.model.ScrollToPointOfPage({});
    else state.model = before;
    Refresh();
    if (error != TyxError::None) ShowError(document, GuiText(document, TextId::CannotOpen));
    document.lastError = error;
}

void Preview::SaveDocumentFile()
{
    const std::optional<std::string> path = AskForFile(true);
    if (!path) return;
    const TyxError error = SaveAs(document, *path);
    if (error != TyxError::None && !document.closing) ShowError(document, GuiText(document, TextId::CannotWrite));
    document.lastError = error;
}

void Preview::ShowExport(int page, int percent)
{
    if (GetShownWindow()) Change([&](PreviewState&) { state.exporting = {page, percent}; });
}

void Preview::EndExport()
{
    if (--exportDepth == 0 && state.exporting) Change([&](PreviewState&) { state.exporting.reset(); });
}

// ---- The window

TyxFrameWindow* Preview::GetWindow()
{
    if (window || document.closing || !CanShowWindows()) return window;
    [[maybe_unused]] static const int watchesTheEnd = std::atexit([] { processIsEnding = true; });
    window = new TyxFrameWindow(*this, document.openFlags & TYX_OPEN_EMBEDDED ? document.host.GetParent() : nullptr);
    hasEnded = false;
    return window;
}

QWidget* Preview::GetShownWindow() const
{
    return window && !processIsEnding && window->isVisible() ? window : nullptr;
}

bool Preview::Show(bool maximized)
{
    hasEnded = !GetWindow();
    if (hasEnded) return false;
    window->Show(maximized);
    Refresh();
    return true;
}

void Preview::Hide()
{
    if (window) window->hide();
}

bool Preview::RequestClose()
{
    if (document.printing) return false;
    const Hold hold(*this);
    if (document.host.Send(TyxHostMessage::CanClose) != 0) return false;
    if (state.autoDelete) {
        TyxCloseDoc(document.GetHandle());
        return true;
    }
    Hide();
    document.host.Post(TyxHostMessage::CloseWindow);
    return true;
}

void Preview::Close()
{
    if (!window || processIsEnding || !QCoreApplication::instance()) return;
    for (QDialog* dialog : window->findChildren<QDialog*>()) dialog->reject();
    Hide();
}

void Preview::ForgetWindow()
{
    if (!std::exchange(window, nullptr) || document.closing) return;
    hasEnded = true;
    const Hold hold(*this);
    if (state.autoDelete) TyxCloseDoc(document.GetHandle());
}

}

// The preview.
#include "pagelib/preview/windows/Preview.h"
#include "pagelib/api/Call.h"
#include "pagelib/preview/windows/TyxFrameWindow.h"
#include <QCoreApplication>

using namespace tyx;

namespace {

template <class Work> auto OnPreview(TyxHandle doc, Work work)
{
    return OnDocument(doc, [&](DocData& document) { return std::invoke(work, Preview::Of(document)); });
}

void Change(TyxHandle doc, const std::function<void(PreviewState&)>& change)
{
    OnPreview(doc, [&](Preview& preview) { preview.Change(change); });
}

template <class Field> void Set(TyxHandle doc, Field PreviewState::* field, std::type_identity_t<Field> value)
{
    Change(doc, [&](PreviewState& state) { state.*field = value; });
}

template <class Question> auto Ask(TyxHandle doc, Question question)
{
    return OnPreview(doc, [&](Preview& preview) { return std::invoke(question, preview.GetState().model); });
}

/// For what native files keep too.
void SetShown(TyxHandle doc, bool DocSettings::* setting, bool on)
{
    OnDocument(doc, [&](DocData& document) {
        document.settings.*setting = on;
        document.RefreshView();
    });
}

void ChangeLook(TyxHandle doc, const std::function<void(DocData&)>& change)
{
    OnPreview(doc, [&](Preview& preview) {
        change(preview.GetDocument());
        if (TyxFrameWindow* window = preview.FindWindow()) window->ApplyLook();
        preview.Refresh();
    });
}

int32_t GetFileName(TyxHandle doc, std::string PreviewState::* field, char* buffer, int32_t* size)
{
    return OnPreview(doc, [&](Preview& preview) {
        const std::string& name = preview.GetState().*field;
        CopyText(name, buffer, size);
        if (name.empty() && size && !buffer) *size = 0;
        return 1;
    });
}

}

// ---- The window

TyxWidget TyxGetWindowHandle(TyxHandle doc)
{
    return OnPreview(doc, [](Preview& preview) -> QWidget* { return preview.GetWindow(); });
}

TyxWidget TyxWindowHandle(TyxHandle doc) { return TyxGetWindowHandle(doc); }

int32_t TyxPreviewDoc(TyxHandle doc, const TyxPlace* place, int32_t mode)
{
    Attempt(doc, [&](DocData& document) {
        Preview& preview = Preview::Of(document);
        if (place && place->width != -1 && preview.GetWindow())
            preview.GetWindow()->Place({place->x, place->y}, {place->width, place->height});
        if (mode == TYX_SHOW_HIDDEN) preview.Hide();
        const bool shows = mode == TYX_SHOW_NORMAL || mode == TYX_SHOW_MAXIMIZED;
        if (shows && !preview.Show(mode == TYX_SHOW_MAXIMIZED)) document.lastError = TyxError::Failed;
    });
    return TyxDispatchAllMessages(doc);
}

int32_t TyxPreviewDocSP(TyxHandle doc, int32_t x, int32_t y, int32_t width, int32_t height, int32_t mode)
{
    const TyxPlace place{x, y, width, height};
    return TyxPreviewDoc(doc, x == -1 ? nullptr : &place, mode);
}

int32_t TyxDispatchAllMessages(TyxHandle doc)
{
    const bool goesOn = OnPreview(doc, [](Preview& preview) {
        if (QCoreApplication::instance()) QCoreApplication::processEvents();
        return !preview.GetDocument().closing && !preview.HasEnded();
    });
    return !goesOn;
}

void TyxCenterPreview(TyxHandle doc, int32_t width, int32_t height, TyxWidget reference)
{
    OnPreview(doc, [&](Preview& preview) {
        if (TyxFrameWindow* window = preview.GetWindow())
            window->CentreOver(static_cast<QWidget*>(reference), {width, height});
    });
}

void TyxRefreshDoc(TyxHandle doc)
{
    OnPreview(doc, [](Preview& preview) {
        preview.Refresh();
        if (preview.GetShownWindow()) preview.FindWindow()->PaintNow();
    });
}

void TyxClosePreview(TyxHandle doc) { OnPreview(doc, &Preview::Hide); }
int32_t TyxIsPreviewVisible(TyxHandle doc) { return OnPreview(doc, &Preview::GetShownWindow) != nullptr; }
void TyxEnableAutoDelete(TyxHandle doc, int32_t on) { Set(doc, &PreviewState::autoDelete, on); }

// ---- Page and scale

int32_t TyxGotoVisualPage(TyxHandle doc, int32_t page)
{
    return Attempt(doc, [&](DocData& document) {
        Preview::Of(document).ShowPage(page);
        document.layout.GetVisualPage(); // which tells when it cannot be read
    });
}

int32_t TyxGetVisualPage(TyxHandle doc)
{
    return OnDocument(doc, [](DocData& document) { return document.layout.GetVisualPageNumber(); });
}

void TyxSetScale(TyxHandle doc, double scale)
{
    Change(doc, [&](PreviewState& state) { state.model.SetScale(scale); });
}

void TyxSetMinScale(TyxHandle doc, double scale)
{
    Change(doc, [&](PreviewState& state) { state.model.SetMinimumScale(scale); });
}

void TyxSetMaxScale(TyxHandle doc, double scale)
{
    Change(doc, [&](PreviewState& state) { state.model.SetMaximumScale(scale); });
}

void TyxSetScalePercent(TyxHandle doc, int32_t percent) { TyxSetScale(doc, percent / 100.0); }
void TyxSetMinScalePercent(TyxHandle doc, int32_t percent) { TyxSetMinScale(doc, percent / 100.0); }
void TyxSetMaxScalePercent(TyxHandle doc, int32_t percent) { TyxSetMaxScale(doc, percent / 100.0); }
double TyxGetScale(TyxHandle doc) { return Ask(doc, &PreviewModel::GetScale); }
int32_t TyxGetScalePercent(TyxHandle doc) { return Ask(doc, &PreviewModel::GetPercent); }
int32_t TyxGetScaleMode(TyxHandle doc) { return int32_t(Ask(doc, &PreviewModel::GetMode)); }

void TyxSetScaleMode(TyxHandle doc, int32_t mode)
{
    if (mode < TYX_SCALE_FULL_PAGE || mode > TYX_SCALE_FREE) return;
    Change(doc, [&](PreviewState& state) { state.model.SetMode(ScaleMode(mode)); });
}

void TyxZoomIn(TyxHandle doc)
{
    Change(doc, [](PreviewState& state) { state.model.ZoomIn(); });
}

void TyxZoomOut(TyxHandle doc)
{
    Change(doc, [](PreviewState& state) { state.model.ZoomOut(); });
}

void TyxZoomPreview(TyxHandle doc, int32_t left, int32_t top, int32_t right, int32_t bottom)
{
    OnDocument(doc, [&](DocData& document) {
        const Rect part = document.ToInternalRect(left, top, right, bottom);
        Preview::Of(document).Change([&](PreviewState& state) { state.model.ZoomToPartOfPage(part); });
    });
}

void TyxSetPreviewPosition(TyxHandle doc, int32_t x, int32_t y)
{
    const Point topLeft{TyxExternalToInternalUnit(doc, x), TyxExternalToInternalUnit(doc, y)};
    Change(doc, [&](PreviewState& state) { state.model.ScrollToPointOfPage(topLeft); });
}

// ---- Its look

void TyxSetRulersMeasure(TyxHandle doc, int32_t measure) { Set(doc, &PreviewState::inInches, measure == TYX_INCHES); }
void TyxSetGridVisible(TyxHandle doc, int32_t on) { Set(doc, &PreviewState::gridVisible, on); }
void TyxSetGridMode(TyxHandle doc, int32_t onTop) { Set(doc, &PreviewState::gridOnTop, onTop); }
void TyxSetPaperView(TyxHandle doc, int32_t on) { SetShown(doc, &DocSettings::paperView, on); }
void TyxSetPreviewWithScrollers(TyxHandle doc, int32_t on) { SetShown(doc, &DocSettings::previewWithScrollers, on); }
void TyxSetPageScrollerTracking(TyxHandle doc, int32_t on) { SetShown(doc, &DocSettings::pageScrollerTracking, on); }

void TyxSetGUITheme(TyxHandle doc, int32_t theme)
{
    if (theme < 0 || theme >= PreviewState::themeCount) return;
    ChangeLook(doc, [&](DocData&) { Set(doc, &PreviewState::theme, theme); });
}

int32_t TyxGetGUITheme(TyxHandle doc)
{
    return OnPreview(doc, [](Preview& preview) { return preview.GetState().theme; });
}

void TyxSetGUILanguage(TyxHandle doc, int32_t language)
{
    if (language < TYX_LANGUAGE_OF_HOST || language >= GuiLanguage::count) return;
    ChangeLook(doc, [&](DocData& document) {
        document.language.usesHostTexts = language == TYX_LANGUAGE_OF_HOST;
        if (language != TYX_LANGUAGE_OF_HOST) document.language.chosen = language;
        TyxWriteStatusbar(doc, nullptr);
    });
}

void TyxSetResourceString(TyxHandle doc, int32_t index, const char* text)
{
    if (index < 0 || index >= GuiLanguage::hostTextCount) return;
    ChangeLook(doc, [&](DocData& document) { document.language.hostTexts[index] = TextOf(text); });
}

// ---- The status bar

void TyxWriteStatusbar(TyxHandle doc, const char* text)
{
    Change(doc, [&](PreviewState& state) { state.statusText = TextOf(text); });
}

void TyxOpenProgressBar(TyxHandle doc)
{
    Change(doc, [](PreviewState& state) { state.progress = state.progress.value_or(0); });
}

void TyxSetProgressBar(TyxHandle doc, int32_t percent)
{
    Change(doc, [&](PreviewState& state) {
        if (state.progress && percent >= 0 && percent <= 100) state.progress = percent;
    });
}

void TyxCloseProgressBar(TyxHandle doc) { Set(doc, &PreviewState::progress, std::nullopt); }

// ---- Keys, buttons and clicks

void TyxDefineKey(TyxHandle doc, int32_t action, int32_t key, int32_t firstModifier, int32_t secondModifier)
{
    Change(doc, [&](PreviewState& state) { state.keys.Define(action, {key, firstModifier, secondModifier}); });
}

int32_t TyxSendKey(TyxHandle doc, int32_t action)
{
    return OnPreview(doc, [&](Preview& preview) { return preview.Perform(PreviewAction(action)); });
}

void TyxEnablePrintSetupDialog(TyxHandle doc, int32_t on) { Set(doc, &PreviewState::asksForPrinter, on); }
void TyxEnableHelpRouting(TyxHandle doc, int32_t on) { Set(doc, &PreviewState::helpRouting, on); }
void TyxEnableMailButton(TyxHandle doc, int32_t on) { Set(doc, &PreviewState::mailEnabled, on); }

void TyxEnableCloseButton(TyxHandle doc, int32_t on)
{
    OnDocument(doc, [&](DocData& document) {
        if (!(document.openFlags & TYX_OPEN_NO_TOOLBAR)) Set(doc, &PreviewState::closeEnabled, on);
    });
}

void TyxEnableClickEvents(TyxHandle doc, int32_t on)
{
    Set(doc, &PreviewState::clickEvents, on);
    if (!on) OnDocument(doc, [](DocData& document) { document.clickedObjectId = 0; });
}

// ---- Open and Save

void TyxSetOpenFileName(TyxHandle doc, const char* name)
{
    Set(doc, &PreviewState::openFileName, std::string(TextOf(name)));
}

void TyxSetSaveFileName(TyxHandle doc, const char* name)
{
    Set(doc, &PreviewState::saveFileName, std::string(TextOf(name)));
}

int32_t TyxGetOpenFileName(TyxHandle doc, char* buffer, int32_t* size)
{
    return GetFileName(doc, &PreviewState::openFileName, buffer, size);
}

int32_t TyxGetSaveFileName(TyxHandle doc, char* buffer, int32_t* size)
{
    return GetFileName(doc, &PreviewState::saveFileName, buffer, size);
}

int32_t TyxOpenFileDialog(TyxHandle doc)
{
    return Attempt(doc, [](DocData& document) { Preview::Of(document).OpenDocumentFile(); });
}

int32_t TyxSaveFileDialog(TyxHandle doc)
{
    return Attempt(doc, [](DocData& document) { Preview::Of(document).SaveDocumentFile(); });
}

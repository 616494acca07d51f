// The module rdi: the preview, its editors and dialogs, and the screens. What only a window can do is left out for the
// document of an export, and answers false.
#include "core/Folders.h"
#include "designer/dialogs/SettingsDialogs.h"
#include "designer/dialogs/TextProperties.h"
#include "designer/preview/Previews.h"
#include "report/output/DocumentFiles.h"
#include "script/LuaReport.h"
#include "script/modules/rdi/RdiTypes.h"
#include "ui/Maximise.h"

namespace {

using Preview = CReportPreviewDialog;
using Text = const QString&;
using OptionalText = std::optional<QString>;
using OptionalInt = std::optional<int>;
using enum PositionCode;

enum EditStyle { ES_LEFT, ES_CENTER, ES_RIGHT };
enum ComboStyle { CBS_DROPDOWN = 2, CBS_DROPDOWNLIST = 3 };

template <class Result, class... Given> auto InWindow(Result (*run)(Preview&, Given...))
{
    return [run](RdiDoc doc, Given... given) {
        return doc->window ? run(*static_cast<Preview*>(doc->window), given...) : Result();
    };
}

template <class Result, class... Given> auto InWindow(Result (Preview::*method)(Given...))
{
    return [method](RdiDoc doc, Given... given) {
        return doc->window ? (static_cast<Preview*>(doc->window)->*method)(given...) : Result();
    };
}

// ---- The window

LuaHandle Open(CLuaEngine& engine, OptionalText title, OptionalInt givenFeatures)
{
    constexpr int mostPreviews = 32; // a loop would bury the desktop under them
    const auto* report = dynamic_cast<const CLuaReport*>(&engine);
    if (report && report->IsExport()) {
        auto document = std::make_unique<ReportDocument>();
        document->title = title.value_or("");
        return engine.machine.handles.Own(std::move(document));
    }
    if (engine.GetPreviews().size() >= mostPreviews) throw LuaError("ce script a ouvert trop d'aperçus");

    const int features = givenFeatures.value_or(PREVIEW_ALL);
    auto& preview = OpenPreview<Preview>(title.value_or(""), features);
    const LuaHandle handle = engine.Adopt(preview);
    preview.setAttribute(Qt::WA_ShowWithoutActivating, !report); // a board opens while the operator is typing
    if (const QWidget* parent = engine.GetParent()) preview.setScreen(parent->screen());
    if (features & PREVIEW_VISIBLE) preview.ShowCentered();
    return handle;
}

int DoModal(CLuaEngine& engine, RdiDoc doc)
{
    auto* preview = static_cast<Preview*>(doc->window);
    if (!preview) return 0;
    if (preview->isModal()) throw LuaError("cet aperçu attend déjà l'utilisateur");
    const auto pause = engine.PauseForDialog();
    return preview->DoModal();
}

void SetMode(Preview& preview, int mode)
{
    if (mode < 0 || mode > int(Preview::Mode::Edit)) throw LuaError("ce mode n'existe pas");
    preview.SetMode(Preview::Mode(mode));
}

void Layout(Preview& preview)
{
    preview.layout()->activate();
    preview.editor.SetupScrollbars();
}

bool GotoVisualPage(CLuaEngine& engine, RdiDoc doc, int number)
{
    const CLuaVirtualMachine::Pause pause(engine.machine); // it may offer to save
    return RdiGotoVisualPage(doc, number);
}

// ---- Paper and files

void Print(CLuaEngine& engine, RdiDoc doc, bool withDialog)
{
    const auto pause = engine.PauseForDialog();
    RdiPrintDoc(doc, withDialog);
}

template <bool write(RdiDoc, Text)> bool WriteFile(CLuaEngine& engine, RdiDoc doc, Text name)
{
    const auto pause = engine.PauseForDialog(); // a failure is told
    return write(doc, QDir(TemporaryFolder()).absoluteFilePath(name));
}

bool WriteAndKeep(RdiDoc doc, Text path) { return WritePdf(*doc, path); }

// ---- Typing over a text

bool StartInPlaceEdit(Preview& preview, int id, OptionalInt style, OptionalInt limit)
{
    const Qt::Alignment alignment = style.value_or(-1) < 0 ? Qt::Alignment()
                                    : *style & ES_CENTER   ? Qt::AlignHCenter
                                    : *style & ES_RIGHT    ? Qt::AlignRight
                                                           : Qt::AlignLeft;
    return preview.editor.StartInPlaceEdit(preview.document.GetObjectAt(id), alignment, limit.value_or(0));
}

bool StartInPlaceCombo(Preview& preview, int id, const QStringList& items, OptionalInt style)
{
    const bool listOnly = (style.value_or(CBS_DROPDOWN) & CBS_DROPDOWNLIST) == CBS_DROPDOWNLIST;
    return preview.editor.StartInPlaceCombo(preview.document.GetObjectAt(id), items, listOnly);
}

// ---- Dialogs

std::optional<LuaRecord> PropertiesLabel(
    CLuaEngine& engine, RdiDoc doc, Text information, Text label, Text width, Text format)
{
    const auto pause = engine.PauseForDialog();
    CReportLabelProperties dialog(RdiGetWindowHandle(doc));
    dialog.information.setText(information);
    dialog.text.setText(label);
    dialog.columnWidth.setText(width);
    dialog.format.setText(format);
    if (!dialog.exec()) return {};
    return LuaRecord{
        {"label", dialog.text.text()}, {"width", dialog.columnWidth.text()}, {"efs", dialog.format.text()}};
}

OptionalText PropertiesEfs(CLuaEngine& engine, LuaHandle window, Text caption, Text given)
{
    const LuaHandles& handles = engine.machine.handles;
    QWidget* parent = handles.Find<QWidget>(window);
    if (!parent) parent = handles.Find<Preview>(window);
    if (!parent && !handles.Find<ReportDocument>(window)) throw LuaError("PropertiesEfs : il faut une fenêtre ouverte");
    const auto pause = engine.PauseForDialog();
    CEfsProperties dialog(caption, given, parent);
    return dialog.exec() ? std::optional(dialog.text.text()) : std::nullopt;
}

bool PropertiesMargin(CLuaEngine& engine, RdiDoc doc)
{
    const auto pause = engine.PauseForDialog();
    CEditorSettingsDialog dialog(RdiGetWindowHandle(doc));
    dialog.SetMargins(doc->GetPage(doc->GetCurrentPage()).margins);
    if (!dialog.exec()) return false;
    const PageMargins margins = dialog.GetMargins();
    doc->SetProperty(LEFTMARGIN, margins.left);
    doc->SetProperty(TOPMARGIN, margins.top);
    doc->SetProperty(RIGHTMARGIN, doc->GetPageWidth() - margins.right);
    doc->SetProperty(BOTTOMMARGIN, doc->GetPageHeight() - margins.bottom);
    return true;
}

// ---- Screens, counted from 0

std::optional<LuaRecord> GetMonitorInfo(int index)
{
    const QScreen* screen = QGuiApplication::screens().value(index);
    if (!screen) return {};
    const QRect place = screen->geometry();
    return LuaRecord{{"left", place.x()},
        {"top", place.y()},
        {"width", place.width()},
        {"height", place.height()},
        {"primary", screen == QGuiApplication::primaryScreen()},
        {"name", screen->name()},
        {"bitsPerPixel", screen->depth()}};
}

void MaximiseOn(QScreen& screen, Preview& preview)
{
    preview.setWindowState(Qt::WindowNoState); // the desktop maximises it on the screen where it stands
    preview.setScreen(&screen);
    preview.move(screen.availableGeometry().topLeft());
    ShowMaximised(preview);
}

bool ShowMonitorMax(CLuaEngine& engine, RdiDoc doc, int index)
{
    QScreen* screen = QGuiApplication::screens().value(index);
    if (!screen || !doc->window) return false;
    auto& preview = *static_cast<Preview*>(doc->window);
    MaximiseOn(*screen, preview);

    // A television may lose its cable: the window waits behind the others, on whose screen it is then, without the keys.
    const QString follower = "screen follower";
    delete preview.findChild<QObject*>(follower);
    auto* follows = new QObject(&preview);
    follows->setObjectName(follower);
    const QString name = screen->name();
    const QPointer owner = engine.GetParent();
    QObject::connect(qApp, &QGuiApplication::screenRemoved, follows, [&preview, owner, name](const QScreen* gone) {
        if (gone->name() != name) return;
        preview.lower();
        if (owner && preview.isActiveWindow()) owner->activateWindow();
    });
    QObject::connect(qApp, &QGuiApplication::screenAdded, follows, [&preview, name](QScreen* added) {
        if (added->name() == name && preview.isVisible()) MaximiseOn(*added, preview);
    });
    return true;
}

}

const LuaModule& RdiWindowModule()
{
    static const LuaModule module{"rdi",
        {
            NAMED(PREVIEW_VISIBLE),
            NAMED(PREVIEW_CAPTION),
            NAMED(PREVIEW_MENU),
            NAMED(PREVIEW_TOOLBAR),
            NAMED(PREVIEW_STATUS),
            NAMED(PREVIEW_RULER),
            NAMED(PREVIEW_SYSMENU),
            NAMED(Open),
            {"Close", [](RdiDoc doc) { RdiCloseDoc(doc); }},
            {"Show", InWindow(&Preview::ShowDocument)},
            {"ShowCentered", InWindow(&Preview::ShowCentered)},
            {"ShowMaximized", InWindow(+[](Preview& preview) { ShowMaximised(preview); })},
            {"SetWindowSize", InWindow(&Preview::SetWindowSize)},
            {"ShowCaption", InWindow(&Preview::ShowCaption)},
            {"ShowDesignerToolBar", InWindow(&Preview::ShowDesignerToolBar)},
            {"Layout", InWindow(Layout)},
            {"RedrawObject", InWindow(&Preview::RedrawObject)},
            NAMED(DoModal),
            NAMED(GotoVisualPage),
            {"MODE_PREVIEW", Preview::Mode::Preview},
            {"MODE_PICTURE", Preview::Mode::Picture},
            {"MODE_EDIT", Preview::Mode::Edit},
            {"SetMode", InWindow(SetMode)},
            {"SetSectionVisible",
                InWindow(+[](Preview& preview, bool on, Text part) { preview.editor.SetSectionVisible(on, part); })},
            {"SetAllVisible", InWindow(+[](Preview& preview, bool on) { preview.editor.SetSectionVisible(on); })},

            {"OpenProgress", InWindow(+[](Preview& preview, OptionalText text) {
                 preview.OpenProgress(text.value_or("En cours ..."));
             })},
            {"SetProgress", RdiSetProgressBar},
            {"CloseProgress",
                InWindow(+[](Preview& preview, OptionalText text) { preview.CloseProgress(text.value_or("Prêt")); })},
            {"SetTimer", InWindow(&Preview::SetTimer)},
            {"KillTimer", InWindow(&Preview::KillTimer)},

            NAMED(Print),
            {"WritePdf", WriteFile<WriteAndKeep>},
            {"RdiWritePdfDoc", WriteFile<RdiWritePdfDoc>},
            NAMED(RdiPreviewDoc),

            NAMED(ES_LEFT),
            NAMED(ES_CENTER),
            NAMED(ES_RIGHT),
            NAMED(CBS_DROPDOWN),
            NAMED(CBS_DROPDOWNLIST),
            {"StartInPlaceEdit", InWindow(StartInPlaceEdit)},
            {"StartInPlaceCombo", InWindow(StartInPlaceCombo)},
            {"EndInPlaceEdit", InWindow(+[](Preview& preview) { preview.editor.EndInPlaceEdit(); })},
            {"CancelInPlaceEdit", InWindow(+[](Preview& preview) { preview.editor.CancelInPlaceEdit(); })},
            {"ChangeInput", InWindow(&Preview::ChangeInput)},

            NAMED(PropertiesLabel),
            NAMED(PropertiesEfs),
            NAMED(PropertiesMargin),

            {"GetMonitorCount", [] { return int(QGuiApplication::screens().size()); }},
            NAMED(GetMonitorInfo),
            NAMED(ShowMonitorMax),
        }};
    return module;
}

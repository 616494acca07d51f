// Opening and closing, the unit, positions and notifications.
#include "pagelib/api/Property.h"
#include <utility>

using namespace tyx;
using namespace tyx::form;

namespace {

struct UnitFactor : Real {
    static void Store(double& field, double factor, const DocData&)
    {
        field = factor != 0 ? factor : unitsPerCentimetre;
    }
};

struct Opposite : Number {
    static void Store(bool& field, bool value, const DocData&) { field = !value; }
    static bool Load(bool field, const DocData&) { return !field; }
};

}

int32_t TyxGetVersion() { return 0x500; }
int32_t TyxGetReleaseNumber() { return 0; }
int32_t TyxGetBuildNumber() { return 5779; }
int32_t TyxGetEdition() { return 3000; }

TyxHandle TyxOpenDoc(TyxWidget parent, const char* title, int32_t flags)
{
    return TyxOpenDocFile(parent, nullptr, title, flags);
}

TyxHandle TyxOpenDocFile(TyxWidget parent, const char* fileName, const char* title, int32_t flags)
try {
    const auto document = std::make_shared<DocData>();
    document->fileReadOnly = flags & TYX_OPEN_READ_ONLY;
    document->jobName = TextOf(fileName);
    document->openFlags = flags;
    document->title = document->exportOptions.pdf.title = TextOf(title);
    if (!TextOf(fileName).empty() && !document->layout.OpenDocumentFile(fileName)) return nullptr;
    document->host.Connect(Keep(document, document.get()), parent, flags & TYX_OPEN_FIXED_MESSAGES);
    if (fileName) TyxSetOpenFileName(document->GetHandle(), fileName);
    return document->GetHandle();
} catch (const std::exception&) {
    return nullptr;
}

int32_t TyxCloseDoc(TyxHandle doc)
{
    const bool failed = OnDocument(doc, [](DocData& document) {
        if (document.printing) return true;
        if (std::exchange(document.closing, true)) return false;
        document.host.Send(TyxHostMessage::DestroyWindow);
        if (document.view) document.view->Close();
        document.host.Disconnect(); // a text in whose notification this happens still flows to its end
        Release(document);
        const bool isInAnotherCall = document.weak_from_this().use_count() > 1; // whose end then completes the file
        return !isInAnotherCall && !document.layout.Close();
    });
    return !failed;
}

GETTER(TyxGetLastError, Number, &DocData::lastError)
SETTER(TyxSetDocFileReadOnly, Number, &DocData::fileReadOnly)

void TyxEnableMultiThreading(TyxHandle, int32_t) {} // what documents share is always locked

void TyxSetMsgCallback(TyxHandle doc, TyxMsgCallback callback)
{
    OnDocument(doc, [&](DocData& document) { document.host.callback = callback; });
}

int32_t TyxMapMessage(TyxHandle doc, int32_t eventType)
{
    return OnDocument(doc, [&](DocData&) { return HostLink::MapMessage(eventType); });
}

void TyxSetEditProtection(TyxHandle doc, int32_t protect)
{
    if (protect) OnDocument(doc, [](DocData& document) { document.layout.flags &= ~TyxLayout::editable; });
}

int32_t TyxGetEditProtection(TyxHandle doc)
{
    return OnDocument(doc, [](DocData& document) { return !(document.layout.flags & TyxLayout::editable); });
}

SETTER(TyxSetPreviewCtrl, Number, &DocSettings::previewControl)

// ---- The unit

PROPERTY(UnitTransformation, UnitFactor, &DocData::unitFactor)
PROPERTY(EngineRenderMode, Opposite, &DocData::coarseRendering)

double TyxInternalToExternalUnit(TyxHandle doc, int32_t length)
{
    return OnDocument(doc, [&](DocData& document) { return document.ToExternal(length); });
}

int32_t TyxExternalToInternalUnit(TyxHandle doc, double length)
{
    return OnDocument(doc, [&](DocData& document) { return document.ToInternal(length); });
}

// ---- Positions

void TyxSetDefOutRect(TyxHandle doc, double left, double top, double right, double bottom)
{
    OnDocument(doc, [&](DocData& document) {
        document.settings.outRect =
            document.layout.GetPage().Resolve(document.ToInternalRect(left, top, right, bottom));
    });
}

void TyxSetOutRect(TyxHandle doc, double left, double top, double right, double bottom)
{
    TyxSetDefOutRect(doc, left, top, right, bottom);
    OnDocument(doc, [](DocData& document) { document.layout.ChangePage().outRect = document.settings.outRect; });
}

double TyxGet(TyxHandle doc, int32_t code)
{
    return OnDocument(doc, [&](DocData& document) {
        const TyxPage& page = document.layout.GetPage();
        const Rect& udo = document.udoPaint.rect;
        switch (code) {
        case TYX_UDO_LEFT: return double(udo.left);
        case TYX_UDO_RIGHT: return double(udo.right);
        case TYX_UDO_TOP: return double(udo.top);
        case TYX_UDO_BOTTOM: return double(udo.bottom);
        case TYX_UDO_WIDTH: return double(udo.Width());
        case TYX_UDO_HEIGHT: return double(udo.Height());
        case TYX_LAST_WIDTH: return document.ToExternal(page.lastPosition.Width());
        case TYX_LAST_HEIGHT: return document.ToExternal(page.lastPosition.Height());
        case TYX_RENDERED_WIDTH: return document.ToExternal(page.renderedSize.width);
        case TYX_RENDERED_HEIGHT: return document.ToExternal(page.renderedSize.height);
        }
        const int* edge = code <= TYX_FREE ? page.FindEdge(document.ToInternalCoordinate(code)) : nullptr;
        return edge ? document.ToExternal(*edge) : 0.0;
    });
}

void TyxSet(TyxHandle doc, int32_t code, double value)
{
    OnDocument(doc, [&](DocData& document) {
        TyxPage& page = document.layout.ChangePage();
        const int length = document.ToInternal(value);
        if (code == TYX_RENDERED_WIDTH) page.renderedSize.width = length;
        if (code == TYX_RENDERED_HEIGHT) page.renderedSize.height = length;
        if (code <= TYX_FREE) page.SetEdge(document.ToInternalCoordinate(code), length);
    });
}

void TyxStorePos(TyxHandle doc)
{
    OnDocument(doc, [](DocData& document) { document.positions.push_back(document.layout.GetPage().lastPosition); });
}

void TyxRestorePos(TyxHandle doc)
{
    OnDocument(doc, [](DocData& document) {
        if (document.positions.empty()) return;
        document.layout.ChangePage().lastPosition = document.positions.back();
        document.positions.pop_back();
    });
}

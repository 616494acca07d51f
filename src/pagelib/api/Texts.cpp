#include "pagelib/api/Call.h"
#include "pagelib/core/TextFlow.h"

using namespace tyx;

static double Write(TyxHandle doc, double x1, double y1, double x2, double y2, const char* text, TextFrame frame)
{
    return OnDocument(doc, [&](DocData& document) {
        return document.ToExternal(WriteText(document, document.ToInternalRect(x1, y1, x2, y2), TextOf(text), frame));
    });
}

static int32_t RenderAt(TyxHandle doc, double x, double y, const char* text, TextFrame frame)
{
    return OnDocument(doc, [&](DocData& document) {
        const Rect free{document.ToInternal(x), document.ToInternal(y), Free, Free};
        return int32_t(RenderText(document, free, TextOf(text), frame));
    });
}

static int32_t RenderIn(TyxHandle doc, double x1, double y1, double x2, double y2, const char* text, TextFrame frame)
{
    return OnDocument(doc, [&](DocData& document) {
        return int32_t(RenderText(document, document.ToInternalRect(x1, y1, x2, y2), TextOf(text), frame));
    });
}

double TyxPrint(TyxHandle doc, double x, double y, const char* text)
{
    return TyxWrite(doc, x, y, TYX_FREE, TYX_FREE, text);
}

double TyxPrintBox(TyxHandle doc, double x, double y, const char* text)
{
    return TyxWriteBox(doc, x, y, TYX_FREE, TYX_FREE, text);
}

double TyxWrite(TyxHandle doc, double x1, double y1, double x2, double y2, const char* text)
{
    return Write(doc, x1, y1, x2, y2, text, TextFrame::None);
}

double TyxWriteBox(TyxHandle doc, double x1, double y1, double x2, double y2, const char* text)
{
    return Write(doc, x1, y1, x2, y2, text, TextFrame::WithThePen);
}

int32_t TyxRenderPrint(TyxHandle doc, double x, double y, const char* text)
{
    return RenderAt(doc, x, y, text, TextFrame::None);
}

int32_t TyxRenderPrintBox(TyxHandle doc, double x, double y, const char* text)
{
    return RenderAt(doc, x, y, text, TextFrame::WithThePen);
}

int32_t TyxRenderWrite(TyxHandle doc, double x1, double y1, double x2, double y2, const char* text)
{
    return RenderIn(doc, x1, y1, x2, y2, text, TextFrame::None);
}

int32_t TyxRenderWriteBox(TyxHandle doc, double x1, double y1, double x2, double y2, const char* text)
{
    return RenderIn(doc, x1, y1, x2, y2, text, TextFrame::WithThePen);
}

void TyxDefineHeader(TyxHandle doc, double x1, double y1, double x2, double y2, const char* text)
{
    OnDocument(doc, [&](DocData& document) {
        DefineRunningText(document, document.header, document.ToInternalRect(x1, y1, x2, y2), TextOf(text));
    });
}

void TyxDefineFooter(TyxHandle doc, double x1, double y1, double x2, double y2, const char* text)
{
    OnDocument(doc, [&](DocData& document) {
        DefineRunningText(document, document.footer, document.ToInternalRect(x1, y1, x2, y2), TextOf(text));
    });
}

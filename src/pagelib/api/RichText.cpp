// Placing and measuring RTF, and the settings that it starts from.
#include "pagelib/api/Property.h"
#include "pagelib/base/RfwFileStream.h"
#include "pagelib/core/RichTextFlow.h"

using namespace tyx;
using namespace tyx::form;

namespace {

struct Request {
    TyxHandle doc;
    double x1, y1, x2, y2;
    TextFrame frame;

    double Write(RfwStream* source) const
    {
        return OnDocument(doc, [&](DocData& document) {
            if (!IsReadable(document, source)) return y2;
            const auto tokens = ReadRichText(document, *source);
            return tokens ? document.ToExternal(InsertRichText(document, Area(document), *tokens, frame)) : 0;
        });
    }

    int32_t Render(RfwStream* source) const
    {
        return OnDocument(doc, [&](DocData& document) {
            const auto tokens = IsReadable(document, source) ? ReadRichText(document, *source) : std::nullopt;
            return tokens ? int32_t(RenderRichText(document, Area(document), *tokens, frame)) : 0;
        });
    }

    Rect Area(const DocData& document) const { return document.ToInternalRect(x1, y1, x2, y2); }
    static bool IsReadable(DocData& document, const RfwStream* source)
    {
        return document.Check(source && source->IsGood() ? TyxError::None : TyxError::ReadFailed);
    }
};

RfwStaticMemoryStream WithItsZero(const char* text)
{
    return RfwStaticMemoryStream({text ? text : "", TextOf(text).size() + 1});
}

}

// Each of the four takes its text from memory, from a stream or from a file.
#define FROM_EACH_SOURCE(Result, Name, operation, frame)                                                               \
    Result Name(TyxHandle doc, double x1, double y1, double x2, double y2, const char* text)                           \
    {                                                                                                                  \
        RfwStaticMemoryStream source = WithItsZero(text);                                                              \
        return Request{doc, x1, y1, x2, y2, frame}.operation(&source);                                                 \
    }                                                                                                                  \
    Result Name##Stream(TyxHandle doc, TyxStream stream, double x1, double y1, double x2, double y2)                   \
    {                                                                                                                  \
        return Request{doc, x1, y1, x2, y2, frame}.operation(FindStream(stream));                                      \
    }                                                                                                                  \
    Result Name##File(TyxHandle doc, double x1, double y1, double x2, double y2, const char* fileName)                 \
    {                                                                                                                  \
        return OnDocument(doc, [&](DocData&) {                                                                         \
            RfwFileStream source(std::string(TextOf(fileName)), RfwFileStream::Mode::Read);                            \
            return Request{doc, x1, y1, x2, y2, frame}.operation(&source);                                             \
        });                                                                                                            \
    }

FROM_EACH_SOURCE(double, TyxWriteRTF, Write, TextFrame::None)
FROM_EACH_SOURCE(double, TyxWriteBoxRTF, Write, TextFrame::WithThePen)
FROM_EACH_SOURCE(int32_t, TyxRenderRTF, Render, TextFrame::None)
FROM_EACH_SOURCE(int32_t, TyxRenderBoxRTF, Render, TextFrame::WithThePen)

// ---- Paragraph settings and tables

SETTER(TyxSetFirstIndent, Length, &RtfParaFormat::firstIndent)
SETTER(TyxSetLeftIndent, Length, &RtfParaFormat::leftIndent)
SETTER(TyxSetRightIndent, Length, &RtfParaFormat::rightIndent)
SETTER(TyxSetSpaceBefore, Length, &RtfParaFormat::spaceBefore)
SETTER(TyxSetSpaceAfter, Length, &RtfParaFormat::spaceAfter)
SETTER(TyxSetSpaceBetween, Length, &RtfParaFormat::lineSpacing)
SETTER(TyxSetDefaultTabSize, Length, &RtfParaFormat::defaultTab)
SETTER(TyxSetKeepLines, Number, &RtfParaFormat::keepLines)
SETTER(TyxSetKeepNextParagraph, Number, &RtfParaFormat::keepNext)
SETTER(TyxSetParagraphControl, Number, &RtfParaFormat::widowControl)

void TyxSetTab(TyxHandle doc, double position, int32_t)
{
    OnDocument(doc, [&](DocData& document) { document.state.paragraph.AddTab(document.ToInternal(position)); });
}

void TyxClearTab(TyxHandle doc, double position)
{
    OnDocument(
        doc, [&](DocData& document) { std::erase(document.state.paragraph.tabs, document.ToInternal(position)); });
}

void TyxClearAllTabs(TyxHandle doc)
{
    OnDocument(doc, [](DocData& document) { document.state.paragraph.tabs.clear(); });
}

void TyxResetParagraph(TyxHandle doc)
{
    OnDocument(doc, [](DocData& document) { document.state.paragraph = {}; });
}

void TyxSetRTFFont(TyxHandle doc, int32_t number, const char* name)
{
    OnDocument(doc, [&](DocData& document) {
        document.rtfTables.fonts[number] = {std::string(TextOf(name)), document.state.charset};
    });
}

void TyxSetRTFColor(TyxHandle doc, int32_t number, TyxColor color)
{
    OnDocument(doc, [&](DocData& document) { document.rtfTables.colors[number] = color & white; });
}

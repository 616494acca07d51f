#include "pagelib/api/Call.h"
#include "pagelib/core/objects/Barcode.h"
#include "pagelib/core/objects/Symbols.h"

using namespace tyx;

namespace {

/// The fields of a MaxiCode. Their texts are copied only inside the frame of the call, since that may throw.
struct HostFields {
    int mode;
    const char* postalCode;
    int country, serviceClass;
    const char* message;
    int symbolNumber, symbolCount;
};

std::string_view ContentOf(const char* text) { return TextOf(text); }

MaxiCodeFields ContentOf(const HostFields& given)
{
    return {given.mode,
        std::string(TextOf(given.postalCode)),
        given.country,
        given.serviceClass,
        std::string(TextOf(given.message)),
        given.symbolNumber,
        given.symbolCount};
}

template <class Symbol> void Place(TyxHandle doc, double x1, double y1, double x2, double y2, auto content)
{
    Attempt(doc, [&](DocData& document) {
        auto symbol = std::make_unique<Symbol>(document, document.ToInternalRect(x1, y1, x2, y2), ContentOf(content));
        document.lastError = symbol->Encode();
        document.layout.Append(std::move(symbol));
    });
}

template <class Symbol> void Render(TyxHandle doc, auto content, double width = 0, double height = 0, double module = 0)
{
    Attempt(doc, [&](DocData& document) {
        Symbol symbol(document, {}, ContentOf(content));
        document.lastError = symbol.Encode();
        const Size size = symbol.GetSize(
            document, {document.ToInternal(width), document.ToInternal(height)}, document.ToInternal(module));
        document.layout.SetRenderedSize(size);
    });
}

}

void TyxBarcode(
    TyxHandle doc, double x1, double y1, double x2, double y2, int32_t type, const char* code, const char* addOn)
{
    Attempt(doc, [&](DocData& document) {
        const Rect rect = document.ToInternalRect(x1, y1, x2, y2);
        document.layout.Append(std::make_unique<Barcode>(document, rect, type, TextOf(code), TextOf(addOn)));
    });
}

void TyxDataMatrix(TyxHandle doc, double x1, double y1, double x2, double y2, const char* text)
{
    Place<DataMatrix>(doc, x1, y1, x2, y2, text);
}

void TyxPDF417(TyxHandle doc, double x1, double y1, double x2, double y2, const char* text)
{
    Place<PDF417>(doc, x1, y1, x2, y2, text);
}

void TyxAztec(TyxHandle doc, double x1, double y1, double x2, double y2, const char* text)
{
    Place<Aztec>(doc, x1, y1, x2, y2, text);
}

void TyxMaxiCode(TyxHandle doc, double x1, double y1, double x2, double y2, const char* text)
{
    Place<MaxiCode>(doc, x1, y1, x2, y2, text);
}

void TyxMaxiCodeEx(TyxHandle doc, double x1, double y1, double x2, double y2, int32_t mode, const char* postalCode,
    int32_t country, int32_t serviceClass, const char* message, int32_t symbolNumber, int32_t symbolCount)
{
    Place<MaxiCode>(
        doc, x1, y1, x2, y2, HostFields{mode, postalCode, country, serviceClass, message, symbolNumber, symbolCount});
}

void TyxRenderDataMatrix(TyxHandle doc, const char* text, double width, double height, double module)
{
    Render<DataMatrix>(doc, text, width, height, module);
}

void TyxRenderPDF417(TyxHandle doc, const char* text, double width, double height, double module)
{
    Render<PDF417>(doc, text, width, height, module);
}

void TyxRenderAztec(TyxHandle doc, const char* text, double width, double height, double module)
{
    Render<Aztec>(doc, text, width, height, module);
}

void TyxRenderMaxiCode(TyxHandle doc, const char* text) { Render<MaxiCode>(doc, text); }

void TyxRenderMaxiCodeEx(TyxHandle doc, int32_t mode, const char* postalCode, int32_t country, int32_t serviceClass,
    const char* message, int32_t symbolNumber, int32_t symbolCount)
{
    Render<MaxiCode>(doc, HostFields{mode, postalCode, country, serviceClass, message, symbolNumber, symbolCount});
}

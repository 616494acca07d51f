#include "pagelib/core/objects/Barcode.h"
#include "pagelib/barcode/linear/BarPainter.h"
#include "pagelib/core/DocData.h"
#include "pagelib/core/Wysiwyg.h"

namespace tyx {

namespace {

using namespace BarcodeSymbology;

constexpr int frameMargin = 10000;
constexpr std::uint16_t code128Type = 26, ean128Type = 27;

// clang-format off
constexpr std::uint32_t symbologiesByType[] = { // five in a row
    0, Ean13, Ean8, UpcA, 0,
    Codabar, Code39, Industrial2Of5, Interleaved2Of5, UpcE,
    Ean13 | Ean2, Ean13 | Ean5, Ean8 | Ean2, Ean8 | Ean5, UpcA | Ean2,
    UpcA | Ean5, UpcE | Ean2, UpcE | Ean5, Ean128, Ean128,
    Ean128, Code93, Postnet, Code128, Code128,
    Code128, Code128, Ean128, Ean2, Ean5,
    Code39Extended, Code93Extended, Rm4scc, Msi, Isbn,
    Isbn | Ean5, Identcode, Leitcode, Pzn, Code11,
    Matrix2Of5, Telepen,
};
// clang-format on

std::uint32_t SymbologyOf(std::uint16_t type)
{
    return type < std::size(symbologiesByType) ? symbologiesByType[type] : 0;
}

/// Files before version 3 did not say whether check characters are added.
bool HadChecksum(std::uint32_t symbology)
{
    return symbology & ~(Codabar | Code39 | Industrial2Of5 | Interleaved2Of5 | Ean2 | Ean5);
}

TextPosition PositionOf(std::uint8_t placement)
{
    using enum TextPosition;
    return placement == 0 ? Below : placement == 1 ? Above : placement == 2 ? None : Default;
}

BarAlignment AlignmentOf(std::uint8_t alignment)
{
    return alignment == 1 ? BarAlignment::End : alignment == 2 ? BarAlignment::Centre : BarAlignment::Start;
}

}

Barcode::Barcode(
    const DocData& document, const Rect& requested, int type, std::string_view code, std::string_view addOn)
    : Frame(document, requested, TyxObjectKind::Barcode),
      type(std::uint16_t(type)),
      code(code),
      addOn(addOn),
      color(document.state.textColor),
      font{.name = document.state.fontName, .size = document.state.fontSize, .rotation = document.state.rotation},
      settings(document.state.barcode)
{
    cornerRadius = 0;
    if (IsSideways(font.rotation)) rect = Rect{0, 0, rect.Height(), rect.Width()}.Moved(rect.left, rect.top);
}

Barcode::Barcode(const StreamContext& in) : Frame(in, TyxObjectKind::Barcode), font{"Arial", 9}
{
    RfwStream& stream = in.stream;
    code = stream.ReadString();
    addOn = stream.ReadString();
    type = stream.ReadInt16();
    font.rotation = stream.ReadInt16();
    settings.mainTextParms = stream.ReadByte();
    settings.addTextParms = stream.ReadByte();
    color = stream.ReadInt32();
    settings.alignment = in.version >= 1 ? stream.ReadByte() : 2;
    if (in.version < 3) {
        const std::uint32_t symbology = SymbologyOf(type);
        type = symbology == Code128 ? code128Type : symbology == Ean128 ? ean128Type : symbology ? type : 0;
        settings.autoChecksum = HadChecksum(symbology);
        return;
    }
    if (std::string name = stream.ReadString(); !name.empty()) font.name = std::move(name);
    font.size = stream.ReadInt16();
    settings.autoChecksum = stream.ReadByte();
    settings.thinBar = stream.ReadInt32();
    settings.thickBar = stream.ReadInt32();
}

void Barcode::Write(const StreamContext& out) const
{
    Frame::Write(out);
    RfwStream& stream = out.stream;
    stream.WriteString(code);
    stream.WriteString(addOn);
    stream.WriteInt16(std::int16_t(type));
    stream.WriteInt16(std::int16_t(font.rotation));
    stream.WriteByte(settings.mainTextParms);
    stream.WriteByte(settings.addTextParms);
    stream.WriteInt32(std::int32_t(color));
    stream.WriteByte(settings.alignment);
    stream.WriteString(font.name);
    stream.WriteInt16(std::int16_t(font.size));
    stream.WriteByte(settings.autoChecksum);
    stream.WriteInt32(settings.thinBar);
    stream.WriteInt32(settings.thickBar);
}

std::string Barcode::GetEncodedText() const
{
    constexpr std::pair<std::string_view, const char*> functions[] = {
        {"<FNC1>", "\x86"}, {"<FNC2>", "\x81"}, {"<FNC3>", "\x80"}, {"<FNC4>", "\x84"}};
    std::string text = code;
    if (type == code128Type || type == ean128Type)
        for (const auto& [name, byte] : functions)
            for (std::size_t at = 0; (at = text.find(name, at)) != text.npos;) text.replace(at, name.size(), byte);
    return addOn.empty() ? text : text + ' ' + addOn;
}

void Barcode::SelectFont(WYSIWYG& context, int angle, int height) const
{
    TextFont turned = font;
    turned.rotation = (3600 - angle) % 3600;
    if (font.size != 0) return context.SetFont(turned);
    LogFont request = turned.ToLogFont(0);
    request.height = MulDiv(height, 1, 8);
    context.GetDevice().SelectFont(context.GetDevice().CreateFont(request));
}

void Barcode::Paint(WYSIWYG& context) const
{
    Frame::Paint(context);
    const std::int64_t inset = pen.size ? std::max(pen.size / 2, 1) + frameMargin : 0;
    const Rect area = context.ToDevice(rect.Normalized().Grown(-inset));
    const std::string text = GetEncodedText();
    const bool isSideways = IsSideways(font.rotation);
    const BarParams params{.text = text,
        .symbology = SymbologyOf(type),
        .autoChecksum = settings.autoChecksum,
        .narrow = settings.thinBar,
        .wide = settings.thickBar,
        .textPosition = PositionOf(settings.mainTextParms),
        .addOnTextPosition = PositionOf(settings.addTextParms),
        .angle = isSideways || font.rotation == 1800 ? 3600 - font.rotation : 0,
        .alignment = AlignmentOf(settings.alignment),
        .color = color};
    SelectFont(context, params.angle, isSideways ? area.Width() : area.Height());

    Dal& device = context.GetDevice();
    if (context.IsPrintingOrExporting() || !context.GetDocument()) {
        DrawBarcode(device, area, params);
        return;
    }
    const double dpi = (isSideways ? context.GetScaleY() : context.GetScaleX()) * unitsPerInch;
    const int level = device.SaveDC();
    device.IntersectClipRect(area);
    DrawBarcode(device, area, params, context.GetDocument()->GetRenderResolution() / dpi);
    device.RestoreDC(level);
}

}

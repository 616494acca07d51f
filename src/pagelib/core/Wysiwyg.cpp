#include "pagelib/core/Wysiwyg.h"
#include "pagelib/core/DocData.h"
#include "pagelib/core/LineBreaker.h"
#include "pagelib/devices/fonts/DalFontManager.h"
#include <cmath>
#include <utility>

namespace tyx {

namespace {

constexpr int defaultDeviceDpi = 96;

}

struct WYSIWYG::TextLines {
    std::vector<std::pair<int, LineBreaker::Line>> lines; // each behind its top, at the layout's resolution
    bool areAll;
};

/// A rectangle of the device, seen from a text that is turned in it.
struct WYSIWYG::TextArea {
    Rect rect;
    int rotation;
    int layoutWidth;            // of a line
    double dpiAlong, dpiAcross; // of the device, zoomed

    int Width() const { return IsSideways(rotation) ? rect.Height() : rect.Width(); }

    Point At(int along, int down) const
    {
        switch (rotation) {
        case 900: return {Minus(rect.right, down), Plus(rect.top, along)};
        case 1800: return {Minus(rect.right, along), Minus(rect.bottom, down)};
        case 2700: return {Plus(rect.left, down), Minus(rect.bottom, along)};
        default: return {Plus(rect.left, along), Plus(rect.top, down)};
        }
    }
};

WYSIWYG::WYSIWYG(DocData* document, Dal& device, const Setup& setup)
    : document(document),
      device(device),
      setup(setup),
      savedState(device.SaveDC()),
      layoutDpi(document ? document->GetRenderResolution() : fineLayoutDpi)
{
    device.SetBkMode(BkMode::Transparent);
    SetScale(setup.zoom);
}

WYSIWYG::~WYSIWYG() { device.RestoreDC(savedState); }

void WYSIWYG::SetScale(double zoom, int dpiX, int dpiY)
{
    if (dpiX && dpiY) device.SetDpi(dpiX, dpiY);
    const auto resolution = [&](int given, int ofDevice) {
        if (!given && setup.mode == Mode::Export) return layoutDpi;
        return ofDevice ? ofDevice : defaultDeviceDpi;
    };
    setup.zoom = zoom;
    zoomedDpiX = zoom * resolution(dpiX, device.GetDpiX());
    zoomedDpiY = zoom * resolution(dpiY, device.GetDpiY());
    outputFont = nullptr;

    offset = {};
    if (!IsPrintingOrExporting()) return;
    const Point correction = ToDevice(setup.correction);
    offset = {Minus(setup.printerOffset.x, correction.x), Minus(setup.printerOffset.y, correction.y)};
}

bool WYSIWYG::HonoursNotPrinted() const
{
    const bool isExport =
        setup.mode != Mode::Direct || (device.GetDeviceType() == DalDeviceType::Pdf && !setup.onPaper);
    return !isExport || !document || !document->exportOptions.nonPrintableObjects;
}

bool WYSIWYG::PrintsGradients() const
{
    const int mode = document ? document->settings.gradientPrint : 0;
    return mode == 0 ? setup.inColor : mode != 2;
}

Point WYSIWYG::ToDevice(Point point) const
{
    return {Minus(Rescaled(point.x, zoomedDpiX, unitsPerInch), offset.x),
        Minus(Rescaled(point.y, zoomedDpiY, unitsPerInch), offset.y)};
}

Point WYSIWYG::ToInternal(Point point) const
{
    return {Rescaled(Plus(point.x, offset.x), unitsPerInch, zoomedDpiX),
        Rescaled(Plus(point.y, offset.y), unitsPerInch, zoomedDpiY)};
}

Rect WYSIWYG::ToDevice(const Rect& rect) const
{
    const Point from = ToDevice(rect.TopLeft()), to = ToDevice(rect.BottomRight());
    return {from.x, from.y, to.x, to.y};
}

Rect WYSIWYG::ToInternal(const Rect& rect) const
{
    const Point from = ToInternal(rect.TopLeft()), to = ToInternal(rect.BottomRight());
    return {from.x, from.y, to.x, to.y};
}

void WYSIWYG::SelectPen(Color color, int width, int style)
{
    const bool isKnown = style >= 0 && style <= int(PenStyle::Null);
    const int deviceWidth = std::max(Truncated(width * GetScaleX() + 0.5), 0);
    device.SelectPen({isKnown ? PenStyle(style) : PenStyle::Solid, deviceWidth, color});
    penHasWidth = width != 0;
}

Rect WYSIWYG::InsidePen(const Rect& rect) const
{
    const Dal::State& state = device.GetState();
    if (!penHasWidth || state.NoStroke()) return rect;
    const int half = state.pen.width / 2;
    const bool isEven = half > 0 && state.pen.width % 2 == 0;
    return isEven ? rect.Adjusted(half, half, -half - 1, -half - 1) : rect.Grown(-half - 1);
}

void WYSIWYG::SelectNoPen() { device.SelectPen(DalPen::Null()); }

void WYSIWYG::SelectBrush(Color color, bool transparent, Point origin, int hatchStyle, Color hatchColor)
{
    if (hatchStyle < 0 || hatchStyle > int(HatchStyle::DiagonalCross))
        return device.SelectBrush(transparent ? DalBrush::Hollow() : DalBrush::Solid(color));
    device.SetBkColor(color);
    device.SetBkMode(transparent ? BkMode::Transparent : BkMode::Opaque);
    device.SelectBrush(DalBrush::Hatched(HatchStyle(hatchStyle), hatchColor, setup.printing ? Point() : origin));
}

void WYSIWYG::SetFont(const TextFont& newFont)
{
    if (!outputFont || newFont != font) {
        font = newFont;
        layoutFont = DalFontManager::Instance().GetFont(font.ToLogFont(layoutDpi));
        outputFont = device.CreateFont(font.ToLogFont(zoomedDpiY));
    }
    device.SelectFont(outputFont);
}

void WYSIWYG::ClipText(const Rect& area)
{
    if (setup.mode == Mode::Export) return;
    device.IntersectClipRect(setup.printing ? area.Adjusted(-3, -3, 10, 10) : area.Grown(1));
}

void WYSIWYG::SetLayoutDpi(int dpi)
{
    if (std::exchange(layoutDpi, dpi) != dpi) layoutFont = DalFontManager::Instance().GetFont(font.ToLogFont(dpi));
}

void WYSIWYG::DrawText(const Rect& rect, std::string_view text, const Paragraphs& format)
{
    const int ownDpi = layoutDpi;
    TextLines broken = BreakLines(rect, text, format);
    if (!broken.areAll) {
        SetLayoutDpi(OtherLayoutDpi(ownDpi));
        TextLines others = BreakLines(rect, text, format);
        if (others.areAll) broken = std::move(others);
        else SetLayoutDpi(ownDpi);
    }

    const bool sideways = IsSideways(font.rotation);
    const TextArea area{ToDevice(rect),
        font.rotation,
        Rescaled(sideways ? rect.Height() : rect.Width(), layoutDpi, unitsPerInch),
        sideways ? zoomedDpiY : zoomedDpiX,
        sideways ? zoomedDpiX : zoomedDpiY};
    const int level = device.SaveDC();
    ClipText(area.rect);
    device.SetBkMode(BkMode::Transparent);
    device.SetTextAlign({});
    for (const auto& [top, line] : broken.lines) {
        const bool isJustified =
            (format.alignment == Alignment::Justified && line.end == LineBreaker::Line::Wrapped) ||
            (format.alignment == Alignment::JustifiedToTheEnd && line.end != LineBreaker::Line::LineFeed);
        if (!line.text.empty())
            DrawLine(area, Rescaled(top, area.dpiAcross, layoutDpi), line.text, isJustified, format);
    }
    device.RestoreDC(level);
    SetLayoutDpi(ownDpi);
}

WYSIWYG::TextLines WYSIWYG::BreakLines(const Rect& rect, std::string_view text, const Paragraphs& format) const
{
    const bool sideways = IsSideways(font.rotation);
    const int width = Rescaled(sideways ? rect.Height() : rect.Width(), layoutDpi, unitsPerInch);
    const int height = Rescaled(sideways ? rect.Width() : rect.Height(), layoutDpi, unitsPerInch);
    const TextMetrics& metrics = layoutFont->GetTextMetrics();
    const int leading = setup.printing ? Rescaled(outputFont->GetTextMetrics().externalLeading, layoutDpi, zoomedDpiY)
                                       : metrics.externalLeading;
    const int lineHeight = Plus(metrics.height, metrics.externalLeading);
    const int limit = Plus(height, leading + (setup.printing ? 10 : 3) - metrics.height);
    const LineBreaker breaker(*layoutFont, width, double(format.pitch) * layoutDpi / unitsPerInch);

    TextLines broken;
    int top = leading + (format.skipInternalLeading ? metrics.internalLeading : 0);
    while (!text.empty() && top < limit) {
        const int next = Plus(top, lineHeight);
        broken.lines.emplace_back(top, breaker.TakeLine(text, next >= limit));
        top = next;
    }
    broken.areAll = text.empty();
    return broken;
}

void WYSIWYG::DrawLine(const TextArea& area, int top, std::string_view line, bool isJustified, const Paragraphs& format)
{
    const int measured = format.pitch ? Truncated(double(line.size()) * format.pitch * layoutDpi / unitsPerInch)
                                      : layoutFont->GetTextExtent(line);
    const int free = std::max(Rescaled(Minus(area.layoutWidth, measured), area.dpiAlong, layoutDpi), 0);
    const int indent = format.alignment == Alignment::Right    ? free
                       : format.alignment == Alignment::Center ? free / 2
                                                               : 0;
    if (format.pitch) {
        const int first = SetAdvancesByPitch(line, format.pitch * area.dpiAlong / unitsPerInch);
        return device.ExtTextOut(area.At(Plus(indent, first), top), line, advances);
    }

    const int width = isJustified ? area.Width() : std::min(Rescaled(measured, area.dpiAlong, layoutDpi), area.Width());
    DrawRunToWidth(area.At(indent, top), line, width);
}

void WYSIWYG::DrawRunToWidth(Point start, std::string_view text, int width)
{
    const int spaces = int(std::ranges::count(text, ' '));
    const int gaps = spaces ? spaces : int(text.size()) - 1;
    const std::int64_t extra = Minus(width, outputFont->GetTextExtent(text));
    const std::int64_t share = gaps > 0 ? extra * 1024 / gaps : 0; // in 1/1024 of a unit
    std::int64_t remainder = 0;
    advances.resize(text.size());
    for (std::size_t k = 0; k < text.size(); ++k) {
        if (spaces ? text[k] == ' ' : k + 1 < text.size()) remainder += share;
        advances[k] = Plus(outputFont->GetCharWidth(text[k]), Saturated(remainder / 1024));
        remainder %= 1024;
    }
    device.ExtTextOut(start, text, advances);
}

/// Each character stands in the middle of its cell. Answers where the first begins.
int WYSIWYG::SetAdvancesByPitch(std::string_view text, double pitch)
{
    const auto cell = [&](std::size_t k) { return Truncated(std::floor(pitch * double(k) + 0.5)); };
    const auto start = [&](std::size_t k) {
        if (k == text.size()) return cell(k);
        return Saturated((std::int64_t(cell(k)) + cell(k + 1) - outputFont->GetCharWidth(text[k])) / 2);
    };
    advances.resize(text.size());
    for (std::size_t k = 0; k < text.size(); ++k) advances[k] = Minus(start(k + 1), start(k));
    return start(0);
}

}

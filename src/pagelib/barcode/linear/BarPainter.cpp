#include "pagelib/barcode/linear/BarPainter.h"
#include "pagelib/barcode/linear/Symbologies.h"
#include "pagelib/devices/Dal.h"
#include <cstdlib>

namespace tyx {

namespace {

class BarPainter {
public:
    BarPainter(Dal& device, const Rect& rect, int angle)
        : device(device),
          rect(rect),
          angle(angle),
          length(angle == 900 || angle == 2700 ? rect.Height() : rect.Width()),
          height(angle == 900 || angle == 2700 ? rect.Width() : rect.Height()),
          textHeight(std::abs(std::int64_t(device.GetTextMetrics().height)))
    {}

    /// Chooses the width of a module, and where the first one lies.
    bool Fit(const Bars& code, BarAlignment alignment, double stepsPerUnit)
    {
        if (!code.texts.empty() && textHeight + 3 >= height) return false;
        for (const Bars::Bar& bar : code.bars)
            if (bar.width <= 0 || FreeHeight(bar.band) <= 0) return false;
        if (code.modules <= 0) return false;
        const std::int64_t steps = Truncated(length * stepsPerUnit), stepsPerModule = steps / code.modules;
        const std::int64_t slack = steps % code.modules;
        module = double(stepsPerModule) / stepsPerUnit;
        origin = double(alignment == BarAlignment::End      ? slack
                        : alignment == BarAlignment::Centre ? slack / 2
                                                            : 0) /
                 stepsPerUnit;
        return stepsPerModule > 0;
    }

    void PaintBars(const Bars& code, Color color) const
    {
        std::vector<Rect> rects;
        rects.reserve(code.bars.size());
        for (const auto& [start, width, band] : code.bars) {
            const std::int64_t top = band.top * textHeight / 2, free = FreeHeight(band);
            const Point from = At(Along(double(start)), top + free * band.from / 10);
            const Point to = At(Along(double(start + width)), top + free * band.to / 10);
            rects.push_back(Rect{from.x, from.y, to.x, to.y}.Normalized());
        }
        device.FillRects(rects, color);
    }

    void PaintText(const Bars::Text& text) const
    {
        const std::string_view characters = text.characters;
        if (characters.empty()) return;
        const std::int64_t inset = text.line.inset * textHeight / 2;
        const std::int64_t top = text.line.isBelow ? height - inset - textHeight - 1 : inset;
        const auto centred = [&](double centre, std::string_view part) {
            return Minus(Along(centre), device.GetTextExtent(part) / 2);
        };
        const auto share = [&](double part) { return double(text.start) + double(text.width) * part; };
        if (!text.isSpread && text.centres.empty())
            return device.TextOut(At(centred(share(0.5), characters), top), characters);

        const auto startOf = [&](std::size_t k) {
            const double centre =
                text.isSpread ? share((double(k) + 0.5) / double(characters.size())) : text.centres[k];
            return centred(centre, characters.substr(k, 1));
        };
        std::vector<int> advances(characters.size(), device.GetTextExtent(characters.substr(characters.size() - 1)));
        for (std::size_t k = 1; k < characters.size(); ++k) advances[k - 1] = Minus(startOf(k), startOf(k - 1));
        device.ExtTextOut(At(startOf(0), top), characters, advances);
    }

private:
    std::int64_t FreeHeight(Bars::Band band) const
    {
        return height - band.top * textHeight / 2 - band.bottom * textHeight / 2;
    }

    int Along(double modules) const { return Truncated(origin + modules * module + 0.5); }

    Point At(std::int64_t along, std::int64_t across) const
    {
        switch (angle) {
        case 900: return {Plus(rect.left, across), Minus(rect.bottom, along)};
        case 1800: return {Minus(rect.right, along), Minus(rect.bottom, across)};
        case 2700: return {Minus(rect.right, across), Plus(rect.top, along)};
        default: return {Plus(rect.left, along), Plus(rect.top, across)};
        }
    }

    Dal& device;
    const Rect rect;
    const int angle, length, height;
    const std::int64_t textHeight;
    double origin = 0, module = 0;
};

}

bool DrawBarcode(Dal& device, const Rect& rect, const BarParams& params, double stepsPerUnit)
{
    const std::optional<Bars> code = EncodeBars(params);
    BarPainter painter(device, rect, params.angle);
    if (!code || !painter.Fit(*code, params.alignment, stepsPerUnit)) return false;

    const int level = device.SaveDC();
    device.SetBkMode(BkMode::Transparent);
    device.SetTextAlign({});
    device.SetTextColor(params.color);
    painter.PaintBars(*code, params.color);
    for (const Bars::Text& text : code->texts) painter.PaintText(text);
    device.RestoreDC(level);
    return true;
}

}

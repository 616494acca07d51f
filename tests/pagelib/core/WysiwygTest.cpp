#include "pagelib/core/Wysiwyg.h"
#include "pagelib/devices/DalBaseImpl.h"
#include <gtest/gtest.h>

using namespace tyx;

TEST(Wysiwyg, ConvertsLengthsWithZoomAndOnPaperWithThePrintersOffsets)
{
    using Mode = WYSIWYG::Mode;
    const Point inch{254000, 508000}, printer{10, 20}, correction{25400, 0};
    const struct {
        int deviceDpi;
        WYSIWYG::Setup setup;
        Point expected;
    } cases[] = {
        {0, {}, {96, 192}},
        {100, {.zoom = 1.5, .correction = correction}, {150, 300}},
        {600, {.printing = true, .printerOffset = printer, .correction = correction}, {650, 1180}},
        {96, {.mode = Mode::Export, .zoom = 2}, {5080, 10160}},
        {300, {.mode = Mode::Bitmap}, {300, 600}},
    };
    for (const auto& c : cases) {
        DalBaseImpl device(c.deviceDpi, c.deviceDpi);
        const WYSIWYG context(nullptr, device, c.setup);
        EXPECT_EQ(context.ToDevice(inch), c.expected) << &c - cases;
        EXPECT_EQ(context.ToInternal(c.expected), inch) << &c - cases;
    }
}

TEST(Wysiwyg, ThePenTakesItsWidthOnTheDeviceOffARectangle)
{
    const std::pair<int, Rect> cases[] = {
        {0, {0, 0, 20, 20}}, {40, {1, 1, 19, 19}}, {260, {2, 2, 18, 18}}, {400, {2, 2, 17, 17}}};
    DalBaseImpl device;
    WYSIWYG context(nullptr, device, {});
    for (const auto& [width, inside] : cases) {
        context.SelectPen(black, width, 0);
        EXPECT_EQ(context.InsidePen({0, 0, 20, 20}), inside) << width;
    }
}

TEST(Wysiwyg, ATextHasItsOwnFontAndNoBackgroundWhateverWasDrawnBefore)
{
    struct Device : DalBaseImpl {
        void ExtTextOut(Point, std::string_view, std::span<const int>) override { atText = state; }
        State atText;
    } device;
    {
        WYSIWYG context(nullptr, device, {});
        context.SetFont({"Times", 12});
        device.SelectFont(device.CreateFont({.faceName = "Courier", .height = -5}));
        context.SelectBrush(white, false, {}, 0, black);
        context.SetFont({"Times", 12});
        context.DrawText({0, 0, 900000, 900000}, "a", {});
    }
    EXPECT_EQ(device.atText.font->GetEmHeight(), 423);
    EXPECT_EQ(device.atText.bkMode, BkMode::Transparent);
    EXPECT_FALSE(device.GetState().font); // the device is left as it was found
}

#include "pagelib/preview/PreviewModel.h"
#include "pagelib/preview/PreviewKeys.h"
#include "pagelib/preview/RulerTicks.h"
#include "pagelib/preview/ThemeColors.h"
#include "pagelib/tyx.h"
#include <cmath>
#include <gtest/gtest.h>
#include <QKeyEvent>
#include <QPalette>

using namespace tyx;
using enum PreviewModel::Direction;

namespace {

constexpr int cm = unitsPerCentimetre;

PreviewModel A4In(Size window, int barWidth = 0)
{
    PreviewModel model;
    model.SetPage({21 * cm, 297 * cm / 10}, true);
    model.SetWindow(window, barWidth);
    return model;
}

}

TEST(PreviewModel, ScrollsInLinesOf30Pixels)
{
    PreviewModel model = A4In({800, 600});
    EXPECT_EQ(model.X().maximum, 0);
    model.SetScale(1);
    EXPECT_EQ(std::pair(model.X().maximum, model.Y().maximum), std::pair(1, 19));
    EXPECT_EQ(model.Y().GetPageStep(), 19);
    model.ScrollBy(Vertical, INT32_MAX);
    EXPECT_EQ(model.Y().GetOffset(), 570);
    model.SetPage({21 * cm, 297 * cm / 10}, false);
    EXPECT_EQ(model.Y().GetOffset(), 0);
    EXPECT_EQ(A4In({800, 50}).Y().GetPageStep(), 1);
}

TEST(PreviewModel, ZoomsByItsSteps)
{
    const struct {
        double from, in, out;
    } cases[] = {{1, 1.25, 0.75}, {1.1, 1.25, 1}, {0.3, 0.33333333, 0.25}, {32, 32, 24}, {0.25, 0.33333333, 0.25}};
    for (const auto& c : cases) {
        PreviewModel in = A4In({800, 600});
        in.SetScale(c.from);
        PreviewModel out = in;
        in.ZoomIn();
        out.ZoomOut();
        EXPECT_EQ(std::pair(in.GetScale(), out.GetScale()), std::pair(c.in, c.out)) << c.from;
    }
}

TEST(PreviewModel, HoldsOutAgainstBadScales)
{
    PreviewModel model = A4In({800, 600});
    const double fitted = model.GetScale();
    model.SetScale(NAN);
    model.SetScale(INFINITY);
    model.ZoomToRect({10, 10, 10, 200});
    EXPECT_EQ(std::pair(model.GetMode(), model.GetScale()), std::pair(ScaleMode::PageWidth, fitted));

    const struct {
        double minimum, maximum, wanted, scale;
    } cases[] = {{0.1, 50, 0.01, 0.25}, {0.1, 50, 100, 32}, {100, 32, 1, 32}, {0.25, -1, 1, 0.25}, {2, 1, 3, 1}};
    for (const auto& c : cases) {
        model.SetMinimumScale(c.minimum);
        model.SetMaximumScale(c.maximum);
        model.SetScale(c.wanted);
        model.ZoomIn();
        model.SetScale(c.wanted);
        EXPECT_EQ(model.GetScale(), c.scale) << &c - cases;
    }
}

TEST(PreviewModel, FitsThePageBesideItsScrollBars)
{
    for (int height = 500; height < 1300; height += 7) {
        PreviewModel model = A4In({800, height}, 14);
        EXPECT_NEAR(model.GetScale() * 21 / 2.54 * 96, model.X().client - 10, 0.01);
        EXPECT_TRUE(model.Y().maximum == 0 || model.X().client == 786) << height;
        model.ScrollTo(Vertical, INT32_MAX);
        EXPECT_GE(model.ToPage({0, model.Y().client}).y, 297 * cm / 10) << "the bottom can be reached";

        model.SetMode(ScaleMode::FullPage);
        const Point corner = model.ToPage({790, height - 10});
        EXPECT_NEAR(std::min(corner.x - 21 * cm, corner.y - 297 * cm / 10), 0, 2);
    }
}

TEST(PreviewModel, KeepsItsTopLineWhileTheWindowIsDraggedWider)
{
    PreviewModel model = A4In({600, 400});
    model.ScrollTo(Vertical, 10);
    const int top = model.ToPage({}).y;
    for (int width = 600; width <= 1200; width += 2) model.SetWindow({width, 400});
    EXPECT_NEAR(model.ToPage({}).y, top, cm / 3);
}

TEST(PreviewModel, CentresWhatItZoomsOnEvenIfAskedBeforeThereIsAWindow)
{
    const Rect part{10 * cm, 12 * cm, 14 * cm, 13 * cm};
    PreviewModel early, late = A4In({814, 614}, 14);
    early.SetPage({21 * cm, 297 * cm / 10}, true);
    early.ZoomToPartOfPage(part);
    early.SetWindow({814, 614}, 14);
    late.ZoomToPartOfPage(part);
    for (const PreviewModel& model : {early, late}) {
        EXPECT_NEAR(model.GetScale(), 800 / (4 / 2.54 * 96), 1e-6);
        EXPECT_EQ(model.GetMode(), ScaleMode::Free);
        EXPECT_NEAR(model.ToPage({400, 300}).x, 12 * cm, cm / 12);
        EXPECT_NEAR(model.ToPage({400, 300}).y, 12.5 * cm, cm / 12);
    }
}

TEST(PreviewKeys, FindTheBestEntry)
{
    PreviewKeys keys;
    keys.Define(TYX_ACTION_CLOSE, {'Q', TYX_KEY_CONTROL, TYX_KEY_SHIFT});
    keys.Define(TYX_ACTION_HELP, {TYX_KEY_NUMPAD0 + 5});
    keys.Define(28, {'X'});
    const struct {
        Qt::Key key;
        Qt::KeyboardModifiers held;
        int action;
    } cases[] = {
        {Qt::Key_Left, Qt::ControlModifier, 1},
        {Qt::Key_Left, {}, 0},
        {Qt::Key_Left, Qt::ShiftModifier, 0},
        {Qt::Key_Enter, Qt::KeypadModifier, 24},
        {Qt::Key_O, {}, -1},
        {Qt::Key_Q, Qt::ShiftModifier, 23},
        {Qt::Key_Q, Qt::ControlModifier, -1},
        {Qt::Key_5, Qt::KeypadModifier, 21},
        {Qt::Key_5, {}, -1},
        {Qt::Key_X, {}, -1},
    };
    for (const auto& c : cases)
        EXPECT_EQ(int(keys.Find({QEvent::KeyPress, c.key, c.held}).value_or(PreviewAction(-1))), c.action)
            << &c - cases;
    EXPECT_FALSE(PreviewKeys().Find({QEvent::KeyPress, Qt::Key_Eacute, {}})) << "not the action without a key";
}

TEST(RulerTicks, ThinOutAsThePageShrinks)
{
    const struct {
        RulerScale scale;
        bool ofGrid;
        const char* ticks; // to the second label
    } cases[] = {
        {{.zoomedDpi = 96}, false, "L0 3 7 11 15 M18 22 26 30 34 L37"},
        {{.zoomedDpi = 48}, false, "L0 3 7 11 15 L18"},
        {{.zoomedDpi = 24}, false, "L0 3 7 11 15 L18"},
        {{.zoomedDpi = 24, .digitWidth = 3}, false, "L0 2 M4 7 L9"},
        {{.inInches = true, .zoomedDpi = 96}, false, "L0 9 19 28 38 M48 57 67 76 86 L96"},
        {{.isVertical = true, .zoomedDpi = 31}, false, "L0 2 4 7 9 M12 14 17 19 21 L24"},
        {{.zoomedDpi = 96}, true, "L0 S18 L37"},
        {{.zoomedDpi = 48}, true, "L0 L18"},
        {{.inInches = true, .zoomedDpi = 96}, true, "L0 19 38 57 76 L96"},
    };
    for (const auto& c : cases) {
        std::string text;
        for (const RulerTick& tick : (c.ofGrid ? GridLines : RulerTicks)(c.scale, 0, 200)) {
            text += (text.empty() ? "" : " ") + std::array<std::string, 4>{"L", "", "M", "S"}[tick.kind];
            text += std::to_string(tick.at);
            if (tick.kind == RulerTick::Label && tick.at) break;
        }
        EXPECT_EQ(text, c.ticks);
    }
    EXPECT_EQ(RulerTicks({}, 400, 410).front(), (RulerTick{RulerTick::Label, 377, 10}));
}

TEST(ThemeColors, StandOutInAnyScheme)
{
    const auto colorsOf = [](QRgb face, QRgb window, QRgb highlight) {
        QPalette palette;
        palette.setColor(QPalette::Button, face);
        palette.setColor(QPalette::Base, window);
        palette.setColor(QPalette::Highlight, highlight);
        return BuildThemeColors(1, palette);
    };
    const ThemeColors grey = colorsOf(0xC0C0C0, 0xFFFFFF, 0x000080);
    EXPECT_EQ(grey.marker, Qt::red);
    EXPECT_EQ(grey.gradientStart.name(), "#f2f2f2");
    EXPECT_EQ(grey.pressedFill.name(), "#8080c0");

    const ThemeColors dark = colorsOf(0x202020, 0x202020, 0x242424), pale = colorsOf(0xFAFAFA, 0xFFFFFF, 0xF8F8F8);
    EXPECT_EQ(dark.marker.name(), "#dfdfdf");
    EXPECT_GT(dark.hoverFill.lightness(), 0x20 + 40);
    EXPECT_LT(pale.hoverFill.lightness(), 0xFA - 25);
}

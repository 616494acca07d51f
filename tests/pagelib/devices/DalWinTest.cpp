#include "pagelib/devices/DalWin.h"
#include "pagelib/devices/Application.h"
#include <clocale>
#include <gtest/gtest.h>
#include <QApplication>
#include <QPainter>

using namespace tyx;

namespace {

constexpr Color red = Rgb(255, 0, 0), green = Rgb(0, 255, 0), blue = Rgb(0, 0, 255);
using Drawing = std::function<void(Dal&)>;

QImage Painted(QSize size, const Drawing& draw, bool smooth = false)
{
    QImage image(size, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing, smooth);
    DalWin device(painter);
    device.SetDpi(96, 96);
    draw(device);
    return image;
}

Color ColorAt(const QImage& image, int x, int y)
{
    const QRgb pixel = image.pixel(x, y);
    return Rgb(qRed(pixel), qGreen(pixel), qBlue(pixel));
}

/// The rows, separated by spaces: '#' is black, 'r' red, '.' white.
std::string Sketch(const QImage& image)
{
    std::string sketch;
    for (int y = 0; y < image.height(); ++y) {
        if (y) sketch += ' ';
        for (int x = 0; x < image.width(); ++x) {
            const Color color = ColorAt(image, x, y);
            const bool isDark = qGray(image.pixel(x, y)) < 70; // a smoothed corner is not quite black
            sketch += isDark ? '#' : color == red ? 'r' : color == white ? '.' : '?';
        }
    }
    return sketch;
}

QRect InkOf(const QImage& image)
{
    QRect ink;
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
            if (qGray(image.pixel(x, y)) < 128) ink |= QRect(x, y, 1, 1);
    return ink;
}

void DrawLine(Dal& device, Point from, Point to)
{
    device.MoveTo(from);
    device.LineTo(to);
}

}

TEST(DalWin, LeavesOutRightAndBottomEdgesAndTheLastPointOfALine)
{
    const std::pair<Drawing, const char*> cases[] = {
        {[](Dal& d) { DrawLine(d, {1, 1}, {4, 1}); }, "...... .###.. ...... ...... ......"},
        {[](Dal& d) { DrawLine(d, {4, 1}, {1, 1}); }, "...... ..###. ...... ...... ......"},
        {[](Dal& d) { DrawLine(d, {2, 3}, {2, 0}); }, "...... ..#... ..#... ..#... ......"},
        {[](Dal& d) { DrawLine(d, {2, 2}, {2, 2}); }, "...... ...... ...... ...... ......"},
        {[](Dal& d) { d.Rectangle({1, 1, 5, 4}); }, "...... .####. .#rr#. .####. ......"},
        {[](Dal& d) { d.Rectangle({1, 1, 900000, 4}); }, "...... .##### .#rrrr .##### ......"},
        {[](Dal& d) { d.RoundRect({5, 4, 1, 1}, 0, 0); }, "...... .####. .#rr#. .####. ......"},
        {[](Dal& d) { d.SelectPen(DalPen::Null()), d.Rectangle({1, 1, 5, 4}); }, "...... .rrrr. .rrrr. .rrrr. ......"},
        {[](Dal& d) { d.FillRect({1, 1, 3, 3}, DalBrush::Solid(black)); }, "...... .##... .##... ...... ......"},
        {[](Dal& d) { d.SetPixel({5, 4}, red); }, "...... ...... ...... ...... .....r"},
        {[](Dal& d) { d.SelectPen(DalPen::Null()), d.DrawRectShadow({0, 0, 4, 3}, {1, 1, 5, 4}, 0, 0); },
            "...... ....r. ....r. .rrrr. ......"},
    };
    for (const bool smooth : {false, true})
        for (const auto& [draw, expected] : cases) {
            const auto withRedBrush = [&](Dal& device) {
                device.SelectBrush(DalBrush::Solid(red));
                draw(device);
            };
            EXPECT_EQ(Sketch(Painted({6, 5}, withRedBrush, smooth)), expected) << "smooth: " << smooth;
        }
}

TEST(DalWin, SlicesRunCounterClockwise)
{
    const Point right{100, 25}, up{50, 0}, down{50, 50};
    const auto inkOfPie = [](Point from, Point to) {
        return InkOf(
            Painted({100, 80}, [&](Dal& d) { d.SelectPen(DalPen::Null()), d.Pie({0, 0, 100, 50}, from, to); }));
    };
    EXPECT_EQ(inkOfPie(right, up), QRect(50, 0, 50, 25));
    EXPECT_EQ(inkOfPie(up, down), QRect(0, 0, 50, 50));
    EXPECT_EQ(inkOfPie(up, up), QRect(0, 0, 100, 50));

    const auto inkOfWall = [](Point from, Point to) {
        return InkOf(Painted(
            {100, 80}, [&](Dal& d) { d.SelectPen(DalPen::Null()), d.PieEdge({0, 0, 100, 50}, from, to, -10); }));
    };
    EXPECT_TRUE(inkOfWall(right, up).isEmpty());
    EXPECT_EQ(inkOfWall(up, down).bottomRight(), QPoint(49, 59));
}

TEST(DalWin, GradientsRunAsTheirAngleAndModeSay)
{
    using enum GradientMode;
    const struct {
        DalGradient gradient;
        QPoint start, end, middle;
    } cases[] = {
        {{red, green, blue, 50, 0}, {50, 0}, {50, 99}, {50, 51}},
        {{red, green, blue, 25, 900}, {99, 50}, {0, 50}, {75, 50}},
        {{red, green, blue, 25, 1800}, {50, 99}, {50, 0}, {50, 75}},
        {{red, green, blue, 25, 2700}, {0, 50}, {99, 50}, {25, 50}},
        {{red, green, blue, 50, 0, Rectangular}, {0, 30}, {50, 50}, {}},
        {{red, green, blue, 50, 0, Elliptic}, {5, 5}, {50, 50}, {}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        const QImage image = Painted({102, 102}, [&](Dal& d) { d.FillRectGradient({0, 0, 100, 100}, c.gradient); });
        EXPECT_GT(qRed(image.pixel(c.start)), 235);
        EXPECT_GT(qBlue(image.pixel(c.end)), 235);
        EXPECT_EQ(qGreen(image.pixel(c.middle)) > 235, c.gradient.mode == Linear);
        EXPECT_EQ(ColorAt(image, 100, 50), white);
    }
}

TEST(DalWin, TheGapsOfAHatchAreFilledOnlyOnAnOpaqueBackground)
{
    const auto column = [](BkMode mode) {
        return Sketch(Painted({1, 8}, [&](Dal& device) {
            device.SetBkColor(red);
            device.SetBkMode(mode);
            device.FillRect({0, 0, 1, 8}, DalBrush::Hatched(HatchStyle::Horizontal, black, {0, 1}));
        }));
    };
    EXPECT_EQ(column(BkMode::Opaque), "r r r r # r r r");
    EXPECT_EQ(column(BkMode::Transparent), ". . . . # . . .");
}

TEST(DalWin, RestoringALevelBringsBackItsStateAndClipAndForgetsTheLaterOnes)
{
    const QImage image = Painted({4, 1}, [](Dal& device) {
        device.SelectPen(DalPen::Null());
        EXPECT_EQ(device.SaveDC(), 0);
        device.IntersectClipRect({0, 0, 2, 1});
        device.SelectBrush(DalBrush::Solid(red));
        EXPECT_EQ(device.SaveDC(), 1);
        device.IntersectClipRect({1, 0, 4, 1});
        device.Rectangle({0, 0, 4, 1});
        EXPECT_FALSE(device.RestoreDC(2));
        EXPECT_TRUE(device.RestoreDC(0));
        EXPECT_FALSE(device.RestoreDC(0));
        device.Rectangle({3, 0, 4, 1});
    });
    EXPECT_EQ(Sketch(image), ".r.#");
}

TEST(DalWin, TextStandsWhereItsAlignmentAndAngleSay)
{
    // "HH" of 40 pixels is 58 wide, 3 of them blank at each end; its capitals are 28 high; the baseline is 37 down.
    const struct {
        TextAlign align;
        int escapement;
        QRect ink;
    } cases[] = {
        {{}, 0, {103, 109, 52, 28}},
        {{TextAlign::Right, TextAlign::Baseline}, 0, {45, 72, 52, 28}},
        {{TextAlign::Center, TextAlign::Bottom}, 0, {74, 64, 52, 28}},
        {{}, 900, {109, 45, 28, 52}},
    };
    for (const auto& c : cases) {
        const QRect ink = InkOf(Painted({200, 200}, [&](Dal& device) {
            device.SelectFont(device.CreateFont({.faceName = "helvetica", .height = -40, .escapement = c.escapement}));
            device.SetTextAlign(c.align);
            device.TextOut({100, 100}, "HH");
        }));
        EXPECT_LE((ink.topLeft() - c.ink.topLeft()).manhattanLength(), 2) << &c - cases;
        EXPECT_LE((ink.bottomRight() - c.ink.bottomRight()).manhattanLength(), 2) << &c - cases;
    }
}

TEST(PageApplicationDeathTest, IsMadeWithoutAWorkingDisplayAndLeavesTheLocaleAlone)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe"); // a new process, which has no application object yet
    for (const char* display : {"", ":9876"}) {
        const auto host = [&] {
            qunsetenv("QT_QPA_PLATFORM");
            qunsetenv("WAYLAND_DISPLAY");
            qputenv("DISPLAY", display);
            qputenv("LC_ALL", "C.UTF-8");
            const bool made = EnsureApplication() && QGuiApplication::platformName().endsWith("offscreen");
            std::_Exit(made && std::string_view(std::setlocale(LC_ALL, nullptr)) == "C" ? 0 : 1);
        };
        EXPECT_EXIT(host(), testing::ExitedWithCode(0), "");
    }
}

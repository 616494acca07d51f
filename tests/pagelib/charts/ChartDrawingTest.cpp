#include "HostDocument.h"
#include "pagelib/charts/Chart.h"
#include "pagelib/devices/DalBaseImpl.h"
#include <cmath>
#include <gtest/gtest.h>
#include <random>

using namespace tyx;

namespace {

constexpr Color red = 0x0000FF, blue = 0xFFA000; // of the first two rows

/// Where a chart's texts and coloured shapes went.
struct Sketch : DalBaseImpl {
    Sketch(ChartType type, const ChartData& data, const ChartProperties& look, const Rect& area = {0, 0, 12000, 9000})
    {
        DrawChart(type, data, look, *this, area);
    }

    void ExtTextOut(Point at, std::string_view text, std::span<const int>) override
    {
        const int w = GetTextExtent(text), h = GetTextMetrics().height;
        const Point ends[] = {{w, h}, {h, -w}, {-w, -h}, {-h, w}};
        const Point end = ends[state.font->GetRequest().escapement / 900];
        texts.emplace_back(text, Rect{0, 0, end.x, end.y}.Normalized().Moved(at.x, at.y));
    }
    void Rectangle(const Rect& rect) override { (state.NoFill() ? frames : boxes[state.brush.color]).push_back(rect); }
    void Polyline(std::span<const Point> points) override
    {
        lines[state.pen.color].emplace_back(points.begin(), points.end());
    }
    void Pie(const Rect&, Point start, Point end) override { slices.emplace_back(start, end); }

    Point CentreOf(const std::string& text) const
    {
        const auto found = std::ranges::find(texts, text, &std::pair<std::string, Rect>::first);
        return found == texts.end() ? Point{-1, -1} : found->second.Centre();
    }

    std::vector<std::pair<std::string, Rect>> texts;
    std::vector<Rect> frames;
    std::map<Color, std::vector<Rect>> boxes;
    std::map<Color, std::vector<std::vector<Point>>> lines;
    std::vector<std::pair<Point, Point>> slices;
};

ChartData Table(const std::vector<std::vector<double>>& rows)
{
    ChartData data(int(rows.size()), int(rows[0].size()));
    for (int row = 0; row < data.GetRowCount(); ++row)
        for (const double value : rows[row]) data.AddValue(row, value);
    return data;
}

}

TEST(ChartDrawing, BarsRunFromZeroToTheLabelOfTheirValueAboveTheirCategory)
{
    const ChartData data = Table({{10, -4, ChartData::gap}, {6, 0, 2}});
    ChartProperties look;
    look.xLabelStartValue = 2024;
    Sketch upright(ChartType::Bar, data, look);
    const std::vector<Rect>& bars = upright.boxes[red];
    ASSERT_EQ(bars.size(), 2u);
    EXPECT_NEAR(bars[0].top, upright.CentreOf("10").y, 1);
    EXPECT_NEAR(bars[0].bottom, upright.CentreOf("0").y, 1);
    EXPECT_EQ(bars[1].top, bars[0].bottom);
    EXPECT_NEAR(bars[1].bottom, upright.CentreOf("-4").y, 1);
    EXPECT_NEAR((bars[1].left + upright.boxes[blue][1].right) / 2, upright.CentreOf("2025").x, 10);
    EXPECT_EQ(upright.CentreOf("2027").x, -1);

    look.SetGridRotation(900);
    Sketch rotated(ChartType::Bar, data, look);
    EXPECT_NEAR(rotated.boxes[blue][0].left, rotated.CentreOf("0").x, 1);
    EXPECT_NEAR(rotated.boxes[blue][0].right, rotated.CentreOf("6").x, 1);
}

TEST(ChartDrawing, StacksEndAtTheirSumOrAtTheTop)
{
    Sketch absolute(ChartType::BarAbsolute, Table({{-3, 8}, {2, 2}}), {});
    EXPECT_NEAR(absolute.boxes[red][0].top, absolute.CentreOf("5").y, 1);
    EXPECT_EQ(absolute.boxes[red][0].bottom, absolute.boxes[blue][0].top);

    Sketch percent(ChartType::BarPercent, Table({{0, 0}, {0.3, 0}, {0.2, 0}, {0.1, 0}}), {});
    const Rect plot = percent.frames[0];
    EXPECT_EQ(percent.boxes[blue][0].top, plot.top);
    ASSERT_EQ(percent.boxes[red].size(), 1u); // fills the column without values
    EXPECT_EQ(percent.boxes[red][0].Height(), plot.Height() - 1);
}

TEST(ChartDrawing, ALinePassesItsLabelsAlsoWhenTheChartIsTurned)
{
    ChartData data = Table({{2, ChartData::gap, 10}});
    data.xLabels = {"a", "b", "c"};
    ChartProperties look;
    look.xLabelState = ChartProperties::DataLabels;
    look.totalRotation = 1;
    Sketch turned(ChartType::Line, data, look);
    const std::vector<Point> line = turned.lines[red].at(0);
    ASSERT_EQ(line.size(), 2u);
    EXPECT_NEAR(line[0].x, turned.CentreOf("2").x, 1);
    EXPECT_NEAR(line[0].y, turned.CentreOf("a").y, 1);
    EXPECT_NEAR(line[1].y, turned.CentreOf("c").y, 1);
}

TEST(ChartDrawing, TheHostsValueLabelsStayOnTheirLinesWhenSomeMustGo)
{
    ChartData data = Table({{100, 50}});
    for (int value = 0; value <= 100; ++value) data.yLabels.push_back("v" + std::to_string(value));
    ChartProperties look;
    look.yLabelState = ChartProperties::DataLabels;
    look.yGridStep = 1;
    Sketch sketch(ChartType::Bar, data, look);
    const Rect plot = sketch.frames[0];
    int count = 0;
    for (const auto& [text, box] : sketch.texts) {
        if (text[0] != 'v') continue;
        ++count;
        EXPECT_NEAR(box.Centre().y, plot.bottom - std::stoi(text.substr(1)) * plot.Height() / 100, 3) << text;
    }
    EXPECT_GT(count, 10);
}

TEST(ChartDrawing, ASliverNeverBecomesTheWholePie)
{
    for (const double sliver : {1e-7, 1e-5, 1e-4}) {
        Sketch pie(ChartType::Pie, Table({{1}, {sliver}}), {}, {0, 0, 300, 300});
        ASSERT_EQ(pie.slices.size(), 1u) << sliver;
        EXPECT_EQ(pie.slices[0].first, pie.slices[0].second);
    }
}

TEST(ChartDrawing, NoTextOverlapsAnotherOrLeavesTheChart)
{
    std::mt19937 random(3);
    const auto pick = [&](int count) { return int(random() % count); };
    const auto text = [&](int longest) {
        return pick(5) ? std::string("Bourg-Saint-Maurice, Haute-Is\xE8re", 1 + pick(longest)) : "";
    };
    for (int round = 0; round < 600; ++round) {
        const auto type = ChartType(round % 12);
        const bool isPie = type == ChartType::Pie || type == ChartType::Pie3D;
        ChartData data(1 + pick(isPie ? 4 : round % 10 ? 6 : 40), 1 + pick(round % 7 ? 8 : 60));
        const double scale = std::pow(10, pick(9) - 3);
        for (int row = 0; row < data.GetRowCount(); ++row) {
            data.AddLegend(text(30));
            for (int column = 0; column < data.GetColumnCount(); ++column)
                data.AddValue(row, scale * (isPie ? 20 + pick(20) : pick(90) - 10));
        }
        for (int column = 0; column < data.GetColumnCount(); ++column) data.AddXLabel(text(12));
        data.xAxisTitle = text(30);
        data.yAxisTitle = text(30);

        ChartProperties look;
        for (std::string* heading : {&look.title, &look.subTitle, &look.footNote}) *heading = text(30);
        look.legendPosition = pick(9) - 1;
        look.xLabelState = pick(3) - 1;
        look.xLabelStyle.angle = 900 * pick(4);
        look.yLabelState = pick(5) ? ChartProperties::NumberLabels : ChartProperties::NoLabels;
        look.pieLabelType = pick(4);
        look.SetGridRotation(900 * pick(2));
        look.totalRotation = pick(4) == 0;

        const Rect area{500, 700, 6500 + pick(12000), 6700 + pick(12000)};
        const Sketch sketch(type, data, look, area);
        for (auto one = sketch.texts.begin(); one != sketch.texts.end(); ++one) {
            const Rect ink = one->second.Grown(-std::min(one->second.Width(), one->second.Height()) / 10 - 1);
            ASSERT_TRUE(
                ink.left >= area.left && ink.top >= area.top && ink.right <= area.right && ink.bottom <= area.bottom)
                << "round " << round << ": " << one->first;
            for (auto other = one + 1; other != sketch.texts.end(); ++other)
                ASSERT_FALSE(ink.Touches(other->second))
                    << "round " << round << ": " << one->first << " and " << other->first;
        }
    }
}

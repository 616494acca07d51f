#include "pagelib/core/objects/VChart.h"
#include "HostDocument.h"
#include "Judges.h"
#include "pagelib/base/RfwMemoryStream.h"
#include "pagelib/devices/DalBaseImpl.h"
#include <cmath>
#include <gtest/gtest.h>
#include <random>

using namespace tyx;

static TyxHandle TwoSeries(TyxHandle doc)
{
    const TyxHandle data = TyxChartDataCreate(doc, 1, 2);
    TyxChartDataAddColumn(doc, data);
    TyxChartDataAddRow(doc, data);
    for (const double value : {4.0, -1.5, 7.0, 99.0}) TyxChartDataAddValue(doc, data, 0, value);
    TyxChartDataAddGap(doc, data, 1);
    TyxChartDataAddValue(doc, data, 1, 2);
    for (const char* legend : {"K1", "C1", "none"}) TyxChartDataAddLegend(doc, data, legend);
    TyxChartDataAddXLabel(doc, data, "Pau");
    TyxChartDataSetYAxisTitle(doc, data, "s");
    TyxChartDataSetColor(doc, data, 1, 0x123456);
    TyxChartDataSetHatchStyle(doc, data, 1, TYX_HATCH_CROSS);
    TyxChartDataSetLineStyle(doc, data, 1, TYX_PEN_DOT);
    return data;
}

static std::string Int32s(std::initializer_list<int> numbers)
{
    return {(const char*)numbers.begin(), 4 * numbers.size()};
}
static std::string Doubles(std::initializer_list<double> numbers)
{
    return {(const char*)numbers.begin(), 8 * numbers.size()};
}
static std::string Counted(const std::string& text) { return Int32s({int(text.size())}) + text; }

TEST(VChart, ItsRecordHasTheLayoutOfStoredFiles)
{
    const HostDocument doc;
    TyxSetCompression(doc, 0);
    TyxSetTextColor(doc, 9);
    TyxSetChartTitle(doc, "T");
    TyxSetChartXLabelAngle(doc, 900);
    TyxSetChartYLabelStep(doc, 0);
    TyxSetChartYLabelDivisor(doc, 0);
    TyxSetChartGridColor(doc, 7);
    TyxSetChartXAxisAngle(doc, 800);
    TyxSetChartLineWidthFactor(doc, 1.23456789);
    TyxSetChartBarWidthFactor(doc, 0.5);
    TyxSetChartTitleFontSizeFactor(doc, 50);
    TyxChart(doc, 1, 1, 10, 10, TwoSeries(doc), TYX_CHART_3D_BAR);

    const std::string data = Int32s({2, 3}) + Doubles({4, -1.5, 7, 5.342129182e-31, 2, 0}) + Int32s({3, 2}) +
                             Doubles({7, -1.5}) + Int32s({2}) + Counted("K1") + Counted("C1") + Int32s({-1, 3, 1}) +
                             Counted("Pau") + Int32s({-1, 32, 0, -1, 0}) + Counted("s") +
                             Int32s({0xFF, 0x123456, 0, 0xFF, 0, 0, 4, 2, 0, 4, 2, 4});
    const std::string look =
        Counted("T") + Int32s({0, 0, 0, 4, 9, 0, 0, 1, 1, 0xFFFFFF, 0, 1, 2700, 9, 0, 1, 0, 1, 9}) + Doubles({1}) +
        Int32s({0, 9, 900, 9}) + Doubles({12.2342232}) +
        Int32s({9, 9, 9, 1, 1, 0, 0, 2, 0xFFFFFF, 1, 0, 0, 1, 0, 7, 0, -1, 1}) +
        Int32s({0, 7, 0, 780, 450, 0, 0, 1, 0, 1}) +
        Int32s({123456, 140000, 150000, 150000, 150000, 1000000, 60000, 50000, 100000, 0, 1, 1, 0}) + Doubles({0.8}) +
        '\1' + std::string("\0\0\0\0\0\0\0\5\0Times", 14);
    const std::string file = doc.Bytes(TYX_TYPE_NATIVE);
    EXPECT_TRUE(Contains(file, Int32s({5}) + data));
    EXPECT_TRUE(Contains(file, data + look));
}

TEST(VChart, EveryTypeComesBackFromItsFileAlike)
{
    const HostDocument doc, copy;
    const TyxHandle data = TwoSeries(doc);
    TyxSetChartFootNote(doc, "Note");
    for (int type = TYX_CHART_POINT; type <= TYX_CHART_AREA_PERCENT; ++type) {
        TyxSetChartGridRotation(doc, type % 2 * 900);
        TyxChart(doc, 1, 2 * type, -8, -6, data, type);
    }
    ASSERT_TRUE(copy.Read(doc.Bytes(TYX_TYPE_NATIVE)));
    EXPECT_EQ(copy.PdfPages(), doc.PdfPages());
}

TEST(VChart, DataOutlivesItsChartsAndWhatIsNoChartIsCrossed)
{
    const HostDocument doc;
    const TyxHandle data = TwoSeries(doc);
    TyxPageBreak(doc);
    TyxChart(doc, 1, 1, 10, 10, data, TYX_CHART_BAR);
    TyxRemovePage(doc);
    TyxChart(doc, 1, 1, 10, 10, data, TYX_CHART_BAR);
    EXPECT_EQ(doc.Last<VChart>().data->maximum, 7);

    EXPECT_EQ(TyxChartDataCreate(doc, INT32_MAX, INT32_MAX), nullptr);
    for (const auto& [handle, type] : {std::pair(data, 12), {nullptr, 0}, {TyxHandle(doc), 0}}) {
        const HostDocument other, copy;
        TyxChart(other, 1, 1, 10, 10, handle, type);
        EXPECT_EQ(CountOf(other.PdfPages(), " l\nS"), 2);
        ASSERT_TRUE(copy.Read(other.Bytes(TYX_TYPE_NATIVE)));
        EXPECT_TRUE(copy.Data().layout.GetPage().objects.empty());
    }
}

TEST(VChart, ADamagedRecordIsRefusedOrDrawn)
{
    const HostDocument doc;
    TyxSetChartTitle(doc, "Titre");
    TyxChart(doc, 1, 1, 10, 10, TwoSeries(doc), TYX_CHART_BAR);
    RfwMemoryStream whole;
    doc.Last<VChart>().data->WriteToStream(whole);
    doc.Last<VChart>().properties.WriteToStream(whole);

    std::mt19937 random(5);
    const std::string absurd[] = {Int32s({INT32_MAX}),
        Int32s({INT32_MIN}),
        Int32s({-1}),
        Int32s({1}),
        Int32s({900}),
        Doubles({NAN}),
        Doubles({1e308}),
        Doubles({1e-300})};
    int nbDrawn = 0;
    for (int round = 0; round < 3000; ++round) {
        std::string bytes(whole.GetBuffer());
        const bool isCut = round < std::ssize(bytes);
        if (isCut) bytes.resize(round);
        for (int i = 0; !isCut && i < 3; ++i) {
            const std::string& patch = absurd[random() % std::size(absurd)];
            bytes.replace(random() % (bytes.size() - 8), patch.size(), patch);
        }
        RfwStaticMemoryStream in(bytes);
        const ChartData data(in);
        const ChartProperties look(in, 4);
        ASSERT_FALSE(isCut && in.IsGood()) << round;
        if (!in.IsGood()) continue;
        DalBaseImpl device;
        const Rect areas[] = {
            {0, 0, 900, 700}, {0, 0, 3, 2}, {INT32_MAX - 500, INT32_MIN, INT32_MAX, INT32_MIN + 9000}};
        DrawChart(ChartType(round % 12), data, look, device, areas[random() % 3]);
        ++nbDrawn;
    }
    EXPECT_GT(nbDrawn, 300);
}

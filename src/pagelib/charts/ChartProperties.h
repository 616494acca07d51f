#pragma once
#include "pagelib/base/RfwStream.h"
#include "pagelib/devices/LogFont.h"

namespace tyx {

/// How one kind of a chart's texts looks. Its size follows from the chart's.
struct ChartTextStyle {
    LogFont font{"Times"};
    Color color = black;
    int angle = 0;
};

/// How a chart looks. Hosts and files may give any number to a choice, and switches are numbers as in files.
struct ChartProperties {
    static constexpr double autoStep = 12.2342232;
    enum LegendPosition { NoLegend = -1, Right, RightTop, RightBottom, Left, LeftTop, LeftBottom, Top, Bottom };
    enum LabelState { NoLabels = -1, DataLabels, NumberLabels };
    enum Lines { BothAxes, XAxis, YAxis }; // of the grid: lines through the categories, or through the values
    enum PieLabels { NoPieLabels, PiePercentages, PieLegends, PieXLabels };

    ChartProperties() = default;
    ChartProperties(RfwStream& in, int formatVersion);
    void WriteToStream(RfwStream& out) const;

    void SetTextColor(Color color); // of all eight styles
    void SetCharset(std::uint8_t charset);
    void SetGridRotation(int angle); // 900 lays the value axis horizontally, and turns the axis titles with it

    std::string title, subTitle, footNote;
    ChartTextStyle titleStyle, subTitleStyle, footNoteStyle{{.faceName = "Times", .italic = true}};
    double titleSize = 1, subTitleSize = 0.6, footNoteSize = 0.5;
    int footNotePosition = 1; // left, centre, right
    int oldStyleFootNote = 0; // no larger than the title of the x axis

    int backgroundMode = 1; // solid, none, gradient
    Color backgroundStartColor = black, backgroundEndColor = black;
    int gradientStyle = 2;

    int legendPosition = LeftTop;
    ChartTextStyle legendStyle;
    double legendSize = 1.4;
    int legendBorderShown = 1, legendBorderStyle = 0, legendShadow = 1, legendTransparent = 0;
    Color legendBorderColor = black, legendBackgroundColor = white;

    int xLabelState = NumberLabels, yLabelState = NumberLabels;
    ChartTextStyle xLabelStyle{{"Helvetica"}}, yLabelStyle{{"Helvetica"}};
    double xLabelSize = 1.5, yLabelSize = 1.5;
    int xLabelStartValue = 0, yLabelStep = 1;
    double yLabelDivisor = 1;

    ChartTextStyle xAxisTitleStyle, yAxisTitleStyle{.angle = 900};
    double axisTitleSize = 1;

    int gridType = BothAxes, gridPenStyle = 0;
    Color gridColor = black, gridBackgroundColor = white;
    double yGridStep = autoStep;
    int gridTransparent = 1, gridBorderShown = 1, gridBorderStyle = 0, gridShadow = 0;
    int gridStart = -1; // 0 or 1: the grid starts on the axis, and has a line at zero
    int gridBorder = 1; // only stored
    int gridRotation = 0, totalRotation = 0;

    int axisType = BothAxes, axisPenStyle = 0;
    Color axisColor = black;        // also of the plot's outline
    int angleZ = 300, angleY = 450; // of the depth
    int elementBorder = 0;          // bars and slices are outlined in black
    int autoScaling = 1;            // the axis holds the highest stack
    int signsShown = 0;             // a cross on each value of a line
    double lineSize = 3, spaceCorrector = 1;

    int pieColumn = 0, pieLabelType = PiePercentages, pieLegendWithPercent = 1;
    Color pieTextColor = black;
    double pieRatio = 0.6; // of the height of a 3D pie's face to its width
};

}

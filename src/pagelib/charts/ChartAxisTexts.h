#pragma once
#include "pagelib/charts/ChartPlot.h"

namespace tyx {

/// The labels and titles of a grid's two axes: how large they are in a room, and which plot they leave of it.
class ChartAxisTexts : ChartScene {
public:
    struct Axes {
        ValueRange range;
        ValueScale scale;
        double divisor; // of the labels' values
        bool hasBars;   // whose labels stand between the categories' lines
    };
    ChartAxisTexts(const ChartScene& scene, const Axes& axes, const Rect& room, Point margin);

    Rect GetPlot() const { return plot; }
    int GetFootNoteLimit() const { return isRotated ? 0 : xTitle.font.GetHeight(); }
    void Draw(const ChartPlot& plot, int distance) const; // from the plot, beyond the usual

private:
    struct Texts {
        std::string widest;
        ChartFont font;
        Size GetBox() const { return font.GetBox(widest); }
    };
    struct Spacing {
        int left, below; // of the labels from the plot
        int upright;     // more for those that stand upright below it
    };

    std::string GetXLabel(int column) const;
    std::vector<std::pair<double, std::string>> GetYLabels(int extent) const;
    void MeasureXLabelBand(const Rect& room);
    void MeasureYLabelBand(const Rect& room);
    void MeasureAxisTitles(const Rect& room);
    void ComputePlotArea(Point margin);
    void DrawLabel(
        const ChartFont& font, std::string_view text, Point onAxis, bool isAtLeft, const Spacing& spacing) const;
    void DrawXLabels(const ChartPlot& drawn, const Spacing& spacing) const;
    void DrawYLabels(const ChartPlot& drawn, const Spacing& spacing) const;

    const Axes axes;
    const bool isRotated;
    Texts xLabels, yLabels, xTitle, yTitle;
    const Texts &leftLabels, &lowerLabels, &leftTitle, &lowerTitle;
    Rect area, plot;  // within the titles; within the labels too
    int overhang = 0; // of the lowest label at the left, below the plot
};

}

#pragma once
#include "pagelib/charts/ChartBase.h"

namespace tyx {

/// One column as a pie, with a slice for each row: the last begins at the top, and they run counter-clockwise.
class ChartPie : public ChartBase {
public:
    ChartPie(const ChartScene& scene, double ratio); // of its face's height to its width; below 1 it has a wall

private:
    void DrawPlot(const Rect& room) override;
    std::vector<std::string> BuildLegendTexts() const override;

    std::vector<std::string> GetLabels() const; // by row
    void FitLabels(const Rect& room, const std::vector<std::string>& labels);
    Rect FaceAt(Point middle) const;
    Point RimAt(double share) const;
    void DrawPieLabel(const std::string& text, double share);
    void DrawSlice(const ChartRow& row, double from, double to, int lineWidth); // as shares of the whole
    void OutlineWall(int lineWidth);

    const double ratio;
    const std::vector<int> percentages;
    Point centre, lowerCentre; // of the face that is seen, and of that on which the pie lies
    int radius = 0;
    ChartFont labelFont;
};

}

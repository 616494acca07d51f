#pragma once
#include "pagelib/charts/ChartCanvas.h"
#include "pagelib/charts/ChartNumbers.h"

namespace tyx {

struct ChartScene {
    const ChartData& data;
    const ChartProperties& look;
    ChartCanvas& canvas;
};

/// One drawing of a chart: what all types share, which is the background, the titles, the legend and the foot note.
/// A type draws into the room that they leave.
class ChartBase : protected ChartScene {
public:
    virtual ~ChartBase() = default;
    void Draw();

protected:
    explicit ChartBase(const ChartScene& scene);

    virtual void DrawPlot(const Rect& room) = 0;
    virtual void DrawLegendKey(Point corner, int size, const ChartRow& row); // a small square of its brush
    virtual std::vector<std::string> BuildLegendTexts() const { return data.legends; }

    void DrawShadow(const Rect& rect, Point depth = {});
    void SetElementTools(const ChartRow& row, bool isShaded = false, int borderWidth = 1); // of a bar or a slice

    const Size size;
    const Point margin;
    const int shadowDepth;
    int footNoteLimit = 0; // the height of the title under the plot, if there is one

private:
    struct Rooms {
        Rect chart, legend;
    };
    struct LegendLayout {
        ChartFont font;
        int rowHeight = 0, columnWidth = 0, columns = 1;
        Size box{};
    };

    bool IsLegendAtSide() const { return look.legendPosition < ChartProperties::Top; }
    Rooms SplitLegendArea(int above, int below) const;
    LegendLayout LayOutLegend(const Rect& room, const std::string& widest, int fontHeight) const;
    LegendLayout FitLegend(const Rect& room, const std::string& widest) const;
    Rect PlaceLegend(Rooms& rooms, Size box) const;
    Rect DrawLegend(Rooms& rooms); // the chart gets what it does not need; answers its box
    void DrawFootNote(ChartFont font, int top);
};

/// The width of a line that suits a plot.
constexpr int LineWidthFor(int width, int height) { return height < width ? height / 600 + 1 : width / 800 + 1; }

}

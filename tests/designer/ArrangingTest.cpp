#include "designer/editor/Arranging.h"
#include "Sheet.h"

TEST(Arranging, AHandleDragsItsEdgesWithinTheLimitsOfSize)
{
    using enum Handle;
    const QSize none(-1, -1);
    const struct {
        Handle handle;
        QPoint to;
        QSize minimum, maximum;
        PageRect expected;
    } cases[]{{TopLeft, {5, 6}, {1, 1}, none, {5, 6, 110, 70}},
        {TopLeft, {300, 300}, {1, 1}, none, {109, 69, 110, 70}},
        {TopMiddle, {0, 0}, {1, 1}, {-1, 60}, {10, 10, 110, 70}},
        {TopRight, {200, 30}, {1, 1}, {150, -1}, {10, 30, 160, 70}},
        {BottomLeft, {0, 0}, {0, 8}, none, {0, 20, 110, 28}},
        {BottomMiddle, {0, 99}, {1, 1}, none, {10, 20, 110, 99}},
        {BottomRight, {0, 0}, none, none, {10, 20, 0, 0}},
        {LeftMiddle, {50, 0}, {1, 1}, none, {50, 20, 110, 70}},
        {RightMiddle, {50, 0}, {1, 1}, none, {10, 20, 50, 70}}};
    for (const auto& [handle, to, minimum, maximum, expected] : cases)
        EXPECT_EQ(Resized({10, 20, 110, 70}, handle, to, minimum, maximum), expected) << int(handle);
}

TEST(Arranging, OthersAreResizedInProportion)
{
    const PageRect before{0, 0, 600, 200}, badge{700, 10, 780, 90};
    const struct {
        PageRect rect, before, after, expected;
    } cases[]{{badge, before, {0, 0, 300, 50}, {700, 10, 740, 30}},
        {badge, before, {300, 0, 600, 200}, {740, 10, 780, 90}},
        {badge, before, {0, 0, 600, 0}, {700, 10, 780, 10}},
        {badge, {5, 0, 5, 200}, {5, 0, 25, 200}, {700, 10, 800, 90}}}; // an upright line gives no proportion
    for (const auto& [rect, from, to, expected] : cases) {
        EXPECT_EQ(ResizedAlike(rect, from, to), expected);
        EXPECT_EQ(ResizedAlike(from, from, to), to);
    }
}

TEST(Arranging, GuidesSnapAndRestrain)
{
    const QSize eight(8, 8);
    const PageRect page{0, 0, 600, 800};
    const struct {
        Guides guides;
        PageRect rect;
        QPoint offset;
        PageRect expected;
    } cases[]{{{eight, {}}, {13, 11, 23, 21}, {}, {16, 8, 26, 18}},
        {{QSize(0, 0), {}}, {13, 11, 23, 21}, {1, 1}, {14, 12, 24, 22}},
        {{{}, page}, {10, 10, 110, 20}, {-20, 0}, {0, 10, 100, 20}},
        {{{}, page}, {500, 790, 600, 800}, {1, 1}, {500, 790, 600, 800}},
        {{{}, page}, {110, 20, 10, 10}, {-20, -20}, {100, 10, 0, 0}}, // a line keeps its direction
        {{eight, page}, {497, 0, 600, 10}, {8, 0}, {497, 0, 600, 10}}};
    for (const auto& [guides, rect, offset, expected] : cases) EXPECT_EQ(guides.Placed(rect, offset), expected);

    for (const auto& [zoom, snaps, step] : {std::tuple(2.0, false, 1), {0.5, false, 2}, {0.5, true, 16}, {3, true, 8}})
        EXPECT_EQ((Guides{snaps ? std::optional(eight) : std::nullopt, {}}.KeyStep(zoom).x()), step) << zoom;
}

TEST(Handles, StandAroundABoxAndAtTheEndsOfALine)
{
    const PageRect drawn{0, 0, 100, 50};
    CReportEntityBox box;
    CReportEntityLine line;
    line.SetRect(drawn);
    EXPECT_EQ(GetSelectionMarkerRect(Handle::RightMiddle, drawn), QRect(96, 21, 8, 8));
    EXPECT_EQ(HandleAt(box, drawn, {100, 25}), Handle::RightMiddle);
    EXPECT_EQ(HandleAt(line, drawn, {100, 25}), Handle::None);
    EXPECT_EQ(HandleAt(line, drawn, {101, 51}), Handle::BottomRight);
    EXPECT_TRUE(IsOnBody(line, {50, 26}, 1));
    EXPECT_FALSE(IsOnBody(line, {50, 40}, 1));
    line.visible = false;
    EXPECT_FALSE(IsOnBody(line, {50, 25}, 1));
}

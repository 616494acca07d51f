#include "grid/ColumnFit.h"
#include "grid/GridCtrlTable.h"
#include "grid/GridTable.h"
#include "User.h"
#include <gtest/gtest.h>
#include <QtTest/QTest>

TEST(ColumnFit, NamesTakeWhatIsLeftOrGiveWay)
{
    // A bib whose title is wider than it was given, a hidden column, a date, a name, a club
    const std::vector<ColumnWish> wishes{
        {40, 60, 20, false}, {0, 50, 50, true}, {90, 40, 80, true}, {300, 50, 250, true}, {150, 40, 200, true}};
    const std::pair<int, std::vector<int>> cases[] = {
        {1000, {60, 0, 90, 650, 200}},
        {590, {60, 0, 80, 250, 200}}, // every text is whole before any has air
        {440, {60, 0, 80, 200, 100}},
        {100, {60, 0, 80, 100, 60}}, // it scrolls
    };
    for (const auto& [room, widths] : cases) EXPECT_EQ(FitColumns(wishes, room, 90), widths) << room;
    EXPECT_EQ(FitColumns({{40, 30, 20, false}, {80, 30, 20, false}}, 300, 90), (std::vector{100, 200}));
    // One name is far longer than the others.
    EXPECT_EQ(FitColumns({{300, 50, 900, true, 200}, {150, 40, 200, true, 190}}, 420, 90), (std::vector{230, 190}));
}

template <class Grid> class BothFamilies : public testing::Test {
protected:
    BothFamilies()
    {
        boats.AddColumn({CSqlLong(), "Dossard", "", "", 2});
        boats.AddColumn({CSqlString(), "Bateau", "", "", 20});
        boats.AddRow();
    }
    void Open(Grid& grid, int width)
    {
        grid.SetTableColumns(&boats, "Dossard,Bateau", section);
        grid.resize(width, 200);
        grid.show();
    }
    CSqlTable boats;
    const QString section = Grid::staticMetaObject.className();
};
using Families = testing::Types<CGridTable, CGridCtrlTable>;
TYPED_TEST_SUITE(BothFamilies, Families, );

TYPED_TEST(BothFamilies, ColumnsFillTheGridUntilTheUserSizesThem)
{
    TypeParam first, second, third;
    this->Open(first, 700);
    EXPECT_EQ(first.columns.Total(), first.viewport()->width());
    this->boats.SetCellInt(0, 0, 1234567890);
    first.Refresh();
    EXPECT_TRUE(QTest::qWaitFor([&] { return first.columns.Size(0) == first.NeedOf({1, 0}).width; }));
    first.SaveColumnLayout(this->section);

    this->Open(second, 400); // the widths of the larger window do not stick
    EXPECT_EQ(second.columns.Total(), second.viewport()->width());
    const QPoint divider(second.columns.Size(0) - 1, 5);
    QTest::mousePress(second.viewport(), Qt::LeftButton, {}, divider);
    QTest::mouseMove(second.viewport(), divider - QPoint(30, 0));
    QTest::mouseRelease(second.viewport(), Qt::LeftButton, {}, divider - QPoint(30, 0));
    EXPECT_EQ(second.columns.Total(), second.viewport()->width() - 30);
    second.SaveColumnLayout(this->section);

    this->Open(third, 700);
    EXPECT_EQ(third.GetShownColumns(), second.GetShownColumns());
}

TYPED_TEST(BothFamilies, StayInSightWhileTheirWindowWaits)
{
    QWidget window;
    TypeParam grid(&window);
    this->Open(grid, 400);
    window.show();
    const QImage before = grid.viewport()->grab({0, 0, 300, 20}).toImage();
    window.setEnabled(false);
    EXPECT_EQ(grid.viewport()->grab({0, 0, 300, 20}).toImage(), before);
}

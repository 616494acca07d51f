#include "ui/TitleTip.h"
#include "User.h"
#include <gtest/gtest.h>
#include <QtTest/QTest>

TEST(TitleTip, CoversNarrowCellsUntilTheMouseLeaves)
{
    QTableWidget grid(2, 2);
    grid.resize(400, 200);
    grid.show();
    grid.setFocus();
    QTest::mouseMove(grid.viewport(), {150, 100});
    CTitleTip tip(grid.viewport());
    const QRect cell(10, 20, 60, 24);

    tip.Show(cell, "Vichy");
    EXPECT_FALSE(tip.isVisible());
    tip.Show(cell, "Championnat de France");
    EXPECT_TRUE(tip.isVisible());
    EXPECT_EQ(tip.mapToGlobal(QPoint()), grid.viewport()->mapToGlobal(cell.topLeft()));
    EXPECT_GT(tip.width(), cell.width());
    QTest::mouseMove(grid.viewport(), cell.center());
    EXPECT_TRUE(tip.isVisible());
    QTest::mouseMove(grid.viewport(), {100, 30});
    EXPECT_FALSE(tip.isVisible());

    tip.Show(cell, "K1\nC1\nC2");
    EXPECT_TRUE(tip.isVisible());
    EXPECT_EQ(tip.height(), 3 * cell.height());
}

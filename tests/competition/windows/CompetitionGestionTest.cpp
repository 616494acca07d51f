#include "competition/windows/CompetitionGestion.h"
#include "data/OrpaDoc.h"
#include "Fixture.h"
#include "User.h"
#include <gtest/gtest.h>
#include <QtTest/QTest>

TEST(CompetitionGestion, FoldsCompetitionsAndRaces)
{
    Database database;
    COrpaDoc document(database.base);
    CCompetitionGestion view(document);
    ExpectTidy(view);
    auto& grid = dynamic_cast<CGridCtrl&>(*Control(view, "Compétitions"));
    const auto shown = [&] { return grid.GetRowsHeight() / 32 - 1; };
    const auto click = [&](int row, int column) {
        QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, grid.CellRect({row, column}).center());
    };
    EXPECT_EQ(shown(), 100);
    click(1, 7);
    EXPECT_EQ(shown(), 102);
    EXPECT_EQ(grid.GetItemText(1, 8), "Qualification");
    click(6, 9);
    EXPECT_EQ(shown(), 106);
    EXPECT_EQ(grid.GetItemText(6, 10), "K1H");
    click(1, 7);
    EXPECT_EQ(shown(), 100);
    click(1, 7);
    EXPECT_EQ(shown(), 102);
}

#include "grid/GridCtrlTable.h"
#include "core/Profile.h"
#include "User.h"
#include <gtest/gtest.h>
#include <QtTest/QTest>

namespace {

struct Boats : CSqlTable {
    explicit Boats(int count = 6) : CSqlTable("Resultat")
    {
        AddColumn({CSqlLong(), "Dossard", "%03ld", "Dos.", 4});
        AddColumn({CSqlString(), "Bateau", "%s", "Bateau", 20});
        AddColumn({CSqlDouble(), "Point", "%.1lf", "Points", 6});
        for (int row = 0; row < count; ++row) {
            AddRow();
            SetCellInt(row, 0, count - row);
            SetCellString(row, 1, QString("Boat %1").arg(row));
            SetCellDouble(row, 2, row + 0.25);
        }
    }
    QString Column(int column) const
    {
        QStringList texts;
        for (int row = 0; row < GetNbRows(); ++row) texts << GetCell(row, column);
        return texts.join(' ');
    }
};

struct Grid : CGridCtrlTable {
    Grid()
    {
        SetFixedColumnCount();
        resize(400, 300);
        show();
        setFocus();
        EXPECT_TRUE(QTest::qWaitForWindowActive(this));
    }
    void Click(int row, int column, Qt::KeyboardModifiers keys = {})
    {
        QTest::mouseClick(viewport(), Qt::LeftButton, keys, CellRect({row, column}).center());
    }
    QString Shown() const
    {
        QString names;
        for (int column = 1; column < GetColumnCount(); ++column)
            names += QString("%1,%2|").arg(GetColumnName(column)).arg(GetColumnWidth(column));
        return names;
    }
};

}

TEST(GridCtrlTable, ShowsAndStoresWhatTheTableHolds)
{
    Boats boats;
    Grid grid;
    grid.SetTableColumns(&boats, "bateau, Gone, Dossard,Point");
    EXPECT_EQ(grid.GetItemText(0, 1), "Bateau");
    EXPECT_EQ(grid.GetItemText(1, 2), "006");
    EXPECT_EQ(grid.GetItemText(6, 0), "6");
    EXPECT_EQ(grid.GetCell(1, 1)->format, DrawLeft);
    EXPECT_EQ(grid.GetCell(1, 2)->format, DrawRight);
    EXPECT_EQ(grid.GetCell(2, 2)->background, Colours::stripe);
    EXPECT_EQ(grid.GetCell(1, 4), nullptr);

    grid.EditCellText(1, 1, "refused");
    EXPECT_EQ(boats.GetCell(0, 1), "Boat 0"); // not edited as it stands
    grid.editable = true;
    grid.EditCellText(1, 1, "MARTIN");
    EXPECT_EQ(boats.GetCell(0, 1), "MARTIN");
    grid.onNotice = [](GridDispInfo& notice) { return notice.code == GCN_ENDEDIT ? -1 : 0; };
    grid.EditCellText(2, 3, "7");
    EXPECT_EQ(boats.GetCellDouble(1, 2), 1.25); // and not the 1.2 that was shown
}

TEST(GridCtrlTable, WhatIsTypedStaysInItsRow)
{
    Boats boats(100);
    Grid grid;
    grid.editable = true;
    grid.SetTable(&boats);
    grid.SetFocusCell({1, 2});
    QTest::keyClicks(&grid, "x");
    grid.SortByColumn(1, true); // the first boat becomes the last
    EXPECT_EQ(boats.GetCell(99, 1), "x");

    grid.SetFocusCell({1, 2});
    grid.EnsureVisible(1, 2);
    const int page = grid.VisibleCells().maxRow;
    QTest::keyClicks(&grid, "y");
    QTest::keyClick(grid.GetEditor(), Qt::Key_PageDown); // goes on a page below
    EXPECT_TRUE(grid.IsInPlaceEditing());
    EXPECT_GT(grid.GetFocusCell().row, page / 2);
    EXPECT_LE(grid.GetFocusCell().row, page);
    EXPECT_EQ(boats.GetCell(0, 1), "y");
}

TEST(GridCtrlTable, TheWindowDressesSingleCells)
{
    Boats boats;
    Grid grid;
    grid.SetTable(&boats);
    auto red = std::make_unique<CGridCell>();
    red->textColour = Qt::red;
    EXPECT_FALSE(grid.SetColumnCell("Gone", std::make_unique<CGridCell>()));
    EXPECT_TRUE(grid.SetColumnCell("BATEAU", std::move(red)));
    grid.onNotice = [](GridDispInfo& notice) {
        if (notice.code == GCN_GETDISPINFO && notice.row == 2) notice.cell->image = 3;
        return 0;
    };
    EXPECT_EQ(grid.GetCell(2, 2)->image, 3);
    EXPECT_EQ(grid.GetCell(3, 2)->image, -1); // the same cell, refilled
    EXPECT_EQ(grid.GetCell(3, 2)->textColour, QColor(Qt::red));
    EXPECT_FALSE(grid.GetCell(3, 1)->textColour.isValid());
}

TEST(GridCtrlTable, KeepsItsColumnsBetweenTwoRuns)
{
    Boats boats;
    Grid grid;
    grid.SetTable(&boats);
    EXPECT_EQ(grid.GetColumnCount(), 4);
    EXPECT_EQ(grid.GetColumnWidth(0), 32);
    grid.MoveColumn(1, 3);
    grid.SetColumnWidthByName("Dossard", 50);
    grid.SetColumnWidth(1, 120);
    grid.SetColumnWidth(3, 60);
    EXPECT_EQ(grid.Shown(), "Bateau,120|Dossard,50|Point,60|");
    EXPECT_TRUE(grid.SaveColumnLayout("v4"));

    Grid next;
    next.SetTableColumns(&boats, "Point", "v4"); // what was kept wins
    EXPECT_EQ(next.Shown(), "Bateau,120|Dossard,50|Point,60|");
    next.SetTable(nullptr);
    EXPECT_EQ(next.GetColumnCount() + next.GetRowCount(), 2);
}

TEST(GridCtrlTable, RowsChangeInTheTable)
{
    Boats boats;
    Grid grid;
    grid.SetTable(&boats);
    EXPECT_TRUE(grid.MoveRow(2, 5)); // the second boat, before the fifth
    EXPECT_EQ(boats.Column(0), "006 004 003 005 002 001");
    EXPECT_TRUE(grid.DeleteRow(1));
    boats.GetRecord().SetNull();
    boats.GetRecord().SetLong("Dossard", 9);
    EXPECT_EQ(grid.InsertRow("", 1), 1);
    EXPECT_EQ(boats.Column(0), "009 004 003 005 002 001");
    grid.Click(0, 1);
    EXPECT_EQ(boats.Column(0), "001 002 003 004 005 009");
    grid.Click(0, 1);
    EXPECT_EQ(boats.Column(0), "009 005 004 003 002 001");
    grid.MoveColumn(1, 3);
    EXPECT_EQ(grid.GetColumnName(grid.GetSortColumn()), "Dossard"); // its marker comes along
    boats.SetNbRows(2);
    grid.Refresh();
    EXPECT_EQ(grid.GetRowCount(), 3);

    const int width = grid.GetColumnWidth(0);
    boats.SetNbRows(100000);
    grid.Refresh();
    EXPECT_GT(grid.GetColumnWidth(0), width); // for their numbers
}

TEST(GridCtrlTable, SelectsRowsOfTheTable)
{
    Boats boats(100000);
    Grid grid;
    grid.SetTable(&boats);
    grid.SetListMode(true);
    PressKey(grid, "Down");
    EXPECT_EQ(grid.GetCurrentRow(), 0);
    grid.SetCurrentRow(70000);
    grid.EnsureRowVisible(70000);
    EXPECT_EQ(grid.GetCurrentRow(), 70000);
    EXPECT_EQ(grid.GetSelectedRows(), std::vector{70000});
    EXPECT_FALSE(grid.IsRowSelected(70000 - 65536));
    grid.Click(70001, 2);
    grid.Click(70003, 2, Qt::ControlModifier);
    EXPECT_EQ(grid.GetSelectedRows(), (std::vector{70000, 70002}));
    EXPECT_EQ(grid.GetCurrentRow(), 70002);
    grid.SetCurrentRow(-1);
    EXPECT_EQ(grid.GetCurrentRow(), -1);
    EXPECT_EQ(grid.GetSelectedRows(), std::vector{70000});

    for (const auto& [row, expected] : {std::pair(70001, 70000), {70004, 70003}}) { // where a menu opens
        QTest::mouseClick(grid.viewport(), Qt::RightButton, {}, grid.CellRect({row, 2}).center());
        EXPECT_EQ(grid.GetSelectedRows(), std::vector{expected});
    }
}

TEST(GridCtrlTable, PrintsEachRowOnceBelowTheHeader)
{
    Boats boats(200);
    Grid grid;
    grid.SetTable(&boats);
    QPixmap page(600, 800);
    QPainter painter(&page);
    grid.printArea = page.rect();
    grid.SetPrintMargins(3, 2, 3, 2);
    QStringList printed;
    grid.onNotice = [&](GridDispInfo& notice) {
        if (notice.code == GCN_GETDISPINFO && notice.column == 2) printed << notice.cell->text;
        return 0;
    };
    int pages = 0;
    for (int row = 1; row < grid.GetRowCount(); ++pages) {
        const int last = grid.FindPageEndRow(1, 3, row);
        grid.PrintGrid(painter, 1, 3, row, last);
        row = last + 1;
    }
    EXPECT_GT(pages, 5);
    EXPECT_EQ(printed.removeAll("Bateau"), pages);
    EXPECT_EQ(printed.join(' '), boats.Column(1));

    printed.clear();
    painter.scale(1, 0.01); // all on a few lines of pixels
    grid.PrintGrid(painter, 1, 3, 1, 200);
    EXPECT_LT(printed.size(), 100);
}

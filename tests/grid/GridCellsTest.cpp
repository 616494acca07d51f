#include "grid/GridCells.h"
#include "grid/GridCtrl.h"
#include "User.h"
#include <gtest/gtest.h>
#include <QtTest/QTest>

namespace {

// One cell of 120 x 24 below a header, and what the window was told.
struct OneCell : CGridCtrl {
    explicit OneCell(std::unique_ptr<CGridCell> cell, const QString& text = {})
    {
        SetRowCount(2);
        SetColumnCount(1);
        SetFixedRowCount();
        SetItemText(1, 0, text);
        SetCellType(1, 0, std::move(cell));
        columns.fills = false;
        SetColumnWidth(0, 120);
        SetRowHeight(1, 24);
        onNotice = [this](GridDispInfo& notice) {
            if (notice.code != GCN_MOUSEENTER && notice.code != GCN_MOUSELEAVE) told << notice.code;
            return 0;
        };
        resize(200, 200);
        show();
        setFocus();
        EXPECT_TRUE(QTest::qWaitForWindowActive(this));
        SetFocusCell({1, 0});
    }
    void Click(int x, int y = 12)
    {
        QTest::mouseClick(viewport(), Qt::LeftButton, {}, CellRect({1, 0}).topLeft() + QPoint(x, y));
    }
    void Key(Qt::Key key) { QTest::keyClick(QApplication::focusWidget(), key); }
    void Type(const char* text)
    {
        for (; *text; ++text) QTest::keyClick(QApplication::focusWidget(), *text);
    }
    QString Text() { return GetItemText(1, 0); }
    QList<int> told;
};

}

TEST(GridCells, ABoxIsCheckedByClickAndSpace)
{
    auto made = std::make_unique<CGridCellCheck>();
    const CGridCellCheck& box = *made;
    OneCell grid(std::move(made), "Oui");
    grid.Click(grid.normal.margin + 5);
    EXPECT_TRUE(box.checked);
    grid.Click(100);
    EXPECT_TRUE(box.checked);
    EXPECT_FALSE(grid.IsInPlaceEditing());
    grid.SetFocusCell({1, 0});
    grid.told.clear();
    grid.Key(Qt::Key_Space);
    EXPECT_FALSE(box.checked);
    EXPECT_EQ(grid.told, (QList<int>{GCN_CHECKCHANGED, GCN_CELLACTION}));
}

TEST(GridCells, ArrowsCountWithinTheirLimits)
{
    OneCell grid(std::make_unique<CGridCellNumericSpin>(), "99");
    const struct {
        int y;
        const char* text;
    } clicks[] = {{5, "100"}, {5, "100"}, {20, "99"}, {20, "98"}};
    for (const auto& click : clicks) {
        grid.Click(115, click.y);
        EXPECT_EQ(grid.Text(), click.text);
    }
    for (const char* refused : {"101", "1000"}) grid.EditCellText(1, 0, refused);
    EXPECT_EQ(grid.Text(), "98");
    grid.EditCellText(1, 0, "none");
    grid.Click(115, 5);
    EXPECT_EQ(grid.Text(), "1");
}

TEST(GridCells, EditorsTakeWhatTheirCellAllows)
{
    OneCell number(std::make_unique<CGridCellNumeric>(), "5");
    number.Type("1a2");
    number.Key(Qt::Key_Return);
    EXPECT_EQ(number.Text(), "12");

    auto time = std::make_unique<CGridCellMaskEdit>();
    time->SetMask("29 59 59", "__h__:__", "00h00:00");
    OneCell masked(std::move(time));
    masked.Key(Qt::Key_F2);
    masked.Key(Qt::Key_Home);
    masked.Type("1435");
    masked.Key(Qt::Key_Return);
    EXPECT_EQ(masked.Text(), "14h35:00");

    OneCell button(std::make_unique<CGridCellEditButton>(), "a.bmp");
    button.told.clear();
    button.Click(115);
    EXPECT_TRUE(button.told.contains(GCN_BUTTONCLICK));
    EXPECT_FALSE(button.IsInPlaceEditing());
    button.Click(20);
    EXPECT_TRUE(button.IsInPlaceEditing());
}

TEST(GridCells, AChoiceKeepsWhatItDoesNotOffer)
{
    for (const bool listOnly : {false, true}) {
        auto combo = std::make_unique<CGridCellCombo>();
        combo->listOnly = listOnly;
        combo->SetOptions({"Championnat d'Europe des Clubs", "Coupe"});
        EXPECT_EQ(combo->AddOption("Coupe"), 1);
        OneCell grid(std::move(combo), "Championnat d'Europe");
        grid.Click(115); // the button opens the list
        ASSERT_TRUE(grid.GetEditor());
        EXPECT_TRUE(QApplication::activePopupWidget());
        qobject_cast<QComboBox*>(grid.GetEditor())->hidePopup();
        grid.Key(Qt::Key_Tab);
        EXPECT_EQ(grid.Text(), "Championnat d'Europe") << listOnly;

        grid.Click(115);
        grid.Key(Qt::Key_End); // in the list
        grid.Key(Qt::Key_Return);
        QWheelEvent turn(QPointF(5, 5), {}, {}, {0, 120}, {}, {}, Qt::NoScrollPhase, false); // towards the next row
        QApplication::sendEvent(grid.GetEditor(), &turn);
        grid.StopInPlaceEdit();
        EXPECT_EQ(grid.Text(), "Coupe") << listOnly;
    }
}

TEST(GridCells, AChoiceThatIsTypedLeavesTheNextKeyToTheGrid)
{
    auto combo = std::make_unique<CGridCellCombo>();
    combo->listOnly = true;
    combo->SetOptions({"Championnat", "Open"});
    OneCell grid(std::move(combo), "Championnat");
    QTest::keyClicks(&grid, "o");
    grid.Key(Qt::Key_Tab);
    EXPECT_EQ(grid.Text(), "Open");
}

TEST(GridCells, APictureKeepsItsSizeOnAFinerScreen)
{
    QPixmap picture(32, 32); // as a screen scaled by 2 gets it
    picture.setDevicePixelRatio(2);
    picture.fill(Qt::red);
    OneCell grid(std::make_unique<CGridCell>());
    const int empty = grid.NeedOf({1, 0}).width;
    grid.images << picture;
    grid.GetCell(1, 0)->image = 0;
    EXPECT_EQ(grid.NeedOf({1, 0}).width, empty + 16);
}

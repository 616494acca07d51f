#include "ui/Background.h"
#include <gtest/gtest.h>

TEST(Background, FadesOrShowsAPicture)
{
    QDialog window;
    QListWidget list(&window);
    list.setGeometry(60, 60, 30, 30);
    window.resize(100, 100);
    const auto at = [&](int x, int y) { return window.grab().toImage().pixelColor(x, y); };

    SetBackground(window, Qt::black, Qt::red, Qt::Vertical, Qt::white);
    EXPECT_LT(at(99, 0).red(), 10);
    EXPECT_GT(at(0, 99).red(), 245);
    EXPECT_EQ(at(75, 75), at(5, 75)); // through the list
    EXPECT_EQ(list.palette().color(QPalette::Text), Qt::white);

    QImage picture(20, 300, QImage::Format_RGB32);
    picture.fill(Qt::blue);
    picture.setPixelColor(0, 0, Qt::green);
    SetBackground(window, picture, false);
    EXPECT_EQ(at(40, 0), Qt::green); // in the middle, but never cut at its top
    EXPECT_EQ(at(5, 50), window.palette().color(QPalette::Window));
    SetBackground(window, picture, true);
    EXPECT_EQ(at(5, 50), Qt::blue);
}

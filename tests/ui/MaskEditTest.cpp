#include "ui/MaskEdit.h"
#include "User.h"
#include <gtest/gtest.h>
#include <QtTest/QTest>

TEST(MaskEdit, TakesWhatTheMaskAllows)
{
    const struct {
        const char *mask, *layout, *initial, *keys, *text;
        int caret;
    } cases[] = {
        {"29:59:99.999", "__:__:__.___", "00:00:00.000", "123", "12:30:00.000", 4},
        {"29:59:99.999", "__:__:__.___", "00:00:00.000", "3x1", "10:00:00.000", 1}, // 3 is too much, x is no digit
        {"29:59:99.999", "__:__:__.___", "00:00:00.000", "235959999", "23:59:59.999", 12},
        {"29:59:99.999", "__:__:__.___", "11:11:11.111", "9h5:7.25", "09:05:07.251", 11}, // separators close groups
        {"29:59:99.999", "__:__:__.___", "11:11:11.111", "12:34:56.789", "12:34:56.789", 12},
        {"29 59 59", "__h__:__", "00h00:00", "93000", "09h30:00", 8},
        {"29 59 59", "__h__:__", "00h00:00", "9h3", "09h30:00", 4},
        {"59:59", "__:__", "11:11", ":30", "00:30", 5},
        {"2%:59", "__:__", "11:11", "27:", "21:11", 1}, // 27 is neither 2 nor 7
        {"2%", "__", nullptr, "24", "2 ", 1},           // no later than 23
        {"2%", "__", nullptr, "19", "19", 2},
        {"99", "_:_", "00", "12", "12", 2}, // a layout of another length is dropped
        {"L9", "__", nullptr, "1é5", "é5", 2},
        {"{99", "___", nullptr, "-12", "-12", 3},
    };
    for (const auto& [mask, layout, initial, keys, text, caret] : cases) {
        CMaskEdit edit;
        edit.SetMask(mask, layout, initial);
        edit.setCursorPosition(0);
        for (const QChar key : QString(keys))
            QTest::sendKeyEvent(QTest::Click, &edit, Qt::Key_unknown, QString(key), {});
        EXPECT_EQ(edit.text(), QString(text)) << mask << ' ' << keys;
        EXPECT_EQ(edit.cursorPosition(), caret) << mask << ' ' << keys;
    }
}

TEST(MaskEdit, WhatIsPastedCountsAsTyped)
{
    CMaskEdit edit;
    edit.SetMask("29:59:99", "__:__:__", "07:00:00");
    for (const auto& [pasted, text] : {std::pair("1530", "15:30:00"), {" 9:45\n", "09:45:00"}}) {
        edit.setText("07:00:00");
        edit.selectAll();
        QGuiApplication::clipboard()->setText(pasted);
        QTest::keySequence(&edit, QKeySequence::Paste);
        EXPECT_EQ(edit.text(), QString(text)) << pasted;
    }
}

TEST(MaskEdit, BackspaceBlanksTheDigitBefore)
{
    CMaskEdit edit;
    edit.SetMask("29:59", "__:__", "12:34");
    edit.setCursorPosition(3);
    QTest::keyClick(&edit, Qt::Key_Backspace);
    EXPECT_EQ(edit.text(), "1 :34");
    EXPECT_EQ(edit.GetText(), "10:34"); // and not 1:34
    EXPECT_EQ(edit.cursorPosition(), 1);
    edit.selectAll();
    for (const auto key : {Qt::Key_Backspace, Qt::Key_Delete}) QTest::keyClick(&edit, key);
    EXPECT_EQ(edit.text(), "1 :34");
}

TEST(MaskEdit, AfterAClickBehindItOrADoubleClickTypingStartsAtTheFirstPlace)
{
    for (const bool twice : {false, true}) {
        CMaskEdit edit;
        edit.SetMask("29:59", "__:__", "12:34");
        edit.resize(200, 24);
        edit.show();
        const QPoint minutes(edit.fontMetrics().horizontalAdvance("12:34"), 12);
        if (twice) QTest::mouseDClick(&edit, Qt::LeftButton, {}, minutes);
        else QTest::mouseClick(&edit, Qt::LeftButton, {}, {190, 12});
        QTest::keyClicks(&edit, "0815");
        EXPECT_EQ(edit.text(), "08:15") << twice;
    }
}

TEST(ChronoEdit, RewritesTheTimeOnLeaving)
{
    QWidget window;
    CChronoEdit edit(&window);
    QLineEdit other(&window);
    window.show();
    edit.setFocus();
    QTest::keyClicks(&edit, "12345678");
    EXPECT_EQ(edit.Value(), 5025678); // F2 may validate while the focus is still here
    other.setFocus();
    EXPECT_EQ(edit.text(), "01h23:45.678");
    edit.format = "%2m:%2s";
    edit.SetValue(65432);
    EXPECT_EQ(edit.text(), "01:05");
    EXPECT_EQ(edit.Value(), 65432); // what is not shown is not lost
}

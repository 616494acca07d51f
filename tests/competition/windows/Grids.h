#pragma once
#include "grid/GridCtrlTable.h"
#include "grid/GridTable.h"
#include "User.h"
#include <QtTest/QTest>

// What the user does in the grids of a window.

inline CGridCtrlTable& Grid(QWidget& window, const QString& name)
{
    return dynamic_cast<CGridCtrlTable&>(*Control(window, name));
}

inline void Click(CGridCtrlTable& grid, int tableRow, const QString& column, Qt::MouseButton button = Qt::LeftButton,
    Qt::KeyboardModifiers keys = {})
{
    QTest::mouseClick(grid.viewport(), button, keys, grid.CellRect({tableRow + 1, grid.FindColumn(column)}).center());
}

inline void OpenMenu(CGridCtrlTable& grid, int tableRow, const QString& column)
{
    Click(grid, tableRow, column, Qt::RightButton);
    QTest::qWait(0);
}

inline void TypeCell(CGridTable& grid, int row, const char* column, const char* text)
{
    QApplication::setActiveWindow(grid.window()); // which no desktop does here after a box
    grid.setFocus();
    const QPoint cell = grid.GetCellRect(row, grid.FindColumn(column)).center();
    QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, cell);
    QWidget* editor = QApplication::focusWidget();
    if (editor == &grid) return; // it is not edited
    QTest::keyClick(editor, Qt::Key_A, Qt::ControlModifier);
    QTest::keyClick(editor, Qt::Key_Delete);
    QTest::keyClicks(QApplication::focusWidget(), text);
}

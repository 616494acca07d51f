#pragma once
#include <QtWidgets>

/// The header cell that follows the mouse while its row or column is dragged to another place.
class CGridDragCtrl : public QLabel {
public:
    CGridDragCtrl(QWidget* cells, const QRect& cell); // takes the picture of the cell
};

/// Two arrows that point at the line where the row or column would go.
class CGridDropCtrl : public QWidget {
public:
    CGridDropCtrl(QWidget* cells, QSize header, bool betweenColumns, const QColor& colour);
    void MoveTo(QPoint start); // of the line, in the view

private:
    bool vertical;
};

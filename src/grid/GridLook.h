#pragma once
#include "ui/Colours.h"
#include <QPainter>

/// What makes both families of grids look alike.

constexpr int cellMargin = 6; // at the left and right of a text
int RowHeight(const QFont& font);
QFont TitleFont(QFont font);

void DrawFocusFrame(QPainter& painter, const QRect& cell, const QColor& background);
void DrawSortMarker(QPainter& painter, const QRect& header, bool pointsUp); // above the title, whose room it leaves

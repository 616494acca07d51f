#pragma once
#include <QtWidgets>

/// The ground of a window. Its captions, and the lists that it holds by then, let it show through and take the text colour.

/// From one colour at the left, or at the top, to the other; plain when they are the same.
void SetBackground(QWidget& window, const QColor& from, const QColor& to, Qt::Orientation direction = Qt::Horizontal,
    const QColor& text = Qt::black);

/// Stretched over the window, or in its middle at its own size.
void SetBackground(QWidget& window, const QImage& picture, bool stretched, const QColor& text = Qt::black);

#pragma once
#include <QStringList>

/// The pieces between separators. An empty piece between two separators counts, an empty last one does not.
QStringList SplitToArray(const QString& text, QChar separator, bool trim = false);

/// Pads with `fill` up to the width, at the end or at the beginning; a longer text is cut only when asked.
QString FitToWidth(const QString& text, int width, bool cut, QChar fill, bool atEnd);

/// Digits only: no sign, no point, no space.
bool IsNumber(const QString& text);

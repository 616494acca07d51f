#pragma once
#include <QFont>

/// The form in which settings and report files keep a font: "-13|0|0|0|400|0|0|0|0|0|0|0|0|Arial" is 13 pixels high,
/// of weight 400; the three flags after it are italic, underline and strike-out.
QString FontToString(const QFont& font);
QFont StringToFont(const QString& text, QFont font = {}); // what the text lacks stays as in `font`

/// Whether that family, or one with the same widths, is there.
bool IsFontInstalled(const QString& family);

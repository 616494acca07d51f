#pragma once
#include <QFont>

/// A font as settings and report files describe it. It stands for a QFont and is made from one; what Qt has no word for
/// is kept for whoever draws it, and written back.
struct LogFont {
    LogFont(const QFont& font = {}) { Take(font); }
    void Take(const QFont& font); // its size, weight, effects and family; the rest stays
    operator QFont() const;

    int height = 0, width = 0;           // in pixels; a negative height is that of the letters, without leading
    int escapement = 0, orientation = 0; // of the line and of its letters, in tenths of a degree against the clock
    int weight = 0;                      // 400 plain, 700 bold; 0 is plain too
    quint8 italic = 0, underline = 0, strikeOut = 0;
    quint8 characterSet = 0, outputPrecision = 0, clipPrecision = 0, quality = 0, pitchAndFamily = 0;
    QString face;
};

/// Its fields in that order: "-13|0|0|0|400|0|0|0|0|0|0|0|0|Arial".
QString FontToString(const LogFont& font);
LogFont StringToFont(const QString& text, LogFont font = {}); // what the text lacks stays as in `font`

/// Whether that family, or one with the same widths, is there.
bool IsFontInstalled(const QString& family);

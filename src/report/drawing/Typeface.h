#pragma once
#include <array>
#include <QFont>
#include <QHash>

/// One style of a family, as the screen draws it and a PDF embeds it. Its measures are those of the design, in parts of
/// the font's size, so that they hold at every zoom and on every device.
class Typeface {
public:
    /// The Liberation families stand for Arial, Times and Courier, and Liberation Sans for what is missing or cannot be
    /// embedded. The answer lives as long as the thread, and is for that thread alone.
    static const Typeface& Of(const QString& name, bool bold, bool italic);

    QFont Sized(int pixels) const;
    double Width(QStringView line) const;
    bool HasAll(QStringView line) const; // in its own file

    QString family;
    bool bold, italic;
    double ascent = 0, descent = 0;
    struct File {
        QByteArray path; // empty when not even the stand-in is installed
        int index = 0;   // within a collection
        bool isBold = false, isItalic = false;
    } file;

private:
    Typeface(const QString& name, bool bold, bool italic);
    struct Glyph {
        float width = -1; // until it is measured
        bool isOwn = false;
    };
    const Glyph& GlyphAt(QStringView line, qsizetype& at) const; // and moves on

    mutable std::array<Glyph, 256> latin;
    mutable QHash<char32_t, Glyph> others;
};

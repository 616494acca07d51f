#pragma once
#include "metafile/Metafile.h"
#include <QColor>
#include <QPolygon>
#include <vector>

class QImage;

namespace metafile {
class CRecord;
struct RecordCode;
}

/// Records a picture as a WMF with its placeable header, or as an EMF. It uses only the few orders that all players
/// understand alike. Coordinates are the picture's units, from its top left corner, and stay within GetReach.
///
///     CMetafileWriter writer(CMetafile::Emf, {21000, 29700}, 2540, {21000, 29700});
///     writer.DrawLine({{100, 100}, {900, 100}}, {Qt::red, 30});
///     file.write(writer.Finish());
class CMetafileWriter {
public:
    struct Pen {
        QColor color;
        int width = 0; // 0 is the thinnest line; only that one has a style in every player
        int style = 0; // solid, dashes, dots, dash and dot, dash and two dots
    };
    struct Font {
        QByteArray family;
        int size = 0, angle = 0; // the em; tenths of a degree, counter-clockwise
        bool bold = false, italic = false, underline = false, strikeOut = false;
        int charset = 0;
    };

    static constexpr int largestWmf = 32767; // units along a side

    CMetafileWriter(CMetafile::Kind kind, QSize size, int unitsPerInch, QSize hundredthsOfMillimetres);

    bool IsWmf() const { return kind == CMetafile::Wmf; }
    QRect GetReach() const; // the picture and its surroundings, as far as the format can count

    void DrawLine(const QPolygon& points, const Pen& pen);
    void Fill(const QList<QPolygon>& outlines, Qt::FillRule rule, const QColor& color);
    /// From the start of the baseline: characters, each with its advance. In a WMF they are the bytes of the font's
    /// character set.
    void DrawText(QPoint start, QStringView text, const QList<int>& advances, const Font& font, const QColor& color);
    void DrawImage(const QRect& target, const QImage& image, bool whiteIsClear = false);

    QByteArray Finish(); // the file; once

private:
    using CRecord = metafile::CRecord;
    using RecordCode = metafile::RecordCode;

    /// A pen, brush or font that the player holds.
    struct Tool {
        QByteArray definition;
        int number = -1;
    };

    CRecord NewRecord() const;
    void Add(RecordCode code, const CRecord& record);
    void Use(Tool& tool, int& selected, RecordCode create, const CRecord& definition);
    void UsePen(Tool& tool, const Pen& wanted);
    void UseBrush(int style, const QColor& color);
    void UseFont(const Font& wanted);
    void CoverPicture();
    QByteArray WmfHeader() const;
    QByteArray EmfHeader() const;

    const CMetafile::Kind kind;
    const QSize size, hundredths;
    const int unitsPerInch;

    QByteArray records;
    int recordCount = 0;
    qsizetype longestRecord = 0;
    std::vector<bool> numbersInUse;
    Tool noPen, pen, brush, font;
    int selectedPen = -1, selectedBrush = -1, selectedFont = -1, fillMode = 0;
    QColor textColor;
};

#pragma once
#include "report/output/LibHaru.h"
#include <map>
#include <optional>
#include <QImage>

class Typeface;

const LibHaru& libHaru();

/// A PDF in the making, with the fonts and pictures that its pages share. After an error libharu ignores what it is
/// asked, so that it is enough to look at the end.
class PdfFile {
public:
    PdfFile(); // libharu must be complete
    PdfFile(const PdfFile&) = delete;
    ~PdfFile();

    HPDF_Page AddPage(QSizeF points);
    HPDF_Font FontFor(const Typeface& face, bool isUnicode); // embedded; null when its file cannot be
    HPDF_Image ImageFor(const QImage& bitmap, const QByteArray& jpeg = {});

    std::optional<QByteArray> Bytes();
    QString Error() const;

private:
    const char* LoadFont(const Typeface& face);
    HPDF_Image LoadJpeg(const QByteArray& bytes);
    HPDF_Image LoadPixels(const QImage& bitmap);
    HPDF_Image LoadPlane(const QImage& plane, HPDF_ColorSpace space);
    template <class Load> auto Tried(Load load) -> decltype(load());

    const LibHaru& haru = libHaru();
    HPDF_Doc document;
    std::map<std::pair<const Typeface*, bool>, HPDF_Font> fonts;
    std::map<qint64, HPDF_Image> images; // by the key of the bitmap
    bool knowsUnicode = false;
};

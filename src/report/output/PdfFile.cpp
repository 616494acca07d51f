#include "report/output/PdfFile.h"
#include "core/Number.h"
#include "report/drawing/Typeface.h"

const LibHaru& libHaru()
{
    static const LibHaru functions;
    return functions;
}

PdfFile::PdfFile() : document(haru.New(nullptr, nullptr))
{
    haru.SetCompressionMode(document, HPDF_COMP_ALL);
    haru.SetPageMode(document, HPDF_PAGE_MODE_USE_OUTLINE);
}

PdfFile::~PdfFile() { haru.Free(document); }

HPDF_Page PdfFile::AddPage(QSizeF points)
{
    const HPDF_Page page = haru.AddPage(document);
    haru.Page_SetWidth(page, HPDF_REAL(points.width()));
    haru.Page_SetHeight(page, HPDF_REAL(points.height()));
    return page;
}

// For what has another way to go when it fails. An earlier error stays.
template <class Load> auto PdfFile::Tried(Load load) -> decltype(load())
{
    if (haru.GetError(document) != HPDF_OK) return nullptr;
    const auto loaded = load();
    haru.ResetError(document);
    return loaded;
}

const char* PdfFile::LoadFont(const Typeface& face)
{
    const char* path = face.file.path.constData();
    const bool isCollection = face.file.path.toLower().endsWith(".ttc");
    return isCollection ? haru.LoadTTFontFromFile2(document, path, face.file.index, HPDF_TRUE)
                        : haru.LoadTTFontFromFile(document, path, HPDF_TRUE);
}

HPDF_Font PdfFile::FontFor(const Typeface& face, bool isUnicode)
{
    const auto [entry, isNew] = fonts.try_emplace({&face, isUnicode});
    if (!isNew) return entry->second;
    if (isUnicode && !std::exchange(knowsUnicode, true)) haru.UseUTFEncodings(document);
    return entry->second = Tried([&] {
        const char* name = LoadFont(face);
        return name ? haru.GetFont(document, name, isUnicode ? "UTF-8" : "WinAnsiEncoding") : nullptr;
    });
}

HPDF_Image PdfFile::ImageFor(const QImage& bitmap, const QByteArray& jpeg)
{
    HPDF_Image& image = images[bitmap.cacheKey()];
    if (!image && !jpeg.isEmpty()) image = LoadJpeg(jpeg);
    if (!image) image = LoadPixels(bitmap);
    return image;
}

HPDF_Image PdfFile::LoadJpeg(const QByteArray& bytes)
{
    const auto* data = reinterpret_cast<const HPDF_BYTE*>(bytes.constData());
    return Tried([&] { return haru.LoadJpegImageFromMem(document, data, HPDF_UINT(bytes.size())); });
}

HPDF_Image PdfFile::LoadPixels(const QImage& bitmap)
{
    const HPDF_Image image = LoadPlane(bitmap.convertToFormat(QImage::Format_RGB888), HPDF_CS_DEVICE_RGB);
    if (!image || !bitmap.hasAlphaChannel()) return image;
    const QImage opacity = bitmap.convertToFormat(QImage::Format_ARGB32).convertToFormat(QImage::Format_Alpha8);
    if (const HPDF_Image mask = LoadPlane(opacity, HPDF_CS_DEVICE_GRAY)) haru.Image_AddSMask(image, mask);
    return image;
}

HPDF_Image PdfFile::LoadPlane(const QImage& plane, HPDF_ColorSpace space)
{
    std::vector<HPDF_BYTE> rows; // without their padding
    const qsizetype rowBytes = plane.width() * plane.depth() / 8;
    for (int y = 0; y < plane.height(); ++y) rows.insert(rows.end(), plane.scanLine(y), plane.scanLine(y) + rowBytes);
    return haru.LoadRawImageFromMem(document, rows.data(), plane.width(), plane.height(), space, 8);
}

std::optional<QByteArray> PdfFile::Bytes()
{
    if (haru.GetError(document) != HPDF_OK || haru.SaveToStream(document) != HPDF_OK) return {};
    HPDF_UINT32 size = haru.GetStreamSize(document);
    QByteArray bytes(size, '\0');
    haru.ReadFromStream(document, reinterpret_cast<HPDF_BYTE*>(bytes.data()), &size);
    return size == bytes.size() ? std::optional(bytes) : std::nullopt;
}

QString PdfFile::Error() const
{
    return FormatNumber("ERROR: error_no=%04X", qint64(haru.GetError(document))) +
           FormatNumber(", detail_no=%d", qint64(haru.GetErrorDetail(document)));
}

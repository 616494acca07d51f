#include "pagelib/export/PagePictures.h"
#include "pagelib/base/ReplacementFile.h"
#include "pagelib/devices/DalMetafile.h"
#include "pagelib/devices/DalWin.h"
#include "pagelib/devices/pictures/OffscreenDib.h"
#include "pagelib/devices/WaitCursor.h"
#include "pagelib/export/PageLoop.h"
#include "pagelib/export/PagePainter.h"
#include <QPainter>

namespace tyx {

namespace {

constexpr int appendOption = 0x40000000;

Size InUnitsOf(const Rect& area, int dpiX, int dpiY)
{
    const auto units = [](int length, int dpi) { return Rescaled(length, dpi, unitsPerInch); };
    return {
        Minus(units(area.right, dpiX), units(area.left, dpiX)), Minus(units(area.bottom, dpiY), units(area.top, dpiY))};
}

/// One picture in the making.
class PagePicture {
public:
    PagePicture(DocData& document, const std::string& fileName)
        : document(document), type(PictureType(document.state.picture.type))
    {
        if (type == PictureType::Detect) type = PictureTypeFromName(fileName);
    }

    bool HasFormat() const { return IsMetafile(type) || FreeImageFormatOf(type) >= 0; }
    bool IsAppended() const
    {
        return (type == PictureType::Tiff || type == PictureType::Gif) && GetOptions() & appendOption;
    }
    TyxError GetFailure() const { return IsMetafile(type) ? TyxError::CannotCreate : TyxError::PictureNotExported; }

    void ReadEarlierPages(RfwStream& older)
    {
        older.SeekSet(0);
        earlierPages = older.ReadText(older.GetSize());
        if (PictureTypeFromContent(earlierPages) == PictureType::None) earlierPages.clear();
        older.SeekSet(0);
    }

    /// Nothing is written before the picture is whole.
    TyxError Write(RfwStream& target, int number, std::optional<Rect> part)
    {
        number = std::clamp(number, 1, document.layout.GetPageCount());
        return ForEachPage(document, {number, number}, [&](const TyxPage& page, bool) {
            area = part ? page.Resolve(*part) : Rect{0, 0, Free, Free};
            if (area.right == Free) area.right = page.size.width;
            if (area.bottom == Free) area.bottom = page.size.height;
            area = area.Normalized();
            const std::string bytes = IsMetafile(type) ? AsMetafile() : AsBitmap();
            target.WriteText(bytes);
            return !bytes.empty() && target.IsGood() ? TyxError::None : GetFailure();
        });
    }

private:
    int GetOptions() const
    {
        using enum PictureType;
        const PictureExportSettings& settings = document.state.pictureExport;
        switch (type) {
        case Bmp: return settings.bmpOptions;
        case Tiff: return settings.tiffOptions;
        case Gif: return settings.gifOptions;
        case Jpeg: return settings.jpegOptions;
        case Pbm:
        case Pgm:
        case Ppm: return settings.pnmOptions;
        default: return 0;
        }
    }

    void Paint(Dal& device, WYSIWYG::Mode mode, int dpiX, int dpiY) const
    {
        WYSIWYG context(&document, device, {.mode = mode, .correction = {Minus(0, area.left), Minus(0, area.top)}});
        context.SetScale(1, dpiX, dpiY);
        const auto [width, height] = InUnitsOf(area, dpiX, dpiY);
        PaintPage(context, {0, 0, width, height});
    }

    std::string AsMetafile() const
    {
        const auto kind = type == PictureType::Wmf ? CMetafile::Wmf : CMetafile::Emf;
        const auto fits = [&](Size size) {
            return kind == CMetafile::Emf || std::max(size.width, size.height) <= CMetafileWriter::largestWmf;
        };
        int dpi = document.GetRenderResolution();
        while (!fits(InUnitsOf(area, dpi, dpi))) dpi /= 2;
        const auto [width, height] = InUnitsOf(area, dpi, dpi);
        if (width <= 0 || height <= 0) return {};

        CMetafileWriter writer(kind, {width, height}, dpi, {area.Width() / 100, area.Height() / 100});
        DalMetafile device(writer, dpi);
        Paint(device, WYSIWYG::Mode::Export, dpi, dpi);
        return writer.Finish().toStdString();
    }

    std::string AsBitmap() const
    {
        constexpr int screenDpi = 96;
        const auto usable = [](int dpi) { return dpi > 0 ? dpi : screenDpi; };
        const int dpiX = usable(document.state.picture.defaultDpiX), dpiY = usable(document.state.picture.defaultDpiY);
        const Size size = InUnitsOf(area, dpiX, dpiY);
        if (!FitsMemory(size)) return {};
        const PictureExportSettings settings = document.state.pictureExport;
        const auto paint = [&](DalWin& device) {
            // The greys of smooth edges would become stray dots among few colours.
            const bool hasGreys = settings.colorDepth > 8 && settings.dither != 1;
            device.GetPainter().setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing, hasGreys);
            Paint(device, WYSIWYG::Mode::Bitmap, dpiX, dpiY);
        };
        const Bitmap bitmap = PaintOffscreenDib(size, dpiX, dpiY, settings.colorDepth, paint).Reduced(settings.dither);
        return bitmap.SaveAsItIs(type, GetOptions() & ~appendOption, earlierPages);
    }

    DocData& document;
    PictureType type;
    Rect area;
    std::string earlierPages;
};

}

TyxError WritePagePicture(DocData& document, const std::string& fileName, int page, std::optional<Rect> part)
{
    PagePicture picture(document, fileName);
    if (fileName.empty() || !picture.HasFormat()) return TyxError::Failed;
    const WaitCursor waiting;
    ReplacementFile file;
    if (const TyxError error = file.Open(fileName); error != TyxError::None) return error;
    if (picture.IsAppended())
        if (RfwFileStream older(fileName, RfwFileStream::Mode::Peek); older.IsGood()) {
            picture.ReadEarlierPages(older);
            if (!older.IsGood()) return picture.GetFailure();
        }
    if (const TyxError error = picture.Write(file.GetStream(), page, part); error != TyxError::None) return error;
    return file.Commit() == TyxError::None ? TyxError::None : picture.GetFailure();
}

TyxError WritePagePicture(DocData& document, RfwStream& stream, int page, std::optional<Rect> part)
{
    PagePicture picture(document, {});
    if (!picture.HasFormat()) return TyxError::Failed;
    const WaitCursor waiting;
    if (picture.IsAppended()) {
        stream.SetGood(true); // the host may have read it to its end
        picture.ReadEarlierPages(stream);
    }
    if (!stream.IsGood()) return picture.GetFailure();
    const TyxError error = picture.Write(stream, page, part);
    if (error == TyxError::None) stream.Truncate();
    return error;
}

}

#include "pagelib/devices/pdf/PdfImages.h"
#include "pagelib/devices/pictures/Image.h"
#define ZLIB_CONST
#include <zlib.h>

namespace tyx {

namespace {

class DalPDFImageResource : public DalPDFNamedResource {
public:
    using Writer = std::function<void(PdfObjectText&)>;
    DalPDFImageResource(std::string name, Writer write)
        : DalPDFNamedResource(Kind::XObject, std::move(name)), write(std::move(write))
    {}
    void Write(PdfObjectText& out) const override { write(out); }

private:
    Writer write;
};

void WriteStart(PdfObjectText& out, Size size, int bitsPerComponent, std::string_view colorSpace)
{
    out << "<</Type/XObject\n/Subtype/Image\n/Width " << size.width << "\n/Height " << size.height
        << "\n/BitsPerComponent " << bitsPerComponent << "\n/ColorSpace" << colorSpace << '\n';
}

void WritePlaceholderImage(PdfObjectText& out)
{
    WriteStart(out, {1, 1}, 1, "/DeviceGray");
    out.EndWithImageData("\xFF");
}

void WriteImagePassThrough(PdfObjectText& out, const Image& jpeg)
{
    const PictureInfo& info = jpeg.info;
    std::string data = jpeg.source->Read();
    if (std::ssize(data) <= info.jpegStart) return WritePlaceholderImage(out);
    data.erase(0, info.jpegStart);
    WriteStart(out,
        info.size,
        info.bitsPerComponent,
        info.components == 1   ? "/DeviceGray"
        : info.components == 3 ? "/DeviceRGB"
                               : "/DeviceCMYK");
    out << "/Filter [ /DCTDecode ]\n" << (info.inverted ? "/Decode[1 0 1 0 1 0 1 0]\n" : "");
    out.EndWithImageData(std::move(data));
}

std::string PlainRows(const Bitmap& bitmap)
{
    std::string rows;
    rows.reserve(bitmap.GetByteCount());
    for (int y = 0; y < bitmap.GetSize().height; ++y) rows += bitmap.GetRow(y);
    return rows;
}

/// Row by row, so that the pixels are in memory once.
std::string DeflatedRows(const Bitmap& bitmap)
{
    z_stream zlib{};
    if (deflateInit(&zlib, Z_DEFAULT_COMPRESSION) != Z_OK) throw std::bad_alloc();
    const std::unique_ptr<z_stream, decltype(&deflateEnd)> ending(&zlib, deflateEnd);
    std::string packed;
    packed.reserve(deflateBound(&zlib, bitmap.GetByteCount()));
    for (int y = 0, height = bitmap.GetSize().height; y < height; ++y) {
        const std::string row = bitmap.GetRow(y);
        zlib.next_in = reinterpret_cast<const Bytef*>(row.data());
        zlib.avail_in = uInt(row.size());
        do {
            char buffer[16384];
            zlib.next_out = reinterpret_cast<Bytef*>(buffer);
            zlib.avail_out = sizeof buffer;
            deflate(&zlib, y + 1 < height ? Z_NO_FLUSH : Z_FINISH);
            packed.append(buffer, sizeof buffer - zlib.avail_out);
        } while (zlib.avail_out == 0);
    }
    return packed;
}

void WriteWhiteAsMask(PdfObjectText& out, const std::vector<Color>& palette)
{
    const auto index = std::ranges::find(palette, white) - palette.begin();
    if (palette.empty()) out << "/Mask [255 255 255 255 255 255]\n";
    else if (index < std::ssize(palette)) out << "/Mask [" << index << ' ' << index << "]\n";
}

void WriteImageFromBitmap(PdfObjectText& out, const Bitmap& bitmap, bool clearWhite)
{
    if (!bitmap) return WritePlaceholderImage(out);
    const std::vector<Color> palette = bitmap.GetPalette();
    std::string table;
    for (const Color color : palette) table += {char(RedOf(color)), char(GreenOf(color)), char(BlueOf(color))};
    PdfText colorSpace;
    if (palette.empty()) colorSpace << "/DeviceRGB";
    else
        colorSpace << " [/Indexed /DeviceRGB " << palette.size() - 1 << " <" << PdfText::Hex{out.Encipher(table)}
                   << ">]";
    WriteStart(out, bitmap.GetSize(), std::min(bitmap.GetBitCount(), 8), colorSpace.bytes);
    if (clearWhite) WriteWhiteAsMask(out, palette);
    out << out.Filters();
    out.EndWithImageData(out.Filters().empty() ? PlainRows(bitmap) : DeflatedRows(bitmap));
}

void WritePicture(PdfObjectText& out, const DalPicture& picture, bool clearWhite)
{
    const Image::Ptr upright = picture.image->Upright();
    if (!upright) WritePlaceholderImage(out);
    else if (upright->source->GetType() == PictureType::Jpeg && !clearWhite) WriteImagePassThrough(out, *upright);
    else WriteImageFromBitmap(out, upright->GetDownsampledDIB(picture.detail, picture.smooth), clearWhite);
}

}

const std::string& PdfImages::Use(const DalPicture& picture)
{
    const bool clearWhite = file.GetSettings().clearWhite && (picture.mask || picture.image->IsMetafile());
    const int detail = picture.image->IsMetafile() ? picture.detail : 0;
    DalPDFNamedResource*& resource = pictures[{picture.image->source, picture.image->request.page, clearWhite, detail}];
    if (!resource)
        resource = &file.Add<DalPDFImageResource>(
            file.NewName("I"), [=](PdfObjectText& out) { WritePicture(out, picture, clearWhite); });
    file.UseOnPage(*resource);
    return resource->name;
}

const std::string& PdfImages::Add(Dal::BitmapMaker make)
{
    const bool clearWhite = file.GetSettings().clearWhite;
    auto& resource = file.Add<DalPDFImageResource>(
        file.NewName("I"), [=](PdfObjectText& out) { WriteImageFromBitmap(out, make(), clearWhite); });
    file.UseOnPage(resource);
    return resource.name;
}

}

// Pictures, pages as pictures, and the objects that the host draws.
#include "pagelib/api/Call.h"
#include "pagelib/core/objects/TyxPicture.h"
#include "pagelib/core/objects/VUdo.h"
#include "pagelib/devices/pictures/BinaryImageCache.h"
#include "pagelib/devices/pictures/PictureReader.h"
#include "pagelib/export/PagePictures.h"
#include <filesystem>

using namespace tyx;

namespace {

/// Where a picture comes from, and the flags that it gets.
struct Origin {
    ImageDataSource::Ptr source;
    std::uint16_t flags;
};
using Finder = std::function<Origin(const DocData&, std::uint16_t flags)>;

Finder FromFile(const char* fileName)
{
    return [=](const DocData& document, std::uint16_t flags) {
        const auto path = std::filesystem::path(document.layout.GetFileName()).parent_path() / TextOf(fileName);
        return Origin{ImageDataSource::File(path, PictureType(document.state.picture.type)), flags};
    };
}

std::string_view BytesOf(TyxStream handle)
{
    const HostStream* stream = FindStream(handle);
    return stream ? stream->GetBuffer() : std::string_view();
}

Finder FromStream(TyxStream stream, const char* name)
{
    return [=](const DocData&, std::uint16_t flags) {
        const std::string bytes(BytesOf(stream));
        return Origin{ImageDataSource::InMemory(std::string(TextOf(name)), PictureType::Detect, bytes), flags};
    };
}

/// A bitmap is as good as decoded: it is worth keeping only once it was turned.
Origin OfBitmap(const DocData& document, ImageDataSource::Ptr source, std::uint16_t flags, bool mustBeEmbedded)
{
    if (document.state.rotation == 0) flags &= ~Cache;
    return {std::move(source), std::uint16_t(flags | (mustBeEmbedded ? EmbedInDoc : 0))};
}

Finder FromDib(const void* dib)
{
    return [=](const DocData& document, std::uint16_t flags) {
        return OfBitmap(document, ImageDataSource::Dib(dib), flags, true);
    };
}

Finder FromResource(void* module, auto nameOrId)
{
    return [=](const DocData& document, std::uint16_t flags) {
        return OfBitmap(document, ImageDataSource::Resource(module, nameOrId), flags, module != nullptr);
    };
}

double Place(TyxHandle doc, double x1, double y1, double x2, double y2, const Finder& find)
{
    return OnDocument(doc, [&](DocData& document) {
        const auto [source, flags] = find(document, document.state.picture.flags);
        document.layout.Append(
            std::make_unique<CTyxPicture>(document, document.ToInternalRect(x1, y1, x2, y2), source, flags));
        return document.ToExternal(document.layout.GetPage().lastPosition.bottom);
    });
}

enum class Flags { OfTheState, None };

void Render(TyxHandle doc, double width, double height, const Finder& find, Flags which)
{
    OnDocument(doc, [&](DocData& document) {
        const auto [source, flags] = find(document, which == Flags::None ? 0 : document.state.picture.flags);
        const CTyxPicture picture(document, document.ToInternalRect(0, 0, width, height), source, flags);
        document.layout.SetRenderedSize({picture.rect.Width(), picture.rect.Height()});
    });
}

int32_t ExportToStream(TyxHandle doc, TyxStream stream, int page, std::optional<Rect> part)
{
    return Attempt(doc, [&](DocData& document) {
        HostStream* target = FindStream(stream);
        return target ? WritePagePicture(document, *target, page, part) : TyxError::Failed;
    });
}

template <class Field> Field OfUdo(TyxHandle doc, Field UdoPaint::* field)
{
    return OnDocument(doc, [&](DocData& document) { return document.udoPaint.*field; });
}

}

double TyxPicture(TyxHandle doc, double x1, double y1, double x2, double y2, const char* fileName)
{
    return Place(doc, x1, y1, x2, y2, FromFile(fileName));
}

double TyxPictureStream(TyxHandle doc, TyxStream stream, double x1, double y1, double x2, double y2, const char* name)
{
    return Place(doc, x1, y1, x2, y2, FromStream(stream, name));
}

double TyxPictureDIB(TyxHandle doc, double x1, double y1, double x2, double y2, const void* dib)
{
    return Place(doc, x1, y1, x2, y2, FromDib(dib));
}

double TyxPictureResID(TyxHandle doc, double x1, double y1, double x2, double y2, void* module, int32_t id)
{
    return Place(doc, x1, y1, x2, y2, FromResource(module, std::uint16_t(id)));
}

double TyxPictureResName(TyxHandle doc, double x1, double y1, double x2, double y2, void* module, const char* name)
{
    return Place(doc, x1, y1, x2, y2, FromResource(module, name ? name : ""));
}

void TyxRenderPicture(TyxHandle doc, double width, double height, const char* fileName)
{
    Render(doc, width, height, FromFile(fileName), Flags::OfTheState);
}

void TyxRenderPictureStream(TyxHandle doc, TyxStream stream, double width, double height, const char* name)
{
    Render(doc, width, height, FromStream(stream, name), Flags::OfTheState);
}

void TyxRenderPictureDIB(TyxHandle doc, double width, double height, const void* dib)
{
    Render(doc, width, height, FromDib(dib), Flags::None);
}

void TyxRenderPictureResID(TyxHandle doc, double width, double height, void* module, int32_t id)
{
    Render(doc, width, height, FromResource(module, std::uint16_t(id)), Flags::None);
}

void TyxRenderPictureResName(TyxHandle doc, double width, double height, void* module, const char* name)
{
    Render(doc, width, height, FromResource(module, name ? name : ""), Flags::None);
}

void TyxGetPictureTypes(TyxHandle doc, char* buffer, int32_t size)
{
    Attempt(doc, [&](DocData&) {
        CopyText("*.BMP;*.GIF;*.PCX;*.TIF;*.TIFF;*.JPG;*.JIF;*.JPEG;*.JPE;*.PNG;*.ICO;*.JNG;*.KOA;*.IFF;*.LBM;*.MNG;"
                 "*.PBM;*.PCD;*.PGM;*.PPM;*.RAS;*.TGA;*.TARGA;*.WAP;*.WBMP;*.WBM;*.PSD;*.CUT;*.XBM;*.XPM;*.DDS;*.HDR;"
                 "*.G3;*.SGI;*.WMF;*.EMF",
            buffer,
            &size);
    });
}

int32_t TyxGetPicturePageCount(TyxHandle doc, const char* fileName)
{
    return OnDocument(doc,
        [&](DocData& document) { return PictureReader::CountPages(FromFile(fileName)(document, 0).source->Read()); });
}

int32_t TyxGetPicturePageCountStream(TyxHandle doc, TyxStream stream)
{
    return OnDocument(doc, [&](DocData&) { return PictureReader::CountPages(BytesOf(stream)); });
}

void TyxSetPictureCacheSize(int32_t kilobytes) { BinaryImageCache::SetCacheSize(kilobytes); }
int32_t TyxGetPictureCacheSize() { return BinaryImageCache::GetCacheSize(); }
int32_t TyxGetPictureCacheUsed() { return BinaryImageCache::GetCacheUsed(); }
void TyxSetPicCacheSize(int32_t kilobytes) { TyxSetPictureCacheSize(kilobytes); }
int32_t TyxGetPicCacheSize() { return TyxGetPictureCacheSize(); }
int32_t TyxGetPicCacheUsed() { return TyxGetPictureCacheUsed(); }

// ---- Pages as pictures

int32_t TyxPictureExportPage(TyxHandle doc, const char* fileName, int32_t page)
{
    return Attempt(
        doc, [&](DocData& document) { return WritePagePicture(document, std::string(TextOf(fileName)), page); });
}

int32_t TyxPictureExport(TyxHandle doc, const char* fileName, int32_t page, double x1, double y1, double x2, double y2)
{
    return Attempt(doc, [&](DocData& document) {
        const Rect part{
            document.ToInternal(x1), document.ToInternal(y1), document.ToInternal(x2), document.ToInternal(y2)};
        return WritePagePicture(document, std::string(TextOf(fileName)), page, part);
    });
}

int32_t TyxPictureExportPageStream(TyxHandle doc, TyxStream stream, int32_t page)
{
    return ExportToStream(doc, stream, page, std::nullopt);
}

int32_t TyxPictureExportStream(
    TyxHandle doc, TyxStream stream, int32_t page, int32_t left, int32_t top, int32_t right, int32_t bottom)
{
    return ExportToStream(doc, stream, page, Rect{left, top, right, bottom});
}

// ---- User-drawn objects

void TyxCreateUDO(TyxHandle doc, double x1, double y1, double x2, double y2, int32_t parameter)
{
    OnDocument(doc, [&](DocData& document) {
        document.layout.Append(std::make_unique<VUdo>(document, document.ToInternalRect(x1, y1, x2, y2), parameter));
    });
}

int32_t TyxGetUDOlParam(TyxHandle doc) { return OfUdo(doc, &UdoPaint::parameter); }
TyxPainter TyxGetUDODC(TyxHandle doc) { return OfUdo(doc, &UdoPaint::painter); }
int32_t TyxGetUDOIsPrinting(TyxHandle doc) { return OfUdo(doc, &UdoPaint::printing); }
int32_t TyxGetUDOIsExporting(TyxHandle doc) { return OfUdo(doc, &UdoPaint::exportMode); }
int32_t TyxGetUDODpiX(TyxHandle doc) { return OfUdo(doc, &UdoPaint::dpiX); }
int32_t TyxGetUDODpiY(TyxHandle doc) { return OfUdo(doc, &UdoPaint::dpiY); }

void TyxGetUDODrawRect(TyxHandle doc, TyxRect* rect)
{
    const auto [left, top, right, bottom] = OfUdo(doc, &UdoPaint::rect);
    if (rect) *rect = {left, top, right, bottom};
}

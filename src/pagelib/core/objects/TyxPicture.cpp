#include "pagelib/core/objects/TyxPicture.h"
#include "pagelib/base/Paths.h"
#include "pagelib/base/RfwMemoryStream.h"
#include "pagelib/core/DocData.h"
#include "pagelib/core/FileDictionary.h"
#include "pagelib/core/Wysiwyg.h"
#include "pagelib/devices/pictures/Dib.h"

namespace tyx {

namespace {

// Flags that only files bring.
constexpr int Mask = 0x0001, ReleaseAfterDrawing = 0x0004, KeepInMemory = 0x0008;

/// What follows the frame in a picture's record.
struct Record {
    static constexpr PictureType resource{4}, oldMetafile{7};
    enum Scaling : std::uint8_t { NoPicture, Unscaled, Scaled };

    static Record Read(const StreamContext& in)
    {
        RfwStream& stream = in.stream;
        const auto word = [&] { return std::uint16_t(stream.ReadInt16()); };
        return {stream.ReadString(),
            word(),
            word(),
            word(),
            {word(), word()},
            Scaling(stream.ReadByte()),
            in.version >= 1 ? stream.ReadInt32() : 1,
            PictureType(stream.ReadByte()),
            QuarterTurns(word())};
    }

    void Write(RfwStream& stream) const
    {
        stream.WriteString(name);
        for (const int word : {xDpi, yDpi, int(flags), size.width, size.height}) stream.WriteInt16(std::int16_t(word));
        stream.WriteByte(scaling);
        stream.WriteInt32(page);
        stream.WriteByte(std::uint8_t(type));
        stream.WriteInt16(std::int16_t(rotation));
    }

    std::string name{};
    int xDpi = 0, yDpi = 0;
    std::uint16_t flags = 0;
    Size size{};
    Scaling scaling = NoPicture;
    int page = 0;
    PictureType type = PictureType::None;
    int rotation = 0;
};

std::string PlaceableHeader(const Record& record)
{
    RfwMemoryStream header;
    header.WriteInt32(0x9AC6CDD7);
    for (const int word : {0, 0, 0, record.size.width, record.size.height, record.xDpi, 0, 0, 0})
        header.WriteInt16(std::int16_t(word));
    return std::string(header.GetBuffer());
}

/// Before version 4 the bytes stood in the page, without the header that their own file would have.
ImageDataSource::Ptr ReadInline(const Record& record, std::string name, RfwStream& stream)
{
    using enum PictureType;
    const int length = stream.ReadInt32();
    stream.ReadInt16();
    std::string bytes = stream.ReadText(length);
    if (record.type == Emf) return ImageDataSource::InMemory(std::move(name), Emf, std::move(bytes));
    if (record.type == Wmf || record.type == Record::oldMetafile)
        return ImageDataSource::InMemory(std::move(name), Wmf, PlaceableHeader(record) + bytes);
    return ImageDataSource::InMemory(std::move(name), Bmp, BitmapFileOf(bytes));
}

ImageDataSource::Ptr ReadSource(const Record& record, const StreamContext& in)
{
    const bool isResource = record.type == Record::resource;
    const std::string path = record.name.empty() ? "" : ResolveRelativePath(in.fileName, record.name);
    if (in.version < 4 && record.flags & EmbedInDoc) return ReadInline(record, path, in.stream);
    if (in.dictionary && record.flags & (EmbedInDoc | CTyxPicture::fromDictionary))
        return in.dictionary->GetSource(
            record.name, in.stream.ReadInt32(), path, isResource ? PictureType::Bmp : record.type);
    if (!isResource) return path.empty() ? nullptr : ImageDataSource::File(FindStoredFile(in.fileName, record.name));
    if (!record.name.empty()) return ImageDataSource::Resource(nullptr, record.name);
    return ImageDataSource::Resource(nullptr, std::uint16_t(in.stream.ReadInt32()));
}

bool IsCompressedAlready(PictureType type)
{
    using enum PictureType;
    return type == Tiff || type == Gif || type == Jpeg || type == Png;
}

}

CTyxPicture::CTyxPicture(DocData& document, const Rect& requested, ImageDataSource::Ptr source, std::uint16_t wanted)
    : Frame(document, requested, TyxObjectKind::Picture), pictureFlags(wanted)
{
    cornerRadius = 0;
    fill.mode = BkgMode::Transparent;
    fill.hatchStyle = Fill::noHatch;
    document.lastError = TyxError::None;
    Load(document, std::move(source), document.state.rotation, document.state.picture.page);
    AdjustSize(document.state.rotation);
}

CTyxPicture::CTyxPicture(const StreamContext& in) : Frame(in, TyxObjectKind::Picture)
{
    const Record record = Record::Read(in);
    pictureFlags = record.flags;
    unscaled = record.scaling != Record::Scaled;
    ImageDataSource::Ptr source = ReadSource(record, in);
    if (in.stream.IsGood() && record.type != PictureType::None)
        Load(in.document, std::move(source), record.rotation, record.page);
}

CTyxPicture::CTyxPicture(const DocData& document)
    : Frame(document, {}, TyxObjectKind::Picture), pictureFlags(document.state.picture.flags)
{}

void CTyxPicture::Write(const StreamContext& out) const
{
    Frame::Write(out);
    if (!image) return Record().Write(out.stream);
    const ImageDataSource& source = *image->source;
    const PictureInfo& info = image->info;

    // What has no name cannot be found again.
    const bool embeds =
        pictureFlags & (EmbedInDoc | fromDictionary) || (source.GetName().empty() && !source.IsResource());
    const bool compresses = out.document.exportOptions.compression && !IsCompressedAlready(source.GetType());
    const std::string name = StoredName(out.fileName, embeds ? source.GetKey() : source.GetName());
    const auto key = embeds && out.dictionary ? out.dictionary->Add(name, source, compresses) : std::nullopt;
    if (embeds && !key) return Record().Write(out.stream); // its bytes are gone, and its name may lead to others
    const int stored = (pictureFlags & storedFlags & ~EmbedInDoc) | (key ? EmbedInDoc : 0);

    Record{name,
        info.xDpi,
        info.yDpi,
        std::uint16_t(stored),
        info.size,
        unscaled ? Record::Unscaled : Record::Scaled,
        image->request.page,
        source.IsResource() ? Record::resource : source.GetType(),
        image->request.rotation}
        .Write(out.stream);
    if (key) out.stream.WriteInt32(*key);
    else if (source.GetKind() == ImageDataSource::Kind::ResourceId) out.stream.WriteInt32(source.GetResourceId());
}

void CTyxPicture::ReleaseDeviceBitmap() const
{
    if (!(pictureFlags & KeepInMemory)) deviceBitmap = {};
}

void CTyxPicture::Paint(WYSIWYG& context) const
{
    const bool isShown = image && PaintImage(context);
    Frame::Paint(context);
    if (!isShown) DrawSelectionFrame(context);
}

void CTyxPicture::Load(DocData& document, ImageDataSource::Ptr source, int rotation, int page)
{
    const PictureSettings& settings = document.state.picture;
    const std::uint16_t requested = pictureFlags & PictureRequest::flagMask;
    image = ImageDataSourceList::GetImage(
        std::move(source), {rotation, requested, page, settings.defaultDpiX, settings.defaultDpiY});
    if (!image) document.lastError = TyxError::PictureNotLoaded;
}

void CTyxPicture::AdjustSize(int rotation)
{
    bool freeWidth = rect.right == Free, freeHeight = rect.bottom == Free, keepsAspect = pictureFlags & KeepAspect;
    const bool isBoxed = !freeWidth && !freeHeight;
    if (isBoxed && IsSideways(rotation))
        rect = {rect.left, rect.top, Plus(rect.left, rect.Height()), Plus(rect.top, rect.Width())};

    Size natural{unitsPerCentimetre, unitsPerCentimetre};
    if (image) {
        const PictureInfo& info = image->info;
        natural = {MulDiv(unitsPerInch, info.size.width, info.xDpi),
            MulDiv(unitsPerInch, info.size.height, pictureFlags & X2YResolution ? info.xDpi : info.yDpi)};
    }
    const std::int64_t width = rect.Width(), height = rect.Height();
    if (image && isBoxed && pictureFlags & BestFit) {
        (height * natural.width < width * natural.height ? freeWidth : freeHeight) = true;
        keepsAspect = true;
    }
    const bool follows = image && keepsAspect && freeWidth != freeHeight;
    if (freeWidth) rect.right = Plus(rect.left, follows ? natural.width * height / natural.height : natural.width);
    if (freeHeight) rect.bottom = Plus(rect.top, follows ? natural.height * width / natural.width : natural.height);
    unscaled = Size{rect.Width(), rect.Height()} == natural;
}

bool CTyxPicture::PaintImage(WYSIWYG& context) const
{
    const Rect box = context.ToDevice(rect.Normalized());
    const bool wantsGray = pictureFlags & (Scale2Gray | Scale2GrayFloat);
    const bool isScreen = !context.IsPrintingOrExporting() || (context.GetMode() == WYSIWYG::Mode::Bitmap && wantsGray);
    if (isScreen && !image->IsMetafile()) {
        const Bitmap bitmap = GetDeviceBitmap({box.Width(), box.Height()});
        context.GetDevice().DrawBitmap(box, [bitmap] { return bitmap; });
        if (pictureFlags & ReleaseAfterDrawing) ReleaseDeviceBitmap();
        return bool(bitmap);
    }
    if (image->source->HasChanged()) return false; // else a PDF would be white there, as if nothing were missing
    const ExportOptions defaults, &options = context.GetDocument() ? context.GetDocument()->exportOptions : defaults;
    return context.GetDevice().DrawPicture(
        box, {image, GetDetail(options), options.pictureQuality != 0, bool(pictureFlags & Mask)});
}

int CTyxPicture::GetDetail(const ExportOptions& options) const
{
    const Rect place = rect.Normalized();
    return image->DetailFor({place.Width(), place.Height()}, options.pictureResolution);
}

// A screen paints the same picture again and again: it is reduced once for each zoom, and never enlarged.
Bitmap CTyxPicture::GetDeviceBitmap(Size size) const
{
    if (deviceBitmap && size == deviceSize) return deviceBitmap;
    const Bitmap whole = image->GetDIB(0);
    if (!whole) return {};
    const auto [width, height] = whole.GetSize();
    const Size reduced{std::clamp(size.width, 1, width), std::clamp(size.height, 1, height)};
    const bool staysBlackAndWhite = whole.GetBitCount() == 1 && !(pictureFlags & Scale2GrayFloat);
    deviceSize = size;
    return deviceBitmap = staysBlackAndWhite ? whole.Sampled(reduced) : whole.Rescaled(reduced);
}

}

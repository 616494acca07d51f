#include "pagelib/devices/pictures/PictureReader.h"
#include "image/codecs/gif/RasterImageGIF.h"
#include "image/codecs/tiff/RasterImageTIF.h"
#include "image/files/Formats.h"
#include "pagelib/devices/pictures/SimplePictures.h"

namespace tyx::PictureReader {

namespace {

using SimpleReader = bool (*)(CByteReader&, CRasterImage&);

SimpleReader SimpleReaderOf(PictureType type)
{
    switch (type) {
    case PictureType::Cut: return ReadCut;
    case PictureType::FaxG3: return ReadFaxG3;
    case PictureType::Icon: return ReadIcon;
    case PictureType::Iff: return ReadIff;
    case PictureType::Jng:
    case PictureType::Mng: return ReadMng;
    case PictureType::Psd: return ReadPsd;
    case PictureType::Xpm: return ReadXpm;
    default: return nullptr;
    }
}

std::unique_ptr<CImageCodec> CodecOf(PictureType type)
{
    const ImageFormat* format = FindFormat(ImageTypeOf(type));
    return format ? format->MakeCodec() : nullptr;
}

bool HasPages(PictureType type)
{
    return type == PictureType::Tiff || type == PictureType::Gif || type == PictureType::Icon;
}

CByteReader ReaderOf(std::string_view bytes)
{
    return CByteReader(QByteArray::fromRawData(bytes.data(), std::ssize(bytes)));
}

FrameInfo ReadFrame(PictureType type, std::string_view bytes, int frame)
{
    CByteReader in = ReaderOf(bytes);
    if (type == PictureType::Tiff) return CRasterImageTIF().ReadFrame(in, frame);
    if (type == PictureType::Gif) return CRasterImageGIF(CRasterImageGIF::Pages).ReadFrame(in, frame);
    return {1, CodecOf(type)->ReadSize(in)};
}

}

bool Knows(PictureType type) { return SimpleReaderOf(type) || ImageTypeOf(type) != ImageType::Unknown; }

CRasterImage Read(PictureType type, std::string_view bytes, int page)
{
    CByteReader in = ReaderOf(bytes);
    CRasterImage image;
    image.SetFrame(HasPages(type) ? page - 1 : 0);
    const SimpleReader read = SimpleReaderOf(type);
    const bool isRead = read                       ? read(in, image)
                        : type == PictureType::Gif ? CRasterImageGIF(CRasterImageGIF::Pages).Decode(in, image)
                                                   : CodecOf(type)->Decode(in, image);
    if (!isRead) return {};
    return image;
}

std::optional<PictureInfo> Measure(PictureType type, std::string_view bytes, int page)
{
    using enum PictureType;
    const bool mayBeLarge = type == Bmp || type == Gif || type == Png || type == Tiff;
    const FrameInfo frame =
        mayBeLarge ? ReadFrame(type, bytes, page - 1) : FrameInfo{1, Read(type, bytes, page).GetDimensions()};
    if (frame.size.isEmpty()) return std::nullopt;
    return PictureInfo{{frame.size.width(), frame.size.height()}, Truncated(frame.xDpi), Truncated(frame.yDpi)};
}

int CountPages(std::string_view bytes)
{
    const PictureType type = PictureTypeFromContent(bytes);
    if (!HasPages(type)) return type != PictureType::None;
    if (type != PictureType::Icon) return ReadFrame(type, bytes, 0).frames;
    CByteReader in = ReaderOf(bytes);
    in.Skip(4);
    return in.U16();
}

}

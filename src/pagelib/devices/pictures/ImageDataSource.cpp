#include "pagelib/devices/pictures/ImageDataSource.h"
#include "pagelib/base/Ascii.h"
#include "pagelib/base/Crc32.h"
#include "pagelib/base/RfwCompressedStream.h"
#include "pagelib/base/RfwFileStream.h"
#include "pagelib/devices/pictures/Dib.h"
#include <charconv>
#include <dlfcn.h>
#include <filesystem>
#include <sys/stat.h>

namespace tyx {

namespace {

constexpr std::uint8_t blockKind = 2;

std::string Hex(std::uint64_t number)
{
    char digits[16];
    return {digits, std::to_chars(digits, std::end(digits), number, 16).ptr};
}

std::string StampOf(const std::string& path)
{
    struct stat file;
    if (stat(path.c_str(), &file) != 0) return {};
    return Hex(file.st_size) + ' ' + Hex(file.st_mtim.tv_sec) + '.' + Hex(file.st_mtim.tv_nsec);
}

std::string ExportedBitmap(void* module, std::string name)
{
    std::ranges::transform(name, name.begin(), [](char c) { return IsLetter(c) ? char(ToLower(c) - 'a' + 'A') : c; });
    return BitmapFileOf(PackedDibAt(dlsym(module ? module : RTLD_DEFAULT, ("BITMAP_" + name).c_str())));
}

}

ImageDataSource::Ptr ImageDataSource::File(const std::string& path, PictureType type)
{
    std::error_code error;
    auto source =
        std::make_shared<ImageDataSource>(Kind::File, std::filesystem::absolute(path, error).lexically_normal());
    source->fileStamp = StampOf(source->name);
    return Complete(source, type, source->fileStamp);
}

ImageDataSource::Ptr ImageDataSource::Embedded(std::string name, PictureType type, Block block)
{
    auto source = std::make_shared<ImageDataSource>(Kind::Embedded, std::move(name));
    source->block = block;
    source->checksum = block.checksum;
    return Complete(source, type, Hex(block.offset) + ' ' + Hex(block.checksum) + ' ' + block.container);
}

ImageDataSource::Ptr ImageDataSource::InMemory(std::string name, PictureType type, std::string bytes)
{
    return Complete(Holding(Kind::InMemory, std::move(name), std::move(bytes)), type);
}

ImageDataSource::Ptr ImageDataSource::Dib(const void* packed)
{
    return Complete(Holding(Kind::Dib, {}, BitmapFileOf(PackedDibAt(packed))), PictureType::Bmp);
}

ImageDataSource::Ptr ImageDataSource::Resource(void* module, std::string name)
{
    return Complete(Holding(Kind::ResourceName, name, ExportedBitmap(module, name)), PictureType::Bmp);
}

ImageDataSource::Ptr ImageDataSource::Resource(void* module, std::uint16_t id)
{
    const auto source = Holding(Kind::ResourceId, {}, ExportedBitmap(module, std::to_string(id)));
    source->resourceId = id;
    return Complete(source, PictureType::Bmp, Hex(id));
}

std::string ImageDataSource::GetKey() const
{
    if (kind == Kind::ResourceName) return "RN|" + name;
    if (kind == Kind::ResourceId) return "RI|" + Hex(resourceId);
    return name.empty() ? (kind == Kind::Dib ? "HD|" : "SM|") + Hex(GetChecksum().value_or(0)) : name;
}

std::string ImageDataSource::Read(std::int64_t limit) const
{
    if (HoldsItsBytes()) return bytes.substr(0, limit);
    if (kind == Kind::File) return ReadFile(limit);
    RfwFileStream container(block.container, RfwFileStream::Mode::Peek);
    return ReadPictureBlock(container, block.offset, block.checksum);
}

std::optional<std::uint32_t> ImageDataSource::GetChecksum() const
{
    if (checksum < 0) {
        const std::string data = Read();
        if (data.empty()) return std::nullopt;
        checksum = Crc32Update(data);
    }
    return std::uint32_t(checksum);
}

ImageDataSource::Ptr ImageDataSource::Complete(
    std::shared_ptr<ImageDataSource> source, PictureType type, std::string_view place)
{
    if (type == PictureType::Detect) {
        type = PictureTypeFromName(source->name);
        if (type == PictureType::None) type = PictureTypeFromContent(source->Read());
    }
    source->type = type;
    source->identity = Hex(int(source->kind) << 8 | int(type)) + ' ' + Hex(std::hash<std::string>()(source->bytes));
    source->identity.append(1, ' ').append(place).append(1, '\0').append(source->name);
    return source;
}

std::shared_ptr<ImageDataSource> ImageDataSource::Holding(Kind kind, std::string name, std::string bytes)
{
    auto source = std::make_shared<ImageDataSource>(kind, std::move(name));
    source->bytes = std::move(bytes);
    return source;
}

std::string ImageDataSource::ReadFile(std::int64_t limit) const
{
    RfwFileStream file(name, RfwFileStream::Mode::Peek);
    if (file.GetSize() > INT32_MAX) return {};
    std::string data(std::min(file.GetSize(), limit), '\0');
    file.Read(data.data(), data.size());
    if (!file.IsGood() || HasChanged()) return {};
    return data;
}

bool ImageDataSource::HasChanged() const { return kind == Kind::File && StampOf(name) != fileStamp; }

void WritePictureBlock(RfwStream& stream, std::string_view bytes, bool compressed)
{
    stream.WriteByte(blockKind);
    stream.WriteByte(compressed);
    if (compressed) return RfwCompressedStream(stream, RfwCompressedStream::Mode::Compress).WriteText(bytes);
    stream.WriteInt64(std::ssize(bytes));
    stream.WriteText(bytes);
}

std::string ReadPictureBlock(RfwStream& stream, std::int64_t offset, std::uint32_t checksum)
{
    if (offset <= 0 || offset >= stream.GetSize()) return {};
    stream.SeekSet(offset);
    if (stream.ReadByte() != blockKind) return {};
    std::optional<RfwCompressedStream> unpacked;
    if (stream.ReadByte()) unpacked.emplace(stream, RfwCompressedStream::Mode::Decompress);
    const std::int64_t size = unpacked ? unpacked->GetSize() : stream.ReadInt64();
    if (size > INT32_MAX) return {};
    std::string bytes = (unpacked ? *unpacked : stream).ReadText(size);
    if (Crc32Update(bytes) != checksum) return {};
    return bytes;
}

}

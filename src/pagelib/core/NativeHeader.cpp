#include "pagelib/core/NativeHeader.h"
#include "pagelib/base/Crc32.h"
#include "pagelib/core/DocData.h"

namespace tyx {

namespace {

constexpr std::uint32_t firstMagic = 0x24061967, secondMagic = 0x23061967, lengthMask = 0xFFA5AA5A;
constexpr int checksumAt = 4, checkedFrom = 12;
enum FileFlag { ExportsNonPrintable = 8, Compressed = 16, FineRendering = 256 };
constexpr int landscapeInVersion0 = 1 << 13;

std::uint32_t Checksum(RfwStream& stream, std::uint32_t length)
{
    stream.SeekSet(checkedFrom);
    return Crc32Update(stream.ReadText(length));
}

void ReadOptions(NativeHeader& header, RfwStream& stream, const StoredFormat& format)
{
    DocSettings& settings = header.settings;
    stream.ReadText(6);
    settings.gradientPrint = stream.ReadByte();
    settings.gradientPrintColor = stream.ReadInt32();
    settings.previewControl = stream.ReadInt32();
    settings.reservedOption = stream.ReadByte();
    settings.pageScrollerTracking = stream.ReadByte();
    settings.previewWithScrollers = stream.ReadByte();
    settings.paperView = stream.ReadByte();
    settings.printPositionMode = stream.ReadInt32();
    settings.printOffset = format.ReadPoint(stream);
    const int flags = stream.ReadInt32();
    header.exportsNonPrintable = flags & ExportsNonPrintable;
    header.compressed = flags & Compressed;
    header.coarseRendering = !(flags & FineRendering);
    stream.ReadText(8);
    header.layoutFlags = stream.ReadInt32();
    stream.ReadText(12);
}

}

void NativeHeader::TakeFrom(const DocData& document)
{
    settings = document.settings;
    coarseRendering = document.coarseRendering;
    exportsNonPrintable = document.exportOptions.nonPrintableObjects;
    layoutFlags = document.layout.flags;
}

void NativeHeader::ApplyTo(DocData& document) const
{
    document.TakeSettings(settings);
    if (version == 0) document.landscape = landscape;
    document.coarseRendering |= coarseRendering;
    document.exportOptions.nonPrintableObjects |= exportsNonPrintable;
    document.layout.flags = TyxLayout::MergedFlags(document.layout.flags, layoutFlags);
}

TyxError NativeHeader::Read(RfwStream& stream)
{
    stream.SeekSet(0);
    const std::uint32_t fromMagic = std::uint32_t(stream.ReadInt32()) - firstMagic;
    if (fromMagic > currentVersion) return TyxError::BadFormat;
    version = int(fromMagic);
    if (version >= 2) {
        const std::uint32_t checksum = stream.ReadInt32();
        checksumLength = stream.ReadInt32() ^ lengthMask;
        if (Checksum(stream, checksumLength) != checksum || !stream.IsGood()) return TyxError::Failed;
        stream.SeekSet(checkedFrom);
    }

    const StoredFormat format{version, level};
    pageCount = stream.ReadInt32();
    firstPage = format.ReadOffset(stream);
    lastPage = format.ReadOffset(stream);
    settings.outRect = format.ReadRect(stream);
    settings.pageSize = {format.ReadLength(stream), format.ReadLength(stream)};
    landscape = stream.ReadInt32() & landscapeInVersion0;
    if (version == 0) {
        level = 1000;
        coarseRendering = true;
    } else {
        if (std::uint32_t(stream.ReadInt32()) != secondMagic) return TyxError::BadFormat;
        level = stream.ReadInt32();
        if (std::uint32_t(level) > currentLevel) return TyxError::BadFormat;
        ReadOptions(*this, stream, format);
    }
    if (version == currentVersion) dictionary = stream.ReadInt64();
    return stream.IsGood() && pageCount >= 0 ? TyxError::None : TyxError::ReadFailed;
}

void NativeHeader::Write(RfwStream& stream) const
{
    const auto reserved = [&](std::size_t count) { stream.WriteText(std::string(count, '\0')); };
    stream.SeekSet(0);
    stream.WriteInt32(firstMagic + currentVersion);
    stream.WriteInt32(0);
    stream.WriteInt32(checksumLength ^ lengthMask);
    stream.WriteInt32(pageCount);
    stream.WriteInt64(firstPage);
    stream.WriteInt64(lastPage);
    stream.WriteRect(settings.outRect);
    stream.WriteInt32(settings.pageSize.width);
    stream.WriteInt32(settings.pageSize.height);
    reserved(4);
    stream.WriteInt32(secondMagic);
    stream.WriteInt32(currentLevel);
    reserved(6);
    stream.WriteByte(settings.gradientPrint);
    stream.WriteInt32(settings.gradientPrintColor);
    stream.WriteInt32(settings.previewControl);
    stream.WriteByte(settings.reservedOption);
    stream.WriteByte(settings.pageScrollerTracking);
    stream.WriteByte(settings.previewWithScrollers);
    stream.WriteByte(settings.paperView);
    stream.WriteInt32(settings.printPositionMode);
    stream.WriteInt32(settings.printOffset.x);
    stream.WriteInt32(settings.printOffset.y);
    stream.WriteInt32((exportsNonPrintable ? ExportsNonPrintable : 0) | (compressed ? Compressed : 0) |
                      (coarseRendering ? 0 : FineRendering));
    reserved(8);
    stream.WriteInt32(layoutFlags);
    reserved(12);
    stream.WriteInt64(dictionary);
}

void NativeHeader::WriteChecksum(RfwStream& stream) const
{
    const std::uint32_t checksum = Checksum(stream, checksumLength);
    stream.SeekSet(checksumAt);
    stream.WriteInt32(checksum);
}

}

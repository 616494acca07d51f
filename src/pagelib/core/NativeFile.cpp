#include "pagelib/core/NativeFile.h"
#include "pagelib/base/RfwCompressedStream.h"
#include "pagelib/base/RfwMemoryStream.h"
#include "pagelib/core/DocData.h"
#include "pagelib/core/objects/ObjectStream.h"
#include <unordered_set>

namespace tyx {

namespace {

constexpr int nextPageAt = 8, firstBlockAt = 64; // in a page record
constexpr int usedAt = 8, nextBlockAt = 16, blockHeaderSize = 24;
constexpr int roomToGrow = 128; // so that a page that grows a little is rewritten in place

void ReadPageFields(TyxPage& page, RfwStream& stream, const NativeHeader& header)
{
    const StoredFormat format{header.version, header.level};
    format.ReadOffset(stream);
    format.ReadOffset(stream);
    page.outRect = format.ReadRect(stream);
    page.lastPosition = format.ReadRect(stream);
    page.landscape = header.landscape;
    page.size = header.settings.pageSize;
    if (header.version == 0) return;
    page.landscape = stream.ReadInt32() & 1;
    page.size = {format.ReadLength(stream), format.ReadLength(stream)};
    page.SetPaperBin(stream.ReadInt32());
}

void WritePageFields(const TyxPage& page, RfwStream& stream)
{
    stream.WriteRect(page.outRect);
    stream.WriteRect(page.lastPosition);
    stream.WriteInt32(page.landscape);
    stream.WriteInt32(page.size.width);
    stream.WriteInt32(page.size.height);
    stream.WriteInt32(page.paperBin);
}

}

TyxError NativeFile::Open(const std::string& path, bool onlyToRead)
{
    readOnly = onlyToRead;
    ownFile = std::make_unique<RfwFileStream>(path, readOnly ? RfwFileStream::Mode::Read : RfwFileStream::Mode::Update);
    if (ownFile->IsInUse()) return TyxError::FileInUse;
    if (!readOnly && ownFile->GetSize() == 0) return OpenWrite(*ownFile);
    const TyxError error = OpenRead(*ownFile);
    // Its host crashed before it had stored a page: without one there is no room for a checksum.
    const bool isUnused = error == TyxError::Failed && header.IsCurrent() && ownFile->GetSize() == NativeHeader::size;
    if (!isUnused || readOnly) return error;
    ownFile->SetGood(true);
    return OpenWrite(*ownFile);
}

TyxError NativeFile::OpenRead(RfwStream& source)
{
    stream = &source;
    if (!stream->IsGood()) return TyxError::CannotOpen;
    header.settings = document.settings; // for what the oldest files do not hold
    if (const TyxError error = header.Read(*stream); error != TyxError::None) return error;
    if (header.version == NativeHeader::currentVersion)
        dictionary.emplace(*stream, ownFile ? ownFile->GetLastingPath() : "");
    return FindPages() && (!dictionary || dictionary->Read(header.dictionary)) ? TyxError::None : TyxError::ReadFailed;
}

TyxError NativeFile::OpenWrite(RfwStream& target)
{
    stream = &target;
    if (!stream->IsGood()) return TyxError::CannotCreate;
    dictionary.emplace(*stream, ownFile ? ownFile->GetLastingPath() : "");
    header.TakeFrom(document);
    header.compressed = document.exportOptions.compression != 0;
    header.Write(*stream);
    stream->Truncate();
    return Flush();
}

TyxError NativeFile::Complete()
{
    stream->SetGood(true);
    dictionary->Flush(header.dictionary);
    header.pageCount = int(offsets.size() - std::ranges::count(offsets, 0));
    header.firstPage = NeighboursOf(0).second;
    header.lastPage = NeighboursOf(GetPageCount() + 1).first;
    header.Write(*stream);
    header.WriteChecksum(*stream);
    stream->SeekEnd();
    return Flush();
}

std::optional<TyxPage> NativeFile::ReadPage(int number)
{
    TyxPage page;
    stream->SetGood(true);
    stream->SeekSet(offsets[number - 1]);
    ReadPageFields(page, *stream, header);

    const bool inBlocks = header.version == NativeHeader::currentVersion;
    const std::string data = inBlocks ? ReadBlocks(stream->Tell()) : std::string();
    RfwStaticMemoryStream blocks(data);
    std::optional<RfwCompressedStream> unpacked;
    if (inBlocks && header.compressed) unpacked.emplace(blocks, RfwCompressedStream::Mode::Decompress);
    RfwStream& records = unpacked ? *unpacked : inBlocks ? blocks : *stream;
    page.objects = ReadObjects(ContextOf(records));
    if (!stream->IsGood() || !records.IsGood()) return std::nullopt;

    if (!page.objects.empty()) page.lastPosition = page.objects.back()->rect;
    return page;
}

void NativeFile::InsertPage(int number) { offsets.insert(offsets.begin() + number - 1, 0); }

TyxError NativeFile::WritePage(int number, const TyxPage& page)
{
    if (IsReadOnly()) return TyxError::WriteFailed;
    RfwMemoryStream plain, packed;
    WriteObjects(page.objects, ContextOf(plain));
    if (header.compressed)
        RfwCompressedStream(packed, RfwCompressedStream::Mode::Compress).WriteText(plain.GetBuffer());
    if (!plain.IsGood() || !packed.IsGood()) return TyxError::WriteFailed;
    const std::string_view data = (header.compressed ? packed : plain).GetBuffer();

    const bool isNew = offsets[number - 1] == 0;
    const std::int64_t offset = isNew ? stream->GetSize() : offsets[number - 1];
    const auto [previous, next] = NeighboursOf(number);
    stream->SetGood(true);
    stream->SeekSet(offset);
    stream->WriteInt64(previous);
    stream->WriteInt64(next);
    WritePageFields(page, *stream);
    if (isNew) AppendBlock(data);
    dictionary->WriteDelayedObjects(); // so that a full disk leaves an older page as it was
    if (!isNew) RewriteBlocks(offset + firstBlockAt, data);
    if (Flush() != TyxError::None) return TyxError::WriteFailed; // before its neighbours point at it

    offsets[number - 1] = offset;
    Link(previous, offset);
    Link(offset, next);
    return Flush();
}

TyxError NativeFile::RemovePage(int number)
{
    stream->SetGood(true);
    const auto [previous, next] = NeighboursOf(number);
    Link(previous, next);
    const TyxError error = Flush();
    if (error == TyxError::None) offsets.erase(offsets.begin() + number - 1);
    return error;
}

StreamContext NativeFile::ContextOf(RfwStream& records)
{
    return {GetFormat(), records, document, dictionary ? &*dictionary : nullptr, GetName()};
}

bool NativeFile::FindPages()
{
    if (header.firstPage == 0) return header.pageCount <= 1; // its only page was never written
    std::unordered_set<std::int64_t> seen{0};
    for (std::int64_t offset = header.firstPage; GetPageCount() < header.pageCount;) {
        if (!seen.insert(offset).second || offset > stream->GetSize()) return false;
        offsets.push_back(offset);
        stream->SeekSet(offset);
        GetFormat().ReadOffset(*stream);
        offset = GetFormat().ReadOffset(*stream);
        if (!stream->IsGood()) return false;
    }
    return true;
}

// Blocks do not overlap, so together they fit the file: that also ends a chain that runs in a circle.
std::vector<NativeFile::Block> NativeFile::FindBlocks(std::int64_t first)
{
    std::vector<Block> blocks;
    std::int64_t room = stream->GetSize();
    for (std::int64_t offset = first; offset != 0 && stream->IsGood();) {
        stream->SeekSet(std::min(offset, stream->GetSize()));
        const Block block{offset, stream->ReadInt64(), stream->ReadInt64()};
        offset = stream->ReadInt64();
        room -= blockHeaderSize;
        if (block.used < 0 || block.used > block.capacity || block.capacity > std::min(room, stream->BytesLeft()))
            stream->SetGood(false);
        else room -= block.capacity;
        blocks.push_back(block);
    }
    return stream->IsGood() ? blocks : std::vector<Block>();
}

std::string NativeFile::ReadBlocks(std::int64_t first)
{
    std::string data;
    for (const Block& block : FindBlocks(first)) {
        stream->SeekSet(block.offset + blockHeaderSize);
        data += stream->ReadText(block.used);
    }
    return data;
}

// Blocks that are no longer needed stay as they are: a reader stops at the end of the objects.
void NativeFile::RewriteBlocks(std::int64_t first, std::string_view data)
{
    const std::vector<Block> blocks = FindBlocks(first);
    if (blocks.empty()) return;
    std::size_t capacity = 0;
    for (const Block& block : blocks) capacity += block.capacity;
    if (data.size() > capacity) { // first, so that a full disk leaves the page as it was
        const std::int64_t added = stream->GetSize();
        AppendBlock(data.substr(capacity));
        if (Flush() != TyxError::None) return;
        stream->SeekSet(blocks.back().offset + nextBlockAt);
        stream->WriteInt64(added);
    }
    for (const Block& block : blocks) {
        const std::string_view part = data.substr(0, block.capacity);
        stream->SeekSet(block.offset + usedAt);
        stream->WriteInt64(std::ssize(part));
        stream->SeekSet(block.offset + blockHeaderSize);
        stream->WriteText(part);
        data.remove_prefix(part.size());
        if (data.empty()) return;
    }
}

void NativeFile::AppendBlock(std::string_view data)
{
    stream->SeekEnd();
    stream->WriteInt64(std::ssize(data) + roomToGrow);
    stream->WriteInt64(std::ssize(data));
    stream->WriteInt64(0);
    stream->WriteText(data);
    stream->WriteText(std::string(roomToGrow, '\0'));
}

std::pair<std::int64_t, std::int64_t> NativeFile::NeighboursOf(int number) const
{
    std::int64_t previous = 0, next = 0;
    for (int before = number - 1; before >= 1 && !previous; --before) previous = offsets[before - 1];
    for (int after = number + 1; after <= GetPageCount() && !next; ++after) next = offsets[after - 1];
    return {previous, next};
}

void NativeFile::Link(std::int64_t previous, std::int64_t next)
{
    if (previous) {
        stream->SeekSet(previous + nextPageAt);
        stream->WriteInt64(next);
    }
    if (next) {
        stream->SeekSet(next);
        stream->WriteInt64(previous);
    }
}

TyxError NativeFile::Flush() { return stream->Flush() ? TyxError::None : TyxError::WriteFailed; }

}

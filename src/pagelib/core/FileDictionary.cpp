#include "pagelib/core/FileDictionary.h"
#include "pagelib/base/Ascii.h"
#include "pagelib/base/RfwCompressedStream.h"
#include "pagelib/base/RfwMemoryStream.h"
#include "pagelib/core/objects/TyxObject.h"
#include <utility>

namespace tyx {

static constexpr int nextRecordAt = 10, recordHeadSize = 18;

bool FileDictionary::Read(std::int64_t record)
{
    while (record != 0) {
        if (record < 0 || record >= stream.GetSize()) return false;
        stream.SeekSet(record);
        if (TyxObjectKind(stream.ReadByte()) != TyxObjectKind::FileDictionaryObject) break;
        stream.ReadText(nextRecordAt - 1);
        lastRecord = std::exchange(record, stream.ReadInt64());
        RfwCompressedStream entries(stream, RfwCompressedStream::Mode::Decompress);
        while (entries.IsGood() && entries.BytesLeft() > 0) {
            const Node node{
                entries.ReadInt32(), entries.ReadInt64(), entries.ReadString(), std::uint32_t(entries.ReadInt32())};
            if (!FindNode(node.name, node.key)) nodes.emplace(node.key, node);
        }
        // A record is added at the end of the file: a link that leads back is part of a circle.
        if (!entries.Finish() || (record != 0 && record < stream.Tell())) return false;
    }
    return stream.IsGood();
}

ImageDataSource::Ptr FileDictionary::GetSource(
    std::string_view storedName, std::uint32_t key, std::string name, PictureType type)
{
    Node* node = FindNode(storedName, key);
    if (!node) node = FindNode({}, key); // it may be listed under a path of the machine that wrote it
    if (!node) return nullptr;
    if (!container.empty()) return ImageDataSource::Embedded(std::move(name), type, {container, node->offset, key});

    if (node->inMemory) return node->inMemory;
    node->inMemory = ImageDataSource::InMemory(std::move(name), type, ReadPictureBlock(stream, node->offset, key));
    stream.SetGood(true); // a damaged picture costs no page
    return node->inMemory;
}

std::optional<std::uint32_t> FileDictionary::Add(
    const std::string& storedName, const ImageDataSource& source, bool compressed)
{
    const std::optional<std::uint32_t> key = source.GetChecksum();
    if (!key || FindNode(storedName, *key)) return key;
    std::string bytes = source.Read();
    if (bytes.empty()) return std::nullopt;
    Node& node = nodes.emplace(*key, Node{int(TyxObjectKind::Picture), 0, storedName, *key})->second;
    delayed.push_back({&node, std::move(bytes), compressed});
    return key;
}

// What the disk refuses goes on waiting, as its page does.
void FileDictionary::WriteDelayedObjects()
{
    std::erase_if(delayed, [this](const Delayed& object) {
        if (!stream.Flush()) return false;
        stream.SeekEnd();
        const std::int64_t offset = stream.Tell();
        WritePictureBlock(stream, object.bytes, object.compressed);
        if (!stream.Flush()) return false;
        object.node->offset = offset;
        unlisted.push_back(object.node);
        return true;
    });
}

void FileDictionary::Flush(std::int64_t& firstRecord)
{
    if (unlisted.empty()) return;
    RfwMemoryStream packed;
    RfwCompressedStream entries(packed, RfwCompressedStream::Mode::Compress);
    for (const Node* node : unlisted) {
        entries.WriteInt32(node->kind);
        entries.WriteInt64(node->offset);
        entries.WriteString(node->name);
        entries.WriteInt32(node->key);
    }
    if (!entries.Finish()) return stream.SetGood(false);

    const std::int64_t record = stream.GetSize();
    stream.SeekEnd();
    stream.WriteInt16(std::int16_t(TyxObjectKind::FileDictionaryObject));
    stream.WriteInt64(recordHeadSize + packed.GetSize() + 2);
    stream.WriteInt64(0);
    stream.WriteText(packed.GetBuffer());
    if (!stream.Flush()) return; // before the chain leads to it
    if (lastRecord == 0) firstRecord = record;
    else {
        stream.SeekSet(lastRecord + nextRecordAt);
        stream.WriteInt64(record);
    }
    lastRecord = record;
    unlisted.clear();
}

FileDictionary::Node* FileDictionary::FindNode(std::string_view name, std::uint32_t key)
{
    for (auto [entry, end] = nodes.equal_range(key); entry != end; ++entry)
        if (Node& node = entry->second; name.empty() || node.name.empty() || EqualIgnoringCase(node.name, name))
            return &node;
    return nullptr;
}

}

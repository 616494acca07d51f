#pragma once
#include "pagelib/devices/pictures/ImageDataSource.h"
#include <unordered_map>
#include <vector>

namespace tyx {

/// The pictures that a native file holds, each once. A page names one by its name and by a key, which is the checksum
/// of its bytes. The entries stand in a chain of records, one for each time that the file got new ones.
class FileDictionary {
public:
    /// A `container` is a path that keeps leading to the file: its pictures are then not copied into memory.
    FileDictionary(RfwStream& stream, std::string container) : stream(stream), container(std::move(container)) {}

    bool Read(std::int64_t firstRecord);
    /// Null when there is no such entry. The source goes by `name`.
    ImageDataSource::Ptr GetSource(std::string_view storedName, std::uint32_t key, std::string name, PictureType type);

    /// Answers the key, or none when the picture's bytes are gone. They wait for WriteDelayedObjects.
    std::optional<std::uint32_t> Add(const std::string& storedName, const ImageDataSource& source, bool compressed);
    void WriteDelayedObjects();
    void Flush(std::int64_t& firstRecord); // of the file's header

private:
    struct Node {
        int kind = 0;
        std::int64_t offset = 0; // 0 while it waits
        std::string name;
        std::uint32_t key = 0;
        ImageDataSource::Ptr inMemory{}; // once it was read
    };
    struct Delayed {
        Node* node;
        std::string bytes;
        bool compressed;
    };
    Node* FindNode(std::string_view name, std::uint32_t key);

    RfwStream& stream;
    std::string container;
    std::unordered_multimap<std::uint32_t, Node> nodes; // by key
    std::vector<Delayed> delayed;
    std::vector<const Node*> unlisted; // in the file, but in none of its records
    std::int64_t lastRecord = 0;
};

}

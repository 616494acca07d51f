#pragma once
#include "pagelib/base/RfwStream.h"
#include "pagelib/devices/pictures/PictureType.h"
#include <atomic>
#include <memory>
#include <optional>

namespace tyx {

/// Where the bytes of a picture are. A source never changes, and any thread may read it. Those of a file stay there
/// until they are needed; all others are copied.
class ImageDataSource {
public:
    enum class Kind { File = 1, Embedded, InMemory, Dib = 5, ResourceName, ResourceId };
    using Ptr = std::shared_ptr<const ImageDataSource>;

    struct Block {
        std::string container; // a native file
        std::int64_t offset = 0;
        std::uint32_t checksum = 0;
    };

    static Ptr File(const std::string& path, PictureType type = PictureType::Detect);
    static Ptr Embedded(std::string name, PictureType type, Block block);
    static Ptr InMemory(std::string name, PictureType type, std::string bytes);
    static Ptr Dib(const void* packed);
    /// The packed DIB that a module from dlopen, or else the program, exports as BITMAP_LOGO or BITMAP_12.
    static Ptr Resource(void* module, std::string name);
    static Ptr Resource(void* module, std::uint16_t id);

    Kind GetKind() const { return kind; }
    bool IsResource() const { return kind == Kind::ResourceName || kind == Kind::ResourceId; }
    bool HoldsItsBytes() const { return kind != Kind::File && kind != Kind::Embedded; }
    PictureType GetType() const { return type; }
    const std::string& GetName() const { return name; } // a whole path, the host's name for it, or none
    int GetResourceId() const { return resourceId; }
    std::string GetKey() const;                                 // the name under which files embed it; never empty
    const std::string& GetIdentity() const { return identity; } // the same for sources of the same picture

    /// Empty when they are gone, as are those of a file that has changed. With a limit, there may be only so many.
    std::string Read(std::int64_t limit = INT32_MAX) const;
    std::optional<std::uint32_t> GetChecksum() const;
    bool HasChanged() const; // its file is gone, or no longer as it was

    ImageDataSource(Kind kind, std::string name) : kind(kind), name(std::move(name)) {} // for the functions above

private:
    static Ptr Complete(std::shared_ptr<ImageDataSource> source, PictureType type, std::string_view place = {});
    static std::shared_ptr<ImageDataSource> Holding(Kind kind, std::string name, std::string bytes);
    std::string ReadFile(std::int64_t limit) const;

    Kind kind;
    PictureType type = PictureType::None;
    std::string name, identity, bytes, fileStamp;
    Block block;
    int resourceId = 0;
    mutable std::atomic<std::int64_t> checksum = -1;
};

// A picture's bytes as a native file holds them. Those that do not have the checksum are read as none.
void WritePictureBlock(RfwStream& stream, std::string_view bytes, bool compressed);
std::string ReadPictureBlock(RfwStream& stream, std::int64_t offset, std::uint32_t checksum);

}

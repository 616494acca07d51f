#pragma once
#include <string>
#include <string_view>
#include <zlib.h>

namespace tyx {

/// Deflates what it is given as far as can be, without a header, and keeps what a zip archive tells of it.
class Deflater {
public:
    Deflater();
    Deflater(const Deflater&) = delete;
    ~Deflater() { deflateEnd(&stream); }

    /// After Z_SYNC_FLUSH the bytes of another deflater can follow; Z_FINISH ends the data.
    void Add(std::string_view plain, int flush = Z_NO_FLUSH);

    std::string bytes;
    std::size_t plainSize = 0;
    uLong checksum = 0;

private:
    z_stream stream{};
};

}

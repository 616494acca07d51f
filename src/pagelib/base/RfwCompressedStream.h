#pragma once
#include "pagelib/base/RfwSubStream.h"
#include <memory>
#include <optional>

struct z_stream_s;

namespace tyx {

/// Compresses with zlib what is written to it, behind a header of 32 bytes that gives both sizes; or gives back what a
/// parent holds in that form. Position and size count the plain bytes; a seek only skips forward while reading.
/// Leave the parent alone until the stream is finished.
class RfwCompressedStream : public RfwFilterStream {
public:
    enum class Mode { Compress, Decompress };
    RfwCompressedStream(RfwStream& parent, Mode mode);
    ~RfwCompressedStream() override; // finishes

    /// Leaves the parent behind the compressed bytes and answers their count, 0 on failure.
    std::int64_t Finish();

    std::size_t Read(void* bytes, std::size_t count) override;
    std::size_t Write(const void* bytes, std::size_t count) override;
    std::int64_t Tell() const override;
    std::int64_t GetSize() const override { return std::max(plainSize, Tell()); }
    void SeekSet(std::int64_t position) override;

private:
    void ReadHeader();
    void WriteHeader();
    void Deflate(int flush);

    Mode mode;
    std::int64_t start, plainSize = 0;
    std::unique_ptr<z_stream_s> zlib;
    std::optional<RfwSubStream> packed;
    bool finished = false;
    unsigned char buffer[16384];
};

}

#include "pagelib/base/RfwCompressedStream.h"
#include <utility>
#define ZLIB_CONST
#include <zlib.h>

namespace tyx {

constexpr std::uint32_t magic = 0x97190725, version = 1;

RfwCompressedStream::RfwCompressedStream(RfwStream& parent, Mode mode)
    : RfwFilterStream(parent), mode(mode), start(parent.Tell()), zlib(std::make_unique<z_stream>())
{
    if (mode == Mode::Decompress) ReadHeader();
    else WriteHeader();
    const int status =
        mode == Mode::Decompress ? inflateInit(zlib.get()) : deflateInit(zlib.get(), Z_DEFAULT_COMPRESSION);
    if (status != Z_OK) Fail();
}

RfwCompressedStream::~RfwCompressedStream()
{
    Finish();
    (mode == Mode::Decompress ? inflateEnd : deflateEnd)(zlib.get());
}

std::int64_t RfwCompressedStream::Finish()
{
    if (!std::exchange(finished, true) && IsGood()) {
        if (packed) packed->SeekEnd();
        else {
            Deflate(Z_FINISH);
            const std::int64_t end = parent.Tell();
            parent.SeekSet(start);
            WriteHeader();
            parent.SeekSet(end);
        }
    }
    return !IsGood() ? 0 : packed ? packed->GetSize() : std::int64_t(zlib->total_out);
}

std::size_t RfwCompressedStream::Read(void* bytes, std::size_t count)
{
    if (!packed || finished || !IsGood()) return Fail();
    zlib->next_out = static_cast<Bytef*>(bytes);
    zlib->avail_out = uInt(count);
    for (int status = Z_OK; zlib->avail_out > 0 && status == Z_OK;) {
        if (zlib->avail_in == 0) {
            zlib->avail_in = uInt(packed->Read(buffer, sizeof buffer));
            zlib->next_in = buffer;
        }
        status = inflate(zlib.get(), Z_NO_FLUSH);
        if (status != Z_OK && status != Z_STREAM_END) Fail();
    }
    if (zlib->avail_out > 0) Fail();
    return count - zlib->avail_out;
}

std::size_t RfwCompressedStream::Write(const void* bytes, std::size_t count)
{
    if (packed || finished || !IsGood() || count > UINT32_MAX) return Fail();
    zlib->next_in = static_cast<const Bytef*>(bytes);
    zlib->avail_in = uInt(count);
    Deflate(Z_NO_FLUSH);
    return count - zlib->avail_in;
}

std::int64_t RfwCompressedStream::Tell() const { return mode == Mode::Decompress ? zlib->total_out : zlib->total_in; }

void RfwCompressedStream::SeekSet(std::int64_t position)
{
    char skipped[4096];
    if (position < Tell()) Fail();
    while (IsGood() && Tell() < position) Read(skipped, std::min<std::int64_t>(position - Tell(), sizeof skipped));
}

void RfwCompressedStream::ReadHeader()
{
    if (std::uint32_t(parent.ReadInt32()) != magic || std::uint32_t(parent.ReadInt32()) > version) Fail();
    plainSize = parent.ReadInt64();
    const std::int64_t packedSize = parent.ReadInt64();
    parent.ReadInt64();
    packed.emplace(parent, packedSize);
}

void RfwCompressedStream::WriteHeader()
{
    parent.WriteInt32(magic);
    parent.WriteInt32(version);
    parent.WriteInt64(zlib->total_in);
    parent.WriteInt64(zlib->total_out);
    parent.WriteInt64(0);
}

void RfwCompressedStream::Deflate(int flush)
{
    do {
        zlib->next_out = buffer;
        zlib->avail_out = sizeof buffer;
        if (deflate(zlib.get(), flush) == Z_STREAM_ERROR) Fail();
        parent.Write(buffer, sizeof buffer - zlib->avail_out);
    } while (zlib->avail_out == 0 && IsGood());
}

}

#include "pagelib/export/odt/Deflater.h"
#include <new>

namespace tyx {

Deflater::Deflater()
{
    constexpr int usualMemoryLevel = 8;
    if (deflateInit2(&stream, Z_BEST_COMPRESSION, Z_DEFLATED, -MAX_WBITS, usualMemoryLevel, Z_DEFAULT_STRATEGY) != Z_OK)
        throw std::bad_alloc();
}

void Deflater::Add(std::string_view plain, int flush)
{
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(plain.data()));
    stream.avail_in = uInt(plain.size());
    plainSize += plain.size();
    if (!plain.empty()) checksum = crc32(checksum, stream.next_in, stream.avail_in); // a null text would reset it
    do {
        char buffer[16384];
        stream.next_out = reinterpret_cast<Bytef*>(buffer);
        stream.avail_out = sizeof buffer;
        deflate(&stream, flush);
        bytes.append(buffer, sizeof buffer - stream.avail_out);
    } while (stream.avail_out == 0);
}

}

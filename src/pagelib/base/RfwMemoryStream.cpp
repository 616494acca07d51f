#include "pagelib/base/RfwMemoryStream.h"

namespace tyx {

std::size_t RfwStaticMemoryStream::Read(void* target, std::size_t count)
{
    const std::size_t read = bytes.copy(static_cast<char*>(target), count, position);
    position += read;
    if (read < count) Fail();
    return read;
}

void RfwStaticMemoryStream::SeekSet(std::int64_t to)
{
    if (to < 0 || to > GetSize()) Fail();
    else position = to;
}

std::size_t RfwMemoryStream::Write(const void* source, std::size_t count)
{
    if (!GrowTo(position + count)) return Fail();
    std::copy_n(static_cast<const char*>(source), count, storage.data() + position);
    position += count;
    return count;
}

void RfwMemoryStream::SeekSet(std::int64_t to)
{
    GrowTo(to);
    RfwStaticMemoryStream::SeekSet(to);
}

void RfwMemoryStream::Truncate() { bytes = storage.erase(position); }

bool RfwMemoryStream::GrowTo(std::int64_t size)
{
    if (size > INT32_MAX) return false;
    try {
        if (size > std::ssize(storage)) storage.resize(size);
    } catch (const std::bad_alloc&) {
        return false;
    }
    bytes = storage;
    return true;
}

}

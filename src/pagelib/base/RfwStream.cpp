#include "pagelib/base/RfwStream.h"

namespace tyx {

constexpr std::int64_t blockSize = 16384;

void RfwStream::SeekCur(std::int64_t offset)
{
    std::int64_t position;
    SeekSet(__builtin_add_overflow(Tell(), offset, &position) ? -1 : position);
}

void RfwStream::WriteString(std::string_view text)
{
    WriteInt32(std::int32_t(text.size()));
    WriteText(text);
}

std::string RfwStream::ReadText(std::int64_t count)
{
    if (count < 0) Fail();
    std::string text;
    while (std::ssize(text) < count && IsGood()) {
        const std::size_t before = text.size();
        text.resize(std::min<std::int64_t>(count, before + blockSize));
        Read(text.data() + before, text.size() - before);
    }
    return IsGood() ? text : std::string();
}

bool RfwStream::CopyFrom(RfwStream& source, std::int64_t count)
{
    char block[blockSize];
    for (; count > 0 && IsGood() && source.IsGood(); count -= blockSize)
        Write(block, source.Read(block, std::min(count, blockSize)));
    return IsGood() && source.IsGood();
}

std::size_t RfwStream::Fail()
{
    SetGood(false);
    return 0;
}

}

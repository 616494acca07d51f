#pragma once
#include "pagelib/base/RfwFilterStream.h"

namespace tyx {

/// The next bytes of a parent, to be read as a stream of their own. Not good when the parent has fewer.
class RfwSubStream : public RfwFilterStream {
public:
    RfwSubStream(RfwStream& parent, std::int64_t length) : RfwFilterStream(parent), start(parent.Tell()), length(length)
    {
        if (length < 0 || length > parent.BytesLeft()) this->length = Fail();
    }

    std::size_t Read(void* bytes, std::size_t count) override
    {
        return parent.Read(bytes, std::min<std::size_t>(count, BytesLeft()));
    }
    std::size_t Write(const void*, std::size_t) override { return Fail(); }
    std::int64_t Tell() const override { return parent.Tell() - start; }
    std::int64_t GetSize() const override { return length; }
    void SeekSet(std::int64_t to) override { parent.SeekSet(to >= 0 && to <= length ? start + to : -1); }

private:
    std::int64_t start, length;
};

}

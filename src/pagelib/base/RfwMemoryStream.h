#pragma once
#include "pagelib/base/RfwStream.h"

namespace tyx {

/// Reads bytes that belong to the caller and outlive it. It cannot be written and never grows.
class RfwStaticMemoryStream : public RfwStream {
public:
    explicit RfwStaticMemoryStream(std::string_view bytes) : bytes(bytes) {}

    std::string_view GetBuffer() const { return bytes; }

    std::size_t Read(void* target, std::size_t count) override;
    std::size_t Write(const void*, std::size_t) override { return Fail(); }
    std::int64_t Tell() const override { return position; }
    std::int64_t GetSize() const override { return std::ssize(bytes); }
    void SeekSet(std::int64_t to) override;

protected:
    std::string_view bytes;
    std::size_t position = 0;
};

/// Owns its bytes, and grows up to 2 GB by a write or, with zeros, by a seek past its end.
class RfwMemoryStream : public RfwStaticMemoryStream {
public:
    RfwMemoryStream() : RfwStaticMemoryStream({}) {}

    std::size_t Write(const void* source, std::size_t count) override;
    void SeekSet(std::int64_t to) override;
    void Truncate() override;

private:
    bool GrowTo(std::int64_t size);

    std::string storage;
};

}

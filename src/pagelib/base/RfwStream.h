#pragma once
#include "pagelib/base/Geometry.h"
#include <bit>
#include <string>
#include <string_view>

namespace tyx {

/// Every byte that the library reads or writes passes through a stream. No operation throws: one that fails makes
/// the stream not good, and it stays so until SetGood. So write or read a whole record, then ask IsGood once.
/// Numbers are little-endian; one that could not be read is 0.
class RfwStream {
public:
    RfwStream() = default;
    RfwStream(const RfwStream&) = delete;
    virtual ~RfwStream() = default;

    virtual std::size_t Read(void* bytes, std::size_t count) = 0; // both answer the count that was moved
    virtual std::size_t Write(const void* bytes, std::size_t count) = 0;
    virtual std::int64_t Tell() const = 0;
    virtual std::int64_t GetSize() const = 0;
    virtual void SeekSet(std::int64_t position) = 0;

    virtual bool IsGood() const { return good; }
    virtual void SetGood(bool isGood) { good = isGood; }
    virtual std::string GetName() const { return {}; } // of a file, its full path
    virtual bool Flush() { return IsGood(); }          // a full disk may show only here
    virtual void Truncate() {}                         // a memory stream drops what lies behind its position

    void SeekCur(std::int64_t offset);
    void SeekEnd(std::int64_t offset = 0) { SeekSet(GetSize() + offset); }
    std::int64_t BytesLeft() const { return std::max<std::int64_t>(GetSize() - Tell(), 0); }

    void WriteByte(std::uint8_t value) { WriteNumber(value); }
    void WriteInt16(std::int16_t value) { WriteNumber(value); }
    void WriteInt32(std::int32_t value) { WriteNumber(value); }
    void WriteInt64(std::int64_t value) { WriteNumber(value); }
    void WriteDouble(double value) { WriteNumber(value); }
    void WritePoint(Point point) { WriteNumber(point); }
    void WriteRect(const Rect& rect) { WriteNumber(rect); }
    void WriteText(std::string_view bytes) { Write(bytes.data(), bytes.size()); }
    void WriteString(std::string_view text); // its length in 32 bits, then its bytes

    std::uint8_t ReadByte() { return ReadNumber<std::uint8_t>(); }
    std::int16_t ReadInt16() { return ReadNumber<std::int16_t>(); }
    std::int32_t ReadInt32() { return ReadNumber<std::int32_t>(); }
    std::int64_t ReadInt64() { return ReadNumber<std::int64_t>(); }
    double ReadDouble() { return ReadNumber<double>(); }
    Rect ReadRect() { return ReadNumber<Rect>(); }
    std::string ReadText(std::int64_t count); // takes no more memory than the bytes that are really there
    std::string ReadString() { return ReadText(ReadInt32()); }

    /// From the source's position on; true when both are good afterwards.
    bool CopyFrom(RfwStream& source) { return CopyFrom(source, source.BytesLeft()); }
    bool CopyFrom(RfwStream& source, std::int64_t count);

protected:
    std::size_t Fail(); // answers 0

private:
    static_assert(std::endian::native == std::endian::little);
    template <class T> void WriteNumber(T value) { Write(&value, sizeof value); }
    template <class T> T ReadNumber()
    {
        T value;
        return Read(&value, sizeof value) == sizeof value ? value : T();
    }

    bool good = true;
};

}

#pragma once
#include <functional>
#include <QIODevice>

/// Reads numbers and bytes from a file of unknown honesty. Whatever lies beyond the end reads as 0 and makes it fail
/// for good (a copy can look ahead without that risk), so a header is read field by field and checked once:
///
///     const int width = in.U16(), height = in.U16();
///     if (in.Failed() || in.Left() < qint64(width) * height) return Fail("corrupted");
class CByteReader {
public:
    explicit CByteReader(QIODevice& device); // its present position becomes position 0
    explicit CByteReader(const QByteArray& bytes) : size(bytes.size()), window(bytes) {}
    bool isBigEndian = false;
    std::function<bool(qint64 position)> mayRead; // asked before the device is; on false its bytes are missing

    quint8 U8() { return next < window.size() ? window.constData()[next++] : Number(1); }
    quint16 U16() { return Number(2); }
    quint32 U32() { return Number(4); }
    qint16 I16() { return U16(); }
    qint32 I32() { return U32(); }
    bool Read(void* to, qint64 count);
    QByteArray Bytes(qint64 count);         // allocates nothing when there are fewer
    qint64 ReadSome(void* to, qint64 most); // for libraries: how many there were; the end is no failure
    QByteArray Peek(qint64 most);           // nor here

    bool Seek(qint64 position);
    bool Skip(qint64 count) { return Seek(Position() + count); }
    qint64 Position() const { return windowStart + next; }
    qint64 Size() const { return size; }
    qint64 Left() const { return size - Position(); }
    bool Failed() const { return failed; }

private:
    quint32 Number(int count);
    bool Fail();
    qint64 ReadDevice(char* to, qint64 count);

    QIODevice* device = nullptr;
    qint64 origin = 0, size = 0;
    QByteArray window; // the bytes from windowStart on; all of them without a device
    qint64 windowStart = 0, next = 0;
    bool failed = false;
};

/// Puts a file together in memory.
struct CByteWriter {
    QByteArray bytes;
    bool isBigEndian = false;

    void U8(quint8 value) { bytes.append(char(value)); }
    void U16(quint16 value) { isBigEndian ? (U8(value >> 8), U8(value)) : (U8(value), U8(value >> 8)); }
    void U32(quint32 value) { isBigEndian ? (U16(value >> 16), U16(value)) : (U16(value), U16(value >> 16)); }
    void Write(const void* from, qint64 count) { bytes.append(static_cast<const char*>(from), count); }
    void Write(QByteArrayView more) { bytes.append(more); }
    void Zeros(qint64 count) { bytes.append(count, 0); }
};

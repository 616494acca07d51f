#include "image/codecs/Bytes.h"

static const qint64 windowSize = 4096;

CByteReader::CByteReader(QIODevice& device)
    : device(&device), origin(device.pos()), size(device.isReadable() ? std::max(device.size() - origin, 0LL) : 0)
{}

bool CByteReader::Fail()
{
    Seek(size);
    failed = true;
    return false;
}

bool CByteReader::Seek(qint64 position)
{
    if (failed) return false;
    if (position < 0 || position > size) return Fail();
    if (position < windowStart || position > windowStart + window.size()) {
        windowStart = position;
        window.resize(0);
    }
    next = position - windowStart;
    return true;
}

qint64 CByteReader::ReadDevice(char* to, qint64 count)
{
    if (mayRead && !mayRead(Position())) return 0;
    const qint64 at = origin + Position();
    return device->pos() == at || device->seek(at) ? std::max(device->read(to, count), 0LL) : 0;
}

qint64 CByteReader::ReadSome(void* to, qint64 most)
{
    most = std::min(most, Left());
    if (most <= 0) return 0;
    char* const bytes = static_cast<char*>(to);
    const qint64 held = std::min(most, window.size() - next), rest = most - held;
    std::copy_n(window.constData() + next, held, bytes);
    next += held;
    if (rest == 0) return held;

    windowStart = Position();
    next = 0;
    if (rest >= windowSize) { // straight to where it is wanted
        window.resize(0);
        const qint64 count = ReadDevice(bytes + held, rest);
        windowStart += count;
        return held + count;
    }
    window.resize(std::min(windowSize, Left()));
    window.resize(ReadDevice(window.data(), window.size()));
    next = std::min<qint64>(rest, window.size());
    std::copy_n(window.constData(), next, bytes + held);
    return held + next;
}

bool CByteReader::Read(void* to, qint64 count) { return (count <= Left() && ReadSome(to, count) == count) || Fail(); }

QByteArray CByteReader::Bytes(qint64 count)
{
    QByteArray bytes(count >= 0 && count <= Left() ? count : 0, Qt::Uninitialized);
    return Read(bytes.data(), count) ? bytes : QByteArray();
}

QByteArray CByteReader::Peek(qint64 most)
{
    const QByteArray bytes = Bytes(std::min(most, Left()));
    Skip(-bytes.size());
    return bytes;
}

quint32 CByteReader::Number(int count)
{
    uchar bytes[4];
    if (!Read(bytes, count)) return 0;
    quint32 value = 0;
    for (int i = 0; i < count; ++i) value = value << 8 | bytes[isBigEndian ? i : count - 1 - i];
    return value;
}

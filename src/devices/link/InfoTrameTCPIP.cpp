#include "devices/link/InfoTrameTCPIP.h"
#include "core/Text1252.h"
#include <QtEndian>

namespace {

// A length is one byte, or these marks and then the next wider number.
constexpr quint8 beyondByte = 0xFF;
constexpr quint16 beyondWord = 0xFFFF, wideText = 0xFFFE;
constexpr quint32 longestText = 65535;

template <class Number> void Put(QByteArray& bytes, Number value)
{
    value = qToLittleEndian(value);
    bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
}

void PutText(QByteArray& bytes, const QString& text)
{
    const QByteArray characters = To1252(text).left(longestText);
    const qsizetype length = characters.size();
    Put<quint8>(bytes, std::min<qsizetype>(length, beyondByte));
    if (length >= beyondByte) Put<quint16>(bytes, length < wideText ? length : beyondWord);
    if (length >= wideText) Put<quint32>(bytes, length);
    bytes += characters;
}

// Once it has run out of bytes, or met a text that is too long, it reads nothing but zeros and empty texts.
class Reader {
public:
    explicit Reader(QByteArrayView bytes) : left(bytes) {}

    template <class Number> Number Read()
    {
        const QByteArrayView bytes = Take(sizeof(Number));
        return bytes.isEmpty() ? 0 : qFromLittleEndian<Number>(bytes.data());
    }

    QString ReadText()
    {
        const bool isWide = left.startsWith("\xFF\xFE\xFF");
        if (isWide) Take(3);
        const quint32 length = ReadLength();
        if (length > longestText) state = DecodedFrame::Closing;
        const QByteArrayView bytes = Take(qsizetype(length) * (isWide ? 2 : 1));
        if (!isWide) return From1252(bytes.toByteArray());
        QString text;
        for (qsizetype at = 0; at < bytes.size(); at += 2) text += QChar(qFromLittleEndian<quint16>(bytes.data() + at));
        return text;
    }

    QByteArrayView left;
    DecodedFrame::State state = DecodedFrame::Whole;

private:
    QByteArrayView Take(qsizetype count)
    {
        if (state == DecodedFrame::Whole && count > left.size()) state = DecodedFrame::Incomplete;
        if (state != DecodedFrame::Whole) return {};
        return std::exchange(left, left.sliced(count)).first(count);
    }

    quint32 ReadLength()
    {
        if (const auto length = Read<quint8>(); length != beyondByte) return length;
        if (const auto length = Read<quint16>(); length != beyondWord) return length;
        return Read<quint32>();
    }
};

}

QByteArray EncodeFrame(const CInfoTrameTCPIP& frame, FrameForm form)
{
    QByteArray bytes;
    Put(bytes, frame.status);
    PutText(bytes, frame.client);
    for (const int value : {frame.event, frame.bib, frame.run, int(qint8(frame.code))}) Put(bytes, quint16(value));
    Put(bytes, frame.time);
    Put(bytes, frame.extra);
    if (form == FrameForm::Extended) PutText(bytes, frame.text);
    return bytes;
}

DecodedFrame DecodeFrame(QByteArrayView bytes, FrameForm form)
{
    Reader reader(bytes);
    CInfoTrameTCPIP frame;
    frame.status = reader.Read<quint16>();
    if (frame.status != 0) reader.state = DecodedFrame::Closing;
    frame.client = reader.ReadText();
    for (int* value : {&frame.event, &frame.bib, &frame.run}) *value = reader.Read<quint16>();
    frame.code = char(reader.Read<quint16>());
    frame.time = reader.Read<qint32>();
    frame.extra = reader.Read<qint32>();
    if (form == FrameForm::Extended) frame.text = reader.ReadText();
    return {reader.state, bytes.size() - reader.left.size(), std::move(frame)};
}

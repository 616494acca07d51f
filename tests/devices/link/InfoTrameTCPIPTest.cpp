#include "devices/link/InfoTrameTCPIP.h"
#include "Notices.h"

static const CInfoTrameTCPIP impulse{12, 7, 1, 'd', 36000123, -1, "PC1"};
static const QByteArray values = QByteArray::fromHex("0C00 0700 0100 6400 7B512502 FFFFFFFF");

TEST(InfoTrameTCPIP, TravelsInBothForms)
{
    const QByteArray plain = QByteArray::fromHex("0000 03 504331") + values;
    CInfoTrameTCPIP frame = impulse;
    frame.text = "é€";
    EXPECT_EQ(EncodeFrame(frame, FrameForm::Plain), plain);
    EXPECT_EQ(EncodeFrame(frame, FrameForm::Extended), plain + "\x02\xE9\x80");
    EXPECT_EQ(DecodeFrame(plain + "next", FrameForm::Plain).frame, impulse);
    EXPECT_EQ(DecodeFrame(plain + "next", FrameForm::Plain).size, plain.size());
    EXPECT_EQ(DecodeFrame(plain + "\x02\xE9\x80", FrameForm::Extended).frame, frame);

    const QByteArray unknown = EncodeFrame({.code = '\xE9'}, FrameForm::Plain);
    EXPECT_EQ(unknown.mid(9, 2), "\xE9\xFF");
    EXPECT_EQ(DecodeFrame(unknown, FrameForm::Plain).frame, (CInfoTrameTCPIP{65535, 65535, 65535, '\xE9'}));
}

TEST(InfoTrameTCPIP, HasLengthsOfThreeWidths)
{
    for (const auto& [length, prefix] :
        {std::pair{254, "FE"}, {255, "FF FF00"}, {0xFFFD, "FF FDFF"}, {0xFFFE, "FF FFFF FEFF0000"}}) {
        CInfoTrameTCPIP frame = impulse;
        frame.client.fill('n', length);
        const QByteArray bytes = QByteArray(2, 0) + QByteArray::fromHex(prefix) + QByteArray(length, 'n') + values;
        EXPECT_TRUE(EncodeFrame(frame, FrameForm::Plain) == bytes) << length;
        EXPECT_TRUE(DecodeFrame(bytes, FrameForm::Plain).frame == frame) << length;
    }
}

TEST(InfoTrameTCPIP, IsWholeOnlyWithItsLastByte)
{
    const QByteArray wide = QByteArray::fromHex("0000 FF FEFF 03 5000 4300 3100") + values + '\0';
    for (qsizetype size = 0; size < wide.size(); ++size)
        EXPECT_EQ(DecodeFrame(wide.left(size), FrameForm::Extended).state, DecodedFrame::Incomplete) << size;
    EXPECT_EQ(DecodeFrame(wide, FrameForm::Extended).frame, impulse);
    for (const char* closing : {"0100", "0000 FF FFFF 00000100", "0000 FF FEFF FF FFFF FFFFFFFF"})
        EXPECT_EQ(DecodeFrame(QByteArray::fromHex(closing), FrameForm::Plain).state, DecodedFrame::Closing) << closing;
}

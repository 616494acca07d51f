#include "pagelib/base/CodePage.h"
#include "pagelib/base/Crc32.h"
#include "pagelib/base/Paths.h"
#include "pagelib/base/RfwCompressedStream.h"
#include "pagelib/base/RfwFileStream.h"
#include "pagelib/base/RfwMemoryStream.h"
#include <gtest/gtest.h>
#include <QTemporaryDir>
#include <random>

using namespace tyx;
using namespace std::literals;
using Packing = RfwCompressedStream::Mode;

TEST(PageStreams, MemoryGrowsByASeekButBorrowedBytesNeverDo)
{
    RfwMemoryStream memory;
    memory.WriteString("ab");
    memory.SeekSet(8);
    EXPECT_EQ(memory.GetBuffer(), "\2\0\0\0ab\0\0"sv);

    RfwStaticMemoryStream borrowed(memory.GetBuffer());
    EXPECT_EQ(borrowed.ReadString(), "ab");
    borrowed.SeekSet(9);
    EXPECT_FALSE(borrowed.IsGood());
    EXPECT_EQ(borrowed.GetSize(), 8);
}

TEST(PageStreams, ALengthBeyondTheBytesGivesNoText)
{
    for (const auto bytes : {"\xFF\xFF\xFF\x7Fxyz"sv, "\xFF\xFF\xFF\xFFxyz"sv, "\4\0\0\0xyz"sv}) {
        RfwStaticMemoryStream stream(bytes);
        EXPECT_EQ(stream.ReadString(), "");
        EXPECT_FALSE(stream.IsGood());
    }
}

TEST(PageStreams, AFileHasOneWriterOrManyReaders)
{
    using enum RfwFileStream::Mode;
    QTemporaryDir folder;
    const std::string path = folder.filePath("a").toStdString();
    EXPECT_FALSE(RfwFileStream(path, Read).IsGood());
    {
        RfwFileStream writer(path, Update);
        writer.WriteText("abcd");
        writer.SeekSet(1);
        EXPECT_EQ(writer.ReadByte(), 'b');
        writer.WriteByte('X');
        EXPECT_TRUE(RfwFileStream(path, Read).IsInUse());
    }
    RfwFileStream reader(path, Read);
    EXPECT_EQ(RfwFileStream(path, Read).ReadText(4), "abXd");
    EXPECT_TRUE(RfwFileStream(path, Update).IsInUse());
}

TEST(PageStreams, CompressedBytesComeBackAndTheParentStandsBehindThem)
{
    std::string plain(100000, '\0');
    std::ranges::generate(plain, std::minstd_rand());
    RfwMemoryStream file;
    RfwCompressedStream(file, Packing::Compress).WriteText(plain);
    file.WriteByte(7);

    file.SeekSet(0);
    EXPECT_EQ(file.ReadText(16), "\x25\x07\x19\x97\1\0\0\0\xA0\x86\1\0\0\0\0\0"sv);
    EXPECT_EQ(file.ReadInt64(), file.GetSize() - 33);
    file.SeekSet(0);
    {
        RfwCompressedStream unpacked(file, Packing::Decompress);
        unpacked.SeekSet(5000);
        EXPECT_EQ(unpacked.ReadText(60000), plain.substr(5000, 60000));
    }
    EXPECT_EQ(file.ReadByte(), 7);

    file.SeekSet(4);
    file.WriteInt32(2); // a version to come
    file.SeekSet(0);
    EXPECT_FALSE(RfwCompressedStream(file, Packing::Decompress).IsGood());
}

TEST(PageStreams, TheChecksumHasItsPublishedValue) { EXPECT_EQ(Crc32Update("123456789"), 0x0376E6E7u); }

TEST(PageCodePages, TextsFollowTheirCharacterSet)
{
    const std::tuple<int, std::string, std::string> cases[] = {{0, "l\x92\xE9t\xE9", "l’été"},
        {161, "\xE1\xE2", "αβ"},
        {2, "A\xB7", "A·"},
        {128, "\x82\xA0", "あ"},
        {129, "\x80", "€"},
        {163, "\xE0", "à"}};
    for (const auto& [charset, bytes, utf8] : cases) {
        EXPECT_EQ(CharsetToUtf8(bytes, charset), utf8);
        EXPECT_EQ(Utf8ToCharset(utf8, charset), bytes);
    }
    EXPECT_EQ(Utf8ToCharset("aαé\xC3", 1), "a?\xE9?");
    EXPECT_EQ(UnicodeTableOf("CP1255")[0xE0], u'א');
}

TEST(PagePaths, StoredNamesCountFromTheDocumentsFolder)
{
    const char* const cases[][3] = {{"/club/2026/a.tyx", "/club/2026/logo.png", "logo.png"},
        {"/club/2026/a.tyx", "/club/logos/b.png", R"(..\logos\b.png)"},
        {"/club/a.tyx", "/srv/b.png", R"(\srv\b.png)"},
        {"", "/srv/b.png", R"(\srv\b.png)"}};
    for (const auto& [document, file, stored] : cases) {
        EXPECT_EQ(MakeRelativePath(document, file), stored);
        EXPECT_EQ(ResolveRelativePath(document, stored), file);
    }
}

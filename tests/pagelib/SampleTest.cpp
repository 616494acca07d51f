#include "Sample.h"
#include "Judges.h"
#include <clocale>
#include <future>
#include <gtest/gtest.h>

namespace {

using Document = std::unique_ptr<void, decltype(&TyxCloseDoc)>;

Document NewDocument() { return {TyxOpenDoc(nullptr, "Sample", 0), TyxCloseDoc}; }

Document NewSample()
{
    Document doc = NewDocument();
    DrawSample(doc.get());
    return doc;
}

/// The size and the operators of each page, out of a PDF that went through a memory stream.
std::string PagesOf(TyxHandle doc)
{
    const TyxStream stream = TyxCreateMemoryStream(doc, 0);
    TyxSetCompression(doc, 0);
    TyxSetDocExportType(doc, TYX_TYPE_PDF);
    EXPECT_TRUE(TyxWriteDocStream(doc, stream));
    std::string pdf(TyxGetStreamSize(stream), '\0'), pages;
    TyxStreamSeek(stream, 0);
    TyxStreamRead(stream, pdf.data(), pdf.size());

    const auto part = [&](size_t from, const char* end) { return pdf.substr(from, pdf.find(end, from) - from); };
    for (size_t at = pdf.find("/MediaBox"); at != pdf.npos; at = pdf.find("/MediaBox", at + 1))
        pages += part(at, "\n") + part(pdf.find("stream", at), "endstream");
    EXPECT_EQ(CountOf(pages, "/MediaBox"), 3);
    return pages;
}

TEST(Sample, IsAValidPdfInWhichEveryWordIsFound)
{
    using Setter = void (*)(TyxHandle, int32_t);
    const std::vector<Setter> cases[] = {{},
        {TyxSetCompression, TyxSetEmbedAllFonts},
        {TyxSetEncryption, TyxSetEmbedAllFonts, TyxSetSubsetAllFonts},
        {TyxSetFastWebView},
        {TyxSetCompression,
            TyxSetEncryption,
            TyxSetEmbedAllFonts,
            TyxSetSubsetAllFonts,
            TyxSetFastWebView,
            TyxSetUseTempFiles}};
    for (const int version : {1300, 1400}) {
        for (const auto& options : cases) {
            SCOPED_TRACE(version + (&options - cases));
            const Document doc = NewDocument();
            const std::vector<std::string> words = DrawSample(doc.get());
            TyxSetPDFVersion(doc.get(), version);
            TyxSetCompression(doc.get(), 0);
            for (const Setter set : options) set(doc.get(), 1);
            Judges judges;
            ASSERT_TRUE(TyxWriteDoc(doc.get(), judges.Path("a.pdf").c_str()));

            EXPECT_EQ(judges.FaultsOfPdf("a.pdf"), "");
            const std::string text = judges.Run("pdftotext a.pdf -").output;
            for (const std::string& word : words)
                EXPECT_GE(CountOf(text, word), std::ranges::count(words, word)) << word;
            const std::string info = judges.Run("pdfinfo -l 3 a.pdf | tr -s ' '").output;
            for (const char* size : {"1 size: 595 x 842", "2 size: 842 x 595", "3 size: 420 x 595"})
                EXPECT_TRUE(Contains(info, size)) << info;
            EXPECT_EQ(Contains(info, "Optimized: yes"), TyxGetFastWebView(doc.get()));
            EXPECT_EQ(Contains(info, "Encrypted: yes"), TyxGetEncryption(doc.get()));
        }
    }
}

TEST(Sample, HasTheSamePagesThroughANativeFileOrStream)
{
    Judges judges;
    const Document original = NewSample(), fromFile = NewDocument(), fromStream = NewDocument();
    const TyxStream stream = TyxCreateMemoryStream(original.get(), 0);
    ASSERT_TRUE(TyxWriteDoc(original.get(), judges.Path("a.tyx").c_str()));
    ASSERT_TRUE(TyxWriteDocStream(original.get(), stream));
    ASSERT_TRUE(TyxReadDoc(fromFile.get(), judges.Path("a.tyx").c_str()));
    ASSERT_TRUE(TyxReadDocStream(fromStream.get(), stream));

    const std::string pages = PagesOf(original.get());
    EXPECT_EQ(PagesOf(fromFile.get()), pages);
    EXPECT_EQ(PagesOf(fromStream.get()), pages);
}

TEST(Sample, HasTheSamePagesAndOutlineWhenItIsBuiltOnAFile)
{
    Judges judges;
    const Document doc(TyxOpenDocFile(nullptr, judges.Path("a.tyx").c_str(), "Sample", 0), TyxCloseDoc);
    DrawSample(doc.get());
    ASSERT_TRUE(TyxWriteDoc(doc.get(), judges.Path("a.pdf").c_str()));
    EXPECT_EQ(judges.Run("qpdf --json --json-key=outlines a.pdf | sed -n 's/\"title\"://p' | xargs").output,
        "Dégradés Fonds Formes Polices Textes\n"); // qpdf names an entry after those below it
    EXPECT_EQ(PagesOf(doc.get()), PagesOf(NewSample().get()));
}

TEST(Sample, HasTheSamePagesInAFrenchLocale)
{
    const std::string pages = PagesOf(NewSample().get());
    Judges judges;
    ASSERT_TRUE(TyxWriteDoc(NewSample().get(), judges.Path("c.xml").c_str()));
    const auto markup = [&] { // without what tells the time
        const Document doc = NewSample();
        TyxSetDocExportPictureResolution(doc.get(), 10);
        TyxSetHtmlWordSpacing(doc.get(), 0.25);
        judges.Run("rm -rf a.html.img");
        for (const char* name : {"a.html", "a.odt"}) EXPECT_TRUE(TyxWriteDoc(doc.get(), judges.Path(name).c_str()));
        return judges.Run("sed 4d a.html; unzip -p a.odt content.xml styles.xml").output;
    };
    const std::string withPoints = markup();
    ASSERT_EQ(judges.Run("localedef -i fr_FR -f ISO-8859-1 ./fr_FR").output, "");
    setenv("LOCPATH", judges.Path("").c_str(), 1);
    ASSERT_TRUE(std::setlocale(LC_ALL, "fr_FR"));
    EXPECT_EQ(PagesOf(NewSample().get()), pages);
    const Document read = NewDocument();
    EXPECT_TRUE(TyxReadDoc(read.get(), judges.Path("c.xml").c_str()));
    EXPECT_TRUE(TyxWriteDoc(read.get(), judges.Path("fr.xml").c_str()));
    EXPECT_TRUE(judges.Get("fr.xml") == judges.Get("c.xml"));
    EXPECT_TRUE(withPoints.ends_with("</office:document-content>\n"));
    EXPECT_TRUE(markup() == withPoints);
    EXPECT_EQ(std::to_string(0.5), "0,500000"); // it is still the host's
    std::setlocale(LC_ALL, "C");
    unsetenv("LOCPATH");
}

TEST(Sample, HasTheSamePagesInFourThreads)
{
    std::vector<std::future<std::string>> threads;
    while (threads.size() < 4) {
        threads.push_back(std::async(std::launch::async, [] {
            const Document doc = NewDocument();
            TyxEnableMultiThreading(doc.get(), 1);
            DrawSample(doc.get());
            return PagesOf(doc.get());
        }));
    }
    const std::string pages = PagesOf(NewSample().get());
    for (auto& thread : threads) EXPECT_EQ(thread.get(), pages);
}

}

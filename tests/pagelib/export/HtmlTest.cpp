#include "Pictures.h"
#include "Sample.h"
#include <gtest/gtest.h>
#include <regex>

namespace {

/// The first group of every match.
std::vector<std::string> All(const std::string& text, const char* pattern)
{
    const std::regex expression(pattern);
    return {std::sregex_token_iterator(text.begin(), text.end(), expression, 1), {}};
}

using Texts = std::vector<std::string>;

struct PageHtml : testing::Test, Pictures {
    using Pictures::Run;

    PageHtml()
    {
        TyxSetHtmlScale(doc, 1);
        TyxNoPen(doc);
    }

    /// The file, which the grammar of XHTML has accepted.
    std::string Written(const std::string& name = "a.html")
    {
        EXPECT_TRUE(TyxWriteDoc(doc, Path(name).c_str())) << TyxGetLastError(doc);
        EXPECT_EQ(Run("xmllint --noout --nonet --valid - < '" + name + "'").output, "");
        return Get(name);
    }

    /// A line for each paragraph, and a bar before what follows a tab.
    std::string ShownText()
    {
        std::string shown;
        for (std::string paragraph : All(Written(), "<p [^>]*>(.*)</p>")) {
            for (const auto& [from, to] :
                {std::pair{"<br/>", "/"}, {"<span style=\" position[^>]*>", "|"}, {"<[^>]*>", ""}, {"&nbsp;", " "}})
                paragraph = std::regex_replace(paragraph, std::regex(from), to);
            shown += paragraph + '\n';
        }
        return shown;
    }

    static Texts Addresses(const std::string& html) { return All(html, "src=\"([^\"]*)\""); }
    QImage Picture(const std::string& address) const { return QImage(QString::fromStdString(Path(address))); }
    std::string Colors(const std::string& address) const
    {
        return Quarters(Picture(address).scaled(100, 100), 254, {0, 0, 1, 1});
    }

    const HostDocument doc;
};

}

TEST_F(PageHtml, PagesTextsAndFramesHaveTheirStyles)
{
    TyxWrite(doc, 1, 2, 6, 3, "AT&T");
    TyxSetPenSize(doc, 0.1);
    TyxBox(doc, 1, 2, 6, 3);
    const std::string html = Written();
    EXPECT_EQ(html.substr(html.find("body {")),
        "body { margin: 0px; padding: 0px; }\r\n</style>\r\n</head>\r\n<body>\r\n"
        "<div style=\"width: 210.00000mm; height: 297.00000mm; margin: 0px; position: relative;\">\r\n"
        "<p style=\"font-family: 'Arial'; font-size: 10.00pt; color: #000000; position: absolute; left: 10.00000mm; "
        "top: 20.00000mm; width: 50.00000mm; height: 10.00000mm; margin: 0px;  text-align: left; line-height: 1.15; "
        "white-space: nowrap;\">AT&amp;T</p>\r\n"
        "<p style=\" border-width: 1.00000mm; border-style: solid; border-color: #000000; padding: 0.10000mm; "
        "position: absolute; left: 10.00000mm; top: 20.00000mm; width: 48.00000mm; height: 8.00000mm; margin: 0px; \">"
        "<!-- &nbsp; --></p>\r\n</div>\r\n</body>\r\n</html>\r\n");
    EXPECT_EQ(Run("ls").output, "a.html\n");
}

TEST_F(PageHtml, FollowsItsOptions)
{
    TyxWriteRTF(doc, 1, 2, 6, 6, "{\\rtf1\\f1\\fs20 a\\line{\\fs40 b}}");
    TyxPrint(doc, 1, 1, "[PAO]unprinted");
    TyxPageBreak(doc);
    TyxPageBreak(doc);
    const char* const signs[] = {
        "<hr ", "border-top-width", "word-spacing: 0.25em;", "line-height: 4.0", "unprinted", "105.00000mm"};
    const std::string plain = Written();
    EXPECT_EQ(CountOf(plain, "<p style=\"page-break-after"), 2);
    TyxSetHtmlPageSeparators(doc, 1);
    TyxSetHtmlPageBorders(doc, 1);
    TyxSetHtmlWordSpacing(doc, 0.25);
    TyxSetHtmlRtfLineSpacing(doc, 1);
    TyxSetExportNonPrintableObjects(doc, 1);
    TyxSetHtmlScale(doc, 0.5);
    const std::string changed = Written();
    for (const char* sign : signs) EXPECT_TRUE(Contains(changed, sign) && !Contains(plain, sign)) << sign;
    EXPECT_EQ(CountOf(changed, "<hr "), 2);
}

TEST_F(PageHtml, NoTextFromOutsideBecomesMarkup)
{
    const char* const text = "\xE9\x0B\"><b>&'";
    for (const auto set : {TyxSetTitle, TyxSetAuthor, TyxSetKeywords, TyxSetSubject, TyxSetCreator}) set(doc, text);
    TyxDataMatrix(doc, 1, 5, -3, -3, text);
    TyxPrint(doc, 1, 9, "[N ROT 900]a\n<b>");
    TyxSetFontName(doc, text);
    TyxPrint(doc, 1, 1, text);
    const std::string html = Written();
    EXPECT_EQ(CountOf(html, "é&quot;&gt;&lt;b&gt;&amp;'"), 7);
    EXPECT_TRUE(Contains(html, "font-family: 'é&quot;&gt;&lt;b&gt;&amp;\\'';"));
    EXPECT_TRUE(Contains(html, "alt=\"a &lt;b&gt;\""));
}

TEST_F(PageHtml, TextsKeepTheLinesOfThePdf)
{
    TyxSetFont(doc, "Courier", 10); // ten letters in 2.2 cm
    for (const char* text : {"one two three  four\n\nfive\n", "   ", "abcdefghijklm"})
        TyxWrite(doc, 1, 1, -2.2, -5, text);
    EXPECT_EQ(ShownText(), "one two/three /four//five\n \nabcdefghij/klm\n");
}

TEST_F(PageHtml, RichTextKeepsItsParagraphsLinesAndTabs)
{
    const std::pair<std::string, std::string> cases[] = {{"Hi", "Hi\n"},
        {"a\\par\\par b\\par", "a\n \nb\n"},
        {"a\\line\\line b", "a/ /b\n"},
        {"one two {\\b three}   {\\i four}", "one two/three/four\n"},
        {"a{\\b    }b\\'0b\\'e9", "a   bé\n"},
        {"\\tx360\\tab a\\line b\\tab c", " |a/b|c\n"},
        {"\\li360\\fi-360 1\\tab one two three", "1|one two/three\n"},
        {"{\\fonttbl{\\f1\\fcharset2 Wingdings;}}\\f1\\'fc", "✓\n"},
        {"\\deftab400 a\\tab{\\fs40 b}\\tab c", "a |b|c \n"}};
    std::string expected;
    for (const auto& [rtf, shown] : cases) {
        TyxWriteRTF(doc, 1, 1, -2.4, -5, ("{\\rtf1{\\fonttbl{\\f0 Courier;}}\\f0\\fs20 " + rtf + '}').c_str());
        expected += shown;
    }
    EXPECT_EQ(ShownText(), expected);
    const std::string html = Get("a.html");
    EXPECT_EQ(All(html, "\" position: absolute; left: (6.3)[0-9]*mm; text-indent").size(), 3u);
    EXPECT_FALSE(Contains(html, "#ffffff")) << "a run would hide what is behind it";
    EXPECT_EQ(CountOf(html, "text-align: left; font-family: 'Courier'; font-size: 10.00pt;\">"), 10);
}

TEST_F(PageHtml, NoWordIsCoveredShrunkOrSpelledOtherwise)
{
    TyxWriteRTF(doc, 1, 1, -15, -5, "{\\rtf1\\f1\\fs10 small {\\fs40\\super 2}\\par\\qc\\tx1440\\tab centred}");
    TyxPrint(doc, 1, 7, "[N 'Symbol']abc");
    TyxPrint(doc, 1, 8, "[N 'Arial CE']abc");
    TyxPrint(doc, 1, 31, "[N ANL]on the next page");
    const std::string html = Written();
    EXPECT_EQ(All(html, "font-size: ([0-9.]*)pt;\"><span [^>]*0.5em"), Texts{"20.00"});
    EXPECT_EQ(All(html, "padding-left: (25.[34])").size(), 1u);
    EXPECT_EQ(All(html, "<img alt=\"(\\w*)"), Texts{"abc"});
    EXPECT_TRUE(Contains(html, "font-family: 'Arial CE', 'Arial';"));
    EXPECT_FALSE(Contains(html, "next"));
}

TEST_F(PageHtml, ALineIsAPictureWithItsPenThatHidesNothing)
{
    TyxLine(doc, 1, 1, 5, 1);
    TyxSetPenSize(doc, 0.1);
    TyxLine(doc, 1, 1, 5, 1);
    TyxLine(doc, 1, 1, 5, 5);
    TyxSetShadowed(doc, 1);
    TyxEllipse(doc, 1, 1, 5, 5);
    const std::string html = Written();
    EXPECT_EQ(All(html, "<img.*height: ([0-9.]*)mm"), (Texts{"0.20000", "1.00000", "41.00000", "42.00000"}));
    const QImage slanted = Picture(Addresses(html).at(2));
    EXPECT_EQ(slanted.pixel(200, 200), qRgb(0, 0, 0));
    EXPECT_EQ(qAlpha(slanted.pixel(300, 100)), 0);

    TyxSetPictureExportDither(doc, 1);
    EXPECT_EQ(Picture(Addresses(Written()).at(2)).pixel(300, 100), qRgb(255, 255, 255));
}

TEST_F(PageHtml, APictureIsWrittenOnceForItsPageAndRotation)
{
    const std::string jpeg = Make("a.jpg"), gone = Make("gone.png"), tiff = Make("a.tif", "\\( +clone -flop \\)");
    for (const std::string& file : {jpeg, jpeg, gone, Path("missing.png"), tiff})
        TyxPicture(doc, 1, 1, -2, -2, file.c_str());
    TyxSetPicturePage(doc, 2);
    TyxPicture(doc, 1, 1, -2, -2, tiff.c_str());
    TyxSetPicturePage(doc, 1);
    TyxSetRotation(doc, 1800);
    TyxPicture(doc, 1, 1, -2, -2, jpeg.c_str());
    std::remove(gone.c_str());

    EXPECT_EQ(Addresses(Written()),
        (Texts{"a.html.img/1.jpg", "a.html.img/1.jpg", "a.html.img/2.png", "a.html.img/3.png", "a.html.img/4.png"}));
    EXPECT_EQ(Get("a.html.img/1.jpg"), Get("a.jpg"));
    EXPECT_EQ(Colors("a.html.img/2.png") + Colors("a.html.img/3.png") + Colors("a.html.img/4.png"), "RGBYGRYBYBGR");
    EXPECT_EQ(Run("ls a.html.img | wc -l").output, "4\n");
}

TEST_F(PageHtml, WithoutCopyingOnlyWhatNoFileShowsIsWritten)
{
    Run("mkdir out");
    TyxSetHtmlCopyImages(doc, 0);
    const std::string file = Make("a#1.png");
    TyxPicture(doc, 1, 1, -2, -2, file.c_str());
    TyxPictureStream(doc, StreamOf(doc, Get("a#1.png")), 1, 1, -2, -2, nullptr);
    TyxSetRotation(doc, 900);
    TyxPicture(doc, 1, 1, -2, -2, file.c_str());
    EXPECT_EQ(Addresses(Written("out/é ?.htm")),
        (Texts{"../a%231.png", "%C3%A9%20%3F.htm.img/1.png", "%C3%A9%20%3F.htm.img/2.png"}));
}

TEST_F(PageHtml, AStreamHoldsItsPictures)
{
    TyxSetHtmlCopyImages(doc, 0);
    TyxPicture(doc, 1, 1, -2, -2, Make("a.jpg").c_str());
    TyxEllipse(doc, 1, 1, -0.2, -0.2);
    const Texts addresses = Addresses(doc.Bytes(TYX_TYPE_HTML));
    ASSERT_EQ(addresses.size(), 2u);
    EXPECT_EQ(addresses[0], "data:image/jpeg;base64," + Run("base64 -w 0 a.jpg").output);
    EXPECT_TRUE(addresses[1].starts_with("data:image/png;base64,iVBOR"));
}

TEST_F(PageHtml, DrawsNoMoreThanLiesOnThePaper)
{
    TyxEllipse(doc, 0, 0, 900, 900);
    EXPECT_TRUE(Contains(Written(), "width: 210.20000mm; height: 297.20000mm")); // and a hair beside it
}

TEST_F(PageHtml, AFailureLeavesTheOlderPageWithItsPictures)
{
    TyxEllipse(doc, 1, 1, 2, 2);
    const std::string older = Written();
    TyxEllipse(doc, 0, 0, 900, 900);
    TyxSetDocExportPictureResolution(doc, 3000); // at which the page is too large for a picture
    Put("b.html.img", "no folder");
    const std::string files = Run("ls -AR").output;
    for (const auto& [name, error] : {std::pair{"a.html", 350}, {"b.html", 1}, {"c.html", 350}}) {
        EXPECT_EQ(TyxWriteDoc(doc, Path(name).c_str()), 0);
        EXPECT_EQ(TyxGetLastError(doc), error) << name;
    }
    EXPECT_EQ(Get("a.html"), older);
    EXPECT_EQ(Run("ls -AR").output, files);
}

TEST_F(PageHtml, HasEveryWordOfTheSample)
{
    const HostDocument sample;
    const Texts words = DrawSample(sample);
    TyxSetDocExportPictureResolution(sample, 30);
    Put("a.html", sample.Bytes(TYX_TYPE_HTML));
    EXPECT_EQ(Run("xmllint --noout --nonet --valid a.html").output, "");
    const std::string html = Get("a.html");
    for (const std::string& word : words) EXPECT_GE(CountOf(html, word), std::ranges::count(words, word)) << word;
}

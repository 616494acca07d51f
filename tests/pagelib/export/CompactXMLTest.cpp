#include "pagelib/export/xml/CompactXML.h"
#include "pagelib/export/xml/XmlValues.h"
#include <gtest/gtest.h>

using namespace tyx;

TEST(CompactXML, WritesAttributesInByteOrderAndEscapes)
{
    CCompactXMLDocument tree;
    CCompactXMLNode& a = tree.AppendElement("a").SetAttribute("Zeta", "0").SetAttribute("Alpha", "2");
    a.SetAttribute("Zeta", "1").AppendText("x<y");
    EXPECT_EQ(tree.Serialize(), "<a Alpha=\"2\" Zeta=\"1\">x&#x3c;y</a>\n");

    CCompactXMLNode& b = a.AppendElement("b", false).SetAttribute("\xE9", "\"%\r").SetAttribute("z", "");
    EXPECT_EQ(b.Serialize(), "<b z=\"\" \xE9=\"&#x22;&#x25;&#xd;\"/>");
}

TEST(CompactXML, ReadsWhatIsWellFormed)
{
    const std::pair<std::string, std::string> cases[] = {
        {"", ""},
        {" <a>x&lt;y</a> ", "<a>x&#x3c;y</a>\n"},
        {"<a><b></b >XY</a>", "<a><b/>\nXY</a>\n"},
        {"<a n='1' b=\"'\"n='2' />", "<a b=\"'\" n=\"2\"/>\n"},
        {"<a>&amp;lt;&#65;&#x41;&#233;&quot;</a>", "<a>&#x26;lt;AA\xE9\"</a>\n"},
        {"<a>\n <b> x </b>\t<c> </c></a>", "<a><b> x </b>\n<c/>\n</a>\n"},
        {"<a n='1\r\n2'>1\r\n2\r3&#xd;\r</a>", "<a n=\"1\n2\">1\n2\n3&#xd;\n</a>\n"},
        {"<a><![CDATA[<&amp;]]\r\n]]></a>", "<a><![CDATA[<&amp;]]\n]]>\n</a>\n"},
        {"<?xml  version='1'?><!--c--><a/>", "<?xml version='1'?>\n<!-- c -->\n<a/>\n"},
        {"<!DOCTYPE a PUBLIC 'p' \"s\" [<!ENTITY e 'x'>] ><a/>", "<!DOCTYPE a>\n<a/>\n"},
        {"<a><!OTHER text</a>", "<a>text</a>\n"},
    };
    for (const auto& [text, written] : cases) {
        CCompactXMLDocument tree;
        EXPECT_EQ(tree.Parse(text), XmlError::None) << text;
        EXPECT_EQ(tree.Serialize(), written);
    }
}

TEST(CompactXML, RefusesTheRestAndStaysEmpty)
{
    const std::pair<std::string, int> cases[] = {{"<a/><!DOCTYPE a>", 3},
        {"x<a/>", 5},
        {"< a/>", 5},
        {"<1/>", 5},
        {"<a 1='x'/>", 5},
        {"<a>&#300;</a>", 5},
        {"<a>&#11;</a>", 5},
        {"<a>&#99999999999;</a>", 5},
        {"<!-- a -- b -->", 5},
        {"<a>&nbsp;</a>", 8},
        {"<!-- a", 4096},
        {"<?xml a", 4097},
        {"<a b='1'", 4098},
        {"<a></b>", 4100},
        {"</a>", 4100},
        {"<a></a b>", 4101},
        {"<a><b/>", 4102},
        {"<a/><b/>", 4103},
        {"<a b=1/>", 4104},
        {"<a b='1/>", 4105},
        {"<a b ='1'/>", 4106},
        {"<a b>", 4106},
        {"<a><![CDATA[x]]</a>", 4107},
        {"<!DOCTYPE a ", 4108},
        {"<!DOCTYPE a [ >", 4109},
        {"<!DOCTYPE a b>", 4110},
        {"<a>&amp</a>;", 4111},
        {"<a>&#X41;</a>", 4112}};
    for (const auto& [text, code] : cases) {
        CCompactXMLDocument tree;
        EXPECT_EQ(int(tree.Parse(text)), code) << text;
        EXPECT_FALSE(tree.FirstChild()) << text;
    }
}

TEST(CompactXML, NestsTo256)
{
    std::string text;
    for (int depth = 1; depth <= 256; ++depth) text = "<a>" + text + "</a>";
    EXPECT_EQ(CCompactXMLDocument().Parse(text), XmlError::None);
    EXPECT_EQ(CCompactXMLDocument().Parse("<a>" + text + "</a>"), XmlError::TooDeep);
}

TEST(XmlValues, NumbersAreValidOnlyToTheirEnd)
{
    const std::pair<const char*, std::optional<std::int64_t>> integers[] = {{"0x1F", 31},
        {"0X1f", 31},
        {" +31", 31},
        {"-1", -1},
        {"", 0},
        {"99999999999999999999", UINT32_MAX},
        {"1F", {}},
        {"1 ", {}},
        {"-", {}}};
    for (const auto& [text, value] : integers) EXPECT_EQ(ParseXmlInteger(text), value) << text;

    const std::pair<const char*, std::optional<double>> doubles[] = {
        {"0.2900000000", 0.29}, {" -1e3", -1000}, {"", 0}, {"1,5", {}}, {"--1", {}}, {"0x10", {}}};
    for (const auto& [text, value] : doubles) EXPECT_EQ(ParseXmlDouble(text), value) << text;
}

TEST(XmlValues, Base64HasLinesOf76)
{
    EXPECT_EQ(Base64Encode("Hell\xFF"), "SGVsbP8=");
    EXPECT_EQ(Base64Encode(std::string(57, 0)), std::string(76, 'A') + "\n");
    EXPECT_EQ(Base64Encode(std::string(58, 0)), std::string(76, 'A') + "\nAA==");

    for (std::string bytes; bytes.size() < 256; bytes += char(bytes.size() * 7))
        EXPECT_EQ(Base64Decode(Base64Encode(bytes)), bytes);
    for (const char* bad : {"AAAA\r\nAAAA", "AAA", "AA=A", "A===", "AA A"}) EXPECT_FALSE(Base64Decode(bad)) << bad;
}

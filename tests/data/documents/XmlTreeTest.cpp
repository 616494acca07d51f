#include "data/documents/XmlTree.h"
#include "Notices.h"
#include <QFile>
#include <QTemporaryDir>

static const QByteArray declaration = "<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"yes\" ?>";

// What the text becomes when it is loaded and saved, after its declaration.
static QString Again(const QByteArray& text)
{
    const QTemporaryDir folder;
    CXmlTree tree;
    tree.Load(declaration + text);
    if (!tree.Save(folder.filePath("a.xml"))) return "nothing";
    QFile file(folder.filePath("a.xml"));
    return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll().mid(declaration.size() + 2)) : "";
}

TEST(XmlTree, WritesBackWhatItRead)
{
    const struct {
        const char* text;
        const char* written;
    } cases[] = {{"<a x=\"1\"><b/>hi<!--c--></a>", "\n<a x=\"1\">\n<b/><!--c-->\r\nhi</a>"},
        {"<a\n  x='1 \"'\n  y = \"x > y\"\t/>", "\n<a x=\"1 &quot;\" y=\"x > y\"/>"},
        {"<a> \r\n <b> x &amp; \xC3\xA9\r\n</b> </a>", "\n<a>\n<b>x &amp; é</b></a>"},
        {"<a>x<!-- <b>old</b> -->y<![CDATA[<z> & ]]>w<?pi?></a>",
            "\n<a><!-- <b>old</b> -->\r\nxy<![CDATA[<z> & ]]>\r\nw<?pi?></a>"},
        {"<!--p--><!DOCTYPE a [<!ENTITY e \">\">]><a/><!--q-->",
            "<!--p-->\r\n<!DOCTYPE a [<!ENTITY e \">\">]>\r\n\n<a/><!--q-->\r\n"},
        {"<a>1</a><b>2</b><c/>", "\n<b>2</b>"},
        {"<a><b>1</a>", "nothing"},
        {"<!-- no element -->", "nothing"}};
    for (const auto& c : cases) EXPECT_EQ(Again(c.text), QString(c.written)) << c.text;
    EXPECT_EQ(Again("<a/>" + QByteArray("<x>").repeated(100000)), "\n<a/>") << "as deep as a stack";
}

TEST(XmlTree, EncodesCharacters)
{
    const struct {
        const char* stored;
        const char* text;
    } cases[] = {{"x &amp; y", "x & y"}, {"&lt;&gt;&quot;&apos;", "<>\"'"}, {"R&amp;#D;", "R&#D;"}};
    for (const auto& c : cases) {
        EXPECT_EQ(XmlDecode(c.stored), c.text);
        EXPECT_EQ(XmlEncode(c.text), c.stored);
    }
    EXPECT_EQ(XmlDecode("&#65;&#x41;&#xe9;&#128758;"), "AAé🛶");
    EXPECT_EQ(XmlDecode("&nbsp; &amp; &#0;&#xD800; & &#65"), "&nbsp; & &#0;&#xD800; & &#65");
    EXPECT_EQ(XmlEncode("&#65;&lt;"), "&#65;&amp;lt;");
}

TEST(XmlTree, IsBuiltByScripts)
{
    CXmlTree tree;
    auto start = std::make_unique<CXmlElement>("start");
    CXmlElement* boat = start->AddChild(std::make_unique<CXmlElement>("<boat bib=\"12\">"));
    start->AddStored(CXmlElement::Text::Comment, "end");
    start->AddContent("first & foremost");
    boat->AddVariable("club", "<Pau>");
    EXPECT_EQ(boat->GetParent()->FindChild(boat), 0);
    EXPECT_EQ(boat->GetVariables()[0].value, "12");
    tree.SetRootElement(std::move(start));
    EXPECT_EQ(tree.ToText(),
        QString::fromUtf8(declaration) +
            "\r\n\n<start>\r\nfirst &amp; foremost\n<boat bib=\"12\" club=\"&lt;Pau&gt;\"/>\r\n"
            "<!--end-->\r\n</start>");
}

TEST(XmlTree, CompletesWhatIsMissing)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("a.xml");
    CXmlTree tree(path);
    EXPECT_EQ(tree.GetStatus(), CXmlTree::Loaded);
    EXPECT_EQ(tree.GetRootElement()->GetName(), "root");
    tree.GetRootElement()->AddContent("Éric");
    EXPECT_TRUE(tree.Save({}, CXmlTree::Encoding::Utf16));
    EXPECT_EQ(CXmlTree(path).GetRootElement()->GetTexts().at(0).text, "Éric");

    EXPECT_EQ(tree.Load(declaration), CXmlTree::Completed);
    EXPECT_EQ(tree.GetRootElement()->GetName(), "root");
    EXPECT_EQ(tree.Load("<a>\xC9</a>"), CXmlTree::Completed);
    EXPECT_EQ(tree.GetRootElement()->GetTexts().at(0).text, "É");
    EXPECT_FALSE(tree.Save()) << "a text has no file";

    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(declaration + "<a/><b>");
    file.close();
    CXmlTree damaged(path);
    EXPECT_EQ(damaged.GetStatus(), CXmlTree::Truncated);
    EXPECT_FALSE(damaged.Save()) << "the rest of the file would be lost";
}

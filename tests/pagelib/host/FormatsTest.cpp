#include "Judges.h"
#include <gtest/gtest.h>
#include <tyx.h>

TEST(FormatsExample, WritesEveryFormatToAFileAndToAStreamWithoutADisplay)
{
    const Judges judges;
    const auto output = [&](const std::string& command) { return judges.Run(command).output; };
    const Judges::Verdict written = judges.Run("convert rose: logo.png && env -i '" EXAMPLES "/formats' logo.png");
    ASSERT_EQ(written.status, 0) << written.output;

    EXPECT_EQ(output("for type in wmf emf png jpg tif; do cmp file.$type stream.$type; done"), "");
    EXPECT_EQ(judges.FaultsOfPdf("file.pdf") + judges.FaultsOfPdf("stream.pdf"), "");
    EXPECT_EQ(output("unzip -tqq file.odt; unzip -tqq stream.odt"), "");
    EXPECT_EQ(output("xmllint --noout --nonet --valid file.html stream.html"), "");
    for (const char* name : {"file.xml", "stream.xml", "file.tyx", "stream.tyx"}) {
        const TyxHandle doc = TyxOpenDoc(nullptr, "", 0);
        EXPECT_TRUE(TyxReadDoc(doc, judges.Path(name).c_str())) << name;
        EXPECT_EQ(TyxGetPageCount(doc), 2) << name;
        TyxCloseDoc(doc);
    }

    const std::string scan = "OMP_NUM_THREADS=1 zbarimg -q --nodbus ";
    EXPECT_EQ(output(scan + "file.png"), "CODE-128:Dossard 123\n");
    output("mkdir moved && mv file.html file.html.img moved");
    EXPECT_EQ(output("cd moved && " + scan + "$(grep -Po 'src=\"\\K[^\"]*' file.html)"), "CODE-128:Dossard 123\n");
}

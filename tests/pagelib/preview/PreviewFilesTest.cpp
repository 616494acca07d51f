#include "HostDocument.h"
#include "Judges.h"
#include "preview/ShownPreview.h"
#include <gtest/gtest.h>
#include <QDialog>

TEST(PreviewFiles, AllFormatsAreSavedAndTwoAreOpenedAgain)
{
    const Judges judges;
    ShownPreview preview(3);
    TyxPrint(preview, 2, 2, "Bonjour");
    for (const char* type : {"TYX", "PDF", "HTML", "XML", "OpenDocument"}) {
        preview.ChooseFile(judges.Path("results"), type);
        preview.Press("Save");
        EXPECT_EQ(preview.TakeHeard(), "3349 3350") << type;
    }
    EXPECT_EQ(judges.Run("echo results.*").output, "results.html results.odt results.pdf results.tyx results.xml\n");
    EXPECT_TRUE(Contains(judges.Run("pdftotext results.pdf -").output, "Bonjour"));
    for (const auto& [name, type, saved] : {std::tuple("Heat 27.12", "PDF", "Heat 27.12.pdf"),
             {"Heat 27.12", "TYX", "Heat 27.12.tyx"},
             {"heat.dat", "TYX", "heat.dat"}}) {
        preview.ChooseFile(judges.Path(name), type);
        preview.Press("Save");
        EXPECT_EQ(preview.TakeHeard(), "3349 3350");
        EXPECT_EQ(judges.Get(saved).starts_with("%PDF"), type == std::string("PDF")) << saved;
        EXPECT_NE(judges.Get(saved), "") << saved;
    }

    for (const char* name : {"results.tyx", "results.tyx", "results.xml"}) {
        TyxGotoVisualPage(preview, 2);
        preview.ChooseFile(judges.Path(name));
        preview.Press("Open");
        EXPECT_EQ(preview.TakeHeard(), "3347 3348") << name;
        EXPECT_EQ(TyxGetPageCount(preview), 3);
    }
    EXPECT_TRUE(preview.Status().contains("|1 / 3|"));
    char name[200];
    int32_t size = sizeof name;
    TyxGetOpenFileName(preview, name, &size);
    EXPECT_EQ(name, judges.Path("results.xml"));
    EXPECT_EQ(TyxGetPageCount(HostDocument(judges.Path("results.tyx"))), 3) << "it was let go";
}

TEST(PreviewFiles, SaveAsksAboutTheFinalNameAndThenReplaces)
{
    const Judges judges;
    ShownPreview preview(2);
    ASSERT_TRUE(TyxWriteDoc(preview, judges.Path("results.tyx").c_str()));
    TyxPageBreak(preview);
    for (const auto& [button, heard, pages] : {std::tuple("&No", "3349 3350(2)", 2), {"&Yes", "3349 3350", 3}}) {
        preview.ChooseFile(judges.Path("results"));
        preview.Answer("results.tyx already exists", button);
        preview.Press("Save");
        EXPECT_EQ(preview.TakeHeard(), heard);
        EXPECT_EQ(TyxGetPageCount(HostDocument(judges.Path("results.tyx"))), pages);
    }
}

TEST(PreviewFiles, TheDocumentsOwnFileIsNotSavedOver)
{
    const Judges judges;
    ShownPreview preview(2, 0, nullptr, judges.Path("own.tyx"));
    preview.ChooseFile(judges.Path("own.tyx"));
    preview.Answer("already exists", "&Yes");
    preview.Answer("Could not write file!", "&Ok");
    preview.Press("Save");
    EXPECT_EQ(preview.TakeHeard(), "3349 3350(203)");
    TyxCloseDoc(preview);
    EXPECT_EQ(TyxGetPageCount(HostDocument(judges.Path("own.tyx"))), 2);
}

TEST(PreviewFiles, AFailedOpenLeavesTheDocumentAsItWas)
{
    const Judges judges;
    const HostDocument other;
    TyxSetPageOrientation(other, TYX_LANDSCAPE);
    TyxPageBreak(other);
    const std::string xml = other.Bytes(TYX_TYPE_XML), native = other.Bytes(TYX_TYPE_NATIVE);
    const std::pair<const char*, std::string> files[] = {
        {"cut.xml", xml.substr(0, xml.size() - 40)},
        {"cut.tyx", native.substr(0, 140)},
        {"empty.tyx", ""},
        {"empty.xml", ""},
    };
    ShownPreview preview(4, 0, nullptr, judges.Path("own.tyx"));
    TyxSetUnitTransformation(preview, 10000);
    TyxGotoVisualPage(preview, 3);
    for (const auto& [name, bytes] : files) {
        judges.Put(name, bytes);
        preview.ChooseFile(judges.Path(name));
        preview.Answer("Could not open file!", "&Ok");
        EXPECT_FALSE(TyxOpenFileDialog(preview)) << name;
        EXPECT_TRUE(preview.Status().contains("|3 / 4|"));
        EXPECT_EQ(judges.Get(name), bytes);
    }
    TyxPageBreak(preview);
    EXPECT_EQ(TyxGetPageWidth(preview), 210);

    judges.Put("whole.tyx", native);
    preview.ChooseFile(judges.Path("whole.tyx"));
    EXPECT_TRUE(TyxOpenFileDialog(preview));
    const HostDocument left(judges.Path("own.tyx"));
    TyxPageBreak(left);
    EXPECT_EQ(std::pair(TyxGetPageCount(left), TyxGetPageWidth(left)), std::pair(6, 21.0)) << "with its own settings";
}

#include "Judges.h"
#include <gtest/gtest.h>
#include <map>
#include <sstream>
#include <tyx.h>

namespace {

struct Pair {
    template <class T> Pair(const char* name, void (*setter)(TyxHandle, T), T (*getter)(TyxHandle))
        : name(name), set([=](TyxHandle handle, double value) { setter(handle, T(value)); }), get(getter)
    {}
    std::string name;
    std::function<void(TyxHandle, double)> set;
    std::function<double(TyxHandle)> get;
};
#define PAIR(Name) Pair(#Name, TyxSet##Name, TyxGet##Name)

using Values = std::map<std::string, double>;

const struct Row {
    Pair pair;
    double atFirst, given, readBack;
    Values sideEffects{};
} rows[] = {
    {PAIR(UnitTransformation), 100000, 50000, 50000, {{"PenSize", 0.06}, {"PageWidth", 42}, {"PageHeight", 59.4}}},
    {PAIR(UnitTransformation), 100000, 0, 100000},
    {PAIR(EngineRenderMode), 1, 0, 0},
    {PAIR(PrintOffsetX), 0, -0.5, -0.5},
    {PAIR(PrintOffsetY), 0, 1.5, 1.5},
    {PAIR(PrintScale), 1, 6, 6},
    {PAIR(PrintScale), 1, 7, 1},
    {PAIR(EditProtection), 0, 1, 1},
    {PAIR(PageWidth), 21, 10.5, 10.5},
    {PAIR(PageWidth), 21, -3, 21},
    {PAIR(PageHeight), 29.7, 40, 40},
    {PAIR(PageOrientation), 1, 2, 2, {{"PageWidth", 29.7}, {"PageHeight", 21}}},
    {PAIR(PageOrientation), 1, 3, 1},
    {PAIR(PaperBin), -1, 4, 4},
    {PAIR(PaperBin), -1, 255, -1},
    {PAIR(Scale), 1, 40, 32, {{"ScalePercent", 3200}, {"ScaleMode", 3}}},
    {PAIR(ScalePercent), 100, 50, 50, {{"Scale", 0.5}, {"ScaleMode", 3}}},
    {PAIR(ScaleMode), 1, 2, 2},
    {PAIR(ScaleMode), 1, 4, 1},
    {PAIR(GUITheme), 2, 0, 0},
    {PAIR(GUITheme), 2, 3, 2},
    {PAIR(BookmarkStyle), 0, 5, 5},
    {PAIR(BookmarkColor), 0, 0x123456, 0x123456},
    {PAIR(PenSize), 0.03, 0.123459, 0.12345},
    {PAIR(PenStyle), 0, 3, 3},
    {PAIR(PenColor), 0, 0x123456, 0x123456},
    {PAIR(BkgMode), 1, 3, 3, {{"TransparentMode", 0}}},
    {PAIR(TransparentMode), 1, 0, 0, {{"BkgMode", 0}}},
    {PAIR(BkgColor), 0xFFFFFF, 0x123456, 0x123456},
    {PAIR(HatchStyle), -1, 4, 4},
    {PAIR(HatchStyle), -1, 255, -1},
    {PAIR(HatchColor), 0, 0x123456, 0x123456},
    {PAIR(BkgGradientStartColor), 0xFFFFFF, 0x123456, 0x123456},
    {PAIR(BkgGradientMiddleColor), 0xFFFFFF, 0x123456, 0x123456},
    {PAIR(BkgGradientEndColor), 0, 0x123456, 0x123456},
    {PAIR(BkgGradientMiddleColorPosition), 50, 150, 100},
    {PAIR(BkgGradientMiddleColorPosition), 50, -1, 0},
    {PAIR(BkgGradientTriColor), 0, 1, 1},
    {PAIR(BkgGradientRotation), 0, 1000, 900},
    {PAIR(CornerRadius), 0, 0.5, 0.5},
    {PAIR(FontSize), 10, 14, 14},
    {PAIR(FontSize), 10, 0, 10},
    {PAIR(Charset), 1, 161, 161},
    {PAIR(TextAlignment), 0, 3, 3},
    {PAIR(Bold), 0, 256, 1},
    {PAIR(Italic), 0, 1, 1},
    {PAIR(Underlined), 0, 1, 1, {{"Underline", 1}}},
    {PAIR(Underline), 0, 1, 1, {{"Underlined", 1}}},
    {PAIR(StrikeOut), 0, 1, 1},
    {PAIR(TextColor), 0, 0x123456, 0x123456},
    {PAIR(Rotation), 0, -2700, 2700},
    {PAIR(Rotation), 0, 3600, 0},
    {PAIR(AutoBreak), 0, 3, 3},
    {PAIR(Viewable), 1, 0, 0},
    {PAIR(Printable), 1, 0, 0},
    {PAIR(Streamable), 1, 0, 0},
    {PAIR(Shadowed), 0, 1, 1},
    {PAIR(ObjectID), 0, 7, 0},
    {PAIR(PictureType), 255, 2, 2},
    {PAIR(PicturePage), 1, 3, 3},
    {PAIR(PictureCache), 1, 0, 0},
    {PAIR(PictureEmbedInDoc), 1, 0, 0},
    {PAIR(PictureKeepAspect), 1, 0, 0},
    {PAIR(PictureBestFit), 0, 1, 1},
    {PAIR(PictureX2YResolution), 0, 1, 1},
    {PAIR(PictureDrawExact), 0, 1, 1},
    {PAIR(PictureScale2Gray), 0, 1, 1},
    {PAIR(PictureScale2GrayFloat), 0, 1, 1},
    {PAIR(BarcodeMainTextParms), 0, 2, 2},
    {PAIR(BarcodeAddTextParms), 0, 2, 2},
    {PAIR(BarcodeAlignment), 0, 2, 2},
    {PAIR(BarcodeAutoChecksum), 1, 0, 0},
    {PAIR(BarcodeThinBar), 0, 70000, 70000},
    {PAIR(BarcodeThickBar), 0, 70000, 70000},
    {PAIR(Bar2DAlignment), 0, 9, 9},
    {PAIR(DataMatrixEncodingFormat), 1, 3, 3},
    {PAIR(DataMatrixEccType), 26, 9, 9},
    {PAIR(DataMatrixRows), 0, 12, 12},
    {PAIR(DataMatrixColumns), 0, 12, 12},
    {PAIR(DataMatrixMirror), 0, 1, 1},
    {PAIR(DataMatrixBorder), 1, 2, 2},
    {PAIR(PDF417ErrorLevel), -1, 4, 4},
    {PAIR(PDF417Rows), 0, 12, 12},
    {PAIR(PDF417Columns), 0, 12, 12},
    {PAIR(AztecFlags), 0, 1, 1},
    {PAIR(AztecControl), 0, 104, 104},
    {PAIR(AztecMenu), 0, 1, 1},
    {PAIR(AztecMultipleSymbols), 1, 3, 3},
    {PAIR(DocExportType), 0, 3, 3},
    {PAIR(Compression), 1, 0, 0},
    {PAIR(ExportNonPrintableObjects), 0, 1, 1},
    {PAIR(DocExportPictureQuality), 0, 2, 2},
    {PAIR(DocExportPictureResolution), 300, 150, 150},
    {PAIR(MailAutoAttachDocType), 2, 3, 3},
    {PAIR(PDFVersion), 1300, 1400, 1400, {{"EncryptionKeyLength", 128}}},
    {PAIR(EmbedAllFonts), 0, 1, 1},
    {PAIR(SubsetAllFonts), 0, 1, 1},
    {PAIR(FastWebView), 0, 1, 1},
    {PAIR(UseTempFiles), 0, 1, 1},
    {PAIR(Encryption), 0, 1, 1},
    {PAIR(EncryptionKeyLength), 40, 64, 64},
    {PAIR(Protection), 0, 2052, 2052},
    {PAIR(HtmlScale), 0.75, 1.5, 1.5},
    {PAIR(HtmlWordSpacing), 0, 0.25, 0.25},
    {PAIR(HtmlRtfLineSpacing), 0, 1, 1},
    {PAIR(HtmlCopyImages), 1, 0, 0},
    {PAIR(HtmlPageBorders), 0, 9, 1},
    {PAIR(HtmlPageSeparators), 0, 1, 1},
    {PAIR(XmlPictureExport), 0, 1, 1},
    {PAIR(OdtTextWidthScale), 1, 0.955, 0.95},
    {PAIR(OdtTextPtSizeScale), 0.98, 0.955, 0.955},
    {PAIR(OdtLineHeight), 1, 1.5, 1.5},
    {PAIR(OdtAutoTextboxHeight), 1, 0, 0},
    {PAIR(OdtPositionProtect), 1, 0, 0},
    {PAIR(JpegExportOptions), 0, 0x10080, 0x10080},
    {PAIR(TiffExportOptions), 0, 0x10080, 0x10080},
    {PAIR(GifExportOptions), 0, 1, 1},
    {PAIR(BmpExportOptions), 0, 1, 1},
    {PAIR(PnmExportOptions), 0, 1, 1},
};

Values AllOf(TyxHandle handle)
{
    Values values;
    for (const Row& row : rows) values[row.pair.name] = row.pair.get(handle);
    return values;
}

std::string FontNameOf(TyxHandle doc)
{
    char name[64];
    int32_t size = sizeof name;
    TyxGetFontName(doc, name, &size);
    return name;
}

}

TEST(PageProperties, EachHasItsDefaultAndChangesAlone)
{
    for (const Row& row : rows) {
        SCOPED_TRACE(row.pair.name);
        const TyxHandle doc = TyxOpenDoc(nullptr, nullptr, 0);
        Values expected = AllOf(doc);
        EXPECT_EQ(expected[row.pair.name], row.atFirst);

        row.pair.set(doc, row.given);
        expected[row.pair.name] = row.readBack;
        for (const auto& [name, value] : row.sideEffects) expected[name] = value;
        for (const auto& [name, value] : AllOf(doc)) EXPECT_EQ(value, expected[name]) << name;

        TyxCloseDoc(doc);
        row.pair.set(doc, row.given);
        EXPECT_EQ(row.pair.get(doc), 0) << "of a dead handle";
    }
}

TEST(PageProperties, TheTableHasEveryPairOfTheHeader)
{
    std::istringstream names(
        Judges().Run(R"(sed -nE 's/^\w+ Tyx[SG]et(\w+)\(.*/\1/p' ')" HEADER "' | sort | uniq -d").output);
    const Values known = AllOf(nullptr);
    int count = 0;
    for (std::string name; names >> name; ++count) // the cache belongs to no document, the devices to CUPS
        EXPECT_TRUE(
            known.contains(name) || name.ends_with("Name") || name.ends_with("CacheSize") || name.starts_with("Dev"))
            << name;
    EXPECT_GE(count, std::ssize(known));
}

TEST(PageProperties, AnObjectsHandleChangesThatObjectAndOnlyWhatItHolds)
{
    const TyxHandle doc = TyxOpenDoc(nullptr, nullptr, 0);
    TyxSetUnitTransformation(doc, 10000);
    const TyxHandle line = TyxPolyLine(doc, 2), polygon = TyxPolygon(doc, 3);
    const Values before = AllOf(doc);
    for (const TyxHandle object : {line, polygon}) {
        for (const Row& row : rows) row.pair.set(object, row.given);
        TyxSetPen(object, 2, TYX_PEN_DOT, 0xFF);
        EXPECT_EQ(TyxGetPenSize(object), 2);
        EXPECT_EQ(TyxGetPrintable(object), 0);
        EXPECT_EQ(TyxGetFontSize(object), 0);
        EXPECT_EQ(FontNameOf(object), "");
    }
    EXPECT_EQ(TyxGetBkgColor(line), 0u);
    EXPECT_EQ(TyxGetBkgColor(polygon), 0x123456u);
    EXPECT_EQ(AllOf(doc), before);
}

TEST(PageProperties, ASymbolFontLendsItsCharacterSet)
{
    const TyxHandle doc = TyxOpenDoc(nullptr, nullptr, 0);
    TyxSetCharset(doc, 161);
    TyxSetFontName(doc, "Symbol");
    TyxSetFontName(doc, "ZapfDingbats");
    EXPECT_EQ(TyxGetCharset(doc), 2);
    TyxSetFont(doc, "Helvetica", 0);
    TyxSetFontName(doc, nullptr);
    EXPECT_EQ(TyxGetCharset(doc), 161);

    char name[5];
    int32_t size = 0;
    TyxGetFontName(doc, nullptr, &size);
    EXPECT_EQ(size, 10);
    size = sizeof name;
    TyxGetFontName(doc, name, &size);
    EXPECT_STREQ(name, "Helv");
    EXPECT_EQ(size, 5);
}

TEST(PageProperties, SetsKeepTheWholeState)
{
    const TyxHandle doc = TyxOpenDoc(nullptr, nullptr, 0);
    TyxStoreSet(doc, 5);
    TyxSetFont(doc, "Courier", 8);
    TyxSetFontAttr(doc, TYX_ALIGN_CENTER, 1, 0, 1, 0);
    TyxSetPictureScale2Gray(doc, 1);
    TyxSetPictureScale2GrayFloat(doc, 1);
    EXPECT_EQ(TyxGetPictureScale2Gray(doc), 0);
    const Values stored = AllOf(doc);
    TyxStoreSet(doc, 5);

    TyxSetFont(doc, "Times", 20);
    TyxNoPen(doc);
    TyxUseSet(doc, 6);
    EXPECT_EQ(FontNameOf(doc), "Times");
    TyxUseSet(doc, 5);
    EXPECT_EQ(FontNameOf(doc), "Courier");
    EXPECT_EQ(AllOf(doc), stored);

    TyxRemoveSet(doc, 5);
    TyxSetItalic(doc, 0);
    TyxUseSet(doc, 5);
    EXPECT_EQ(TyxGetItalic(doc), 0);
}

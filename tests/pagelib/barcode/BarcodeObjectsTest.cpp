#include "barcode/Scanner.h"
#include "pagelib/base/RfwMemoryStream.h"
#include "pagelib/core/objects/Barcode.h"
#include "pagelib/core/objects/Symbols.h"
#include "pagelib/core/Wysiwyg.h"
#include "pagelib/devices/Application.h"
#include "pagelib/devices/DalBaseImpl.h"
#include "pagelib/devices/DalWin.h"
#include <cmath>
#include <gtest/gtest.h>
#include <QImage>
#include <QPainter>

namespace tyx {
namespace {

/// What the last object of a document prints, in hundredths of a millimetre.
struct Printed : DalBaseImpl {
    explicit Printed(const HostDocument& doc)
    {
        WYSIWYG context(&doc.Data(), *this, {.printing = true});
        doc.Last().Draw(context);
    }

    void FillRect(const Rect& rect, const DalBrush&) override
    {
        filled = !filled ? rect
                         : Rect{std::min(filled->left, rect.left),
                               std::min(filled->top, rect.top),
                               std::max(filled->right, rect.right),
                               std::max(filled->bottom, rect.bottom)};
    }
    void LineTo(Point) override { isCrossed = true; }
    void ExtTextOut(Point point, std::string_view, std::span<const int>) override
    {
        textAt = point;
        textHeight = GetTextMetrics().height;
    }

    std::optional<Rect> filled;
    bool isCrossed = false;
    Point textAt;
    int textHeight = 0;
};

class Barcodes : public testing::Test {
protected:
    Barcodes() { TyxNoPen(doc); }

    /// 67 modules, in 4 by 1 cm unless another size is given.
    Printed Ean8(double width = 4, double height = 1) const
    {
        TyxBarcode(doc, 1, 1, -width, -height, TYX_BARCODE_EAN8, "1234567", nullptr);
        return Printed(doc);
    }
    Size Rendered() const { return doc.Data().layout.GetPage().renderedSize; }

    const HostDocument doc;
};

TEST_F(Barcodes, BarsAreWholeUnitsWideAndStandAsTheyAreAlignedAndTurned)
{
    const struct {
        int rotation, alignment;
        Rect bars;
    } cases[] = {
        {0, TYX_ALIGN_LEFT, {1000, 1000, 4953, 2000}},
        {0, TYX_ALIGN_CENTER, {1023, 1000, 4976, 2000}},
        {0, TYX_ALIGN_RIGHT, {1047, 1000, 5000, 2000}},
        {900, TYX_ALIGN_LEFT, {1000, 1000, 2000, 4953}},
        {1800, TYX_ALIGN_LEFT, {1047, 1000, 5000, 2000}},
        {2700, TYX_ALIGN_LEFT, {1000, 1047, 2000, 5000}},
    };
    TyxSetBarcodeMainTextParms(doc, TYX_BARTEXT_NONE);
    for (const auto& [rotation, alignment, bars] : cases) {
        TyxSetRotation(doc, rotation);
        TyxSetBarcodeAlignment(doc, alignment);
        EXPECT_EQ(Ean8().filled, bars) << rotation;
    }
    TyxSetRotation(doc, 0);
    TyxSetPenSize(doc, 0.1);
    EXPECT_EQ(Ean8().filled, (Rect{1150, 1150, 4835, 1850}));
}

TEST_F(Barcodes, TheTextTakesItsLineAndTheGuardsHalfOfIt)
{
    const Printed below = Ean8();
    EXPECT_EQ(below.textAt.y, 2000 - below.textHeight - 1);
    EXPECT_EQ(below.filled->bottom, 2000 - below.textHeight / 2);
    TyxSetBarcodeMainTextParms(doc, TYX_BARTEXT_ABOVE);
    const Printed above = Ean8();
    EXPECT_EQ(above.textAt.y, 1000);
    EXPECT_EQ(above.filled->top, 1000 + above.textHeight / 2);
    doc.Data().state.fontSize = 0; // as a file may have it
    EXPECT_NEAR(Ean8().textHeight, 125, 2);
}

TEST_F(Barcodes, ALinearCodeThatCannotBeDrawnLeavesNothingAndNoError)
{
    EXPECT_FALSE(Ean8(0.066).filled);
    EXPECT_TRUE(Ean8(0.068).filled);
    EXPECT_FALSE(Ean8(4, 0.3).filled);
    TyxDataMatrix(doc, 1, 1, 2, 2, "~");
    for (const int type : {int(TYX_BARCODE_EAN8), 0, 4, 42, -1}) {
        TyxBarcode(doc, 1, 1, 5, 3, type, "123", nullptr);
        EXPECT_FALSE(Printed(doc).filled);
        EXPECT_EQ(TyxGetLastError(doc), 0);
    }
}

TEST_F(Barcodes, ASymbolThatCannotBeMadeIsCrossedAndTellsWhy)
{
    const struct {
        DataMatrixSettings settings;
        std::string text;
        int error;
    } cases[] = {
        {{}, "", 0},
        {{}, "A~2001001001", 560},
        {{}, "~2001000001", 560},
        {{}, "~d256", 560},
        {{}, "~x", 560},
        {{}, "!~1", 560},
        {{}, std::string(3117, '1'), 559},
        {{}, std::string(7784, '~') + "~x", 559},
        {{.rows = 12}, std::string(26, '1'), 567},
        {{.rows = 12, .columns = 26}, std::string(26, '1'), 0},
        {{.columns = 11}, "1", 567},
        {{1, 1}, "1", 569},
        {{0, 0}, "1", 550},
        {{7, 0}, "1", 551},
        {{1, 0}, "", 557},
        {{1, 0}, std::string(501, '1'), 559},
        {{6, 12}, std::string(100, '1'), 559},
        {{4, 0}, "A-1", 560},
        {{1, 0, 7}, "1", 561},
        {{1, 0, 9}, "1", 0},
        {{1, 0, 9}, "1234", 563},
        {{1, 0, 9, 0, 0, 15}, "1", 563},
        {{1, 0, 10}, "1", 567},
        {{1, 0, 11, 13}, "1", 567},
        {{1, 0, 0, 50}, "1", 568},
        {{1, 0, 0, 0, 0, 16}, "1", 570},
    };
    for (const auto& [settings, text, error] : cases) {
        SCOPED_TRACE(text.substr(0, 20));
        doc.Data().state.dataMatrix = settings;
        TyxRenderDataMatrix(doc, text.c_str(), 0, 0, 0);
        EXPECT_EQ(TyxGetLastError(doc), error);
        TyxDataMatrix(doc, 1, 1, 3, 3, text.c_str());
        EXPECT_EQ(TyxGetLastError(doc), error);
        EXPECT_EQ(Printed(doc).isCrossed, error != 0);
    }

    const MaxiCodeFields badFields[] = {{5, "", 0, 0, ""},
        {2, "1234567890", 1, 1, ""},
        {2, "12A", 1, 1, ""},
        {3, "A_", 1, 1, ""},
        {2, "1", 1024, 1, ""},
        {2, "1", 1, -1, ""},
        {4, "", 0, 0, "", 1, 9},
        {4, "", 0, 0, "", 0, 2}};
    for (const auto& [mode, postalCode, country, service, message, number, count] : badFields) {
        TyxMaxiCodeEx(doc, 1, 1, 5, 5, mode, postalCode.c_str(), country, service, "A", number, count);
        EXPECT_EQ(TyxGetLastError(doc), 554) << postalCode;
    }
    TyxMaxiCode(doc, 1, 1, 5, 5, "[)>\03601\03596");
    EXPECT_EQ(TyxGetLastError(doc), 554);
    TyxAztec(doc, 1, 1, 5, 5, std::string(9000, 'A').c_str());
    EXPECT_EQ(TyxGetLastError(doc), 1);
    TyxPDF417(doc, 1, 1, 5, 5, nullptr);
    EXPECT_EQ(TyxGetLastError(doc), 0);
    EXPECT_TRUE(Printed(doc).isCrossed);
}

TEST_F(Barcodes, ASymbolFitsItsRectangleOrIsCrossed)
{
    const std::pair<int, Rect> cases[] = {{TYX_SYMBOL_CENTER, {1502, 1002, 2498, 1998}},
        {TYX_SYMBOL_LEFT + TYX_SYMBOL_TOP, {1000, 1000, 1996, 1996}},
        {TYX_SYMBOL_RIGHT + TYX_SYMBOL_BOTTOM, {2004, 1004, 3000, 2000}}};
    for (const auto& [alignment, filled] : cases) {
        TyxSetBar2DAlignment(doc, alignment);
        TyxDataMatrix(doc, 1, 1, 3, 2, "123456");
        EXPECT_EQ(Printed(doc).filled, filled);
    }
    TyxDataMatrix(doc, 1, 1, -0.011, -1, "123456");
    EXPECT_TRUE(Printed(doc).isCrossed);
    TyxMaxiCodeEx(doc, 1, 1, -2.7, -3, 4, "", 0, 0, "A", 1, 1);
    EXPECT_TRUE(Printed(doc).isCrossed);
    EXPECT_FALSE(Printed(doc).filled);
}

TEST_F(Barcodes, ASymbolIsMeasuredWithoutBeingPlaced)
{
    const struct {
        decltype(&TyxRenderAztec) measure;
        double width, height, module;
        Size size; // of "123456"
        int error;
    } cases[] = {
        {TyxRenderDataMatrix, 0, 0, 0, {42000, 42000}, 0},
        {TyxRenderDataMatrix, 0, 0, 0.1, {120000, 120000}, 0},
        {TyxRenderDataMatrix, 1, 0, 0, {99600, 99600}, 0},
        {TyxRenderDataMatrix, 5, 1, 0, {99600, 99600}, 0},
        {TyxRenderDataMatrix, 0, 1, 0.1, {0, 100000}, 1},
        {TyxRenderDataMatrix, 0.01, 0, 0, {1000, 0}, 1},
        {TyxRenderPDF417, 0, 0, 0.1, {900000, 430000}, 0},
        {TyxRenderAztec, 0, 0, 0.1, {150000, 150000}, 0},
    };
    for (const auto& [measure, width, height, module, size, error] : cases) {
        measure(doc, "123456", width, height, module);
        EXPECT_EQ(std::pair(Rendered().width, Rendered().height), std::pair(size.width, size.height));
        EXPECT_EQ(TyxGetLastError(doc), error);
    }
    TyxSetPenSize(doc, 0.1);
    TyxRenderMaxiCodeEx(doc, 4, "", 0, 0, "A", 1, 1);
    EXPECT_EQ(Rendered(), (Size{282500, 268900}));
    TyxRenderMaxiCode(doc, "[)>\03601\035961");
    EXPECT_EQ(Rendered(), (Size{282500, 268900}));
    EXPECT_TRUE(doc.Data().layout.GetPage().objects.empty());
}

TEST_F(Barcodes, AnyNumbersDrawWithoutHarm)
{
    for (const double length : {NAN, 1e30f, -1e30f, 0.0f, 1.0f})
        for (const int number : {INT32_MIN, -1, 1, INT32_MAX}) {
            doc.Data().state.barcode = {.thinBar = number, .thickBar = INT32_MAX};
            doc.Data().state.pen.size = number;
            doc.Data().state.pdf417 = {number, number, number};
            doc.Data().state.aztec = {number, number, number, number, ""};
            TyxSetFontSize(doc, number / 65537);
            TyxSetRotation(doc, number);
            for (const int type : {TYX_BARCODE_2OF5MATRIX, TYX_BARCODE_POSTNET, TYX_BARCODE_EAN5})
                TyxBarcode(doc, 0, length, length, 1e30, type, "12345", nullptr);
            for (const auto place : {TyxDataMatrix, TyxPDF417, TyxAztec, TyxMaxiCode})
                place(doc, 0, 0, length, length, "[)>\03601\035961");
            TyxRenderPDF417(doc, "1", length, 0, length);
        }
    Judges judges;
    judges.Put("a.pdf", doc.Bytes(TYX_TYPE_PDF));
    EXPECT_EQ(judges.FaultsOfPdf("a.pdf"), "");
}

// ---- Records

std::string RecordOf(const HostDocument& doc)
{
    RfwMemoryStream whole, frame;
    doc.Last().Write({{4, 3000}, whole, doc.Data()});
    doc.Last<Frame>().Frame::Write({{4, 3000}, frame, doc.Data()});
    whole.SeekSet(frame.GetSize());
    return char(doc.Last().kind) + whole.ReadText(whole.BytesLeft());
}

TEST_F(Barcodes, RecordsHoldTheirFieldsInOrderAndAreReadAgain)
{
    using namespace std::string_literals;
    const auto expectRecord = [&](const std::string& record) {
        EXPECT_EQ(RecordOf(doc), record);
        const HostDocument copy;
        ASSERT_TRUE(copy.Read(doc.Bytes(TYX_TYPE_NATIVE)));
        TyxGotoPage(copy, TyxGetPageCount(copy));
        EXPECT_EQ(RecordOf(copy), record);
    };
    DrawingState& state = doc.Data().state;
    state.barcode = {1, 2, 3, true, 4, 5};
    state.textColor = 6;
    state.rotation = 900;
    state.bar2DAlignment = 9;
    state.dataMatrix = {1, 3, 13, 15, 256, 2};
    state.pdf417 = {1, 2, 3};
    state.aztec = {7, 2, 0, 3, "I"};
    TyxBarcode(doc, 1, 1, 5, 2, 11, "C", "AB");
    expectRecord("\26\1\0\0\0C\2\0\0\0AB\13\0\x84\3\1\2\6\0\0\0\3\5\0\0\0Arial\12\0\1\4\0\0\0\5\0\0\0"s);
    TyxDataMatrix(doc, 1, 1, 5, 5, "T");
    expectRecord("\46\11\0\0\0\1\0\0\0T\1\0\0\0\3\0\0\0\15\0\0\0\17\0\0\0\1\2\0\0\0"s);
    TyxMaxiCodeEx(doc, 1, 1, 5, 5, 3, "P", 4, 5, "M", 6, 7);
    expectRecord("\47\11\0\0\0\0\0\0\0\3\0\0\0\1\0\0\0P\4\0\0\0\5\0\0\0\1\0\0\0M\6\0\0\0\7\0\0\0"s);
    TyxPDF417(doc, 1, 1, 5, 5, "T");
    expectRecord("\50\11\0\0\0\1\0\0\0T\1\0\0\0\2\0\0\0\3\0\0\0"s);
    TyxAztec(doc, 1, 1, 5, 5, "T");
    expectRecord("\51\11\0\0\0\1\0\0\0T\1\2\0\0\0\0\3\0\0\0\1\0\0\0I"s);
}

TEST_F(Barcodes, AnOldRecordGetsTheTypeAndSettingsOfToday)
{
    const struct {
        int stored, type;
        bool autoChecksum;
    } cases[] = {{19, 27, true}, {25, 26, true}, {6, 6, false}, {29, 29, false}, {11, 11, true}, {4, 0, false}};
    for (const auto& [stored, type, autoChecksum] : cases) {
        const StoredFormat format{2, 2000};
        RfwMemoryStream stream;
        stream.WriteText(std::string(100, '\0'));
        stream.SeekSet(0);
        const Frame skipped({format, stream, doc.Data()});
        stream.SeekCur(8); // two empty texts
        stream.WriteInt16(std::int16_t(stored));
        stream.SeekSet(0);
        const Barcode barcode({format, stream, doc.Data()});
        EXPECT_EQ(barcode.type, type);
        EXPECT_EQ(barcode.settings.autoChecksum, autoChecksum) << stored;
        EXPECT_EQ(barcode.font, (TextFont{"Arial", 9}));
    }
}

// ---- On a painter

QImage Painted(const HostDocument& doc, int dpi, const WYSIWYG::Setup& setup)
{
    QImage image(QSize(4, 4) * dpi * setup.zoom, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    DalWin device(painter);
    device.SetDpi(dpi, dpi);
    WYSIWYG context(&doc.Data(), device, setup);
    doc.Last().Draw(context);
    return image;
}

double DarkShare(const QImage& image, const QRect& part)
{
    return 1 -
           qGray(image.copy(part).scaled(1, 1, Qt::IgnoreAspectRatio, Qt::SmoothTransformation).pixel(0, 0)) / 255.0;
}

TEST_F(Barcodes, WhatAPrinterGetsIsRead)
{
    ASSERT_TRUE(EnsureApplication());
    const Judges judges;
    const auto read = [&] {
        Painted(doc, 203, {.printing = true}).save(QString::fromStdString(judges.Path("a.png")));
        return judges.Run("ZXingReader -bytes a.png").output;
    };
    TyxBarcode(doc, 1, 1, -3, -2, TYX_BARCODE_CODE128, "Kayak", nullptr);
    EXPECT_EQ(read(), "Kayak");
    for (const auto place : {TyxDataMatrix, TyxPDF417, TyxAztec}) {
        place(doc, 3, 3, -4, -4, "Kayak");
        EXPECT_EQ(read(), "Kayak");
    }
    TyxMaxiCodeEx(doc, 1, 1, -3, -3, 4, "", 0, 0, "Kayak", 1, 1);
    EXPECT_EQ(read(), "Kayak");
}

TEST_F(Barcodes, APreviewShowsThemWithModulesOfLessThanAPixel)
{
    ASSERT_TRUE(EnsureApplication());
    const QRect inch(0, 0, 24, 24);
    TyxSetBarcodeMainTextParms(doc, TYX_BARTEXT_NONE);
    TyxBarcode(doc, 0, 0, 2.54, 2.54, TYX_BARCODE_CODE128, "Kayak", nullptr);
    EXPECT_NEAR(DarkShare(Painted(doc, 96, {.zoom = 0.25}), inch), 0.5, 0.2);
    TyxAztec(doc, 0, 0, 2.54, 2.54, std::string(100, 'K').c_str());
    EXPECT_NEAR(DarkShare(Painted(doc, 96, {.zoom = 0.25}), inch.adjusted(2, 2, -2, -2)), 0.5, 0.2);
}

}
}

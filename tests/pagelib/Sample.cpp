#include "Sample.h"
#include "pagelib/base/CodePage.h"
#include <sstream>

namespace {

constexpr TyxColor red = 0x2020D0, green = 0x40A020, blue = 0xC06010, yellow = 0xA0F0FF;
constexpr int plain = 1, greekCharset = 161; // the first is a set of the drawing state

struct Sample {
    TyxHandle doc;
    std::vector<std::string> words{};

    /// The text in the bytes that the document expects.
    std::string Said(const std::string& utf8)
    {
        std::istringstream text(utf8);
        for (std::string word; text >> word;) words.push_back(word);
        return tyx::Utf8ToCharset(utf8, TyxGetCharset(doc));
    }

    void HeaderAndFooter()
    {
        TyxNoPen(doc);
        TyxDefineHeader(doc, 2, 0.8, -10, -0.6, Said("Coupe de France").c_str());
        TyxDefineFooter(doc, 12, 0.8, -2.5, -0.6, (Said("Page ") + "@PAGE").c_str());
    }

    void Lines()
    {
        for (int style = TYX_PEN_SOLID; style <= TYX_PEN_DASH_DOT_DOT; ++style) {
            TyxSetPen(doc, 0.08, style, blue);
            TyxLine(doc, 2, 2 + 0.5 * style, 9, 2 + 0.5 * style);
        }
        TyxSetPen(doc, 0.05, TYX_PEN_SOLID, red);
        const TyxHandle zigzag = TyxPolyLine(doc, 5);
        for (int i = 0; i < 5; ++i) TyxAddPolyPoint(doc, zigzag, 10 + 2 * i, 2 + i % 2 * 2);
    }

    void Shapes(double top)
    {
        TyxBox(doc, 2, top, -2.5, -1.5);
        TyxSetCornerRadius(doc, 0.4);
        TyxBox(doc, 5.5, top, -2.5, -1.5);
        TyxSetCornerRadius(doc, 0);
        TyxEllipse(doc, 9, top, -2.5, -1.5);
        TyxPie(doc, 12.5, top, -2.5, -1.5, 450, 3150);
        const TyxHandle triangle = TyxPolygon(doc, 3);
        for (int i = 0; i < 3; ++i) TyxAddPolygonPoint(doc, triangle, 16 + 1.25 * i, top + (i == 1 ? 0 : 1.5));
    }

    void FillsAndShadows()
    {
        TyxSetShadowed(doc, 1);
        Shapes(5);
        TyxSetBkgMode(doc, TYX_BKG_SOLID);
        TyxSetBkgColor(doc, yellow);
        Shapes(7.2);
        TyxSetShadowed(doc, 0);
        TyxSetHatchColor(doc, green);
        for (int hatch = TYX_HATCH_HORIZONTAL; hatch <= TYX_HATCH_DIAGONAL_CROSS; ++hatch) {
            TyxSetHatchStyle(doc, hatch);
            TyxSetTransparentMode(doc, hatch % 2);
            Shapes(9.4 + 2 * hatch);
        }
    }

    void Gradients()
    {
        TyxSetBkgGradientStartColor(doc, red);
        TyxSetBkgGradientMiddleColor(doc, yellow);
        TyxSetBkgGradientEndColor(doc, blue);
        TyxSetBkgGradientMiddleColorPosition(doc, 30);
        TyxSetBkgMode(doc, TYX_BKG_GRADIENT_LINE);
        for (int i = 0; i < 8; ++i) {
            TyxSetBkgGradientTriColor(doc, i / 4);
            TyxSetBkgGradientRotation(doc, i % 4 * 900);
            TyxBox(doc, 2 + 2.15 * i, 22, -1.9, -2);
        }
        TyxSetCornerRadius(doc, 0.4);
        for (int i = 0; i < 3; ++i) {
            TyxSetBkgMode(doc, TYX_BKG_GRADIENT_LINE + i);
            TyxBox(doc, 2 + 5.8 * i, 25, -2.6, -2);
            TyxEllipse(doc, 4.9 + 5.8 * i, 25, -2.6, -2);
        }
    }

    void AlignmentsAndRotations()
    {
        const std::string text =
            "Le céiste franchit la porte verte, évite le rouleau et remonte l’eau (très vive) du contre.";
        for (int alignment = TYX_ALIGN_LEFT; alignment <= TYX_ALIGN_JUSTIFIED; ++alignment) {
            TyxSetAlign(doc, alignment);
            TyxSetFontName(doc, alignment % 2 ? "Times" : "Arial");
            for (int quarter = 0; quarter < 4; ++quarter) {
                TyxSetRotation(doc, 900 * quarter);
                TyxSetUnderline(doc, alignment == TYX_ALIGN_CENTER);
                TyxWriteBox(doc, 2 + 6.5 * quarter, 2 + 4.2 * alignment, -3.9, -3.9, Said(text).c_str());
            }
        }
    }

    void Fonts()
    {
        int style = 0;
        TyxSet(doc, TYX_LAST_BOTTOM, 2);
        for (const char* name : {"Helvetica", "Times", "Courier", "Arial", "Times New Roman", "Courier New"}) {
            TyxSetFont(doc, name, 14);
            TyxSetFontAttr(doc, TYX_ALIGN_LEFT, style & 1, style == 3, style & 2, style == 4);
            TyxSetTextColor(doc, style++ % 2 ? blue : red);
            TyxPrint(doc, 2, TYX_LAST_BOTTOM, Said(std::string(name) + " Œuvre à 12 €").c_str());
        }
        TyxSetFont(doc, "Arial", 18);
        TyxSetCharset(doc, greekCharset);
        TyxPrint(doc, 2, TYX_LAST_BOTTOM, Said("Ολυμπιακοί Αγώνες ΔΩ").c_str());
        TyxSetFont(doc, "Wingdings", 8);
        TyxPrint(doc, 2, TYX_LAST_BOTTOM, "\xFC\xD8v");
        words.emplace_back("✓➢❖");
    }

    void Draw()
    {
        const auto part = [&](void (Sample::*draw)(), TyxHandle parent, const char* title) {
            TyxUseSet(doc, plain);
            const TyxHandle bookmark = TyxAddBookmark(doc, parent, title);
            (this->*draw)();
            return bookmark;
        };
        TyxStoreSet(doc, plain);
        HeaderAndFooter();
        const TyxHandle shapes = part(&Sample::Lines, nullptr, "Formes");
        part(&Sample::Gradients, part(&Sample::FillsAndShadows, shapes, "Fonds"), "D\xE9grad\xE9s");

        TyxPageBreak(doc);
        TyxSetPageOrientation(doc, TYX_LANDSCAPE);
        const TyxHandle texts = part(&Sample::AlignmentsAndRotations, nullptr, "Textes");

        TyxPageBreak(doc);
        TyxSetPageOrientation(doc, TYX_PORTRAIT);
        TyxSetPageFormat(doc, TYX_PAPER_A5);
        part(&Sample::Fonts, texts, "Polices");
    }
};

}

std::vector<std::string> DrawSample(TyxHandle doc)
{
    Sample sample{doc};
    sample.Draw();
    return sample.words;
}

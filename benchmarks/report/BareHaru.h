#pragma once
#include "Bench.h"
#include "core/Folders.h"
#include "report/drawing/Typeface.h"
#include "report/output/PdfFile.h"

/// Pages of 300 labels, as a result list has them.
inline constexpr int rows = 50, columns = 6, labelsOnPage = rows * columns;

inline const Typeface& Arial() { return Typeface::Of("Arial", false, false); }

inline QPointF PlaceOf(int label) { return {57.0 + label % columns * 113, 68.0 + label % labelsOnPage / columns * 15}; }

/// The least that a PDF of these texts costs.
inline void BareHaru(const std::vector<QByteArray>& texts, const QString& path)
{
    const LibHaru& haru = libHaru();
    const HPDF_Doc pdf = haru.New(nullptr, nullptr);
    haru.SetCompressionMode(pdf, HPDF_COMP_ALL);
    const HPDF_Font font =
        haru.GetFont(pdf, haru.LoadTTFontFromFile(pdf, Arial().file.path, HPDF_TRUE), "WinAnsiEncoding");
    HPDF_Page page = nullptr;
    for (int label = 0; label < std::ssize(texts); ++label) {
        if (label % labelsOnPage == 0) haru.Page_SetFontAndSize(page = haru.AddPage(pdf), font, 9);
        haru.Page_BeginText(page);
        haru.Page_SetTextMatrix(page, 1, 0, 0, 1, 0.75 * PlaceOf(label).x(), 842 - 0.75 * PlaceOf(label).y());
        haru.Page_ShowText(page, texts[label]);
        haru.Page_EndText(page);
    }
    Require(haru.SaveToStream(pdf) == HPDF_OK, "bare libharu");
    HPDF_UINT32 size = haru.GetStreamSize(pdf);
    QByteArray bytes(size, '\0');
    haru.ReadFromStream(pdf, reinterpret_cast<HPDF_BYTE*>(bytes.data()), &size);
    haru.Free(pdf);
    SaveFile(path, bytes);
}

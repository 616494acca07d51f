/* Shows every barcode and chart of the page library. It is built like hello.c, and writes the file that it is given:
 *
 *     ./gallery gallery.pdf
 */
#include <stdio.h>
#include <tyx.h>

#define COUNT(array) (int)(sizeof(array) / sizeof *(array))

static const struct {
    int32_t type;
    const char *name, *code, *addOn;
} barcodes[] = {
    {TYX_BARCODE_EAN13, "EAN 13", "590123412345", NULL},
    {TYX_BARCODE_EAN13_2, "EAN 13 + 2", "400638133393", "12"},
    {TYX_BARCODE_EAN13_5, "EAN 13 + 5", "301762042200", "54321"},
    {TYX_BARCODE_EAN8, "EAN 8", "1234567", NULL},
    {TYX_BARCODE_EAN8_2, "EAN 8 + 2", "9638507", "07"},
    {TYX_BARCODE_EAN8_5, "EAN 8 + 5", "5512345", "90000"},
    {TYX_BARCODE_UPCA, "UPC-A", "01234567890", NULL},
    {TYX_BARCODE_UPCA_2, "UPC-A + 2", "72527273070", "34"},
    {TYX_BARCODE_UPCA_5, "UPC-A + 5", "03600029145", "52495"},
    {TYX_BARCODE_UPCE, "UPC-E", "0123450", NULL},
    {TYX_BARCODE_UPCE_2, "UPC-E + 2", "0425261", "56"},
    {TYX_BARCODE_UPCE_5, "UPC-E + 5", "0654321", "12345"},
    {TYX_BARCODE_ISBN, "ISBN", "0-306-40615-2", NULL},
    {TYX_BARCODE_ISBN_5, "ISBN + 5", "0-8044-2957-X", "51995"},
    {TYX_BARCODE_EAN2, "EAN 2", "42", NULL},
    {TYX_BARCODE_EAN5, "EAN 5", "86104", NULL},
    {TYX_BARCODE_CODABAR, "Codabar", "A1234B", NULL},
    {TYX_BARCODE_CODE11, "Code 11", "123-45", NULL},
    {TYX_BARCODE_CODE39, "Code 39", "KAYAK", NULL},
    {TYX_BARCODE_CODE39EXT, "Code 39, extended", "a!:", NULL},
    {TYX_BARCODE_PZN, "PZN", "PZN-123456", NULL},
    {TYX_BARCODE_CODE93, "Code 93", "CANOE 93", NULL},
    {TYX_BARCODE_CODE93EXT, "Code 93, extended", "Slalom!", NULL},
    {TYX_BARCODE_CODE128, "Code 128", "Bib 123456", NULL},
    {TYX_BARCODE_CODE128A, "Code 128 A", "GATE 1", NULL},
    {TYX_BARCODE_CODE128B, "Code 128 B", "Gate 2", NULL},
    {TYX_BARCODE_CODE128C, "Code 128 C", "123456789012", NULL},
    {TYX_BARCODE_EAN128, "EAN 128", "1012<FNC1>2134", NULL},
    {TYX_BARCODE_EAN128A, "EAN 128 A", "10LOT", NULL},
    {TYX_BARCODE_EAN128B, "EAN 128 B", "10lot", NULL},
    {TYX_BARCODE_EAN128C, "EAN 128 C", "0105901234123457", NULL},
    {TYX_BARCODE_2OF5, "2 of 5, industrial", "1234", NULL},
    {TYX_BARCODE_2OF5MATRIX, "2 of 5, matrix", "567890", NULL},
    {TYX_BARCODE_INTERLEAVED2OF5, "2 of 5, interleaved", "1234567", NULL},
    {TYX_BARCODE_IDENTCODE, "Identcode", "12345678901", NULL},
    {TYX_BARCODE_LEITCODE, "Leitcode", "1234567890123", NULL},
    {TYX_BARCODE_MSI, "MSI", "123", NULL},
    {TYX_BARCODE_TELEPENA, "Telepen", "Paddle", NULL},
    {TYX_BARCODE_POSTNET, "Postnet", "555551237", NULL},
    {TYX_BARCODE_RM4SCC, "Royal Mail", "SN34RD1A", NULL},
};

/* Twenty on a page. */
static void ShowBarcodes(TyxHandle doc)
{
    for (int i = 0; i < COUNT(barcodes); ++i) {
        const double x = 2 + i % 2 * 9, y = 1.5 + i % 20 / 2 * 2.6;
        const int hasOwnText = barcodes[i].type == TYX_BARCODE_IDENTCODE || barcodes[i].type == TYX_BARCODE_LEITCODE;
        if (i == 20) TyxPageBreak(doc);
        TyxPrint(doc, x, y, barcodes[i].name);
        TyxSetBarcodeParms(doc, hasOwnText ? TYX_BARTEXT_NONE : TYX_BARTEXT_BELOW, TYX_BARTEXT_ABOVE);
        TyxBarcode(doc, x, y + 0.5, -6, -1.8, barcodes[i].type, barcodes[i].code, barcodes[i].addOn);
    }
}

static void ShowSymbols(TyxHandle doc)
{
    const char* text = "Coupe de France, dossard 123";
    TyxSetBar2DAlignment(doc, TYX_SYMBOL_LEFT + TYX_SYMBOL_TOP);
    TyxPrint(doc, 2, 1.5, "Data Matrix");
    TyxDataMatrix(doc, 2, 2, -3, -3, text);
    TyxPrint(doc, 11, 1.5, "Data Matrix, ECC 050");
    TyxSetDataMatrixEccType(doc, TYX_ECC_050);
    TyxSetDataMatrixEncodingFormat(doc, TYX_DM_BASE41);
    TyxDataMatrix(doc, 11, 2, -3, -3, "AB12-X");
    TyxPrint(doc, 2, 6.5, "PDF417");
    TyxPDF417(doc, 2, 7, -6, -3, text);
    TyxPrint(doc, 11, 6.5, "Aztec");
    TyxAztec(doc, 11, 7.5, -2.5, -2.5, text);
    TyxPrint(doc, 2, 11.5, "MaxiCode");
    TyxMaxiCodeEx(doc, 2, 12.5, -3, -3, 2, "73700", 250, 1, text, 1, 1);
}

static TyxHandle EntriesByYear(TyxHandle doc)
{
    static const char* const boats[] = {"Kayak", "Cano\xE9", "Biplace"};
    static const char* const years[] = {"2021", "2022", "2023", "2024", "2025"};
    static const double entries[3][5] = {{120, 150, 135, 180, 200}, {60, 75, 90, 85, 110}, {25, 20, 40, 30, 45}};

    TyxHandle data = TyxChartDataCreate(doc, 3, 5);
    for (int boat = 0; boat < 3; ++boat) {
        TyxChartDataAddLegend(doc, data, boats[boat]);
        TyxChartDataSetLineStyle(doc, data, boat, TYX_PEN_SOLID + boat);
        TyxChartDataSetPointType(doc, data, boat, TYX_POINT_SQUARE + boat);
        for (int year = 0; year < 5; ++year) TyxChartDataAddValue(doc, data, boat, entries[boat][year]);
    }
    for (int year = 0; year < 5; ++year) TyxChartDataAddXLabel(doc, data, years[year]);
    TyxChartDataSetHatchStyle(doc, data, 2, TYX_HATCH_FORWARD);
    TyxChartDataSetXAxisTitle(doc, data, "Saison");
    TyxChartDataSetYAxisTitle(doc, data, "Embarcations");
    return data;
}

/* The twelve kinds, upright and with a rotated grid. */
static void ShowCharts(TyxHandle doc)
{
    TyxHandle data = EntriesByYear(doc);
    TyxSetChartTitle(doc, "Inscriptions");
    TyxSetChartSubTitle(doc, "Coupe de l'Ain");
    TyxSetChartFootNote(doc, "Sans les courses par \xE9quipes");
    TyxSetChartXLabelState(doc, TYX_LABELS_OF_DATA);

    for (int i = 0; i < 24; ++i) {
        if (i > 0 && i % 6 == 0) TyxPageBreak(doc);
        TyxSetChartGridRotation(doc, i < 12 ? 0 : 900);
        TyxSetChartLegendPosition(doc, i % 8);
        TyxChart(doc, 0.7 + i % 2 * 10, 2 + i % 6 / 2 * 8.5, -9.6, -8, data, i % 12);
    }
}

int main(int argc, char** argv)
{
    const char* name = argc > 1 ? argv[1] : "gallery.pdf";
    TyxHandle doc = TyxOpenDoc(NULL, "Gallery", 0);
    TyxStoreSet(doc, 1);
    TyxSetFont(doc, "Helvetica", 9);
    TyxNoPen(doc);
    ShowBarcodes(doc);
    TyxPageBreak(doc);
    ShowSymbols(doc);
    TyxPageBreak(doc);
    TyxUseSet(doc, 1);
    ShowCharts(doc);

    const int32_t written = TyxWriteDoc(doc, name);
    if (!written) fprintf(stderr, "%s: error %d\n", name, (int)TyxGetLastError(doc));
    TyxCloseDoc(doc);
    return !written;
}

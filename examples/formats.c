/* Writes one document in every format that the page library has, into the current folder: as file.pdf, file.html and
 * so on, and through a memory stream as stream.pdf, stream.html and so on. It is built like hello.c.
 *
 *     formats logo.png
 */
#include <stdio.h>
#include <tyx.h>

static const char* const story =
    "{\\rtf1\\deff2\\fs22"
    "{\\sa120\\f1\\b\\fs28\\cf22 Premi\\'e8re manche\\par}"
    "\\qj\\sa120 Le d\\'e9bit \\'e9tait de 14 m{\\super 3}/s au d\\'e9part du premier bateau. Le parcours comptait "
    "{\\b vingt-deux portes}, dont six \\'e0 remonter, et la plupart des p\\'e9nalit\\'e9s sont tomb\\'e9es entre la "
    "{\\i grande vague} et le dernier contre-courant.\\line Aucune r\\'e9clamation n\\rquote a \\'e9t\\'e9 "
    "d\\'e9pos\\'e9e aupr\\'e8s du {\\ul juge arbitre}.\\par"
    "\\pard\\li720\\fi-360\\tx4320"
    "{\\listtext\\bullet\\tab}Kayak dames\\tab 98,76\\par"
    "{\\listtext\\bullet\\tab}Cano\\'eb hommes\\tab {\\cf7 101,45}}";

static void PlaceTexts(TyxHandle doc)
{
    TyxPrint(doc,
        7,
        2,
        "[N S 20 B]Coupe de l'Ard\xE8"
        "che");
    TyxPrint(doc, 7, 3.2, "Cano\xEB & kayak, <18 ans : 12 \x80");
    TyxWriteRTF(doc, 2, 5, 19, TYX_FREE, story);
    TyxPrint(doc, 1, 5, "[N ROT 2700]R\xE9sultats officiels");
    TyxWriteBox(doc,
        2,
        10.5,
        -8,
        -1.2,
        "[N PS 0.03 TO BC LtYellow Ce]Les   \xE9"
        "carts\nsont en secondes");
}

static void PlaceShapes(TyxHandle doc)
{
    TyxSetPen(doc, 0.05, TYX_PEN_SOLID, 0xA04000);
    TyxLine(doc, 2, 4.5, 19, 4.5);
    TyxLine(doc, 2, 11.6, 10, 10.6); /* across a text */
    TyxSetBkgMode(doc, TYX_BKG_SOLID);
    TyxSetBkgColor(doc, 0xFFE0C0);
    TyxEllipse(doc, 2, 12.5, -3, -2);
    TyxPie(doc, 5.5, 12.5, -3, -2, 900, 3600);
    TyxHandle triangle = TyxPolygon(doc, 3);
    for (int i = 0; i < 3; ++i) TyxAddPolygonPoint(doc, triangle, 9 + 1.5 * i, i == 1 ? 12.5 : 14.5);
    TyxHandle steps = TyxPolyLine(doc, 4);
    for (int i = 0; i < 4; ++i) TyxAddPolyPoint(doc, steps, 12.5 + i, 12.5 + i % 2 * 2);
    TyxSetBkgMode(doc, TYX_BKG_GRADIENT_LINE);
    TyxSetBkgGradientEndColor(doc, 0xA04000);
    TyxSetBkgGradientRotation(doc, 900);
    TyxSetShadowed(doc, 1);
    TyxBox(doc, 16, 12.5, -3, -2);
    TyxSetShadowed(doc, 0);
    TyxSetBkgMode(doc, TYX_BKG_TRANSPARENT);
    TyxNoPen(doc);
}

static void PlaceChart(TyxHandle doc)
{
    TyxHandle data = TyxChartDataCreate(doc, 2, 3);
    for (int boat = 0; boat < 2; ++boat) {
        TyxChartDataAddLegend(doc, data, boat ? "Cano\xEB" : "Kayak");
        for (int year = 0; year < 3; ++year) TyxChartDataAddValue(doc, data, boat, 120 - 50 * boat + 15 * year);
    }
    TyxSetChartTitle(doc, "Inscriptions");
    TyxChart(doc, 3, 3, -22, -14, data, TYX_CHART_3D_BAR);
}

static int Fill(TyxHandle doc, const char* logo)
{
    TyxNoPen(doc);
    TyxSetPictureBestFit(doc, 1);
    TyxPicture(doc, 2, 2, -4, -2, logo);
    if (TyxGetLastError(doc)) return 0;
    PlaceTexts(doc);
    PlaceShapes(doc);
    TyxBarcode(doc, 2, 16, -6, -2.5, TYX_BARCODE_CODE128, "Dossard 123", NULL);
    TyxDataMatrix(doc, 10, 16, -2.5, -2.5, "Dossard 123");

    TyxPageBreak(doc);
    TyxSetPageOrientation(doc, TYX_LANDSCAPE);
    TyxPrint(doc, 3, 2, "Deuxi\xE8me page");
    PlaceChart(doc);
    return 1;
}

/* A host would send these bytes somewhere. */
static int Save(TyxStream stream, const char* fileName)
{
    FILE* file = fopen(fileName, "wb");
    char bytes[4096];
    int isWhole = file != NULL;
    TyxStreamSeek(stream, 0);
    for (size_t count; isWhole && (count = (size_t)TyxStreamRead(stream, bytes, sizeof bytes)) > 0;)
        isWhole = fwrite(bytes, 1, count, file) == count;
    return file && fclose(file) == 0 && isWhole;
}

struct Format {
    const char* extension;
    int type, isPicture; /* a picture shows one page */
};

static int Write(TyxHandle doc, struct Format format)
{
    char fileName[32], streamName[32];
    snprintf(fileName, sizeof fileName, "file.%s", format.extension);
    snprintf(streamName, sizeof streamName, "stream.%s", format.extension);
    TyxStream stream = TyxCreateMemoryStream(doc, 0);

    /* For a file the extension would do, but a stream has none. */
    int isWritten;
    if (format.isPicture) {
        TyxSetPictureType(doc, format.type);
        isWritten = TyxPictureExportPage(doc, fileName, 1) && TyxPictureExportPageStream(doc, stream, 1);
    } else {
        TyxSetDocExportType(doc, format.type);
        isWritten = TyxWriteDoc(doc, fileName) && TyxWriteDocStream(doc, stream);
    }
    isWritten = isWritten && Save(stream, streamName);
    if (!isWritten) printf("%s: error %d\n", format.extension, (int)TyxGetLastError(doc));
    return isWritten;
}

int main(int argc, char** argv)
{
    static const struct Format formats[] = {{"tyx", TYX_TYPE_NATIVE, 0},
        {"pdf", TYX_TYPE_PDF, 0},
        {"html", TYX_TYPE_HTML, 0},
        {"xml", TYX_TYPE_XML, 0},
        {"odt", TYX_TYPE_ODT, 0},
        {"wmf", TYX_PICTURE_WMF, 1},
        {"emf", TYX_PICTURE_EMF, 1},
        {"png", TYX_PICTURE_PNG, 1},
        {"jpg", TYX_PICTURE_JPEG, 1},
        {"tif", TYX_PICTURE_TIFF, 1}};
    if (argc != 2) {
        printf("usage: formats LOGO\n");
        return 2;
    }
    TyxHandle doc = TyxOpenDoc(NULL, "R\xE9sultats", 0);
    int isDone = Fill(doc, argv[1]);
    if (!isDone) printf("%s: error %d\n", argv[1], (int)TyxGetLastError(doc));
    TyxSetPictureDefaultDPI(doc, 200, 200); /* of a page as a bitmap */
    for (size_t i = 0; isDone && i < sizeof formats / sizeof *formats; ++i) isDone = Write(doc, formats[i]);
    TyxCloseDoc(doc);
    return !isDone;
}

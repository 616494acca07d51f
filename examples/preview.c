/* Shows a list of results in the page library's own window, and prints what the library tells of the user's doings.
 *
 *     preview [PAGES [OPEN-FLAGS [THEME]]]
 */
#include <stdio.h>
#include <stdlib.h>
#include <threads.h>
#include <tyx.h>

enum { rowsOfAPage = 36 };

static int32_t OnMessage(int32_t message, int32_t wParam, TyxHandle doc)
{
    if (message == TYX_MSG_OBJECT_CLICKED) {
        char text[40];
        snprintf(text, sizeof text, "Rank %d was clicked", (int)TyxGetObjectID(doc));
        TyxWriteStatusbar(doc, text);
    }
    printf("message %d (%d)\n", (int)message, (int)wParam);
    fflush(stdout);
    return 0;
}

static void PlaceRow(TyxHandle doc, int rank)
{
    static const char* const clubs[] = {"CK Annecy", "Torcy Canoe-Kayak", "Pau Pyrenees", "CN Quimper"};
    const double top = 4 + (rank - 1) % rowsOfAPage * 0.6;
    const int hundredths = 9214 + 37 * rank;
    char text[40];
    TyxSetObjectID(doc, rank);
    TyxSetBkgColor(doc, rank % 2 ? 0xFFFFFF : 0xF7E9DC);
    snprintf(text, sizeof text, "[N Ce]%d", rank);
    TyxWriteBox(doc, 2, top, -2, -0.6, text);
    snprintf(text, sizeof text, " Bib %d, %s", rank * 53 % 997, clubs[rank * rank / 3 % 4]);
    TyxWriteBox(doc, 4, top, -11, -0.6, text);
    snprintf(text, sizeof text, "[N R B]%d.%02d", hundredths / 100, hundredths % 100);
    TyxWriteBox(doc, 15, top, -4, -0.6, text);
    TyxSetObjectID(doc, 0);
}

static void PlacePage(TyxHandle doc, int page)
{
    if (page > 0) TyxPageBreak(doc);
    TyxPrint(doc, 2, 2, "[N B S 22]Results");
    TyxSetPen(doc, 0.02, TYX_PEN_SOLID, 0x606060);
    for (int row = 1; row <= rowsOfAPage; ++row) PlaceRow(doc, page * rowsOfAPage + row);
    TyxNoPen(doc);
    TyxSetBkgColor(doc, 0xFFFFFF);
    TyxBarcode(doc, 2, 26.2, -5, -1.5, TYX_BARCODE_CODE128, "RUN-2", NULL);
    TyxDataMatrix(doc, 17.4, 1.8, -1.6, -1.6, "Results of run 2");
}

int main(int argc, char** argv)
{
    const int pages = argc > 1 ? atoi(argv[1]) : 12;
    const int32_t flags = argc > 2 ? (int32_t)strtol(argv[2], NULL, 0) : TYX_OPEN_GRID_BUTTON;
    TyxHandle doc = TyxOpenDoc(NULL, "Results - Preview", flags);
    TyxSetMsgCallback(doc, OnMessage);
    if (argc > 3) TyxSetGUITheme(doc, atoi(argv[3]));
    TyxSetFont(doc, "Helvetica", 11);
    TyxSetBkgMode(doc, TYX_BKG_SOLID);
    for (int page = 0; page < pages; ++page) PlacePage(doc, page);

    TyxPreviewDoc(doc, NULL, TYX_SHOW_NORMAL);
    const int32_t error = TyxGetLastError(doc);
    if (error) fprintf(stderr, "no preview: error %d\n", (int)error);
    while (!TyxDispatchAllMessages(doc)) thrd_sleep(&(struct timespec){.tv_nsec = 15000000}, NULL);
    TyxCloseDoc(doc); /* harmless when the user has closed it */
    return error != 0;
}

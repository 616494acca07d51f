/* Writes hello.pdf, two pages, with the page library:
 *
 *     cc -std=c11 hello.c -I FOLDER/include -L FOLDER/lib -Wl,-rpath,FOLDER/lib -ltyxp3250 -o hello
 */
#include <stdio.h>
#include <tyx.h>

int main(void)
{
    TyxHandle doc = TyxOpenDoc(NULL, "Hello", 0);
    TyxSetCompression(doc, 0);
    TyxSetFont(doc, "Helvetica", 12);
    TyxSetPen(doc, 0.05, TYX_PEN_SOLID, 0x0000FF);
    TyxBox(doc, 2, 2, 8, 4);
    const double bottom = TyxPrint(doc, 2, 5, "Bonjour");
    TyxPageBreak(doc);
    TyxLine(doc, 2, 2, 10, 2);

    const int32_t written = TyxWriteDoc(doc, "hello.pdf");
    if (written) printf("hello.pdf: the text ends at %.3f cm\n", bottom);
    else fprintf(stderr, "hello.pdf: error %d\n", (int)TyxGetLastError(doc));
    TyxCloseDoc(doc);
    return !written;
}

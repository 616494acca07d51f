/* A report of several pages: a logo, a photograph, and formatted text that flows under a header.
 *
 *     report logo.png photograph.jpg report.pdf
 */
#include <stdio.h>
#include <tyx.h>

static const char* const chapter =
    "{\\rtf1\\deff2\\fs22"
    "{\\keepn\\sb240\\sa120\\f1\\b\\fs28\\cf22 Manche %d\\par}"
    "\\qj\\widctlpar\\sa120 Le d\\'e9bit \\'e9tait de 14 m{\\super 3}/s au d\\'e9part du premier bateau. Le parcours "
    "comptait {\\b vingt-deux portes}, dont six \\'e0 remonter, et la plupart des p\\'e9nalit\\'e9s sont tomb\\'e9es "
    "entre la {\\i grande vague} et le dernier contre-courant. Aucune r\\'e9clamation n\\rquote a \\'e9t\\'e9 "
    "d\\'e9pos\\'e9e aupr\\'e8s du {\\ul juge arbitre}.\\par"
    "\\pard\\keepn\\li720\\fi-360\\tx4320"
    "{\\listtext\\bullet\\tab}Kayak dames\\tab 98,76\\par"
    "{\\listtext\\bullet\\tab}Kayak hommes\\tab 91,20\\par"
    "\\nokeepn{\\listtext\\bullet\\tab}Cano\\'eb\\tab {\\cf7 101,45}\\par}";

static int PlacePictures(TyxHandle doc, const char* logo, const char* photograph)
{
    TyxSetPenSize(doc, 0); /* no frame */
    TyxSetPictureBestFit(doc, 1);
    TyxPicture(doc, 2, 2, -4, -2, logo);
    if (TyxGetLastError(doc)) return 0;
    TyxPicture(doc, 7, 2, -12, -8, photograph);
    return !TyxGetLastError(doc);
}

int main(int argc, char** argv)
{
    if (argc != 4) {
        printf("usage: report LOGO PHOTOGRAPH TARGET\n");
        return 2;
    }
    TyxHandle doc = TyxOpenDoc(NULL, "Compte rendu", 0);
    TyxSetEmbedAllFonts(doc, 1);
    TyxSetSubsetAllFonts(doc, 1);
    TyxDefineHeader(doc, 2, 1, 19, 1.6, "[N R PS 0]Compte rendu, page @PAGE");

    const int hasPictures = PlacePictures(doc, argv[1], argv[2]);
    for (int run = 1; hasPictures && run <= 16; ++run) {
        char rtf[1024];
        snprintf(rtf, sizeof rtf, chapter, run);
        TyxWriteRTF(doc, TYX_OUT_LEFT, TyxGet(doc, TYX_LAST_BOTTOM) + 0.5, TYX_OUT_RIGHT, TYX_FREE, rtf);
    }

    const int isWritten = hasPictures && TyxWriteDoc(doc, argv[3]);
    if (!isWritten) printf("error %d\n", (int)TyxGetLastError(doc));
    TyxCloseDoc(doc);
    return !isWritten;
}

/* The TYX page library: places text, shapes, pictures, barcodes and charts on pages, and writes them as PDF, HTML,
 * OpenDocument, XML, pictures or its own document files, or shows them in a preview. Link with -ltyxp3250. Only its
 * windows need a display.
 *
 *     TyxHandle doc = TyxOpenDoc(NULL, "Hello", 0);
 *     TyxSetFont(doc, "Helvetica", 12);
 *     TyxBox(doc, 2, 2, 8, 4);
 *     TyxPrint(doc, 2, 5, "Bonjour");
 *     if (!TyxWriteDoc(doc, "hello.pdf")) printf("error %d\n", TyxGetLastError(doc));
 *     TyxCloseDoc(doc);
 *
 * Lengths are in the document's unit, centimetres at first, from the top left corner of the page. A negative right or
 * bottom is a width or a height. Angles are tenths of a degree, and pages count from 1.
 * An object takes the drawing state (pen, fill, font) as it is when the object is placed.
 * Texts are bytes of the font's character set, Windows-1252 at first; they are copied, and null is an empty text.
 * A text result takes a buffer and its size; the size then counts what was copied, or without a buffer what is
 * needed, with the final zero.
 * What can fail answers 1 for success and leaves the reason to TyxGetLastError. A null or dead handle is harmless:
 * the call does nothing and answers 0. One thread uses a document at a time.
 */
#ifndef TYX_H
#define TYX_H

#include <stdint.h>

#ifdef __cplusplus
extern "C" {
#endif
#pragma GCC visibility push(default)

typedef void* TyxHandle; /* a document, an object on a page, or chart data */
typedef void* TyxStream;
typedef void* TyxWidget;   /* a QWidget *, or null */
typedef void* TyxPainter;  /* a QPainter * */
typedef uint32_t TyxColor; /* 0x00BBGGRR */
typedef struct {
    int32_t left, top, right, bottom;
} TyxRect;
typedef struct {
    int32_t x, y, width, height;
} TyxPlace;
typedef int32_t (*TyxMsgCallback)(int32_t message, int32_t wParam, TyxHandle document);

/* Positions: in place of a coordinate, and as the code of TyxGet and TyxSet */
enum {
    TYX_FREE = -2147483549,      /* the object takes the room that it needs */
    TYX_LAST_LEFT = -2147483550, /* the edges of the object placed last */
    TYX_LAST_RIGHT = -2147483551,
    TYX_LAST_TOP = -2147483554,
    TYX_LAST_BOTTOM = -2147483555,
    TYX_OUT_LEFT = -2147483552, /* the edges of the output rectangle, which are the margins */
    TYX_OUT_RIGHT = -2147483553,
    TYX_OUT_TOP = -2147483556,
    TYX_OUT_BOTTOM = -2147483557
};

/* Sizes: only as the code of TyxGet, the last two also of TyxSet */
enum { TYX_LAST_WIDTH = -100, TYX_LAST_HEIGHT = -101, TYX_RENDERED_WIDTH = -102, TYX_RENDERED_HEIGHT = -103 };

/* Only as the code of TyxGet: the rectangle of TyxGetUDODrawRect, in pixels */
enum { TYX_UDO_HEIGHT = -109, TYX_UDO_WIDTH, TYX_UDO_BOTTOM, TYX_UDO_TOP, TYX_UDO_RIGHT, TYX_UDO_LEFT };

enum {
    TYX_OK = 0,
    TYX_ERROR_FAILED = 1, /* also a wrong checksum, and a text that fits no page */
    TYX_ERROR_CANCELLED = 2,
    TYX_ERROR_OPEN = 200,
    TYX_ERROR_FORMAT = 201,
    TYX_ERROR_CREATE = 202,
    TYX_ERROR_IN_USE = 203, /* another document holds the file */
    TYX_ERROR_READ = 204,
    TYX_ERROR_WRITE = 205,          /* also to a file that is read-only */
    TYX_ERROR_PICTURE = 300,        /* it cannot be loaded, and stands as a crossed box */
    TYX_ERROR_PICTURE_EXPORT = 350, /* it is too large, or its format cannot hold it */
    TYX_ERROR_NO_MAIL = 450,
    TYX_ERROR_MAIL_FAILED = 453,
    TYX_ERROR_MAIL_ATTACHMENT = 462, /* its file cannot be read */
    TYX_ERROR_RTF_BRACES = 1001,
    TYX_ERROR_RTF_FONT_TABLE = 1003,
    TYX_ERROR_RTF_COLOR_TABLE = 1004
};

enum {
    TYX_OPEN_NO_TOOLBAR = 0x1,
    TYX_OPEN_NO_PRINT_BUTTON = 0x8, /* this, mail and close also lose their key */
    TYX_OPEN_NO_MAIL_BUTTON = 0x10,
    TYX_OPEN_NO_SCALE_BUTTONS = 0x20,
    TYX_OPEN_GRID_BUTTON = 0x40, /* and its key */
    TYX_OPEN_NO_NAVIGATION_BUTTONS = 0x80,
    TYX_OPEN_NO_HELP_BUTTON = 0x100,
    TYX_OPEN_NO_ABOUT_BUTTON = 0x200,
    TYX_OPEN_NO_CLOSE_BUTTON = 0x400, /* nor can the user close the window by its frame */
    TYX_OPEN_NO_STATUS_BAR = 0x800,
    TYX_OPEN_NO_PAGE_SCROLLER = 0x1000,
    TYX_OPEN_NO_STATUS_TEXT = 0x2000, /* nor a progress bar */
    TYX_OPEN_NO_RULERS = 0x4000,
    TYX_OPEN_EMBEDDED = 0x8000,        /* the preview is a child of the parent widget */
    TYX_OPEN_READ_ONLY = 0x10000,      /* of the document's file */
    TYX_OPEN_FIXED_MESSAGES = 0x20000, /* see TyxEvent.h */
    TYX_OPEN_NO_OPEN_BUTTON = 0x40000,
    TYX_OPEN_NO_SAVE_BUTTON = 0x80000
};

/* An answer of 1 to a BEFORE cancels the user's command; its AFTER has the last error as wParam */
enum {
    TYX_MSG_DESTROY_WINDOW = 3330,  /* the document is being closed */
    TYX_MSG_PRINT = 3331,           /* with a TYX_PRINT_, from ABORTED to READY */
    TYX_MSG_AUTO_PAGE_BREAK = 3332, /* a text goes on, on the page that is now the current one */
    TYX_MSG_PRINT_NEW_PAGE = 3333,  /* with its number; answer 1 after changing the printer's settings */
    TYX_MSG_PRINT_DEV_DATA = 3334,  /* the same, just before it is painted */
    TYX_MSG_HELP = 3335,            /* see TyxEnableHelpRouting */
    TYX_MSG_CLOSE_WINDOW = 3336,    /* the user has closed the preview, and the document stays */
    TYX_MSG_OBJECT_CLICKED = 3337,  /* see TyxGetObjectID */
    TYX_MSG_UDO_PAINT = 3338,       /* paint a user-drawn object now */
    TYX_MSG_BEFORE_MAIL = 3339,
    TYX_MSG_AFTER_MAIL = 3340,
    TYX_MSG_CAN_CLOSE = 3341, /* the user wants to close the preview: any answer but 0 keeps it open */
    TYX_MSG_BEFORE_OPEN_FILE = 3347,
    TYX_MSG_AFTER_OPEN_FILE = 3348,
    TYX_MSG_BEFORE_SAVE_FILE = 3349,
    TYX_MSG_AFTER_SAVE_FILE = 3350
};

enum { TYX_PEN_SOLID, TYX_PEN_DASH, TYX_PEN_DOT, TYX_PEN_DASH_DOT, TYX_PEN_DASH_DOT_DOT };
enum { TYX_BKG_SOLID, TYX_BKG_TRANSPARENT, TYX_BKG_GRADIENT_LINE, TYX_BKG_GRADIENT_RECT, TYX_BKG_GRADIENT_ELLIPSE };
enum {
    TYX_HATCH_NONE = -1,
    TYX_HATCH_HORIZONTAL,
    TYX_HATCH_VERTICAL,
    TYX_HATCH_FORWARD,
    TYX_HATCH_BACKWARD,
    TYX_HATCH_CROSS,
    TYX_HATCH_DIAGONAL_CROSS
};
enum { TYX_ALIGN_LEFT, TYX_ALIGN_RIGHT, TYX_ALIGN_CENTER, TYX_ALIGN_JUSTIFIED };
enum { TYX_FITS_WHOLE, TYX_FITS_PARTLY, TYX_FITS_NOT_AT_ALL };

enum {
    TYX_BREAK_ON,        /* the rest goes to the next page */
    TYX_BREAK_OFF,       /* it is dropped */
    TYX_BREAK_NO_LIMITS, /* it runs over the margin */
    TYX_BREAK_FULL       /* it goes to the next page, from margin to margin */
};

enum { TYX_PORTRAIT = 1, TYX_LANDSCAPE };
enum { TYX_PAPER_A4 = -1, TYX_PAPER_LETTER = -2, TYX_PAPER_LEGAL = -3, TYX_PAPER_A3 = -12, TYX_PAPER_A5 = -14 };
enum { TYX_TYPE_BY_NAME, TYX_TYPE_NATIVE, TYX_TYPE_PDF, TYX_TYPE_HTML, TYX_TYPE_XML, TYX_TYPE_ODT };

/* The commonest formats of pictures; at first the file's name tells, or else its content */
enum {
    TYX_PICTURE_BMP = 0,
    TYX_PICTURE_WMF = 5,
    TYX_PICTURE_EMF = 6,
    TYX_PICTURE_TIFF = 64,
    TYX_PICTURE_GIF = 65,
    TYX_PICTURE_PCX = 66,
    TYX_PICTURE_JPEG = 68,
    TYX_PICTURE_PNG = 69,
    TYX_PICTURE_BY_NAME = 255
};

/* How a bookmark shows its page; named as in the PDF standard */
enum {
    TYX_DEST_XYZ = 1,
    TYX_DEST_FIT,
    TYX_DEST_FIT_H,
    TYX_DEST_FIT_V,
    TYX_DEST_FIT_R,
    TYX_DEST_FIT_B,
    TYX_DEST_FIT_BH,
    TYX_DEST_FIT_BV
};
enum { TYX_BOOKMARK_BOLD = 1, TYX_BOOKMARK_ITALIC = 2, TYX_BOOKMARK_OPEN = 4 };

enum {
    TYX_ALLOW_PRINT = 4,
    TYX_ALLOW_MODIFY = 8,
    TYX_ALLOW_COPY = 16,
    TYX_ALLOW_ANNOTATE = 32,
    TYX_ALLOW_FILL_IN = 256, /* from here on: version 1400 */
    TYX_ALLOW_EXTRACT = 512,
    TYX_ALLOW_ASSEMBLE = 1024,
    TYX_ALLOW_PRINT_WELL = 2048
};

/* Linear barcodes */
enum {
    TYX_BARCODE_EAN13 = 1,
    TYX_BARCODE_EAN8,
    TYX_BARCODE_UPCA,
    TYX_BARCODE_CODABAR = 5, /* between two of the letters A to D */
    TYX_BARCODE_CODE39,
    TYX_BARCODE_2OF5,            /* industrial */
    TYX_BARCODE_INTERLEAVED2OF5, /* an even count of digits, with the check digit */
    TYX_BARCODE_UPCE,
    TYX_BARCODE_EAN13_2, /* with an add-on of 2 digits, or of 5 */
    TYX_BARCODE_EAN13_5,
    TYX_BARCODE_EAN8_2,
    TYX_BARCODE_EAN8_5,
    TYX_BARCODE_UPCA_2,
    TYX_BARCODE_UPCA_5,
    TYX_BARCODE_UPCE_2,
    TYX_BARCODE_UPCE_5,
    TYX_BARCODE_EAN128A, /* A, B and C all choose the shortest code sets */
    TYX_BARCODE_EAN128B,
    TYX_BARCODE_EAN128C,
    TYX_BARCODE_CODE93,
    TYX_BARCODE_POSTNET,
    TYX_BARCODE_CODE128A,
    TYX_BARCODE_CODE128B,
    TYX_BARCODE_CODE128C,
    TYX_BARCODE_CODE128, /* here and in EAN128, "<FNC1>" to "<FNC4>" are the function characters */
    TYX_BARCODE_EAN128,
    TYX_BARCODE_EAN2,
    TYX_BARCODE_EAN5,
    TYX_BARCODE_CODE39EXT, /* all of ASCII */
    TYX_BARCODE_CODE93EXT,
    TYX_BARCODE_RM4SCC,
    TYX_BARCODE_MSI,
    TYX_BARCODE_ISBN, /* ten characters, with or without hyphens */
    TYX_BARCODE_ISBN_5,
    TYX_BARCODE_IDENTCODE,
    TYX_BARCODE_LEITCODE,
    TYX_BARCODE_PZN, /* "PZN-123456" */
    TYX_BARCODE_CODE11,
    TYX_BARCODE_2OF5MATRIX,
    TYX_BARCODE_TELEPENA
};
enum { TYX_BARTEXT_BELOW, TYX_BARTEXT_ABOVE, TYX_BARTEXT_NONE, TYX_BARTEXT_USUAL };

/* Two-dimensional symbols */
enum { TYX_SYMBOL_CENTER, TYX_SYMBOL_LEFT, TYX_SYMBOL_RIGHT, TYX_SYMBOL_TOP = 4, TYX_SYMBOL_BOTTOM = 8 };
enum { TYX_ECC_000, TYX_ECC_050 = 3, TYX_ECC_080 = 6, TYX_ECC_100 = 8, TYX_ECC_140 = 12, TYX_ECC_200 = 26 };
enum {
    TYX_DM_BASE11 = 1, /* digits and the blank */
    TYX_DM_BASE27,     /* capitals and the blank */
    TYX_DM_BASE41,     /* all these, and . , - / */
    TYX_DM_BASE37,     /* digits, capitals and the blank */
    TYX_DM_ASCII,
    TYX_DM_BYTES
};
enum {
    TYX_AZTEC_COMPACT = 100, /* plus 1 to 4 layers */
    TYX_AZTEC_FULL = 200,    /* plus 1 to 32 layers */
    TYX_AZTEC_RUNE = 300     /* the text is a number from 0 to 255 */
};

/* Why a symbol could not be made. All failures of Aztec are TYX_ERROR_FAILED */
enum {
    TYX_ERROR_SYMBOL_NO_FORMAT = 550,
    TYX_ERROR_SYMBOL_FORMAT = 551,
    TYX_ERROR_SYMBOL_FIELD = 554, /* the header, mode or a field of a MaxiCode */
    TYX_ERROR_SYMBOL_EMPTY = 557,
    TYX_ERROR_SYMBOL_TOO_LONG = 559,
    TYX_ERROR_SYMBOL_CHARACTER = 560, /* also a bad escape */
    TYX_ERROR_SYMBOL_BELOW_9 = 561,
    TYX_ERROR_SYMBOL_NO_ROOM = 563,
    TYX_ERROR_SYMBOL_SIZE = 567, /* there is no such size or, in ECC 200, it does not hold the text */
    TYX_ERROR_SYMBOL_ABOVE_49 = 568,
    TYX_ERROR_SYMBOL_ECC_TYPE = 569,
    TYX_ERROR_SYMBOL_BORDER = 570
};

/* The preview */
enum { TYX_SHOW_NORMAL = 1, TYX_SHOW_MAXIMIZED, TYX_SHOW_HIDDEN };
enum { TYX_SCALE_FULL_PAGE, TYX_SCALE_PAGE_WIDTH, TYX_SCALE_ZOOM_TOOL, TYX_SCALE_FREE };
enum { TYX_CENTIMETRES, TYX_INCHES };
enum {
    TYX_LANGUAGE_OF_HOST = -1, /* see TyxSetResourceString */
    TYX_LANGUAGE_ENGLISH,
    TYX_LANGUAGE_GERMAN,
    TYX_LANGUAGE_FRENCH,
    TYX_LANGUAGE_DUTCH,
    TYX_LANGUAGE_SPANISH,
    TYX_LANGUAGE_DANISH,
    TYX_LANGUAGE_SWEDISH,
    TYX_LANGUAGE_FINNISH,
    TYX_LANGUAGE_ITALIAN,
    TYX_LANGUAGE_NORWEGIAN,
    TYX_LANGUAGE_PORTUGUESE
};
enum {
    TYX_ACTION_LINE_LEFT,
    TYX_ACTION_SCREEN_LEFT,
    TYX_ACTION_LINE_RIGHT,
    TYX_ACTION_SCREEN_RIGHT,
    TYX_ACTION_LINE_UP,
    TYX_ACTION_SCREEN_UP,
    TYX_ACTION_LINE_DOWN,
    TYX_ACTION_SCREEN_DOWN,
    TYX_ACTION_TOP,
    TYX_ACTION_BOTTOM,
    TYX_ACTION_PRINT,
    TYX_ACTION_MAIL,
    TYX_ACTION_FULL_PAGE,
    TYX_ACTION_PAGE_WIDTH,
    TYX_ACTION_ZOOM_IN, /* the first time, it only takes the zoom tool */
    TYX_ACTION_ZOOM_OUT,
    TYX_ACTION_GRID,
    TYX_ACTION_FIRST_PAGE,
    TYX_ACTION_PREVIOUS_PAGE,
    TYX_ACTION_NEXT_PAGE,
    TYX_ACTION_LAST_PAGE,
    TYX_ACTION_HELP,
    TYX_ACTION_ABOUT,
    TYX_ACTION_CLOSE,
    TYX_ACTION_PAGE_ENTRY,
    TYX_ACTION_OPEN,
    TYX_ACTION_SAVE,
    TYX_ACTION_END_ZOOM_TOOL
};
/* A letter or a digit is its capital in ASCII; 0 is no key */
enum {
    TYX_KEY_BACKSPACE = 8,
    TYX_KEY_TAB,
    TYX_KEY_RETURN = 13,
    TYX_KEY_SHIFT = 16, /* these three are the modifiers */
    TYX_KEY_CONTROL,
    TYX_KEY_ALT,
    TYX_KEY_PAUSE,
    TYX_KEY_ESCAPE = 27,
    TYX_KEY_SPACE = 32,
    TYX_KEY_PAGE_UP,
    TYX_KEY_PAGE_DOWN,
    TYX_KEY_END,
    TYX_KEY_HOME,
    TYX_KEY_LEFT,
    TYX_KEY_UP,
    TYX_KEY_RIGHT,
    TYX_KEY_DOWN,
    TYX_KEY_INSERT = 45,
    TYX_KEY_DELETE,
    TYX_KEY_NUMPAD0 = 96, /* to 105 */
    TYX_KEY_MULTIPLY = 106,
    TYX_KEY_ADD,
    TYX_KEY_SUBTRACT = 109,
    TYX_KEY_DIVIDE = 111,
    TYX_KEY_F1 /* to F24, which is 135 */
};

/* ---- The library */

int32_t TyxGetVersion(void);       /* 0x500 is 5.0 */
int32_t TyxGetReleaseNumber(void); /* within that version */
int32_t TyxGetBuildNumber(void);   /* within that release */
int32_t TyxGetEdition(void);       /* the level of the objects that native files hold */

/* ---- Documents */

/* One empty A4 page, in memory. The flags are TYX_OPEN_ */
TyxHandle TyxOpenDoc(TyxWidget parent, const char* title, int32_t flags);
/* The pages live in a native file, which is made if need be; null when it cannot be used */
TyxHandle TyxOpenDocFile(TyxWidget parent, const char* fileName, const char* title, int32_t flags);
/* Ends the document and the handles of its objects; 0 when its file could not be completed */
int32_t TyxCloseDoc(TyxHandle doc);
/* TYX_OK or a TYX_ERROR_, of the last call that can fail */
int32_t TyxGetLastError(TyxHandle doc);
/* Stores TYX_OPEN_READ_ONLY anew; a file that is open stays as it was opened */
void TyxSetDocFileReadOnly(TyxHandle doc, int32_t on);
/* Announces threads with a document each; the library is always ready for them */
void TyxEnableMultiThreading(TyxHandle doc, int32_t on);
/* Gets the TYX_MSG_ notifications in place of the parent widget; it may call the library */
void TyxSetMsgCallback(TyxHandle doc, TyxMsgCallback callback);
/* The TYX_MSG_ number of an event that reached the parent widget, or 0 */
int32_t TyxMapMessage(TyxHandle doc, int32_t eventType);
/* A mark that native files carry; it cannot be taken back */
void TyxSetEditProtection(TyxHandle doc, int32_t on);
int32_t TyxGetEditProtection(TyxHandle doc);

/* ---- The unit and positions */

/* Tenths of a micrometre in a unit: 100000 at first and for 0, 10000 for millimetres, 254000 for inches */
void TyxSetUnitTransformation(TyxHandle doc, double factor);
double TyxGetUnitTransformation(TyxHandle doc);
/* From tenths of a micrometre, and back to whole ones */
double TyxInternalToExternalUnit(TyxHandle doc, int32_t length);
int32_t TyxExternalToInternalUnit(TyxHandle doc, double length);
/* Text is measured at 2540 dots an inch with 1, as at first, and at 600 with 0 */
void TyxSetEngineRenderMode(TyxHandle doc, int32_t fine);
int32_t TyxGetEngineRenderMode(TyxHandle doc);
/* The output rectangle of new pages: 2 cm inside the edges at first */
void TyxSetDefOutRect(TyxHandle doc, double left, double top, double right, double bottom);
/* The same, and that of the current page */
void TyxSetOutRect(TyxHandle doc, double left, double top, double right, double bottom);
/* A position or a size of the current page */
void TyxSet(TyxHandle doc, int32_t code, double value);
double TyxGet(TyxHandle doc, int32_t code);
/* Pushes the four TYX_LAST_ edges on a stack, and pops them */
void TyxStorePos(TyxHandle doc);
void TyxRestorePos(TyxHandle doc);

/* ---- Pages */

/* A new last page, with header and footer, becomes the current one */
int32_t TyxPageBreak(TyxHandle doc);
/* That page, or the nearest, becomes the current one */
int32_t TyxGotoPage(TyxHandle doc, int32_t page);
/* From 1 */
int32_t TyxGetCurrentPage(TyxHandle doc);
/* At least 1 */
int32_t TyxGetPageCount(TyxHandle doc);
/* An empty page before the current one, whose number it takes */
void TyxInsertPage(TyxHandle doc);
/* The current page; the only one is cleared instead */
void TyxRemovePage(TyxHandle doc);
/* Removes the objects of the current page */
void TyxClearPage(TyxHandle doc);
/* TYX_PAPER_, or any code from -1 to -118: of the current page and the new ones, like all below. The margins stay */
void TyxSetPageFormat(TyxHandle doc, int32_t format);
/* A negative width is ignored */
void TyxSetPageWidth(TyxHandle doc, double width);
double TyxGetPageWidth(TyxHandle doc);
/* A negative height is ignored */
void TyxSetPageHeight(TyxHandle doc, double height);
double TyxGetPageHeight(TyxHandle doc);
/* TYX_PORTRAIT or TYX_LANDSCAPE; a change swaps width and height */
void TyxSetPageOrientation(TyxHandle doc, int32_t orientation);
int32_t TyxGetPageOrientation(TyxHandle doc);
/* -1, at first, leaves it to the printer */
void TyxSetPaperBin(TyxHandle doc, int32_t bin);
int32_t TyxGetPaperBin(TyxHandle doc);

/* ---- Shapes */

/* From the first point to the second */
void TyxLine(TyxHandle doc, double x1, double y1, double x2, double y2);
/* With the corner radius, shadow and fill of the state */
void TyxBox(TyxHandle doc, double x1, double y1, double x2, double y2);
/* Within that rectangle */
void TyxEllipse(TyxHandle doc, double x1, double y1, double x2, double y2);
/* A sector of that ellipse, clockwise; angle 0 is twelve o'clock */
void TyxPie(TyxHandle doc, double x1, double y1, double x2, double y2, int32_t beginAngle, int32_t endAngle);
/* With room for so many points. In a document on a file, the handle ends when its page is left */
TyxHandle TyxPolyLine(TyxHandle doc, int32_t pointCount);
/* The same, closed and filled */
TyxHandle TyxPolygon(TyxHandle doc, int32_t pointCount);
/* A negative x lifts the pen: the next point begins another run. Answers the handle */
TyxHandle TyxAddPolyPoint(TyxHandle doc, TyxHandle polyLine, double x, double y);
TyxHandle TyxAddPolygonPoint(TyxHandle doc, TyxHandle polygon, double x, double y);

/* ---- Text. A line feed ends a line. Keywords in brackets at its start change the state: "[B S 14]Results" */

/* As wide and as high as it needs, going on over the next pages. Answers the bottom of its last part */
double TyxPrint(TyxHandle doc, double x, double y, const char* text);
/* The same, in a frame drawn with the pen */
double TyxPrintBox(TyxHandle doc, double x, double y, const char* text);
/* In a rectangle whose right and bottom may be TYX_FREE. A fixed one that ends above the margin cuts the text */
double TyxWrite(TyxHandle doc, double x1, double y1, double x2, double y2, const char* text);
/* The same, in a frame drawn with the pen */
double TyxWriteBox(TyxHandle doc, double x1, double y1, double x2, double y2, const char* text);
/* These four place nothing: they answer a TYX_FITS_, and TyxGet tells the size. The first two take no position code */
int32_t TyxRenderPrint(TyxHandle doc, double x, double y, const char* text);
int32_t TyxRenderPrintBox(TyxHandle doc, double x, double y, const char* text);
int32_t TyxRenderWrite(TyxHandle doc, double x1, double y1, double x2, double y2, const char* text);
int32_t TyxRenderWriteBox(TyxHandle doc, double x1, double y1, double x2, double y2, const char* text);
/* Once for a document: on this page and on each new one, framed by the pen, with the page's number for "@PAGE" */
void TyxDefineHeader(TyxHandle doc, double x1, double y1, double x2, double y2, const char* text);
void TyxDefineFooter(TyxHandle doc, double x1, double y1, double x2, double y2, const char* text);

/* ---- Rich text: RTF, or plain text, which in a stream or a file must end with a zero byte. It starts from the
 * document's font, colours and the settings below. A free bottom lets it flow over pages; a free right is 1 cm. */

/* Without a frame; answers the bottom of its last part, or 0 for a damaged text */
double TyxWriteRTF(TyxHandle doc, double x1, double y1, double x2, double y2, const char* text);
/* The same from a stream's position on */
double TyxWriteRTFStream(TyxHandle doc, TyxStream stream, double x1, double y1, double x2, double y2);
/* The same from a file */
double TyxWriteRTFFile(TyxHandle doc, double x1, double y1, double x2, double y2, const char* fileName);
/* In a frame of the pen */
double TyxWriteBoxRTF(TyxHandle doc, double x1, double y1, double x2, double y2, const char* text);
/* The same from a stream's position on */
double TyxWriteBoxRTFStream(TyxHandle doc, TyxStream stream, double x1, double y1, double x2, double y2);
/* The same from a file */
double TyxWriteBoxRTFFile(TyxHandle doc, double x1, double y1, double x2, double y2, const char* fileName);
/* Only measures, into TYX_RENDERED_HEIGHT: 0 all of it fits, 1 a part, 2 nothing */
int32_t TyxRenderRTF(TyxHandle doc, double x1, double y1, double x2, double y2, const char* text);
/* The same from a stream's position on */
int32_t TyxRenderRTFStream(TyxHandle doc, TyxStream stream, double x1, double y1, double x2, double y2);
/* The same from a file */
int32_t TyxRenderRTFFile(TyxHandle doc, double x1, double y1, double x2, double y2, const char* fileName);
/* Only measures, with the frame */
int32_t TyxRenderBoxRTF(TyxHandle doc, double x1, double y1, double x2, double y2, const char* text);
/* The same from a stream's position on */
int32_t TyxRenderBoxRTFStream(TyxHandle doc, TyxStream stream, double x1, double y1, double x2, double y2);
/* The same from a file */
int32_t TyxRenderBoxRTFFile(TyxHandle doc, double x1, double y1, double x2, double y2, const char* fileName);

void TyxSetFirstIndent(TyxHandle doc, double length);         /* of a paragraph's first line, beyond the left indent */
void TyxSetLeftIndent(TyxHandle doc, double length);          /* which is also a tab stop */
void TyxSetRightIndent(TyxHandle doc, double length);         /* from the right edge */
void TyxSetSpaceBefore(TyxHandle doc, double length);         /* above a paragraph, but for the first on a page */
void TyxSetSpaceAfter(TyxHandle doc, double length);          /* below a paragraph */
void TyxSetSpaceBetween(TyxHandle doc, double length);        /* the least height of a line */
void TyxSetDefaultTabSize(TyxHandle doc, double length);      /* behind the last stop; 1.25 cm at first */
void TyxSetTab(TyxHandle doc, double position, int32_t kind); /* a left stop, whatever the kind */
void TyxClearTab(TyxHandle doc, double position);             /* the stop at exactly that place */
void TyxClearAllTabs(TyxHandle doc);                          /* leaves the default ones */
void TyxSetKeepLines(TyxHandle doc, int32_t on);              /* a paragraph stays on one page */
void TyxSetKeepNextParagraph(TyxHandle doc, int32_t on);      /* and with the first line of the next */
void TyxSetParagraphControl(TyxHandle doc, int32_t on);       /* its first or last line never stands alone */
void TyxResetParagraph(TyxHandle doc);                        /* all of these, and the alignment of rich text */
/* For a number that the text's own table lacks, with the present character set; 1 is Arial, 2 Times New Roman */
void TyxSetRTFFont(TyxHandle doc, int32_t number, const char* name);
/* The same for a colour; 1 to 30 are the named ones */
void TyxSetRTFColor(TyxHandle doc, int32_t number, TyxColor color);

/* ---- Bookmarks: the outline of a PDF. Native files do not hold them */

/* For the current page, under a parent that comes before it, or null */
TyxHandle TyxAddBookmark(TyxHandle doc, TyxHandle parent, const char* title);
/* TYX_DEST_, the place on the page and the zoom of the bookmarks that follow */
void TyxSetBookmarkDestination(TyxHandle doc, int32_t kind, double x1, double y1, double x2, double y2, double zoom);
/* A sum of TYX_BOOKMARK_; bold and italic need version 1400 */
void TyxSetBookmarkStyle(TyxHandle doc, int32_t style);
int32_t TyxGetBookmarkStyle(TyxHandle doc);
/* Needs version 1400 */
void TyxSetBookmarkColor(TyxHandle doc, TyxColor color);
TyxColor TyxGetBookmarkColor(TyxHandle doc);

/* ---- Pen and fill. Through the handle of a polyline or a polygon, pen, background and hatch are that object's */

/* The three below at once */
void TyxSetPen(TyxHandle handle, double size, int32_t style, TyxColor color);
/* 0 draws no outline; 0.3 mm at first */
void TyxSetPenSize(TyxHandle handle, double size);
double TyxGetPenSize(TyxHandle handle);
void TyxPenSize(TyxHandle handle, double size); /* the same as TyxSetPenSize */
/* TYX_PEN_ */
void TyxSetPenStyle(TyxHandle handle, int32_t style);
int32_t TyxGetPenStyle(TyxHandle handle);
void TyxPenStyle(TyxHandle handle, int32_t style); /* the same as TyxSetPenStyle */
/* Black at first */
void TyxSetPenColor(TyxHandle handle, TyxColor color);
TyxColor TyxGetPenColor(TyxHandle handle);
void TyxPenColor(TyxHandle handle, TyxColor color); /* the same as TyxSetPenColor */
/* Pen size 0 */
void TyxNoPen(TyxHandle handle);
/* TYX_BKG_; transparent at first */
void TyxSetBkgMode(TyxHandle handle, int32_t mode);
int32_t TyxGetBkgMode(TyxHandle handle);
/* The background mode: transparent, or else solid */
void TyxSetTransparentMode(TyxHandle handle, int32_t on);
int32_t TyxGetTransparentMode(TyxHandle handle);
/* White at first */
void TyxSetBkgColor(TyxHandle handle, TyxColor color);
TyxColor TyxGetBkgColor(TyxHandle handle);
/* TYX_HATCH_ */
void TyxSetHatchStyle(TyxHandle handle, int32_t style);
int32_t TyxGetHatchStyle(TyxHandle handle);
/* Black at first */
void TyxSetHatchColor(TyxHandle handle, TyxColor color);
TyxColor TyxGetHatchColor(TyxHandle handle);
/* White at first */
void TyxSetBkgGradientStartColor(TyxHandle doc, TyxColor color);
TyxColor TyxGetBkgGradientStartColor(TyxHandle doc);
/* Of a linear gradient with three colours */
void TyxSetBkgGradientMiddleColor(TyxHandle doc, TyxColor color);
TyxColor TyxGetBkgGradientMiddleColor(TyxHandle doc);
/* Black at first */
void TyxSetBkgGradientEndColor(TyxHandle doc, TyxColor color);
TyxColor TyxGetBkgGradientEndColor(TyxHandle doc);
/* Held within 0 to 100; 50 at first */
void TyxSetBkgGradientMiddleColorPosition(TyxHandle doc, int32_t percent);
int32_t TyxGetBkgGradientMiddleColorPosition(TyxHandle doc);
/* Whether the middle colour is used */
void TyxSetBkgGradientTriColor(TyxHandle doc, int32_t on);
int32_t TyxGetBkgGradientTriColor(TyxHandle doc);
/* 0 runs downwards, 900 to the left, 1800 up, 2700 to the right */
void TyxSetBkgGradientRotation(TyxHandle doc, int32_t angle);
int32_t TyxGetBkgGradientRotation(TyxHandle doc);
/* 2 prints the colour below in place of gradients, also in a PDF */
void TyxSetBkgGradientPrint(TyxHandle doc, int32_t mode);
/* Light grey at first */
void TyxSetBkgGradientPrintSolidColor(TyxHandle doc, TyxColor color);
/* Of boxes */
void TyxSetCornerRadius(TyxHandle doc, double radius);
double TyxGetCornerRadius(TyxHandle doc);

/* ---- Fonts and text attributes */

/* Name and size at once */
void TyxSetFont(TyxHandle doc, const char* name, int32_t size);
/* The same as TyxSetFont */
void TyxSelectFont(TyxHandle doc, const char* name, int32_t size);
/* "Arial" at first; null is ignored; a symbol font brings character set 2 */
void TyxSetFontName(TyxHandle doc, const char* name);
void TyxGetFontName(TyxHandle doc, char* buffer, int32_t* size);
/* 10 at first; 0 is ignored */
void TyxSetFontSize(TyxHandle doc, int32_t points);
int32_t TyxGetFontSize(TyxHandle doc);
/* What the bytes of a text mean: 0 and 1 Western, 161 Greek, 204 Cyrillic, 238 Central European */
void TyxSetCharset(TyxHandle doc, int32_t charset);
int32_t TyxGetCharset(TyxHandle doc);
/* Five of those below at once */
void TyxSetFontAttr(
    TyxHandle doc, int32_t alignment, int32_t bold, int32_t underline, int32_t italic, int32_t strikeOut);
/* TYX_ALIGN_ */
void TyxSetTextAlignment(TyxHandle doc, int32_t alignment);
int32_t TyxGetTextAlignment(TyxHandle doc);
void TyxSetAlign(TyxHandle doc, int32_t alignment); /* the same as TyxSetTextAlignment */
/* Bold text */
void TyxSetBold(TyxHandle doc, int32_t on);
int32_t TyxGetBold(TyxHandle doc);
/* Italic text */
void TyxSetItalic(TyxHandle doc, int32_t on);
int32_t TyxGetItalic(TyxHandle doc);
/* Underlined text */
void TyxSetUnderlined(TyxHandle doc, int32_t on);
int32_t TyxGetUnderlined(TyxHandle doc);
/* The same */
void TyxSetUnderline(TyxHandle doc, int32_t on);
int32_t TyxGetUnderline(TyxHandle doc);
/* Text with a line through it */
void TyxSetStrikeOut(TyxHandle doc, int32_t on);
int32_t TyxGetStrikeOut(TyxHandle doc);
/* Black at first */
void TyxSetTextColor(TyxHandle doc, TyxColor color);
TyxColor TyxGetTextColor(TyxHandle doc);
/* Clockwise, by quarter turns: 0, 900, 1800, 2700 */
void TyxSetRotation(TyxHandle doc, int32_t angle);
int32_t TyxGetRotation(TyxHandle doc);
/* TYX_BREAK_: what a text does at the bottom margin */
void TyxSetAutoBreak(TyxHandle doc, int32_t mode);
int32_t TyxGetAutoBreak(TyxHandle doc);
/* Gives every character the same room; 0 for the font's own widths */
void TyxSetCharPlacement(TyxHandle doc, double pitch);
/* For all documents of the process; a null name or substitute does nothing */
void TyxSetFontSubstitution(TyxHandle doc, const char* name, const char* substitute);
/* Forgets all substitutions */
void TyxPurgeFontSubstitution(TyxHandle doc);

/* ---- Object flags, also through the handle of a placed object, and identifiers */

/* Shown on the screen */
void TyxSetViewable(TyxHandle handle, int32_t on);
int32_t TyxGetViewable(TyxHandle handle);
/* Printed and exported */
void TyxSetPrintable(TyxHandle handle, int32_t on);
int32_t TyxGetPrintable(TyxHandle handle);
/* Written to native files, a document's own among them */
void TyxSetStreamable(TyxHandle handle, int32_t on);
int32_t TyxGetStreamable(TyxHandle handle);
/* Boxes and ellipses cast a shadow */
void TyxSetShadowed(TyxHandle handle, int32_t on);
int32_t TyxGetShadowed(TyxHandle handle);
/* For the boxed objects that follow */
void TyxSetObjectID(TyxHandle doc, int32_t id);
/* That of the object which the user clicked last */
int32_t TyxGetObjectID(TyxHandle doc);

/* ---- Pictures, framed by the pen and turned by the rotation. A free side follows from the picture's resolution.
 * Placing answers the bottom; measuring leaves TYX_RENDERED_WIDTH and _HEIGHT. Both set the last error */

/* The file must stay as it is until the document is written; a relative name counts from the document's own file */
double TyxPicture(TyxHandle doc, double x1, double y1, double x2, double y2, const char* fileName);
void TyxRenderPicture(TyxHandle doc, double width, double height, const char* fileName);
/* Copies all that the stream holds; the name may be null */
double TyxPictureStream(TyxHandle doc, TyxStream stream, double x1, double y1, double x2, double y2, const char* name);
void TyxRenderPictureStream(TyxHandle doc, TyxStream stream, double width, double height, const char* name);
/* Copies a packed DIB: a BMP file without its first 14 bytes. From here on, measuring ignores the picture flags */
double TyxPictureDIB(TyxHandle doc, double x1, double y1, double x2, double y2, const void* dib);
void TyxRenderPictureDIB(TyxHandle doc, double width, double height, const void* dib);
/* For 12, the packed DIB that a module from dlopen exports as BITMAP_12; a null module is the program */
double TyxPictureResID(TyxHandle doc, double x1, double y1, double x2, double y2, void* module, int32_t id);
void TyxRenderPictureResID(TyxHandle doc, double width, double height, void* module, int32_t id);
/* For "logo", BITMAP_LOGO */
double TyxPictureResName(TyxHandle doc, double x1, double y1, double x2, double y2, void* module, const char* name);
void TyxRenderPictureResName(TyxHandle doc, double width, double height, void* module, const char* name);
/* "*.BMP;*.GIF;..." */
void TyxGetPictureTypes(TyxHandle doc, char* buffer, int32_t size);
/* 0 for what is no picture */
int32_t TyxGetPicturePageCount(TyxHandle doc, const char* fileName);
int32_t TyxGetPicturePageCountStream(TyxHandle doc, TyxStream stream);
/* Of the decoded pictures that all documents keep; 16384 at first. Setting it drops those that are unused */
void TyxSetPictureCacheSize(int32_t kilobytes);
int32_t TyxGetPictureCacheSize(void);
int32_t TyxGetPictureCacheUsed(void);
/* The same three by shorter names */
void TyxSetPicCacheSize(int32_t kilobytes);
int32_t TyxGetPicCacheSize(void);
int32_t TyxGetPicCacheUsed(void);

/* ---- User-drawn objects. The host paints one during TYX_MSG_UDO_PAINT; at other times the getters answer 0 */

/* Without a callback or a parent widget it shows as a crossed box */
void TyxCreateUDO(TyxHandle doc, double x1, double y1, double x2, double y2, int32_t parameter);
int32_t TyxGetUDOlParam(TyxHandle doc);               /* that parameter */
TyxPainter TyxGetUDODC(TyxHandle doc);                /* clipped to the rectangle */
void TyxGetUDODrawRect(TyxHandle doc, TyxRect* rect); /* inside the frame, in the painter's pixels */
int32_t TyxGetUDOIsPrinting(TyxHandle doc);           /* on a printer */
int32_t TyxGetUDOIsExporting(TyxHandle doc);          /* not 0 on a bitmap for a file, as for a PDF */
int32_t TyxGetUDODpiX(TyxHandle doc);                 /* of the painter's device */
int32_t TyxGetUDODpiY(TyxHandle doc);

/* ---- Picture settings */

/* Of picture files: a TYX_PICTURE_ code */
void TyxSetPictureType(TyxHandle doc, int32_t type);
int32_t TyxGetPictureType(TyxHandle doc);
/* Of a file with several, from 1 */
void TyxSetPicturePage(TyxHandle doc, int32_t page);
int32_t TyxGetPicturePage(TyxHandle doc);
/* Decoded pictures are kept; on at first */
void TyxSetPictureCache(TyxHandle doc, int32_t on);
int32_t TyxGetPictureCache(TyxHandle doc);
/* Native files hold the picture, not its name; on at first */
void TyxSetPictureEmbedInDoc(TyxHandle doc, int32_t on);
int32_t TyxGetPictureEmbedInDoc(TyxHandle doc);
/* A free side follows the given one; on at first */
void TyxSetPictureKeepAspect(TyxHandle doc, int32_t on);
int32_t TyxGetPictureKeepAspect(TyxHandle doc);
/* As large as fits the rectangle undistorted */
void TyxSetPictureBestFit(TyxHandle doc, int32_t on);
int32_t TyxGetPictureBestFit(TyxHandle doc);
/* The horizontal resolution of a picture also counts as its vertical one */
void TyxSetPictureX2YResolution(TyxHandle doc, int32_t on);
int32_t TyxGetPictureX2YResolution(TyxHandle doc);
/* Only stored: a picture always fills its rectangle exactly */
void TyxSetPictureDrawExact(TyxHandle doc, int32_t on);
int32_t TyxGetPictureDrawExact(TyxHandle doc);
/* Outside a PDF it is resampled to 96 dpi, so that black and white become greys; ends the one below */
void TyxSetPictureScale2Gray(TyxHandle doc, int32_t on);
int32_t TyxGetPictureScale2Gray(TyxHandle doc);
/* The same at the size of the device; ends the one above */
void TyxSetPictureScale2GrayFloat(TyxHandle doc, int32_t on);
int32_t TyxGetPictureScale2GrayFloat(TyxHandle doc);
/* For pictures that name none; 96 at first */
void TyxSetPictureDefaultDPI(TyxHandle doc, int32_t x, int32_t y);

/* ---- Barcodes. The pen frames them: switch it off, or leave room for the quiet zone that a scanner needs */

/* In the text's colour, font and rotation; the add-on may be null. A code that is not valid, or that the rectangle
 * cannot hold, leaves only its frame, and no error */
void TyxBarcode(
    TyxHandle doc, double x1, double y1, double x2, double y2, int32_t type, const char* code, const char* addOn);
/* Symbols are as large as their rectangle allows. One that cannot be made sets the last error and is a crossed frame,
 * like one that does not fit. In ECC 200 a tilde begins an escape, and "~~" is a tilde */
void TyxDataMatrix(TyxHandle doc, double x1, double y1, double x2, double y2, const char* text);
void TyxPDF417(TyxHandle doc, double x1, double y1, double x2, double y2, const char* text);
void TyxAztec(TyxHandle doc, double x1, double y1, double x2, double y2, const char* text);
/* Always 27.25 by 25.89 mm. The text is "[)>", RS, "01", GS, two digits of the year, then postal code, country and
 * service class, each with a GS behind it, then the rest */
void TyxMaxiCode(TyxHandle doc, double x1, double y1, double x2, double y2, const char* text);
/* Mode 2 has a postal code of digits, 3 one of six characters; 4 has only the message, and 6 sets a reader up */
void TyxMaxiCodeEx(TyxHandle doc, double x1, double y1, double x2, double y2, int32_t mode, const char* postalCode,
    int32_t country, int32_t serviceClass, const char* message, int32_t symbolNumber, int32_t symbolCount);
/* These place nothing: TYX_RENDERED_WIDTH and TYX_RENDERED_HEIGHT become the size that the symbol takes with that
 * module, or else within that width and height. Each may be 0; when all are, a module is 0.35 mm */
void TyxRenderDataMatrix(TyxHandle doc, const char* text, double width, double height, double module);
void TyxRenderPDF417(TyxHandle doc, const char* text, double width, double height, double module);
void TyxRenderAztec(TyxHandle doc, const char* text, double width, double height, double module);
void TyxRenderMaxiCode(TyxHandle doc, const char* text);
void TyxRenderMaxiCodeEx(TyxHandle doc, int32_t mode, const char* postalCode, int32_t country, int32_t serviceClass,
    const char* message, int32_t symbolNumber, int32_t symbolCount);

/* ---- Barcode settings */

/* The two below at once */
void TyxSetBarcodeParms(TyxHandle doc, int32_t mainText, int32_t addText);
/* Where the readable text stands: a TYX_BARTEXT_ */
void TyxSetBarcodeMainTextParms(TyxHandle doc, int32_t placement);
int32_t TyxGetBarcodeMainTextParms(TyxHandle doc);
/* Where the add-on's text stands */
void TyxSetBarcodeAddTextParms(TyxHandle doc, int32_t placement);
int32_t TyxGetBarcodeAddTextParms(TyxHandle doc);
/* Of the bars in their rectangle: TYX_ALIGN_LEFT, RIGHT or CENTER */
void TyxSetBarcodeAlignment(TyxHandle doc, int32_t alignment);
int32_t TyxGetBarcodeAlignment(TyxHandle doc);
/* The library adds the check characters; on at first, and scanners refuse Code 93 and 128 without them */
void TyxSetBarcodeAutoChecksum(TyxHandle doc, int32_t on);
int32_t TyxGetBarcodeAutoChecksum(TyxHandle doc);
/* In modules, for the symbologies of two widths; 0 for 1 */
void TyxSetBarcodeThinBar(TyxHandle doc, int32_t width);
int32_t TyxGetBarcodeThinBar(TyxHandle doc);
/* 0 for 3 */
void TyxSetBarcodeThickBar(TyxHandle doc, int32_t width);
int32_t TyxGetBarcodeThickBar(TyxHandle doc);
/* A sum of TYX_SYMBOL_ values; centred at first */
void TyxSetBar2DAlignment(TyxHandle doc, int32_t alignment);
int32_t TyxGetBar2DAlignment(TyxHandle doc);
/* A TYX_DM_, for the types before ECC 200; TYX_DM_BASE11 at first */
void TyxSetDataMatrixEncodingFormat(TyxHandle doc, int32_t format);
int32_t TyxGetDataMatrixEncodingFormat(TyxHandle doc);
/* A TYX_ECC_; TYX_ECC_200 at first */
void TyxSetDataMatrixEccType(TyxHandle doc, int32_t type);
int32_t TyxGetDataMatrixEccType(TyxHandle doc);
/* 0 for as many as needed */
void TyxSetDataMatrixRows(TyxHandle doc, int32_t rows);
int32_t TyxGetDataMatrixRows(TyxHandle doc);
/* 0 for as many as needed */
void TyxSetDataMatrixColumns(TyxHandle doc, int32_t columns);
int32_t TyxGetDataMatrixColumns(TyxHandle doc);
/* Before ECC 200: mirrors the data about the diagonal */
void TyxSetDataMatrixMirror(TyxHandle doc, int32_t on);
int32_t TyxGetDataMatrixMirror(TyxHandle doc);
/* Before ECC 200: how many modules thick the two solid edges are, up to 15; 1 at first */
void TyxSetDataMatrixBorder(TyxHandle doc, int32_t border);
int32_t TyxGetDataMatrixBorder(TyxHandle doc);
/* At least this one, from 0 to 8; -1, at first, suits the data */
void TyxSetPDF417ErrorLevel(TyxHandle doc, int32_t level);
int32_t TyxGetPDF417ErrorLevel(TyxHandle doc);
/* 0 for as many as needed */
void TyxSetPDF417Rows(TyxHandle doc, int32_t rows);
int32_t TyxGetPDF417Rows(TyxHandle doc);
/* 0 for as many as needed; rows that are set win */
void TyxSetPDF417Columns(TyxHandle doc, int32_t columns);
int32_t TyxGetPDF417Columns(TyxHandle doc);
/* Whether ESC, a digit n and n more digits are a flag: FNC1 for n = 0, else an ECI */
void TyxSetAztecFlags(TyxHandle doc, int32_t flags);
int32_t TyxGetAztecFlags(TyxHandle doc);
/* The percentage of error correction, 0 for 23; or a size, as TYX_AZTEC_COMPACT + 2 */
void TyxSetAztecControl(TyxHandle doc, int32_t control);
int32_t TyxGetAztecControl(TyxHandle doc);
/* A symbol that sets a reader up */
void TyxSetAztecMenu(TyxHandle doc, int32_t menu);
int32_t TyxGetAztecMenu(TyxHandle doc);
/* Over how many the data are spread, side by side, up to 26; 1 at first */
void TyxSetAztecMultipleSymbols(TyxHandle doc, int32_t count);
int32_t TyxGetAztecMultipleSymbols(TyxHandle doc);
/* What joins these symbols: 24 characters at most, and no blank */
void TyxSetAztecID(TyxHandle doc, const char* id);

/* ---- Charts. Their data is a table with a column for each series, and a row for each place along the x axis */

enum {
    TYX_CHART_POINT,
    TYX_CHART_LINE,
    TYX_CHART_BAR,          /* the series side by side */
    TYX_CHART_BAR_ABSOLUTE, /* stacked, by their magnitudes */
    TYX_CHART_BAR_PERCENT,  /* stacked to 100 percent */
    TYX_CHART_3D_BAR,
    TYX_CHART_3D_BAR_ABSOLUTE,
    TYX_CHART_3D_BAR_PERCENT,
    TYX_CHART_PIE, /* of one row, with a slice for each series */
    TYX_CHART_3D_PIE,
    TYX_CHART_AREA_ABSOLUTE,
    TYX_CHART_AREA_PERCENT
};
enum { TYX_POINT_SQUARE, TYX_POINT_TRIANGLE, TYX_POINT_CIRCLE, TYX_POINT_PLUS, TYX_POINT_CROSS, TYX_POINT_DOT };
enum {
    TYX_LEGEND_NONE = -1,
    TYX_LEGEND_RIGHT,
    TYX_LEGEND_RIGHT_TOP,
    TYX_LEGEND_RIGHT_BOTTOM,
    TYX_LEGEND_LEFT,
    TYX_LEGEND_LEFT_TOP,
    TYX_LEGEND_LEFT_BOTTOM,
    TYX_LEGEND_TOP,
    TYX_LEGEND_BOTTOM
};
enum { TYX_LABELS_NONE = -1, TYX_LABELS_OF_DATA, TYX_LABELS_NUMBERS };
enum { TYX_GRID_NONE = -1, TYX_GRID_BOTH, TYX_GRID_X, TYX_GRID_Y };
enum { TYX_PIE_NO_LABELS, TYX_PIE_PERCENT, TYX_PIE_LEGEND, TYX_PIE_X_LABELS };

/* An empty table, which lives as long as the document; null when it is too large */
TyxHandle TyxChartDataCreate(TyxHandle doc, int32_t columns, int32_t rows);
void TyxChartDataAddColumn(TyxHandle doc, TyxHandle data); /* one more series */
void TyxChartDataAddRow(TyxHandle doc, TyxHandle data);    /* room for one more value in each */
/* The next value of a series, counted from 0; the axis grows to hold it. A full series ignores it */
void TyxChartDataAddValue(TyxHandle doc, TyxHandle data, int32_t column, double value);
void TyxChartDataAddGap(TyxHandle doc, TyxHandle data, int32_t column);          /* the next value is missing */
void TyxChartDataAddLegend(TyxHandle doc, TyxHandle data, const char* text);     /* the name of the next series */
void TyxChartDataAddXLabel(TyxHandle doc, TyxHandle data, const char* text);     /* for TYX_LABELS_OF_DATA */
void TyxChartDataAddYLabel(TyxHandle doc, TyxHandle data, const char* text);     /* the same, from the minimum up */
void TyxChartDataSetXAxisTitle(TyxHandle doc, TyxHandle data, const char* text); /* none at first */
void TyxChartDataSetYAxisTitle(TyxHandle doc, TyxHandle data, const char* text); /* none at first */
void TyxChartDataSetMaximum(TyxHandle doc, TyxHandle data, double value);        /* of the axis; after the values */
void TyxChartDataSetMinimum(TyxHandle doc, TyxHandle data, double value);        /* neither passes the other */
/* Of a series; ten colours take turns at first */
void TyxChartDataSetColor(TyxHandle doc, TyxHandle data, int32_t column, TyxColor color);
/* A TYX_HATCH_, black on the series' colour: set that first */
void TyxChartDataSetHatchStyle(TyxHandle doc, TyxHandle data, int32_t column, int32_t style);
/* A TYX_PEN_; -1 hides the series in a line chart */
void TyxChartDataSetLineStyle(TyxHandle doc, TyxHandle data, int32_t column, int32_t style);
/* A TYX_POINT_; -1 hides the series in a point chart */
void TyxChartDataSetPointType(TyxHandle doc, TyxHandle data, int32_t column, int32_t type);

/* A TYX_CHART_ in a box, with the text colour and the settings below. It keeps its data: change that no more */
void TyxChart(TyxHandle doc, double x1, double y1, double x2, double y2, TyxHandle data, int32_t type);

void TyxSetChartTitle(TyxHandle doc, const char* text);          /* above the chart */
void TyxSetChartSubTitle(TyxHandle doc, const char* text);       /* below the title */
void TyxSetChartFootNote(TyxHandle doc, const char* text);       /* below the chart */
void TyxSetChartRow(TyxHandle doc, int32_t row);                 /* that a pie shows, from 0 */
void TyxSetChartGridBkgColor(TyxHandle doc, TyxColor color);     /* white at first */
void TyxSetChartGridBkgMode(TyxHandle doc, int32_t mode);        /* TYX_BKG_SOLID; transparent at first */
void TyxSetChartGridType(TyxHandle doc, int32_t type);           /* a TYX_GRID_: the axes that have lines */
void TyxSetChartGridColor(TyxHandle doc, TyxColor color);        /* of the axes too */
void TyxSetChartGridRotation(TyxHandle doc, int32_t angle);      /* 900: the values grow to the right */
void TyxSetChartYGridStep(TyxHandle doc, double step);           /* between the lines, from the minimum on */
void TyxSetChartYAutoGridStep(TyxHandle doc);                    /* some ten round steps, as at first */
void TyxSetChartLegendPosition(TyxHandle doc, int32_t position); /* a TYX_LEGEND_; left and top at first */
void TyxSetChartLegendBorderStat(TyxHandle doc, int32_t on);     /* its frame, ground and shadow */
void TyxSetChartXLabelState(TyxHandle doc, int32_t state);       /* a TYX_LABELS_; numbers at first */
void TyxSetChartXLabelAngle(TyxHandle doc, int32_t angle);       /* quarter turns, clockwise */
void TyxSetChartXLabelStartValue(TyxHandle doc, int32_t first);  /* of the numbers */
void TyxSetChartYLabelState(TyxHandle doc, int32_t state);       /* a TYX_LABELS_; numbers at first */
void TyxSetChartYLabelStep(TyxHandle doc, int32_t lines);        /* a label on every n-th line */
void TyxSetChartYLabelDivisor(TyxHandle doc, double divisor);    /* 1000 labels in thousands */
void TyxSetChartYAxisAngle(TyxHandle doc, int32_t angle);        /* 150 to 780: how far 3D bars are seen from above */
void TyxSetChartXAxisAngle(TyxHandle doc, int32_t angle);        /* how little from the side; a 3D pie from above */
void TyxSetChartLineWidthFactor(TyxHandle doc, double factor);   /* 0.1 to 8; 3 at first */
void TyxSetChartBarWidthFactor(TyxHandle doc, double factor);    /* 0.2 to 1.9; 1 at first */
void TyxSetChartLegendFontSizeFactor(TyxHandle doc, double factor);    /* 0.1 to 3; 1.4 at first */
void TyxSetChartXLabelFontSizeFactor(TyxHandle doc, double factor);    /* 0.1 to 3; 1.5 at first */
void TyxSetChartYLabelFontSizeFactor(TyxHandle doc, double factor);    /* 0.1 to 3; 1.5 at first */
void TyxSetChartAxisTitleFontSizeFactor(TyxHandle doc, double factor); /* 0.1 to 3; 1 at first */
void TyxSetChartTitleFontSizeFactor(TyxHandle doc, double factor);     /* 0.1 to 10; 1 at first */
void TyxSetChartSubTitleFontSizeFactor(TyxHandle doc, double factor);  /* 0.1 to 10; 0.6 at first */
void TyxSetChartFootNoteFontSizeFactor(TyxHandle doc, double factor);  /* 0.1 to 10; 0.5 at first */
void TyxSetChartPieLegendWithPercent(TyxHandle doc, int32_t on);       /* on at first */
void TyxSetChartPieLabelType(TyxHandle doc, int32_t type);             /* a TYX_PIE_; percentages at first */

/* ---- Named copies of the drawing state */

/* Keeps the state, in place of an earlier set of that number */
void TyxStoreSet(TyxHandle doc, int32_t id);
/* Brings it back; an unknown number does nothing */
void TyxUseSet(TyxHandle doc, int32_t id);
/* Forgets it */
void TyxRemoveSet(TyxHandle doc, int32_t id);

/* ---- Writing and reading. A range is held within the pages; a `to` of 0 is the last one */

/* As ".pdf", ".htm", ".html", ".odt" or ".xml" tell; other names give a native file, to which the pages are added if it
 * exists. A failure leaves an older file whole */
int32_t TyxWriteDoc(TyxHandle doc, const char* fileName);
int32_t TyxWriteDocPageRange(TyxHandle doc, const char* fileName, int32_t from, int32_t to);
/* In the format of TyxSetDocExportType; the stream ends with it. A native document begins at position 0 */
int32_t TyxWriteDocStream(TyxHandle doc, TyxStream stream);
int32_t TyxWriteDocStreamPageRange(TyxHandle doc, TyxStream stream, int32_t from, int32_t to);
/* Adds the pages of a native or ".xml" file, and takes over its page size and margins; of XML, its unit too */
int32_t TyxReadDoc(TyxHandle doc, const char* fileName);
int32_t TyxReadDocPageRange(TyxHandle doc, const char* fileName, int32_t from, int32_t to);
/* The same, from the start of a stream, which holds a native file */
int32_t TyxReadDocStream(TyxHandle doc, TyxStream stream);
int32_t TyxReadDocStreamPageRange(TyxHandle doc, TyxStream stream, int32_t from, int32_t to);

/* ---- Streams */

/* It grows as needed, whatever the chunk size, and lasts as long as the library */
TyxStream TyxCreateMemoryStream(TyxHandle doc, int32_t chunkSize);
/* Both answer the count of bytes that they moved */
int32_t TyxStreamRead(TyxStream stream, void* buffer, int32_t size);
int32_t TyxStreamWrite(TyxStream stream, const void* buffer, int32_t size);
/* From the start, from the end, from the position; beyond the end the stream grows by zeros */
void TyxStreamSeek(TyxStream stream, int32_t position);
void TyxStreamSeekEnd(TyxStream stream, int32_t offset);
void TyxStreamSeekRel(TyxStream stream, int32_t offset);
/* In bytes */
int32_t TyxGetStreamPosition(TyxStream stream);
int32_t TyxGetStreamSize(TyxStream stream);
/* 1 when the last operation succeeded */
int32_t TyxGetStreamState(TyxStream stream);
/* 1 when it did not, as after a read that met the end */
int32_t TyxStreamIsEof(TyxStream stream);

/* ---- The preview. Its window is made by the first call that needs one; until then it keeps what is set.
 * Without a display no window and no dialog can be shown: the last error is then TYX_ERROR_FAILED */

/* Moves the window to the place, unless that is null or its width -1, and shows it in a TYX_SHOW_ mode.
 * Answers as TyxDispatchAllMessages */
int32_t TyxPreviewDoc(TyxHandle doc, const TyxPlace* place, int32_t mode);
/* An x of -1 leaves it where it is */
int32_t TyxPreviewDocSP(TyxHandle doc, int32_t x, int32_t y, int32_t width, int32_t height, int32_t mode);
/* Handles the events that wait, for a host without an event loop, and does not wait for more.
 * 1 when the document is closed, or its window is gone or could not be shown */
int32_t TyxDispatchAllMessages(TyxHandle doc);
/* Over a widget, or over the screen. A side of -2 is the screen's, and 0 keeps it */
void TyxCenterPreview(TyxHandle doc, int32_t width, int32_t height, TyxWidget reference);
/* Hides it */
void TyxClosePreview(TyxHandle doc);
int32_t TyxIsPreviewVisible(TyxHandle doc);
/* Shows what was placed on the shown page since it was painted */
void TyxRefreshDoc(TyxHandle doc);
/* The same function twice */
TyxWidget TyxGetWindowHandle(TyxHandle doc);
TyxWidget TyxWindowHandle(TyxHandle doc);
/* On at first: the document is closed with its preview, by the user or with the parent widget */
void TyxEnableAutoDelete(TyxHandle doc, int32_t on);

/* The page that is shown, which need not be the one that objects go to */
int32_t TyxGotoVisualPage(TyxHandle doc, int32_t page);
int32_t TyxGetVisualPage(TyxHandle doc);
/* 1, at first, shows another page from its top. Native files keep this and the next three, which are on at first */
void TyxSetPreviewCtrl(TyxHandle doc, int32_t value);
/* Whether pages turn while their scroller is dragged */
void TyxSetPageScrollerTracking(TyxHandle doc, int32_t on);
/* Whether the page can be scrolled */
void TyxSetPreviewWithScrollers(TyxHandle doc, int32_t on);
/* Whether it is shown as a sheet of paper */
void TyxSetPaperView(TyxHandle doc, int32_t on);

/* TYX_SCALE_; the page's width at first */
void TyxSetScaleMode(TyxHandle doc, int32_t mode);
int32_t TyxGetScaleMode(TyxHandle doc);
/* 1 is the real size. Setting it makes the mode TYX_SCALE_FREE */
void TyxSetScale(TyxHandle doc, double scale);
double TyxGetScale(TyxHandle doc);
void TyxSetScalePercent(TyxHandle doc, int32_t percent);
int32_t TyxGetScalePercent(TyxHandle doc);
/* Within 0.25 and 32, which they are at first */
void TyxSetMinScale(TyxHandle doc, double scale);
void TyxSetMaxScale(TyxHandle doc, double scale);
void TyxSetMinScalePercent(TyxHandle doc, int32_t percent);
void TyxSetMaxScalePercent(TyxHandle doc, int32_t percent);
/* By one step, about the centre */
void TyxZoomIn(TyxHandle doc);
void TyxZoomOut(TyxHandle doc);
/* Fills the window with a part of the page; scrolls a point of it to the top left corner. In the document's unit */
void TyxZoomPreview(TyxHandle doc, int32_t left, int32_t top, int32_t right, int32_t bottom);
void TyxSetPreviewPosition(TyxHandle doc, int32_t x, int32_t y);

/* TYX_CENTIMETRES or TYX_INCHES, also for the grid */
void TyxSetRulersMeasure(TyxHandle doc, int32_t measure);
void TyxSetGridVisible(TyxHandle doc, int32_t on);
/* 1, at first, lays the grid over the objects, and 0 under them */
void TyxSetGridMode(TyxHandle doc, int32_t onTop);
/* 0 is flat; 1 and 2, at first, have gradients */
void TyxSetGUITheme(TyxHandle doc, int32_t theme);
int32_t TyxGetGUITheme(TyxHandle doc);
/* TYX_LANGUAGE_; at first the user's */
void TyxSetGUILanguage(TyxHandle doc, int32_t language);
/* One of the 35 texts of TYX_LANGUAGE_OF_HOST, all empty at first; the library's documentation lists the indexes */
void TyxSetResourceString(TyxHandle doc, int32_t index, const char* text);

/* An empty text gives "Ready" again */
void TyxWriteStatusbar(TyxHandle doc, const char* text);
/* A meter in the place of that text, from 0 to 100 */
void TyxOpenProgressBar(TyxHandle doc);
void TyxSetProgressBar(TyxHandle doc, int32_t percent);
void TyxCloseProgressBar(TyxHandle doc);

/* Gives a TYX_ACTION_ another TYX_KEY_, with modifiers or 0. Of two modifiers, the second is enough */
void TyxDefineKey(TyxHandle doc, int32_t action, int32_t key, int32_t firstModifier, int32_t secondModifier);
/* Does what the action's key does; 0 when it is refused, and always for the page entry and the end of the zoom tool */
int32_t TyxSendKey(TyxHandle doc, int32_t action);
/* On at first: the print button asks for the printer */
void TyxEnablePrintSetupDialog(TyxHandle doc, int32_t on);
/* The help button gives TYX_MSG_HELP, in place of the library's own dialog */
void TyxEnableHelpRouting(TyxHandle doc, int32_t on);
void TyxEnableMailButton(TyxHandle doc, int32_t on);
/* And the window's own; only where there is a toolbar */
void TyxEnableCloseButton(TyxHandle doc, int32_t on);
/* On at first: a click on an object that has an identifier gives TYX_MSG_OBJECT_CLICKED */
void TyxEnableClickEvents(TyxHandle doc, int32_t on);

/* The dialogs of the Open and Save buttons, without their notifications. An opened file takes the place of the
 * document's pages, and the document lives in a native one from then on. A saved file is replaced */
int32_t TyxOpenFileDialog(TyxHandle doc);
int32_t TyxSaveFileDialog(TyxHandle doc);
/* The names that they propose, and that the user chose last; without one, the size needed is 0 */
void TyxSetOpenFileName(TyxHandle doc, const char* fileName);
int32_t TyxGetOpenFileName(TyxHandle doc, char* buffer, int32_t* size);
void TyxSetSaveFileName(TyxHandle doc, const char* fileName);
int32_t TyxGetSaveFileName(TyxHandle doc, char* buffer, int32_t* size);

/* ---- Printing, through CUPS. Each page gets the orientation and the paper that suit it, or its own bin */

/* The wParam of TYX_MSG_PRINT */
enum {
    TYX_PRINT_ABORTED, /* cancelled, or failed */
    TYX_PRINT_START,
    TYX_PRINT_END,
    TYX_PRINT_SETUP_FAILED, /* or its dialog was cancelled */
    TYX_PRINT_QUERY,        /* before the dialog; answer 1 to stop */
    TYX_PRINT_READY
};
enum { TYX_PRINT_EVEN = 1, TYX_PRINT_ODD = 2, TYX_PRINT_NO_PROGRESS = 4, TYX_PRINT_KEEP_PAPER = 16 };

/* Returns when the print service has the job. Events are handled meanwhile, and the document cannot be closed */
int32_t TyxPrintDoc(TyxHandle doc, int32_t withDialog);
int32_t TyxIsPrinting(TyxHandle doc);
/* The flags TYX_PRINT_EVEN to TYX_PRINT_KEEP_PAPER */
void TyxSetPrintOptions(TyxHandle doc, int32_t options);
/* 0, at first: lengths count from the corner of the paper; 1: from that of the printable area */
void TyxSetPrintPosMode(TyxHandle doc, int32_t mode);
/* Moves what is printed to the right and down */
void TyxSetPrintOffset(TyxHandle doc, double x, double y);
void TyxSetPrintOffsetX(TyxHandle doc, double x);
double TyxGetPrintOffsetX(TyxHandle doc);
void TyxSetPrintOffsetY(TyxHandle doc, double y);
double TyxGetPrintOffsetY(TyxHandle doc);
/* 0.01 to 6, also for a PDF; 1 at first */
void TyxSetPrintScale(TyxHandle doc, double scale);
double TyxGetPrintScale(TyxHandle doc);
/* Until they are set, all pages are printed */
void TyxSetDevFromPage(TyxHandle doc, int32_t page);
int32_t TyxGetDevFromPage(TyxHandle doc);
void TyxSetDevToPage(TyxHandle doc, int32_t page);
int32_t TyxGetDevToPage(TyxHandle doc);
/* A PDF file takes the job, on any paper; no printer is needed then */
void TyxSetDevToFile(TyxHandle doc, int32_t on);
int32_t TyxGetDevToFile(TyxHandle doc);
/* Of that file; without one the user is asked */
void TyxSetDevFileName(TyxHandle doc, const char* fileName);
void TyxGetDevFileName(TyxHandle doc, char* buffer, int32_t* size);
/* At first the name of the document's file; a job without one is named after the program and the document */
void TyxSetDevJobName(TyxHandle doc, const char* name);
void TyxGetDevJobName(TyxHandle doc, char* buffer, int32_t* size);
/* Always fails: no printer takes orders of its own inside a PDF */
int32_t TyxDevSendData(TyxHandle doc, const void* data, int32_t size);

/* ---- The printer; at first the default one. What it cannot do fails with TYX_ERROR_FAILED and changes nothing */

enum { TYX_SETUP_ONLY_WHEN_MISSING = 1, TYX_SETUP_ALWAYS = 2, TYX_SETUP_PRINT_DIALOG = 4 };
enum { TYX_SETUP_DONE, TYX_SETUP_CANCELLED, TYX_SETUP_FILE_NOT_READ, TYX_SETUP_FILE_NOT_WRITTEN, TYX_SETUP_FAILED };
enum { TYX_ONE_SIDED = 1, TYX_DUPLEX_LONG_EDGE, TYX_DUPLEX_SHORT_EDGE };
enum { TYX_MONOCHROME = 1, TYX_IN_COLOR };
enum { TYX_QUALITY_HIGH = -4, TYX_QUALITY_MEDIUM, TYX_QUALITY_LOW, TYX_QUALITY_DRAFT };

/* Chooses it with its own defaults; null for the default one */
int32_t TyxSetDevice(TyxHandle doc, const char* name);
void TyxGetDevice(TyxHandle doc, char* buffer, int32_t* size);
/* Lists the printers and counts them; entries count from 0 */
int32_t TyxDevEnum(TyxHandle doc);
void TyxGetDevEntry(TyxHandle doc, int32_t index, char* buffer, int32_t* size);
/* Reads the file, if one is named, shows the page set-up dialog or the print dialog as the flags say (never with 0),
 * and writes the file. Answers TYX_SETUP_DONE, which is 0, to TYX_SETUP_FAILED */
int32_t TyxSetupPrinter(TyxHandle doc, const char* fileName, int32_t flags);
/* The printer and all of its settings below */
int32_t TyxReadPrinterSetup(TyxHandle doc, const char* fileName);
int32_t TyxWritePrinterSetup(TyxHandle doc, const char* fileName);
/* TYX_PORTRAIT or TYX_LANDSCAPE */
int32_t TyxSetDevOrientation(TyxHandle doc, int32_t orientation);
int32_t TyxGetDevOrientation(TyxHandle doc);
/* 1 to 1000, on top of TyxSetPrintScale */
int32_t TyxSetDevScalePercent(TyxHandle doc, int32_t percent);
int32_t TyxGetDevScalePercent(TyxHandle doc);
/* A TYX_QUALITY_, or dots per inch across the page; and down it */
int32_t TyxSetDevPrintQuality(TyxHandle doc, int32_t quality);
int32_t TyxGetDevPrintQuality(TyxHandle doc);
int32_t TyxSetDevYResolution(TyxHandle doc, int32_t dpi);
int32_t TyxGetDevYResolution(TyxHandle doc);
/* TYX_MONOCHROME or TYX_IN_COLOR */
int32_t TyxSetDevColor(TyxHandle doc, int32_t color);
int32_t TyxGetDevColor(TyxHandle doc);
/* TYX_ONE_SIDED, or a TYX_DUPLEX_ */
int32_t TyxSetDevDuplex(TyxHandle doc, int32_t duplex);
int32_t TyxGetDevDuplex(TyxHandle doc);
/* No printer has this choice: TrueType fonts always travel with the job */
int32_t TyxSetDevTTOption(TyxHandle doc, int32_t option);
int32_t TyxGetDevTTOption(TyxHandle doc);
/* 1 to 9999 */
int32_t TyxSetDevCopies(TyxHandle doc, int32_t copies);
int32_t TyxGetDevCopies(TyxHandle doc);
/* Copies come as whole sets; on at first */
int32_t TyxSetDevCollate(TyxHandle doc, int32_t on);
int32_t TyxGetDevCollate(TyxHandle doc);
/* Lists the bins and counts them; entries count from 0 */
int32_t TyxDevEnumPaperBins(TyxHandle doc);
void TyxGetDevPaperBinName(TyxHandle doc, int32_t index, char* buffer, int32_t* size);
int32_t TyxGetDevPaperBinID(TyxHandle doc, int32_t index);
/* One of those IDs, for the pages that have none of their own */
int32_t TyxSetDevPaperBin(TyxHandle doc, int32_t id);
int32_t TyxGetDevPaperBin(TyxHandle doc);
/* A TYX_PAPER_; it reads 0 for another size, and 1 without a printer */
int32_t TyxSetDevPaperFormat(TyxHandle doc, int32_t format);
int32_t TyxGetDevPaperFormat(TyxHandle doc);
/* Of the paper as it is fed, to a tenth of a millimetre */
int32_t TyxSetDevPaperWidth(TyxHandle doc, double width);
double TyxGetDevPaperWidth(TyxHandle doc);
int32_t TyxSetDevPaperHeight(TyxHandle doc, double height);
double TyxGetDevPaperHeight(TyxHandle doc);
/* Of the paper as it is turned: its size, and the corner and the size of the printable area */
double TyxGetDevPhysPageWidth(TyxHandle doc);
double TyxGetDevPhysPageHeight(TyxHandle doc);
double TyxGetDevPrinterOffsetX(TyxHandle doc);
double TyxGetDevPrinterOffsetY(TyxHandle doc);
double TyxGetDevPrintableWidth(TyxHandle doc);
double TyxGetDevPrintableHeight(TyxHandle doc);

/* ---- Mail: a draft opens in the user's mail program, and the user sends it */

enum { TYX_MAIL_TO = 1, TYX_MAIL_CC, TYX_MAIL_BCC };

/* 1 when there is such a program */
int32_t TyxIsMAPIInstalled(TyxHandle doc);
/* Success means that the mail program has the draft */
int32_t TyxMailDoc(TyxHandle doc);
void TyxSetMailSubject(TyxHandle doc, const char* subject);
void TyxSetMailText(TyxHandle doc, const char* text);
/* With a TYX_MAIL_ */
void TyxAddMailReceiver(TyxHandle doc, const char* address, int32_t type);
void TyxClearMailReceivers(TyxHandle doc);
/* A file, under that name or its own. No path, or a folder that ends with a slash, is the document itself, which is
 * attached once at most, and at first: clear the list to give it a name */
void TyxAddMailAttachment(TyxHandle doc, const char* path, const char* name);
void TyxClearMailAttachments(TyxHandle doc);
/* Both have no effect: the draft always opens, and its sender is the mail program's */
void TyxSetMailWithDialog(TyxHandle doc, int32_t on);
void TyxSetMailSender(TyxHandle doc, const char* sender);

/* ---- Options of all formats */

/* TYX_TYPE_; at first the file name decides, and a stream is native */
void TyxSetDocExportType(TyxHandle doc, int32_t type);
int32_t TyxGetDocExportType(TyxHandle doc);
/* Of PDF and of new native files; on at first */
void TyxSetCompression(TyxHandle doc, int32_t on);
int32_t TyxGetCompression(TyxHandle doc);
/* Exports take what is not printable too */
void TyxSetExportNonPrintableObjects(TyxHandle doc, int32_t on);
int32_t TyxGetExportNonPrintableObjects(TyxHandle doc);
/* Not 0: pictures that are too fine for the resolution below are reduced smoothly */
void TyxSetDocExportPictureQuality(TyxHandle doc, int32_t quality);
int32_t TyxGetDocExportPictureQuality(TyxHandle doc);
/* The finest of exported pictures, but for a JPEG; and that of what becomes a picture; 300 at first */
void TyxSetDocExportPictureResolution(TyxHandle doc, int32_t dpi);
int32_t TyxGetDocExportPictureResolution(TyxHandle doc);
/* TYX_TYPE_ of a mailed document; PDF at first */
void TyxSetMailAutoAttachDocType(TyxHandle doc, int32_t type);
int32_t TyxGetMailAutoAttachDocType(TyxHandle doc);
/* At first that of TyxOpenDoc; null for none, as with the next four */
void TyxSetTitle(TyxHandle doc, const char* title);
/* Who wrote the document */
void TyxSetAuthor(TyxHandle doc, const char* author);
/* What it is about */
void TyxSetSubject(TyxHandle doc, const char* subject);
/* By which to find it */
void TyxSetKeywords(TyxHandle doc, const char* keywords);
/* The host program */
void TyxSetCreator(TyxHandle doc, const char* creator);

/* ---- PDF options */

/* 1300 at first, or 1400; also sets the key length, to 40 or 128 */
void TyxSetPDFVersion(TyxHandle doc, int32_t version);
int32_t TyxGetPDFVersion(TyxHandle doc);
/* TrueType fonts travel in the file */
void TyxSetEmbedAllFonts(TyxHandle doc, int32_t on);
int32_t TyxGetEmbedAllFonts(TyxHandle doc);
/* With only the characters that are used */
void TyxSetSubsetAllFonts(TyxHandle doc, int32_t on);
int32_t TyxGetSubsetAllFonts(TyxHandle doc);
/* The same for one font, which another may replace */
void TyxSetFontControl(TyxHandle doc, const char* name, const char* substitute, int32_t embed, int32_t subset);
/* Forgets all font controls */
void TyxResetFontControl(TyxHandle doc);
/* The first page shows before the rest has arrived */
void TyxSetFastWebView(TyxHandle doc, int32_t on);
int32_t TyxGetFastWebView(TyxHandle doc);
/* What waits to be written does so on disk */
void TyxSetUseTempFiles(TyxHandle doc, int32_t on);
int32_t TyxGetUseTempFiles(TyxHandle doc);
/* With RC4, which keeps out only the casual reader */
void TyxSetEncryption(TyxHandle doc, int32_t on);
int32_t TyxGetEncryption(TyxHandle doc);
/* 40 to 128; always 40 in version 1300 */
void TyxSetEncryptionKeyLength(TyxHandle doc, int32_t bits);
int32_t TyxGetEncryptionKeyLength(TyxHandle doc);
/* TYX_ALLOW_: what the user of an encrypted file may do */
void TyxSetProtection(TyxHandle doc, int32_t permissions);
int32_t TyxGetProtection(TyxHandle doc);
/* Opens the file; null for none */
void TyxSetUserPassword(TyxHandle doc, const char* password);
/* Lifts the protection; without one the user password does */
void TyxSetOwnerPassword(TyxHandle doc, const char* password);

/* ---- HTML, XML and OpenDocument options */

/* 0.75 at first */
void TyxSetHtmlScale(TyxHandle doc, double scale);
double TyxGetHtmlScale(TyxHandle doc);
/* Added between words, in em */
void TyxSetHtmlWordSpacing(TyxHandle doc, double spacing);
double TyxGetHtmlWordSpacing(TyxHandle doc);
/* The lines of a paragraph of rich text are as high as its highest one, not as the browser likes */
void TyxSetHtmlRtfLineSpacing(TyxHandle doc, int32_t on);
int32_t TyxGetHtmlRtfLineSpacing(TyxHandle doc);
/* The pictures of "a.html" are copied into "a.html.img"; on at first. In a stream they are always embedded */
void TyxSetHtmlCopyImages(TyxHandle doc, int32_t on);
int32_t TyxGetHtmlCopyImages(TyxHandle doc);
/* A frame around each page */
void TyxSetHtmlPageBorders(TyxHandle doc, int32_t on);
int32_t TyxGetHtmlPageBorders(TyxHandle doc);
/* A rule between pages */
void TyxSetHtmlPageSeparators(TyxHandle doc, int32_t on);
int32_t TyxGetHtmlPageSeparators(TyxHandle doc);
/* The pictures of "a.xml" become files in the folder "a.xml.img". At first, and in a stream, they are embedded */
void TyxSetXmlPictureExport(TyxHandle doc, int32_t on);
int32_t TyxGetXmlPictureExport(TyxHandle doc);
/* Cut to hundredths; 1 at first */
void TyxSetOdtTextWidthScale(TyxHandle doc, double scale);
double TyxGetOdtTextWidthScale(TyxHandle doc);
/* 0.98 at first */
void TyxSetOdtTextPtSizeScale(TyxHandle doc, double scale);
double TyxGetOdtTextPtSizeScale(TyxHandle doc);
/* Cut to hundredths; 1 at first */
void TyxSetOdtLineHeight(TyxHandle doc, double scale);
double TyxGetOdtLineHeight(TyxHandle doc);
/* Text boxes grow with their text; on at first */
void TyxSetOdtAutoTextboxHeight(TyxHandle doc, int32_t on);
int32_t TyxGetOdtAutoTextboxHeight(TyxHandle doc);
/* Objects cannot be moved; on at first */
void TyxSetOdtPositionProtect(TyxHandle doc, int32_t on);
int32_t TyxGetOdtPositionProtect(TyxHandle doc);

/* ---- Pages as pictures, in the format of TyxSetPictureType, or at first that of the file's name. A bitmap has the
 * resolution of TyxSetPictureDefaultDPI. A failure leaves an older file as it was */

enum { TYX_EXPORT_APPEND = 0x40000000 }; /* in the options of TIFF and GIF: behind the pages that the target holds */
enum { TYX_DITHER_NONE, TYX_DITHER_BLACK_AND_WHITE, TYX_DITHER_256_NEUQUANT = 3, TYX_DITHER_256_WU };

/* The whole page */
int32_t TyxPictureExportPage(TyxHandle doc, const char* fileName, int32_t page);
int32_t TyxPictureExportPageStream(TyxHandle doc, TyxStream stream, int32_t page);
/* A part of it */
int32_t TyxPictureExport(TyxHandle doc, const char* fileName, int32_t page, double x1, double y1, double x2, double y2);
/* The same in tenths of a micrometre, whatever the document's unit */
int32_t TyxPictureExportStream(
    TyxHandle doc, TyxStream stream, int32_t page, int32_t left, int32_t top, int32_t right, int32_t bottom);
/* For the JPEG writer; these five are FreeImage's flags for saving */
void TyxSetJpegExportOptions(TyxHandle doc, int32_t options);
int32_t TyxGetJpegExportOptions(TyxHandle doc);
/* For the TIFF writer */
void TyxSetTiffExportOptions(TyxHandle doc, int32_t options);
int32_t TyxGetTiffExportOptions(TyxHandle doc);
/* For the GIF writer */
void TyxSetGifExportOptions(TyxHandle doc, int32_t options);
int32_t TyxGetGifExportOptions(TyxHandle doc);
/* For the BMP writer */
void TyxSetBmpExportOptions(TyxHandle doc, int32_t options);
int32_t TyxGetBmpExportOptions(TyxHandle doc);
/* For the PNM writer */
void TyxSetPnmExportOptions(TyxHandle doc, int32_t options);
int32_t TyxGetPnmExportOptions(TyxHandle doc);
/* 1, 4, 8, 16, 24 (at first) or 32; the format must hold it */
void TyxSetPictureExportColorDepth(TyxHandle doc, int32_t bits);
/* A TYX_DITHER_; none at first. 256 colours are chosen only out of 24 bits */
void TyxSetPictureExportDither(TyxHandle doc, int32_t method);

#pragma GCC visibility pop
#ifdef __cplusplus
}
#endif
#endif

// The Rdi functions for documents, pages and the style.
#include "report/Rdi.h"
#include "report/DocumentWindow.h"
#include "report/output/DocumentFiles.h"
#include "report/output/Printing.h"

using enum PositionCode;

static DocumentWindow* WindowOf(RdiDoc doc) { return doc ? doc->window : nullptr; }

// ---- Documents

int RdiCloseDoc(RdiDoc doc)
{
    if (WindowOf(doc)) doc->window->CloseUnasked();
    return 0;
}

void RdiPreviewDoc(RdiDoc doc, int mode)
{
    if (!WindowOf(doc)) return;
    if (mode == 2) doc->window->ShowCentered();
    if (mode == 1 || mode == 3) doc->window->ShowDocument(mode == 1);
}

void RdiRefreshDoc(RdiDoc doc) { RdiPreviewDoc(doc, 1); }

void RdiPrintDoc(RdiDoc doc, bool withDialog)
{
    if (WindowOf(doc)) doc->window->Print(withDialog);
    else if (doc) PrintDocument(*doc);
}

bool RdiWritePdfDoc(RdiDoc doc, const QString& path)
{
    if (!doc || !WritePdf(*doc, path)) return false;
    if (doc->window) doc->window->ShowFile(path);
    RdiCloseDoc(doc);
    return true;
}

QWidget* RdiGetWindowHandle(RdiDoc doc) { return WindowOf(doc) ? doc->window->Widget() : nullptr; }

void RdiOpenProgressBar(RdiDoc doc)
{
    if (WindowOf(doc)) doc->window->OpenProgress("En cours ...");
}

void RdiSetProgressBar(RdiDoc doc, int percent)
{
    if (WindowOf(doc)) doc->window->SetProgress(percent);
}

void RdiCloseProgressBar(RdiDoc doc)
{
    if (WindowOf(doc)) doc->window->CloseProgress("Prêt");
}

// ---- Pages

void RdiSetPageFormat(RdiDoc doc, int code)
{
    using enum ReportDocument::Paper;
    if (doc) doc->SetPaperFormat(code == -66 ? A2 : code == -12 ? A3 : code == -14 ? A5 : A4);
}

void RdiSetPageOrientation(RdiDoc doc, int orientation)
{
    if (doc) doc->SetOrientation(orientation);
}

int RdiGetPageWidth(RdiDoc doc) { return doc ? doc->GetPageWidth() : 0; }
int RdiGetPageHeight(RdiDoc doc) { return doc ? doc->GetPageHeight() : 0; }

void RdiSetOutRect(RdiDoc doc, int left, int top, int right, int bottom)
{
    if (!doc) return;
    doc->style.margins = {
        Bounded(left), doc->GetPageWidth() - Bounded(right), Bounded(top), doc->GetPageHeight() - Bounded(bottom)};
}

int RdiGetCurrentPage(RdiDoc doc) { return doc ? doc->GetCurrentPage() : 0; }
int RdiGetPageCount(RdiDoc doc) { return doc ? doc->GetPageCount() : 0; }
int RdiGetVisualPage(RdiDoc doc) { return doc ? doc->GetVisualPage() : 0; }
bool RdiGotoPage(RdiDoc doc, int number) { return doc && doc->SetCurrentPage(number); }
bool RdiPageBreak(RdiDoc doc) { return doc && doc->PageBreak(); }

bool RdiGotoVisualPage(RdiDoc doc, int number)
{
    if (WindowOf(doc)) doc->window->GotoVisualPage(number);
    else if (doc) doc->SetVisualPage(number);
    return doc;
}

static bool IsEdgeOrMargin(Position code) { return code.Code() && *code.Code() < FREE; }

int RdiGet(RdiDoc doc, Position code)
{
    if (!doc) return 0;
    return IsEdgeOrMargin(code) || code == RENDERWIDTH || code == RENDERHEIGHT ? doc->GetProperty(code) : code.Value();
}

void RdiSet(RdiDoc doc, Position code, int value)
{
    if (!doc || !IsEdgeOrMargin(code)) return;
    const PageMargins ofNewPages = doc->style.margins;
    doc->SetProperty(code, value);
    doc->style.margins = ofNewPages;
}

// ---- Style

// Without a document, one that nobody reads.
static CArvContext& StyleOf(RdiDoc doc)
{
    thread_local CArvContext unused;
    return doc ? doc->style : unused;
}

void RdiPenSize(RdiDoc doc, int size) { StyleOf(doc).penSize = Bounded(size); }
void RdiPenStyle(RdiDoc doc, int style) { StyleOf(doc).penStyle = style; }
ColorRef RdiPenColor(RdiDoc doc, ColorRef color) { return doc ? doc->style.penColor = color : 0; }

void RdiSetPen(RdiDoc doc, int size, int style, ColorRef color)
{
    RdiPenSize(doc, size);
    RdiPenStyle(doc, style);
    RdiPenColor(doc, color);
}

void RdiNoPen(RdiDoc doc) { RdiPenSize(doc, 0); }
void RdiSetHatchStyle(RdiDoc doc, int style) { StyleOf(doc).hatchStyle = style; }
void RdiSetHatchColor(RdiDoc doc, ColorRef color) { StyleOf(doc).hatchColor = color; }
ColorRef RdiSetBkgColor(RdiDoc doc, ColorRef color) { return doc ? doc->style.background.color = color : 0; }
void RdiSetBkgGradientStartColor(RdiDoc doc, ColorRef color) { StyleOf(doc).background.gradientStart = color; }
void RdiSetBkgGradientEndColor(RdiDoc doc, ColorRef color) { StyleOf(doc).background.gradientEnd = color; }
void RdiSetBkgMode(RdiDoc doc, int mode)
{
    StyleOf(doc).background.mode = mode >= 0 && mode <= 4 ? "STLRE"[mode] : 'T';
}

void RdiSetFont(RdiDoc doc, const QString& name, int points)
{
    RdiSetFontName(doc, name);
    RdiSetFontSize(doc, points);
}

void RdiSetFontName(RdiDoc doc, const QString& name) { StyleOf(doc).font.name = name; }
int RdiSetFontSize(RdiDoc doc, int points) { return doc ? doc->style.font.size = points : 0; }
void RdiSetBold(RdiDoc doc, bool on) { StyleOf(doc).font.bold = on; }
void RdiSetItalic(RdiDoc doc, bool on) { StyleOf(doc).font.italic = on; }
void RdiSetUnderline(RdiDoc doc, bool on) { StyleOf(doc).font.underline = on; }
int RdiSetRotation(RdiDoc doc, int tenthsOfDegree) { return doc ? doc->style.rotation = tenthsOfDegree : 0; }
void RdiSetTextColor(RdiDoc doc, ColorRef color) { StyleOf(doc).font.color = color; }

int RdiSetAlign(RdiDoc doc, int align)
{
    StyleOf(doc).align = align >= 0 && align <= 3 ? "LRCJ"[align] : 'L';
    return doc ? align : 0;
}

void RdiSetPictureAdjust(RdiDoc doc, bool keepsShape)
{
    StyleOf(doc).pictureAdjust = keepsShape ? ADJUST_PICTURE_HEIGHT : ADJUST_PICTURE_ALL;
}

void RdiSetSection(RdiDoc doc, const QString& name) { StyleOf(doc).section = name; }
QString RdiGetSection(RdiDoc doc) { return doc ? doc->style.section : QString(); }

void RdiSaveContext(RdiDoc doc, const QString& key)
{
    if (doc) doc->namedStyles.insert(key, doc->style);
}

void RdiRestoreContext(RdiDoc doc, const QString& key)
{
    if (doc) doc->style = doc->namedStyles.value(key, doc->style);
}

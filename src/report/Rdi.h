#pragma once
#include "report/ReportDocument.h"

class QWidget;

/// The functions with which reports write. Positions are tenths of a millimetre, or codes. A second corner may be
/// Sized(n), which is a negative number, or FREE. With a null document nothing happens and the answer is 0.
///
///     using enum PositionCode;
///     RdiWrite(doc, LEFTMARGIN, BOTTOM, Sized(400), FREE, {"N B", name});
///     RdiWrite(doc, RIGHT, TOP, RIGHTMARGIN, FREE, {"N R", time});
///
/// RdiOpenDoc, beside the preview, gives a document in a window. Any other ReportDocument does as well: what only a
/// window can do is then left out.
using RdiDoc = ReportDocument*;

// ---- Documents

int RdiCloseDoc(RdiDoc doc);
void RdiPreviewDoc(RdiDoc doc, int mode); // 1 shows its window, 2 centres it too, 3 hides it
void RdiRefreshDoc(RdiDoc doc);
void RdiPrintDoc(RdiDoc doc, bool withDialog);
bool RdiWritePdfDoc(RdiDoc doc, const QString& path); // and closes it, unless that failed
QWidget* RdiGetWindowHandle(RdiDoc doc);
constexpr int RdiGetEdition() { return 6000; }

void RdiOpenProgressBar(RdiDoc doc);
void RdiSetProgressBar(RdiDoc doc, int percent);
void RdiCloseProgressBar(RdiDoc doc);

// ---- Pages

void RdiSetPageFormat(RdiDoc doc, int code);             // -66 A2, -12 A3, -14 A5, else A4
void RdiSetPageOrientation(RdiDoc doc, int orientation); // 2 landscape
int RdiGetPageWidth(RdiDoc doc);
int RdiGetPageHeight(RdiDoc doc);
void RdiSetOutRect(
    RdiDoc doc, int left, int top, int right, int bottom); // of the pages to come: page 1 is there already
int RdiGetCurrentPage(RdiDoc doc);
int RdiGetPageCount(RdiDoc doc);
int RdiGetVisualPage(RdiDoc doc);
bool RdiGotoPage(RdiDoc doc, int number);
bool RdiPageBreak(RdiDoc doc);
bool RdiGotoVisualPage(RdiDoc doc, int number);

int RdiGet(RdiDoc doc, Position code); // the margins, the last object, the last measure; else the value itself
void RdiSet(RdiDoc doc, Position code, int value); // the last object, or a margin of the current page only

// ---- Style

void RdiPenSize(RdiDoc doc, int size);
void RdiPenStyle(RdiDoc doc, int style);
ColorRef RdiPenColor(RdiDoc doc, ColorRef color);
void RdiSetPen(RdiDoc doc, int size, int style, ColorRef color);
void RdiNoPen(RdiDoc doc);
void RdiSetHatchStyle(RdiDoc doc, int style);
void RdiSetHatchColor(RdiDoc doc, ColorRef color);
ColorRef RdiSetBkgColor(RdiDoc doc, ColorRef color);
void RdiSetBkgGradientStartColor(RdiDoc doc, ColorRef color);
void RdiSetBkgGradientEndColor(RdiDoc doc, ColorRef color);
void RdiSetBkgMode(RdiDoc doc, int mode); // 0 solid, 2 and 4 a gradient from the left, 3 from the top, else transparent
void RdiSetFont(RdiDoc doc, const QString& name, int points);
void RdiSetFontName(RdiDoc doc, const QString& name);
int RdiSetFontSize(RdiDoc doc, int points);
void RdiSetBold(RdiDoc doc, bool on);
void RdiSetItalic(RdiDoc doc, bool on);
void RdiSetUnderline(RdiDoc doc, bool on);
int RdiSetRotation(RdiDoc doc, int tenthsOfDegree);
void RdiSetTextColor(RdiDoc doc, ColorRef color);
int RdiSetAlign(RdiDoc doc, int align);                // 1 right, 2 centred, 3 justified, else left
void RdiSetPictureAdjust(RdiDoc doc, bool keepsShape); // no higher than its width asks for
void RdiSetSection(RdiDoc doc, const QString& name);
QString RdiGetSection(RdiDoc doc);
void RdiSaveContext(RdiDoc doc, const QString& key);
void RdiRestoreContext(RdiDoc doc, const QString& key); // the last that was saved under it, if any

// ---- Drawing. Texts and pictures answer their bottom edge

int RdiWrite(RdiDoc doc, Position x1, Position y1, Position x2, Position y2, const StyledText& text);
int RdiWriteBox(RdiDoc doc, Position x1, Position y1, Position x2, Position y2, const StyledText& text);
QSize RdiRenderWrite(RdiDoc doc, const StyledText& text); // RENDERWIDTH and RENDERHEIGHT, which are 8 % generous
QSize RdiRenderWriteBox(RdiDoc doc, const StyledText& text);
void RdiBox(RdiDoc doc, Position x1, Position y1, Position x2, Position y2);  // filled unless the background is white
void RdiLine(RdiDoc doc, Position x1, Position y1, Position x2, Position y2); // a free y is the last TOP
int RdiPicture(RdiDoc doc, Position x1, Position y1, Position x2, Position y2, const QString& file);

// ---- Accepted, and without effect

inline void RdiPreviewDocAt(RdiDoc, int /*x*/, int /*y*/, int /*width*/, int /*height*/, bool /*show*/) {}
inline int RdiWriteDoc(RdiDoc, const QString& /*file*/) { return 0; }
inline int RdiSetPreviewOption(RdiDoc, int value) { return value; }
inline void RdiEllipse(RdiDoc, Position, Position, Position, Position) {}
inline void RdiBarcode(
    RdiDoc, Position, Position, Position, Position, int /*kind*/, const QString&, const QString& /*option*/)
{}
inline void RdiChart(RdiDoc, Position, Position, Position, Position, const void* /*data*/, int /*option*/) {}

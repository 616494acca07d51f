#pragma once
#include "pagelib/core/DrawingState.h"
#include "pagelib/core/TextFont.h"
#include "pagelib/devices/Dal.h"

namespace tyx {

class DocData;

/// What every object draws through, for one pass over one device. It turns a document's lengths into the device's,
/// and it breaks text into lines at the document's layout resolution, then draws each line at the width that was
/// measured there: so a page breaks alike on the screen, on every printer and in every export.
///
///     DalWin device(painter);
///     WYSIWYG context(&document, device, {.zoom = 1.5});
///     context.SelectPen(black, 3000, 0);
///     device.Rectangle(context.ToDevice(rect));
class WYSIWYG {
public:
    enum class Mode { Direct, Export, Bitmap }; // Direct: a screen, a printer, a PDF

    struct Setup {
        Mode mode = Mode::Direct;
        bool printing = false;
        double zoom = 1;
        Point printerOffset{}; // the edge that the printer cannot reach, in its units
        Point correction{};    // the document's own shift of printed and exported pages
        bool onPaper = false;  // it is a printer that gets the PDF
        bool inColor = true;   // which that printer may not be
    };

    WYSIWYG(DocData* document, Dal& device, const Setup& setup); // the document may be null
    WYSIWYG(const WYSIWYG&) = delete;
    ~WYSIWYG(); // leaves the device's state as it found it

    /// A resolution of 0 is the device's; in an export, the layout's.
    void SetScale(double zoom, int dpiX = 0, int dpiY = 0);

    DocData* GetDocument() const { return document; }
    Dal& GetDevice() const { return device; }
    int GetLayoutDpi() const { return layoutDpi; }
    void SetLayoutDpi(int dpi); // for texts that were placed at another one
    Mode GetMode() const { return setup.mode; }
    bool IsPrinting() const { return setup.printing; }
    bool IsPrintingOrExporting() const { return setup.printing || setup.mode != Mode::Direct; }
    bool IsOnPaper() const { return setup.onPaper; }
    bool HonoursNotPrinted() const;
    bool PrintsGradients() const; // or a plain colour in their place

    // ---- Lengths

    Point ToDevice(Point point) const;
    Rect ToDevice(const Rect& rect) const;
    Point ToInternal(Point point) const;
    Rect ToInternal(const Rect& rect) const;
    double GetScaleX() const { return zoomedDpiX / unitsPerInch; } // device units for each of the document's
    double GetScaleY() const { return zoomedDpiY / unitsPerInch; }

    // ---- Pens and brushes, as objects store them

    void SelectPen(Color color, int width, int style);
    void SelectNoPen();
    Rect InsidePen(const Rect& rect) const; // what the pen leaves of a rectangle of the device that it outlines
    /// A hatch (styles 0 to 5) stands on `color`, unless that is transparent. `origin` is the device's.
    void SelectBrush(
        Color color, bool transparent = false, Point origin = {}, int hatchStyle = -1, Color hatchColor = 0);

    // ---- Text

    struct Paragraphs {
        Alignment alignment = Alignment::Left;
        bool skipInternalLeading = false; // keeps the first line clear of a frame
        int pitch = 0;                    // the same advance for all characters; 0 for the font's own
    };

    void SetFont(const TextFont& font);
    /// In the font that was set, turned as it says. What the rectangle cannot hold is left out.
    void DrawText(const Rect& rect, std::string_view text, const Paragraphs& format);

    /// At a point of the device. Its spaces, or else its characters, are spread or squeezed to fit.
    void DrawRunToWidth(Point start, std::string_view text, int width);
    void ClipText(const Rect& area); // of the device, until its RestoreDC

private:
    struct TextArea;
    struct TextLines;

    TextLines BreakLines(const Rect& rect, std::string_view text, const Paragraphs& format) const;
    void DrawLine(const TextArea& area, int top, std::string_view line, bool isJustified, const Paragraphs& format);
    int SetAdvancesByPitch(std::string_view text, double pitch);

    DocData* document;
    Dal& device;
    Setup setup;
    int savedState;
    int layoutDpi;
    double zoomedDpiX = 0, zoomedDpiY = 0;
    Point offset;
    bool penHasWidth = false;
    TextFont font;
    Dal::FontPtr layoutFont, outputFont;
    std::vector<int> advances;
};

}

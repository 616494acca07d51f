#pragma once
#include "report/entities/DiagramEntityContainer.h"
#include "report/style/ArvContext.h"
#include <QHash>
#include <QObject>

class CReportEntityLabel;
class DocumentWindow;
struct TextLook;

/// A document of pages: its paper, its objects, the style and the position at which the next one is written. It needs
/// no window. Lengths are in its unit, tenths of a millimetre at first, from the top left corner of the page.
///
///     ReportDocument document;
///     document.WriteText("[B S 14]Résultats", FREE, FREE, XCURSOR, YCURSOR, CURSOR_NEWLN);
///     WritePdf(document, path);
class ReportDocument : public QObject {
    Q_OBJECT
public:
    enum Unit { UNIT_PIXEL, UNIT_10MM };
    enum Paper { A3 = 8, A4 = 9, A5 = 11, A2 = 66 }; // any other code holds the width, and the height in its high half
    enum Orientation { Portrait = 1, Landscape = 2 };
    static constexpr int maxPages = 10'000;

    ReportDocument();
    ~ReportDocument() override;
    void Reset(); // without pages or saved styles; the paper and the style stay

    QString title;
    QString subject;                  // the competition, with which the proposed file name begins
    DocumentWindow* window = nullptr; // that shows it, if any

    // ---- Paper

    int GetUnit() const { return unit; }
    void SetUnit(int mode);
    void SetViewSize(QSize pixels); // of its window, which is the page when the unit is the pixel
    int ToPixels(int length) const; // to the nearest
    int FromPixels(int pixels) const;

    int GetPaperFormat() const { return paper; }
    void SetPaperFormat(int code);
    int GetOrientation() const { return orientation; }
    void SetOrientation(int value);
    QSize GetPaperSize() const; // upright, in tenths of a millimetre
    int GetPageWidth() const { return GetPageSize().width(); }
    int GetPageHeight() const { return GetPageSize().height(); }
    QSize GetVirtualSize() const; // of a page in pixels
    QSizeF GetPageMillimetres() const;

    // ---- Pages, counted from 1. The current one is written, the visual one is shown

    int GetPageCount() const { return int(pages.size()); }
    CDiagramEntityContainer& GetPage(int number);        // made when missing, with those before it
    CDiagramEntityContainer* FindPage(int number) const; // null when missing
    int GetCurrentPage() const { return currentPage; }
    bool SetCurrentPage(int number);
    int GetVisualPage() const { return visualPage; }
    bool SetVisualPage(int number);
    bool PageBreak(); // a new last page; false beyond maxPages
    void SetPageMargins(int number, const PageMargins& margins);
    bool IsModified() const; // by the user, on any page, since the last MarkSaved
    void MarkSaved();

    // ---- Positions

    int GetProperty(Position code);             // a number is itself
    void SetProperty(Position code, int value); // a margin holds for this page and for those to come
    void ResetPosition();                       // to the top left corner within the margins
    void UpdateCursor(int mode);

    // ---- Style

    CArvContext style;
    int SaveContext();
    bool RestoreContext(int index);
    QHash<QString, CArvContext> namedStyles;

    // ---- Writing. What makes an object answers its identifier, or -1 in a simulation

    bool simulation = false; // positions move, but no object is made
    QSize RenderText(const StyledText& text);
    int FitFontSize(const StyledText& text, int width, int height); // on one line; 2 at least

    int WriteText(const StyledText& text, Position width, Position height, Position x, Position y,
        int cursorMode = CURSOR_OF_STYLE);
    /// A label for each piece that begins with a style block; "\[" is a bracket. Answers how many.
    int Text(
        const QString& text, Position width, Position height, Position x, Position y, int cursorMode = CURSOR_OF_STYLE);
    int Picture(const StyledText& file, Position width, Position height, Position x, Position y,
        int cursorMode = CURSOR_OF_STYLE);
    int Line(Position x1, Position y1, Position x2, Position y2); // a free end: from the cursor to x1 or y1

    int AddLabel(const QString& text, int width, int height, int x, int y);
    int AddPicture(const QString& file, int width, int height, int x, int y);
    int AddLine(int x1, int y1, int x2, int y2);
    int AddObject(std::unique_ptr<CDiagramEntity> object); // to the current page, which does not count as modified

    // ---- Objects by their identifier

    int GetObjectCount() const { return int(objects.byIndex.size()); } // those that were removed too
    CDiagramEntity* GetObjectAt(int id) const;                         // null when there is none
    template <class Entity> Entity* GetObjectAs(int id) const { return dynamic_cast<Entity*>(GetObjectAt(id)); }
    QString GetObjectText(int id) const;
    bool SetObjectText(int id, const QString& text); // of a label; the file of a picture
    bool SetObjectPenSize(int id, int size);         // of a label or a picture

    bool IsFitAll() const { return objects.fitsAllTexts; }
    void ApplyFitAll(bool on) { objects.fitsAllTexts = on; } // off: those are left that fit their font by themselves

Q_SIGNALS:
    void LeavingPage();                    // the visual page is about to be another, or to go with all others
    void Removing(CDiagramEntity* object); // just before it is destroyed
    void PagesChanged();                   // their number, or which one is shown; there may be none
    void PaperChanged();                   // its size, the unit, or the margins of the visual page

private:
    QSize GetPageSize() const;
    void UpdateVirtualSize();
    void RemoveAllPages();
    PageMargins CurrentMargins() const;
    TextLook LookAt(int size) const;
    PageRect PixelRect(int width, int height, int x, int y) const;
    std::unique_ptr<CReportEntityLabel> StyledLabel() const;
    struct Place {
        int x, y;
        std::optional<int> width, height; // none when free
        void Complete(QSize free) { width = width.value_or(free.width()), height = height.value_or(free.height()); }
    };
    Place Resolve(Position width, Position height, Position x, Position y);
    QSize FreeSize(const QString& text, const Place& place) const;
    void MovePast(const Place& place, int cursorMode);

    DocumentObjects objects;
    std::vector<std::unique_ptr<CDiagramEntityContainer>> pages;
    int unit = UNIT_10MM, paper = A4, orientation = Portrait;
    QSize viewSize{794, 1123};
    int currentPage = 1, visualPage = 1;
    bool wasModified = false; // a page, before it was shown again
    std::vector<CArvContext> savedStyles;
    PageRect last;
    QPoint cursor;
    QSize rendered{0, 0};
};

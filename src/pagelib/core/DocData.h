#pragma once
#include "pagelib/core/DocSettings.h"
#include "pagelib/core/DocView.h"
#include "pagelib/core/ExportOptions.h"
#include "pagelib/core/GuiLanguage.h"
#include "pagelib/core/HostLink.h"
#include "pagelib/core/TextFont.h"
#include "pagelib/core/TyxLayout.h"
#include "pagelib/devices/pictures/ImageDataSourceList.h"
#include <functional>
#include <map>

namespace tyx {

struct MailSettings;
struct PrintSettings;

/// What the host may ask while it paints a user-drawn object; all 0 at any other time.
struct UdoPaint {
    std::int32_t parameter = 0;
    void* painter = nullptr;
    Rect rect; // in the painter's coordinates
    int printing = 0, exportMode = 0, dpiX = 0, dpiY = 0;
};

/// A document: its pages, the drawing state that its next objects take, and all that the host has set.
/// One thread uses it at a time.
class DocData : public TyxBase, public std::enable_shared_from_this<DocData> {
public:
    DocData();
    ~DocData() override;

    std::uint32_t& GetFlags() override { return state.flags; }
    Pen* GetPen() override { return &state.pen; }
    Fill* GetFill() override { return &state.fill; }

    /// Keeps an error as the last one, and tells whether there was none.
    bool Check(TyxError error);

    void RefreshView() const;

    // ---- The host's unit

    int ToInternal(double length) const { return Truncated(length * unitFactor); }
    double ToExternal(int length) const { return length / unitFactor; }
    int ToInternalCoordinate(double value) const; // a position code stays one
    Rect ToInternalRect(double left, double top, double right, double bottom) const;

    /// At which text is measured.
    int GetRenderResolution() const { return coarseRendering ? coarseLayoutDpi : fineLayoutDpi; }

    // ---- Pages

    bool PageBreak();             // a new last page, with header and footer
    void OutputHeaderAndFooter(); // on the current page
    void SetPageSize(Size size);  // of the current page and of the new ones; the margins stay
    void SetPageFormat(int code); // of the table of paper formats
    void SetLandscape(bool turned);
    void TakeSettings(const DocSettings& ofFile);

    TyxError lastError = TyxError::None;
    HostLink host;
    UdoPaint udoPaint;
    double unitFactor = unitsPerCentimetre;
    bool coarseRendering = false;
    bool fileReadOnly = false;
    bool closing = false;

    int openFlags = 0;
    std::string title;
    GuiLanguage language;
    std::unique_ptr<DocView> view; // made when the host first asks something of the preview

    DrawingState state;
    std::map<int, DrawingState> sets;
    std::vector<Rect> positions;
    RtfTables rtfTables = RtfTables::OfNewDocument();
    std::vector<std::unique_ptr<HandleTarget>> kept; // what the host has made for it: chart data
    int nextObjectId = 0, clickedObjectId = 0;

    DocSettings settings;
    bool landscape = false;
    std::int8_t paperBin = -1; // the printer's own
    double printScale = 1;
    ExportOptions exportOptions;

    std::shared_ptr<PrintSettings> printSettings; // both are made at their first use
    std::shared_ptr<MailSettings> mailSettings;
    std::string jobName;   // of a print job; a mail's attachment is named after it
    bool printing = false; // meanwhile it cannot be closed

    /// Makes the object for the page of that number; empty until the host defines it.
    using RunningText = std::function<std::unique_ptr<TyxObject>(int pageNumber)>;
    RunningText header, footer;

    ImageDataSourceList::OpenDocument amongPictures;
    TyxLayout layout{*this}; // last: its first page and its file take the settings above
};

}

#pragma once

class QWidget;

namespace tyx {

/// What shows a document, as its pages and its writers know it.
class DocView {
public:
    virtual ~DocView() = default;

    virtual void Refresh() = 0;                  // pages came, went or changed their size
    virtual QWidget* GetShownWindow() const = 0; // null while nothing is on the screen
    virtual void Close() = 0;                    // the document is ending

    virtual void BeginExport() = 0; // pairs of these may nest
    virtual void ShowExport(int page, int percent) = 0;
    virtual void EndExport() = 0;
};

}

#pragma once
#include <QString>
class CDiagramEntity;
class CReportPreviewDialog;

/// The script behind a preview, which hears what the user does there. Each event answers whether it was handled. It may
/// remove the pages of the preview, or close it.
class PreviewEngine {
public:
    using Preview = CReportPreviewDialog;
    virtual void AddTimer(Preview&, int /*id*/) {}
    virtual void RemoveTimer(Preview&, int /*id*/) {}
    virtual bool OnTimer(Preview&, int /*id*/) { return false; }
    virtual bool OnClickObject(Preview&, CDiagramEntity&) { return false; }
    virtual bool OnInputObject(Preview&, CDiagramEntity&) { return false; } // false: an edit box opens
    virtual bool OnInputChange(Preview&, CDiagramEntity&, const QString& /*text*/) { return false; }
    virtual bool OnInputSave(Preview&, CDiagramEntity&, const QString& /*text*/)
    {
        return true;
    } // false: it is dropped
    virtual bool OnMouseOverObject(Preview&, CDiagramEntity&) { return false; }
    virtual bool OnMouseLeaveObject(Preview&, CDiagramEntity&) { return false; }
    virtual bool OnContextMenu(Preview&) { return false; }
    virtual bool OnSize(Preview&) { return false; }
    virtual bool OnSave(Preview&) { return false; }        // false: the user is asked for a file
    virtual bool OnCloseReport(Preview&) { return false; } // true: it has closed the preview
    virtual void OnClosed(Preview&) {}                     // the last that it hears of that one

protected:
    ~PreviewEngine() = default;
};

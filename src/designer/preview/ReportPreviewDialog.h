#pragma once
#include "designer/editor/ReportEditor.h"
#include "designer/preview/LabelSearch.h"
#include "designer/preview/PreviewEngine.h"
#include "designer/preview/PreviewStatusBar.h"
#include "designer/preview/PreviewToolBars.h"
#include "report/DocumentWindow.h"
#include "ui/Window.h"

enum PreviewFeature {
    PREVIEW_VISIBLE = 1, // for whoever opens it
    PREVIEW_CAPTION = 2,
    PREVIEW_MENU = 4, // there is none
    PREVIEW_TOOLBAR = 8,
    PREVIEW_STATUS = 16,
    PREVIEW_RULER = 32,
    PREVIEW_SYSMENU = 64,
    PREVIEW_ALL = 0xFFFF
};

/// The window of a document: the user leafs through it, searches, corrects, prints and saves it. OpenPreview (Previews.h)
/// makes one; reports and scripts write into `document`, and call RedrawObject to have it seen.
///
/// It belongs to no other window. Shown while a modal dialog stands, it can be used beside that dialog.
class CReportPreviewDialog : public CResizingDialog, public DocumentWindow {
public:
    explicit CReportPreviewDialog(const QString& title, int features = PREVIEW_ALL);

    ReportDocument document;
    CReportEditor editor{document};
    PreviewStatusBar status;

    // ---- The window

    QWidget* Widget() override { return this; }
    void ShowDocument(bool visible) override;
    void ShowCentered() override; // on nine tenths of the screen
    void SetWindowSize(int width, int height);
    void ShowCaption(bool on);
    void ShowDesignerToolBar() { bars.ShowDesignerBar(); }
    void ShowPictureToolBar() { bars.ShowPictureBar(); } // that of the designer, for pages that keep nothing else
    void RedrawObject() { editor.Refresh(); }
    int DoModal(); // as a form: it begins at its first input, and returns once it is closed or hidden

    void OpenProgress(const QString& text) override;
    void SetProgress(int percent) override;
    void CloseProgress(const QString& text) override;

    // ---- Commands

    bool GotoVisualPage(int number) override; // offers to save what the user has changed on the page that is left
    void TurnPages(int step);                 // no further than the first or the last
    void RemoveAllPages() { document.Reset(); }

    enum class Mode { Preview, Picture, Edit }; // to read; to arrange what is dockable; to correct the labels
    Mode GetMode() const { return mode; }
    void SetMode(Mode newMode);
    void StartDrawing(std::unique_ptr<CDiagramEntity> model);
    bool EditMargins(); // of the visual page; false: cancelled

    LabelSearch::Query query;
    void SetSearchText(const QString& text);
    void Search(bool forward);

    virtual bool Save(); // by its script, or else as a file; false: it is not saved
    bool SaveAs();
    void ShowFile(const QString& path) override;
    void Print(bool withDialog) override;
    bool CloseDocument(); // offers to save; false: it stays open
    void CloseUnasked() override;

    // ---- Its script, which it does not own

    void SetLuaEngine(PreviewEngine* newEngine) { engine = newEngine; }
    PreviewEngine* GetLuaEngine() const { return engine; }
    bool SetTimer(int id, int milliseconds); // false without a script
    bool KillTimer(int id);
    bool ChangeInput(const QString& text) { return editor.SetInPlaceText(text); }
    bool CloseReport() { return engine && engine->OnCloseReport(*this); }

    void reject() override { editor.CancelInPlaceEdit(); } // Escape does not close it
    void setVisible(bool visible) override;

protected:
    bool isSavedByFiles = true; // once a file was written, closing asks nothing
    void closeEvent(QCloseEvent* event) override { event->setAccepted(CloseDocument()); }
    void resizeEvent(QResizeEvent* event) override;
    void contextMenuEvent(QContextMenuEvent*) override;
    void timerEvent(QTimerEvent* event) override;

private:
    void LayOut(int features);
    void FollowEditor();
    void RelayToEngine();
    void SetMeasure(MeasureUnit unit);
    void ShowPageNumber();
    void ShowMouse(std::optional<QPoint> point, bool isDragging);

    Mode mode = Mode::Preview;
    bool isClosed = false;
    int documentUnit = ReportDocument::UNIT_10MM;
    LabelSearch search;
    PreviewEngine* engine = nullptr;
    std::map<int, QBasicTimer> timers;
    PreviewToolBars bars{*this};
    CCornerBox corner;
    CRuler horzRuler{Qt::Horizontal}, vertRuler{Qt::Vertical};
};

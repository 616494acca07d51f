#pragma once
#include <QtWidgets>
class CReportPreviewDialog;

/// The tool bars of a preview: one to read with, one to arrange with, and on request that of the designer, to which the
/// tools of the second move. The first two stand side by side where the window is wide enough.
class PreviewToolBars : public QWidget {
public:
    explicit PreviewToolBars(CReportPreviewDialog& preview);
    void ShowDesignerBar() { ShowDesignerBar(true); }
    void ShowPictureBar() { ShowDesignerBar(false); } // without what draws other things, and without margins
    void GoToSearchBox() { searchBox.setFocus(), searchBox.selectAll(); }
    void Refresh(); // greys and ticks the buttons

private:
    using Run = std::function<void()>;
    QAction* Add(QToolBar& bar, const char* picture, const char* tip, Run run, std::function<bool()> canRun = {});
    void AddMenu(const char* picture, const char* tip, std::function<void(QMenu&)> fill);
    void AddSwitch(const char* picture, const char* tip, bool& setting);
    void ShowDesignerBar(bool withAllTools);
    void FillMainBar();
    void AddSearch();
    void FillOptions(QMenu& menu);
    void FillEditBar();
    void AddModeButton();
    void resizeEvent(QResizeEvent*) override;

    CReportPreviewDialog& preview;
    QToolBar mainBar, editBar, designerBar;
    QLineEdit searchBox;
    QBoxLayout* firstTwo;
    QAction* addPicture;
    QList<QAction*> arranging;
    std::vector<Run> updates;
};

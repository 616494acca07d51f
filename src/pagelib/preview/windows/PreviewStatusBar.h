#pragma once
#include <QElapsedTimer>
#include <QStatusBar>

class QLabel;
class QLineEdit;
class QProgressBar;
class QScrollBar;

namespace tyx {

class Preview;
struct ThemeColors;

/// The zoom factor, the page number with its entry field and its scroller, and the status text or a meter in its place.
class PreviewStatusBar : public QStatusBar {
public:
    PreviewStatusBar(Preview& preview, QWidget* frame);

    void Follow();
    void ApplyLook(const ThemeColors& colors, bool isFlat); // and the texts
    void BeginPageEntry();
    void EndPageEntry();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QLabel* AddSegment(const QString& widestText, Qt::Alignment alignment);
    void AddScroller();
    void AddStatus();
    void ShowPageNumber(int number);
    void FollowWithStatus();
    bool HandleEntryKey(const QKeyEvent& event);

    Preview& preview;
    QLabel *zoom, *page, *status = nullptr;
    QLineEdit* entry;
    QScrollBar* scroller = nullptr;
    QProgressBar* meter = nullptr;
    QElapsedTimer sinceExportWasShown;
};

}

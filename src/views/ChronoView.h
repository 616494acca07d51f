#pragma once
#include "ui/Banner.h"

/// Lines under a caption, the newest on top: what a timing window has heard and done. It never takes the keyboard.
class CChronoView : public QWidget {
public:
    explicit CChronoView(int limit = 1000); // the oldest lines beyond it are dropped
    void AddLine(const QString& text);

    CWndBanner caption{{}, 13};
    QListWidget lines;

private:
    const int limit;
};

/// Fills a pane of a timing window with a thin title strip and, below it, its list or grid.
void StackPane(QWidget& pane, CWndBanner& strip, QFrame& content);

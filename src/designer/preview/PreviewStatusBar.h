#pragma once
#include <QtWidgets>

/// The line below a preview: the zoom, the page, where the mouse is, what goes on, and how far it has come.
class PreviewStatusBar : public QWidget {
public:
    PreviewStatusBar();
    QLabel zoom, page, cursor, state;
    QProgressBar progress;

protected:
    void paintEvent(QPaintEvent*) override;
};

#pragma once
#include <QWidget>

namespace tyx {

class Preview;
class PreviewStatusBar;
class PreviewToolbar;
class RulerCorner;
class TyxRuler;
class TyxWindow;

/// The preview's window, alone or inside the host's: toolbar, rulers, the page and the status bar, as far as the open
/// flags leave them. It shows what its Preview holds, and passes the keys on to it.
class TyxFrameWindow : public QWidget {
public:
    TyxFrameWindow(Preview& preview, QWidget* parent);
    ~TyxFrameWindow() override;

    void Show(bool maximized);
    void Place(QPoint topLeft, QSize size);
    /// A side of -2 is the screen's, and any other that is not positive stays. Without a reference, over the screen.
    void CentreOver(const QWidget* reference, QSize wanted);

    void Follow();    // the state or the pages have changed
    void ApplyLook(); // the theme or the language has
    void InvalidatePage();
    void PaintNow(); // for a host that is not handling events

    void BeginPageEntry();
    void EndInput(); // the entry of a page number, or a drag
    void MoveRulerMarkers(QPoint point);

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void wheelEvent(QWheelEvent* event) override; // over the page, the rulers and the bars
    void closeEvent(QCloseEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void changeEvent(QEvent* event) override;

private:
    void LayOut();

    Preview& preview;
    TyxWindow* client;
    PreviewToolbar* toolbar = nullptr;
    PreviewStatusBar* statusBar = nullptr;
    TyxRuler *xRuler = nullptr, *yRuler = nullptr;
    RulerCorner* corner = nullptr;
};

}

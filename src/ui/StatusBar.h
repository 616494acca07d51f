#pragma once
#include <QtWidgets>

/// The bar below the main frame: the network and the timing port, and the caps and num locks where the system tells
/// them. A click opens a menu about the screens.
class CMyStatusBar : public QStatusBar {
public:
    CMyStatusBar();
    void SetIcon(const QIcon& icon);
    void SetNetworkText(const QString& text) { SetText(network, text, true); }
    void SetPortText(const QString& text, bool ok) { SetText(port, text, ok); } // red unless ok
    void ShowHint(const QString& text);                                         // for a while, beside these
    void ShowScreenMenu();
    std::function<QWidgetList()> openPreviews; // the menu brings one back that is lost on another screen

    QSize minimumSizeHint() const override { return {32, 32}; } // whatever the panes hold, the frame can shrink
    static std::pair<int, int> PaneWidths(int frameWidth);      // of the network and the port

protected:
    void resizeEvent(QResizeEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void timerEvent(QTimerEvent*) override { ShowLocks(); }

private:
    static void SetText(QLabel& pane, const QString& text, bool ok);
    void ShowLocks();
    QLabel version, network, port, caps, num, hint;
    QTimer hintEnd;
};

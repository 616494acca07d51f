#pragma once
#include <QtWidgets>

/// The picture that greets the user for a moment. The key or click that ends it does nothing else.
class CSplashWnd : public QSplashScreen {
public:
    static void Open(QWidget& owner);

protected:
    bool eventFilter(QObject*, QEvent* event) override;
    void timerEvent(QTimerEvent*) override { close(); }

private:
    explicit CSplashWnd(const QPixmap& picture);
};

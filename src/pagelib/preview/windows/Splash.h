#pragma once
#include <QDialog>

namespace tyx {

/// The about box: a picture with the library's versions and, if the build names one, a link to its maker.
/// A click, Return or Escape ends it, and it deletes itself.
class CSplash : public QDialog {
public:
    static void ShowOver(QWidget* owner);

protected:
    void paintEvent(QPaintEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    explicit CSplash(QWidget* owner);
    QFont FontOf(int pixels, bool isBold = false) const;
    QRect GetLinkRect() const; // empty without an address

    bool isOverLink = false;
};

}

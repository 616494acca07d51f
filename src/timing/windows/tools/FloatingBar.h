#pragma once
#include "ui/Window.h"

/// A small window that floats above a timing window, only shows things, and never takes the keyboard from it.
class FloatingBar : public CResizingDialog {
public:
    void ShowInCorner(Qt::Corner corner);   // a right one of its parent's window; later, where the user left it
    std::function<void()> onPlaced = [] {}; // it came, went, or was moved

protected:
    FloatingBar(int templateId, QWidget* parent);
    bool event(QEvent* event) override;
};

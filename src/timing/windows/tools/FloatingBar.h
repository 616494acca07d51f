#pragma once
#include "ui/Window.h"

/// A small window that floats above a timing window, only shows things, and never takes the keyboard from it.
class FloatingBar : public CResizingDialog {
protected:
    FloatingBar(int templateId, QWidget* parent) : CResizingDialog(templateId, parent)
    {
        setWindowFlags(Qt::Tool | Qt::WindowDoesNotAcceptFocus);
        setAttribute(Qt::WA_ShowWithoutActivating);
        setSizeGripEnabled(false);
    }
};

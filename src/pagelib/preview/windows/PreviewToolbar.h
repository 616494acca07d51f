#pragma once
#include "pagelib/preview/PreviewState.h"
#include <QToolBar>

namespace tyx {

class Preview;
struct ThemeColors;

/// The buttons that the open flags leave.
class PreviewToolbar : public QToolBar {
public:
    PreviewToolbar(Preview& preview, QWidget* parent);

    void Follow();
    void ApplyLook(const ThemeColors& colors, bool isFlat); // and the texts

private:
    Preview& preview;
    std::vector<std::pair<PreviewCommand, QAction*>> buttons;
};

}

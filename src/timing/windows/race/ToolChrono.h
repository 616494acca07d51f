#pragma once
#include "timing/windows/tools/FloatingBar.h"
#include "views/ChronoView.h"

/// The bar of a slalom window: which device is there, and the last lines of the log.
class CToolChrono : public FloatingBar {
public:
    explicit CToolChrono(QWidget* parent);
    void SetInfoText(const QString& text) { log.caption.SetText(text); }
    void AddLogLine(const QString& text, const CellColours& colours = {}) { log.AddLine(text, colours); }

private:
    CChronoView log{200};
};

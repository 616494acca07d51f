#include "designer/preview/PreviewStatusBar.h"
#include "ui/Colours.h"
#include "ui/Pictures.h"

PreviewStatusBar::PreviewStatusBar()
{
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(8, 3, 8, 3);
    const auto add = [&](QLabel& pane, const char* name, const char* picture, const char* longest) {
        auto* icon = new QLabel(this);
        icon->setPixmap(Picture(picture).pixmap(16));
        pane.setAccessibleName(name);
        pane.setTextFormat(Qt::PlainText);
        pane.setMinimumWidth(fontMetrics().horizontalAdvance(longest) + 12);
        row->addWidget(icon);
        row->addWidget(&pane);
    };
    add(zoom, "Zoom", "search", "00.00");
    add(page, "Pages", "file", "000/000");
    add(cursor, "Curseur", "pointer", "-000.0/-000.0");
    add(state, "Etat", "information", "");
    row->setStretchFactor(&state, 1);
    row->addWidget(&progress, 1);
    progress.setFixedHeight(16);
    progress.hide();
}

void PreviewStatusBar::paintEvent(QPaintEvent*) { QPainter(this).fillRect(0, 0, width(), 1, Colours::edge); }

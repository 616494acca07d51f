#include "ui/Legend.h"

static QLabel* Swatch(const QColor& colour, QWidget* legend)
{
    auto* swatch = new QLabel(legend);
    swatch->setFixedSize(QSize(1, 1) * (legend->fontMetrics().height() - 2));
    swatch->setPalette(colour);
    swatch->setAutoFillBackground(true);
    return swatch;
}

Legend::Legend(std::initializer_list<Entry> entries)
{
    setAccessibleName("Légende");
    auto* line = new QHBoxLayout(this);
    line->setContentsMargins({});
    line->setSpacing(5);
    for (const auto& [colour, text] : entries) {
        if (line->count()) line->addSpacing(10);
        if (colour.isValid()) line->addWidget(Swatch(colour, this));
        line->addWidget(new QLabel(text, this));
    }
    line->addStretch();
}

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
    constexpr int gap = 5, besideLegend = 60; // of its window
    const int room = screen()->availableSize().width() - besideLegend;
    auto* lines = new QVBoxLayout(this);
    lines->setContentsMargins({});
    lines->setSpacing(gap);
    QHBoxLayout* line = nullptr;
    for (const auto& [colour, text] : entries) {
        QWidget* swatch = colour.isValid() ? Swatch(colour, this) : nullptr;
        auto* label = new QLabel(text, this);
        const int width = 4 * gap + (swatch ? swatch->width() : 0) + label->sizeHint().width();
        if (!line || line->sizeHint().width() + width > room) {
            lines->addLayout(line = new QHBoxLayout);
            lines->setAlignment(line, Qt::AlignLeft);
            line->setSpacing(gap);
        } else line->addSpacing(2 * gap);
        if (swatch) line->addWidget(swatch);
        line->addWidget(label);
    }
}

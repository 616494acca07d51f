#include "designer/dialogs/ColourChoice.h"

ColourChoice::ColourChoice(const QString& caption)
{
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->addWidget(&sample);
    row->addWidget(&button);
    row->addStretch();
    sample.setFixedSize(sample.sizeHint());
    button.setText(caption);
    connect(&button, &QToolButton::clicked, this, [this] {
        const QColor chosen = QColorDialog::getColor(colour, this);
        if (!chosen.isValid()) return;
        SetValue(chosen);
        Q_EMIT Chosen();
    });
}

void ColourChoice::SetValue(const QColor& newColour)
{
    colour = newColour;
    sample.SetColor(colour);
}

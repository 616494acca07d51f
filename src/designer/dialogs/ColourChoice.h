#pragma once
#include "ui/Indicators.h"

/// A sample of a colour, and the button that opens the colour dialog on it.
class ColourChoice : public QWidget {
    Q_OBJECT
public:
    explicit ColourChoice(const QString& caption = "Color...");
    QColor Value() const { return colour; }
    void SetValue(const QColor& newColour);

Q_SIGNALS:
    void Chosen(); // by the user

private:
    QColor colour = Qt::black;
    CColorStatic sample;
    QToolButton button;
};

#pragma once
#include "designer/dialogs/ColourChoice.h"
#include "report/style/Looks.h"
#include "ui/Window.h"

/// The controls of a line or an outline: whether it is drawn, its thickness, its style and its colour.
class StrokeControls {
public:
    explicit StrokeControls(const QString& showCaption = {}); // without one it is always drawn
    Item Rows();
    void SetValue(const Stroke& stroke);
    Stroke Value() const;

    QCheckBox shown;
    ColourChoice colour;

private:
    NumberEdit thickness{3};
    QComboBox style;
    Stroke given; // its style may be none of the list
};

#include "designer/dialogs/StrokeControls.h"

StrokeControls::StrokeControls(const QString& showCaption) : shown(showCaption)
{
    style.addItems({"Plein", "Tiret", "Pointillé"}); // in the order of Stroke::Style
}

Item StrokeControls::Rows()
{
    return Column(shown.text().isEmpty() ? Item() : Item(&shown),
        Row("Thickness:", &thickness),
        Row("Style", &style),
        Row("Color:", &colour));
}

void StrokeControls::SetValue(const Stroke& stroke)
{
    given = stroke;
    shown.setChecked(stroke.on);
    thickness.SetValue(stroke.width);
    style.setCurrentIndex(stroke.style);
    colour.SetValue(ToQColor(stroke.color));
}

Stroke StrokeControls::Value() const
{
    return {shown.isChecked(),
        thickness.Value(),
        style.currentIndex() < 0 ? given.style : style.currentIndex(),
        ToColorRef(colour.Value())};
}

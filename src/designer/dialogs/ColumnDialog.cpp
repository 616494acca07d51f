#include "designer/dialogs/ColumnDialog.h"
#include "core/Number.h"
#include "designer/dialogs/FontDialog.h"

QString WidthText(int pixels, MeasureUnit unit)
{
    return QString::number(pixels / PixelsPer(unit), 'f', unit == MeasureUnit::Pixels ? 0 : 2);
}

CColumnDialog::CColumnDialog(const CColumn& given, MeasureUnit unit, QWidget* parent)
    : CResizingDialog(6008, parent),
      column(given),
      unit(unit),
      name(given.title),
      columnWidth(WidthText(given.width, unit))
{
    ok.SetText("OK");
    cancel.SetText("Cancel");
    columnWidth.setMaxLength(8);
    alignment.SetValue(given.alignment);
    Build("Add/edit column",
        Row("Name", &name),
        Row("Width", &columnWidth),
        Group("Alignment", &alignment),
        Row(&chooseFont, Gap),
        Row(&ok, Gap, &cancel));
    connect(&chooseFont, &QPushButton::clicked, this, [this] { ChooseFont(column.font, this, 10); });
}

bool CColumnDialog::ReadControls()
{
    const double typed = std::max(0.0, LeadingDouble(columnWidth.text().replace(',', '.')));
    column.width = Rounded(unit == MeasureUnit::Pixels ? std::trunc(typed) : typed * PixelsPer(unit));
    column.title = name.text();
    column.alignment = alignment.Value();
    return true;
}

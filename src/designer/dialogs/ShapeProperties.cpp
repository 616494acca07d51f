#include "designer/dialogs/ShapeProperties.h"

// ---- Box and ellipse

CReportShapeProperties::CReportShapeProperties(
    int templateId, const QString& title, CReportEntityShape& shape, QWidget* parent)
    : CDiagramPropertyDlg(templateId, &shape, parent), shape(shape)
{
    Build(title, Row("Name", &name), &filled, Row("Color:", &fillColour), border.Rows(), Row(&ok, Gap, &cancel));
}

void CReportShapeProperties::SetValues()
{
    name.setText(shape.title);
    filled.setChecked(shape.fill.on);
    fillColour.SetValue(ToQColor(shape.fill.color));
    border.SetValue(shape.border);
}

void CReportShapeProperties::Apply()
{
    shape.title = name.text();
    EntitySettings().fill = shape.fill = {filled.isChecked(), ToColorRef(fillColour.Value())};
    EntitySettings().border = shape.border = border.Value();
}

CReportBoxProperties::CReportBoxProperties(CReportEntityBox& box, QWidget* parent)
    : CReportShapeProperties(6003, "Box properties", box, parent)
{
    connect(&fillColour, &ColourChoice::Chosen, this, [this] { filled.setChecked(true); });
    connect(&border.colour, &ColourChoice::Chosen, this, [this] { border.shown.setChecked(true); });
}

// ---- Line

CReportLineProperties::CReportLineProperties(CReportEntityLine& line, QWidget* parent)
    : CDiagramPropertyDlg(6002, &line, parent), line(line)
{
    Build("Line properties", Row("Name", &name), pen.Rows(), Row(&ok, Gap, &cancel));
}

void CReportLineProperties::SetValues()
{
    name.setText(line.title);
    pen.SetValue(line.pen);
}

void CReportLineProperties::Apply()
{
    line.title = name.text();
    line.pen = pen.Value();
    EntitySettings().line.color = line.pen.color;
    EntitySettings().line.width = line.pen.width;
}

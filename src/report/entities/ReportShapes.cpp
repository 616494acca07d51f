#include "report/entities/ReportShapes.h"
#include "report/drawing/PageCanvas.h"
#include "report/entities/PageText.h"

QString CReportEntityShape::OwnFields() const { return PageFields(border, fill.on, fill.color) + ';'; }

void CReportEntityShape::ReadOwnFields(TokenReader& fields)
{
    border = fields.ReadStroke();
    fill = {fields.Flag(), fields.Int()};
}

void CReportEntityBox::Draw(PageCanvas& canvas) const { canvas.Box(GetRect(), border, fill); }
void CReportEntityEllipse::Draw(PageCanvas& canvas) const { canvas.Ellipse(GetRect(), border, fill); }
void CReportEntityLine::Draw(PageCanvas& canvas) const { canvas.Line(GetRect(), pen); }

QString CReportEntityLine::OwnFields() const
{
    return PageFields(PixelsToInches(pen.width), pen.style, pen.color) + ';';
}

void CReportEntityLine::ReadOwnFields(TokenReader& fields)
{
    pen = {true, InchesToPixels(fields.Double()), fields.Int(), fields.Int()};
}

#pragma once
#include "designer/dialogs/DiagramPropertyDlg.h"
#include "designer/dialogs/StrokeControls.h"
#include "report/entities/ReportShapes.h"

/// The name, the inside and the outline of a box or an ellipse.
class CReportShapeProperties : public CDiagramPropertyDlg {
public:
    void SetValues() override;

protected:
    CReportShapeProperties(int templateId, const QString& title, CReportEntityShape& shape, QWidget* parent);
    void Apply() override;

    CReportEntityShape& shape;
    QLineEdit name;
    QCheckBox filled{"Fill object"};
    ColourChoice fillColour;
    StrokeControls border{"Show border"};
};

class CReportBoxProperties : public CReportShapeProperties { // choosing a colour switches on what has it
public:
    CReportBoxProperties(CReportEntityBox& box, QWidget* parent);
};

class CReportEllipseProperties : public CReportShapeProperties {
public:
    CReportEllipseProperties(CReportEntityEllipse& ellipse, QWidget* parent)
        : CReportShapeProperties(6010, "Ellipse properties", ellipse, parent)
    {}
};

class CReportLineProperties : public CDiagramPropertyDlg {
public:
    CReportLineProperties(CReportEntityLine& line, QWidget* parent);
    void SetValues() override;

private:
    void Apply() override;

    CReportEntityLine& line;
    QLineEdit name;
    StrokeControls pen;
};

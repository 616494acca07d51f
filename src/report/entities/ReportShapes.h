#pragma once
#include "report/entities/DiagramEntity.h"
#include "report/entities/ReportEntitySettings.h"

/// What a box and an ellipse have in common.
class CReportEntityShape : public CDiagramEntity {
public:
    Stroke border = EntitySettings().border;
    ShapeFill fill = EntitySettings().fill;

protected:
    CReportEntityShape() : CDiagramEntity({0, 0}) {}
    QString OwnFields() const override;
    void ReadOwnFields(TokenReader& fields) override;
};

class CReportEntityBox : public CReportEntityShape {
public:
    QString GetTypeName() const override { return QStringLiteral("report_box"); }
    void Draw(PageCanvas& canvas) const override;

private:
    std::unique_ptr<CDiagramEntity> Copy() const override { return std::make_unique<CReportEntityBox>(*this); }
};

class CReportEntityEllipse : public CReportEntityShape {
public:
    QString GetTypeName() const override { return QStringLiteral("report_ellipse"); }
    void Draw(PageCanvas& canvas) const override;

private:
    std::unique_ptr<CDiagramEntity> Copy() const override { return std::make_unique<CReportEntityEllipse>(*this); }
};

class CReportEntityLine : public CDiagramLine {
public:
    QString GetTypeName() const override { return QStringLiteral("report_line"); }
    void Draw(PageCanvas& canvas) const override;

    Stroke pen = EntitySettings().line;

private:
    std::unique_ptr<CDiagramEntity> Copy() const override { return std::make_unique<CReportEntityLine>(*this); }
    QString OwnFields() const override;
    void ReadOwnFields(TokenReader& fields) override;
};

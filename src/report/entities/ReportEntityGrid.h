#pragma once
#include "report/entities/DiagramEntity.h"
#include "report/entities/ReportEntitySettings.h"
#include <QStringList>
#include <vector>

class QPainter;

struct CColumn {
    QString title;
    int width = 0; // in pixels; the last column without one takes what is left
    ReportFont font = EntitySettings().font;
    int alignment = EntitySettings().alignment;

    QString GetString() const; // "1.250000#Arial#100#0#0#1#0#0#2#Total#0"
    void FromString(const QString& text);
    bool operator==(const CColumn&) const = default;
};
using CColumnContainer = std::vector<CColumn>;

/// The rows and columns of one of the program's grids that a page shows.
class BoundGrid {
public:
    virtual ~BoundGrid() = default;
    virtual void Print(QPainter& painter, const QRect& area) const = 0; // in pixels of the page
    virtual QList<QStringList> CellTexts() const = 0;                   // row by row, the titles first
    virtual QList<int> Alignments() const = 0;                          // column by column
};

/// The frame of a table with the titles of its columns, or else a part of one of the program's grids.
class CReportEntityGrid : public CDiagramEntity {
public:
    CReportEntityGrid() : CDiagramEntity({0, 0}) { title = "Grid"; }
    QString GetTypeName() const override { return QStringLiteral("report_grid"); }
    void Draw(PageCanvas& canvas) const override;

    void BindGridControl(std::shared_ptr<const BoundGrid> grid) { bound = std::move(grid); } // a clone is not bound
    const BoundGrid* GetBoundGrid() const { return bound.get(); }

    Stroke border = EntitySettings().border;
    Stroke columnLines = EntitySettings().columnLines, rowLines = EntitySettings().rowLines;
    int rowsPerInch = 6;
    CColumnContainer columns;

private:
    std::unique_ptr<CDiagramEntity> Copy() const override;
    QString OwnFields() const override;
    void ReadOwnFields(TokenReader& fields) override;
    std::vector<int> ColumnEdges() const;

    std::shared_ptr<const BoundGrid> bound;
};

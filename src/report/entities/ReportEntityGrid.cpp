#include "report/entities/ReportEntityGrid.h"
#include "report/drawing/PageCanvas.h"
#include "report/drawing/TextLayout.h"
#include "report/entities/PageText.h"

QString CColumn::GetString() const
{
    const QString fields = PageFields(PixelsToInches(width), font.name, font.size, font.italic, font.underline) +
                           PageFields(font.bold, font.strikeOut, font.color, alignment, title, font.characterSet);
    return fields.mid(1).replace(',', '#');
}

void CColumn::FromString(const QString& text)
{
    TokenReader fields(text, '#');
    width = InchesToPixels(fields.Double());
    font.name = fields.Text();
    font.size = fields.Int();
    for (bool* effect : {&font.italic, &font.underline, &font.bold, &font.strikeOut}) *effect = fields.Flag();
    font.color = fields.Int();
    alignment = fields.Int();
    title = fields.Text();
    font.characterSet = fields.Int();
}

std::unique_ptr<CDiagramEntity> CReportEntityGrid::Copy() const
{
    auto copy = std::make_unique<CReportEntityGrid>(*this);
    copy->bound.reset();
    return copy;
}

// The left edge, then the right edge of each column; none lies beyond the grid's own.
std::vector<int> CReportEntityGrid::ColumnEdges() const
{
    qint64 spare = GetRect().Width();
    const CColumn* filling = nullptr;
    for (const CColumn& column : columns) {
        spare -= column.width;
        if (column.width == 0) filling = &column;
    }
    std::vector<int> edges{GetRect().left};
    for (const CColumn& column : columns) {
        const qint64 width = std::max<qint64>(&column == filling ? spare : column.width, 0);
        edges.push_back(int(std::min<qint64>(edges.back() + width, GetRect().right)));
    }
    return edges;
}

void CReportEntityGrid::Draw(PageCanvas& canvas) const
{
    const PageRect& area = GetRect();
    if (!canvas.Shows(area)) return;
    if (bound) return canvas.Grid(area, *bound);

    canvas.Fill(area, {'S', paperWhite});
    if (rowsPerInch > 0)
        for (int y = area.top; y < area.bottom; y += std::max(dpi / rowsPerInch, 1))
            canvas.Line({area.left, y, area.right, y}, rowLines);
    const std::vector<int> edges = ColumnEdges();
    for (size_t i = 0; i < columns.size(); ++i) {
        const CColumn& column = columns[i];
        const PageRect cell{edges[i], area.top, edges[i + 1], area.bottom};
        if (cell.right < area.right) canvas.Line({cell.right, area.top, cell.right, area.bottom}, columnLines);
        const TextLook look(column.font, PointTenthsToPixels(column.font.size));
        canvas.Write({column.title, look, cell.Shrunk(2, 0), column.alignment, LineBreaks::AtLineFeeds});
    }
    canvas.Box(area, border);
}

QString CReportEntityGrid::OwnFields() const
{
    QStringList list;
    for (const CColumn& column : columns) list << column.GetString();
    return PageFields(border, columnLines, rowLines, rowsPerInch) + ',' + list.join('|') + ';';
}

void CReportEntityGrid::ReadOwnFields(TokenReader& fields)
{
    for (Stroke* stroke : {&border, &columnLines, &rowLines}) *stroke = fields.ReadStroke();
    rowsPerInch = fields.Int();
    columns.clear();
    for (const QString& text : fields.Raw().split('|')) columns.emplace_back().FromString(text);
}

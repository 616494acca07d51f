#include "report/output/DocumentTable.h"
#include "data/documents/Sheet.h"
#include "report/entities/ReportEntityGrid.h"
#include "report/entities/ReportEntityLabel.h"
#include "report/ReportDocument.h"
#include <QBuffer>
#include <QRegularExpression>
#include <span>

namespace {

using Entities = std::vector<const CDiagramEntity*>;

const BoundGrid* GridOf(const CDiagramEntity* entity)
{
    const auto* grid = dynamic_cast<const CReportEntityGrid*>(entity);
    return grid ? grid->GetBoundGrid() : nullptr;
}

// Labels of one line do not begin at the same height when their fonts differ, and an empty one may have no height at
// all. A label belongs to the line while its middle is above the end of the shortest so far.
size_t LineLength(std::span<const CDiagramEntity*> fromTop)
{
    constexpr int lowestLine = 6;
    int end = INT_MAX, lowest = INT_MAX;
    size_t count = 0;
    for (; count < fromTop.size() && !GridOf(fromTop[count]); ++count) {
        const PageRect& place = fromTop[count]->GetRect();
        const int height = std::max(place.Height(), lowestLine);
        lowest = std::min(lowest, height);
        if (place.top + lowest / 2 >= end) break;
        end = std::min(end, place.top + height);
    }
    return count;
}

void AddRows(TextRows& rows, Entities entities)
{
    std::ranges::stable_sort(entities, {}, [](const CDiagramEntity* entity) { return entity->GetRect().top; });
    for (std::span rest(entities); !rest.empty();) {
        const std::span line = rest.first(std::max<size_t>(LineLength(rest), 1));
        rest = rest.subspan(line.size());
        if (const BoundGrid* grid = GridOf(line.front())) {
            rows << grid->CellTexts();
            continue;
        }
        std::ranges::stable_sort(line, {}, [](const CDiagramEntity* label) { return label->GetRect().left; });
        QStringList& cells = rows.emplace_back();
        for (const CDiagramEntity* label : line) cells << label->GetText();
    }
}

}

TextRows DocumentTable(const ReportDocument& document, const std::function<bool(const QString&)>& isWanted)
{
    const auto isTaken = [&](const CDiagramEntity* entity) {
        const bool hasText = dynamic_cast<const CReportEntityLabel*>(entity) || GridOf(entity);
        return hasText && entity->visible && entity->printable && (!isWanted || isWanted(entity->section));
    };
    TextRows rows;
    for (int number = 1; number <= document.GetPageCount(); ++number) {
        Entities taken;
        std::ranges::copy_if(document.FindPage(number)->GetData(), std::back_inserter(taken), isTaken);
        AddRows(rows, std::move(taken));
    }
    return rows;
}

std::optional<QByteArray> Spreadsheet(const TextRows& rows)
{
    static const QRegularExpression number(R"(^ *-?(0|[1-9]\d{0,14})([.,]\d{1,15})? *\z)");
    miniexcel::excelSheet sheet;
    for (int row = 0; row < rows.size(); ++row)
        for (int column = 0; column < rows[row].size(); ++column) {
            const QString& text = rows[row][column];
            if (number.match(text).hasMatch())
                sheet.GetCell(row, column).SetNumber(QString(text).replace(',', '.').toDouble());
            else if (!text.isEmpty()) sheet.GetCell(row, column).SetText(text);
        }
    QBuffer file;
    file.open(QIODevice::WriteOnly);
    return sheet.Write(file) ? std::optional(file.data()) : std::nullopt;
}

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

const CReportEntityLabel& LabelOf(const CDiagramEntity* entity)
{
    return static_cast<const CReportEntityLabel&>(*entity);
}

// What the page has broken is one text again, in the row where it begins. A line of nothing else is no row.
void JoinBroken(
    TextRows& rows, RowAlignments& alignments, std::span<const CDiagramEntity*> line, std::vector<qsizetype>& begun)
{
    begun.resize(line.size(), -1);
    bool isJoined = false;
    for (size_t i = 0; i < line.size(); ++i) {
        const auto column = qsizetype(i);
        const auto& joint = LabelOf(line[i]).joint;
        if (joint && begun[i] >= 0) {
            rows[begun[i]][column] += *joint + std::exchange(rows.last()[column], {});
            isJoined = true;
        } else begun[i] = rows.size() - 1;
    }
    if (!isJoined || !rows.last().join("").isEmpty()) return;
    rows.removeLast();
    alignments.removeLast();
}

void AddRows(TextRows& rows, RowAlignments& alignments, Entities entities)
{
    std::ranges::stable_sort(entities, {}, [](const CDiagramEntity* entity) { return entity->GetRect().top; });
    std::vector<qsizetype> begun; // the row of each text of the last line
    for (std::span rest(entities); !rest.empty();) {
        const std::span line = rest.first(std::max<size_t>(LineLength(rest), 1));
        rest = rest.subspan(line.size());
        if (const BoundGrid* grid = GridOf(line.front())) {
            rows << grid->CellTexts();
            while (alignments.size() < rows.size()) alignments << grid->Alignments();
            continue;
        }
        std::ranges::stable_sort(line, {}, [](const CDiagramEntity* label) { return label->GetRect().left; });
        QStringList& cells = rows.emplace_back();
        QList<int>& places = alignments.emplace_back();
        for (const CDiagramEntity* label : line) {
            cells << label->GetText();
            places << LabelOf(label).alignment;
        }
        JoinBroken(rows, alignments, line, begun);
    }
}

}

TextRows DocumentTable(
    const ReportDocument& document, const std::function<bool(const QString&)>& isWanted, RowAlignments* alignments)
{
    const auto isTaken = [&](const CDiagramEntity* entity) {
        const bool hasText = dynamic_cast<const CReportEntityLabel*>(entity) || GridOf(entity);
        return hasText && entity->visible && entity->printable && (!isWanted || isWanted(entity->section));
    };
    TextRows rows;
    RowAlignments places;
    for (int number = 1; number <= document.GetPageCount(); ++number) {
        Entities taken;
        std::ranges::copy_if(document.FindPage(number)->GetData(), std::back_inserter(taken), isTaken);
        AddRows(rows, places, std::move(taken));
    }
    if (alignments) *alignments = places;
    return rows;
}

std::optional<QByteArray> Spreadsheet(const TextRows& rows, const RowAlignments& alignments)
{
    static const QRegularExpression number(R"(^ *-?(0|[1-9]\d{0,14})([.,]\d{1,15})? *\z)");
    miniexcel::excelSheet sheet;
    for (int row = 0; row < rows.size(); ++row)
        for (int column = 0; column < rows[row].size(); ++column) {
            const QString& text = rows[row][column];
            if (text.isEmpty()) continue;
            miniexcel::excelCell& cell = sheet.GetCell(row, column);
            if (number.match(text).hasMatch()) cell.SetNumber(QString(text).replace(',', '.').toDouble());
            else cell.SetText(text);
            const int place = alignments[row][column];
            if (place & TextAlign::Center) cell.alignment = miniexcel::excelCell::Centred;
            else if (place & TextAlign::Right) cell.alignment = miniexcel::excelCell::Right;
        }
    QBuffer file;
    file.open(QIODevice::WriteOnly);
    return sheet.Write(file) ? std::optional(file.data()) : std::nullopt;
}

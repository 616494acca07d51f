// Clipboard, drag and drop, order and printing of CGridCtrl.
#include "grid/CellText.h"
#include "grid/GridCtrl.h"
#include <numeric>

// ---- Clipboard

QString CGridCtrl::GetSelectedText()
{
    const CCellBlock block = selection.Bounds();
    if (!block) return {};
    const auto hinted = HintCache(block);
    QString text;
    bool first = true;
    for (int row = block.minRow; row <= block.maxRow; ++row) {
        if (rows.Size(row) == 0) continue;
        if (!std::exchange(first, false)) text += '\n';
        for (int column = block.minColumn; column <= block.maxColumn; ++column) {
            if (columns.Size(column) == 0) continue;
            if (selection.Contains(row, column)) text += GetItemText(row, column);
            if (column < block.maxColumn) text += '\t';
        }
    }
    return text;
}

void CGridCtrl::EditCopy()
{
    if (!selection.IsEmpty()) QApplication::clipboard()->setText(GetSelectedText());
}

void CGridCtrl::EditCut()
{
    if (!editable || selection.IsEmpty()) return;
    EditCopy();
    ClearSelectedText();
}

void CGridCtrl::EditPaste()
{
    if (paste) paste(*this);
}

void CGridCtrl::ClearSelectedText()
{
    if (editable) ClearText(selection);
}

void CGridCtrl::ClearText(const Selection& what)
{
    for (const CCellBlock& block : what.Blocks())
        for (int row = block.minRow; row <= block.maxRow; ++row)
            for (int column = block.minColumn; column <= block.maxColumn; ++column) EditCellText(row, column, {});
}

void CGridCtrl::PasteDirect()
{
    if (!editable) return;
    const CCellBlock selected = selection.Bounds(), seen = VisibleCells();
    const CCellID target = selected    ? CCellID{selected.minRow, selected.minColumn}
                           : focusCell ? focusCell
                                       : CCellID{seen.minRow, seen.minColumn};
    PasteText(target.row, target.column, QApplication::clipboard()->text(), true);
}

bool CGridCtrl::PasteText(int row, int column, const QString& text, bool selectPasted)
{
    if (text.isEmpty() || !IsCellEditable(row, column)) return false;
    written.Clear();
    for (const QString& line : text.split('\n')) {
        row = rows.Shown(row, 1);
        if (row < 0) break;
        int target = column;
        for (const QString& cell : CutPastedLine(line)) {
            target = columns.Shown(target, 1);
            if (target < 0) break;
            EditCellText(row, target, cell);
            written.Add({row, target, row, target});
            ++target;
        }
        ++row;
    }
    if (selectPasted) SelectRange(written.Bounds());
    else ResetSelectedRange();
    return true;
}

// ---- Dragging text

void CGridCtrl::SetDropCell(CCellID cell)
{
    if (cell == dropCell) return;
    dropCell = cell;
    viewport()->update();
}

Qt::DropAction CGridCtrl::RunDrag(QMimeData* data)
{
    auto* drag = new QDrag(this); // Qt deletes it
    drag->setMimeData(data);
    return drag->exec(Qt::CopyAction | Qt::MoveAction, Qt::MoveAction);
}

void CGridCtrl::DragSelectedText()
{
    mouse = Mouse::Idle;
    const CCellBlock block = selection.Bounds();
    if (!block) return;
    Send(GCN_BEGINDRAG, {block.minRow, block.minColumn});
    auto* data = new QMimeData;
    data->setText(GetSelectedText());
    const Selection moved = selection;
    written.Clear();
    const QPointer<CGridCtrl> alive = this;
    if (RunDrag(data) != Qt::MoveAction || !alive || !editable) return;

    Selection left = moved; // the text may have been dropped on some of the cells that it came from
    left.Remove(written);
    ClearText(left);
}

void CGridCtrl::dragEnterEvent(QDragEnterEvent* event) { dragMoveEvent(event); }

void CGridCtrl::dragMoveEvent(QDragMoveEvent* event)
{
    const CCellID at = CellAt(event->position().toPoint());
    const bool fits = dragText && event->mimeData()->hasText() && at.row >= rows.fixed && at.column >= columns.fixed &&
                      IsCellEditable(at.row, at.column);
    SetDropCell(fits ? at : CCellID());
    event->setAccepted(fits);
    if (!fits) return;
    event->setDropAction(event->modifiers() & Qt::ControlModifier ? Qt::CopyAction : Qt::MoveAction);
    if (!(event->possibleActions() & event->dropAction())) event->setDropAction(Qt::CopyAction);
    event->accept();
}

void CGridCtrl::dragLeaveEvent(QDragLeaveEvent*) { SetDropCell({}); }

void CGridCtrl::dropEvent(QDropEvent* event)
{
    const CCellID at = dropCell;
    SetDropCell({});
    if (at && PasteText(at.row, at.column, event->mimeData()->text(), false)) event->accept();
    else event->ignore();
}

// ---- Order

void CGridCtrl::SetSortColumn(int column)
{
    if (column != sortColumn) viewport()->update();
    sortColumn = column;
}

bool CGridCtrl::SortByColumn(int column, bool ascending)
{
    StopInPlaceEdit();
    ResetSelectedRange();
    SetSortColumn(column);
    sortAscending = ascending;
    if (virtualCell || column < 0 || column >= columns.Count() || rows.Count() - rows.fixed < 2) return false;

    struct Line {
        QString text;
        int row;
    };
    std::vector<Line> lines;
    for (int row = rows.fixed; row < rows.Count(); ++row) lines.push_back({GetItemText(row, column), row});
    std::stable_sort(lines.begin(), lines.end(), [=](const Line& a, const Line& b) {
        return ascending ? a.text < b.text : b.text < a.text;
    });

    auto sorted = std::move(cells);
    const Axis heights = rows;
    cells.resize(sorted.size());
    for (int row = 0; row < rows.Count(); ++row) {
        const int from = row < rows.fixed ? row : lines[size_t(row - rows.fixed)].row;
        cells[size_t(row)] = std::move(sorted[size_t(from)]);
        rows.SetSize(row, heights.Size(from));
    }
    UpdateScrollBars();
    return true;
}

// ---- Printing

void CGridCtrl::SetPrintMargins(int xNumerator, int xDenominator, int yNumerator, int yDenominator)
{
    printScale = {xNumerator, std::max(xDenominator, 1), yNumerator, std::max(yDenominator, 1)};
}

// Neighbours share the line between them, save rows that scroll.
int CGridCtrl::PrintX(int column) const
{
    int x = printArea.left();
    const auto add = [&](int first, int end) {
        for (int c = first; c < end; ++c)
            if (columns.Size(c)) x += int(qint64(columns.Size(c)) * printScale[0] / printScale[1]) - 1;
    };
    add(0, std::min(column, columns.fixed));
    if (column > columns.fixed) add(printFrom.column, column);
    return x;
}

int CGridCtrl::PrintY(int row) const
{
    int y = printArea.top();
    const auto scaled = [&](int r) { return int(qint64(rows.Size(r)) * printScale[2] / printScale[3]); };
    for (int r = 0; r < std::min(row, rows.fixed); ++r) y += rows.Size(r) ? scaled(r) - 1 : 0;
    if (row <= rows.fixed) return y;
    if (printScale[2] == printScale[3]) return y + rows.Start(row) - rows.Start(printFrom.row); // long lists: at once
    for (int r = printFrom.row; r < row; ++r) y += scaled(r);
    return y;
}

int CGridCtrl::FindPageEndRow(int firstColumn, int /*lastColumn*/, int startRow)
{
    printFrom = {startRow, firstColumn};
    const int bottom = printArea.top() + printArea.height();
    int y = PrintY(startRow);
    for (int row = startRow; row < rows.Count(); ++row) {
        y += int(qint64(rows.Size(row)) * printScale[2] / printScale[3]);
        if (rows.Size(row) && y > bottom - 5 * rows.Size(row)) return std::max(row - 1, startRow);
    }
    return rows.Count() - 1;
}

void CGridCtrl::PrintGrid(QPainter& painter, int firstColumn, int lastColumn, int firstRow, int lastRow)
{
    printFrom = {firstRow, firstColumn};
    const int fixedRows = rows.fixed - 1, fixedColumns = columns.fixed - 1;
    const CCellBlock areas[] = {{firstRow, firstColumn, lastRow, lastColumn},
        {firstRow, 0, lastRow, fixedColumns},
        {0, firstColumn, fixedRows, lastColumn},
        {0, 0, fixedRows, fixedColumns}};
    // On the screen, the rows of a long list that share a pixel are seen as one: drawing all of them would take minutes.
    const bool isScreen = painter.paintEngine()->type() == QPaintEngine::Raster;
    QPoint last;
    QSet<std::pair<int, int>> merged; // those printed, each once a page
    for (const CCellBlock& area : areas)
        for (int row = area.minRow; row <= area.maxRow; ++row) {
            if (rows.Size(row) <= 0) continue;
            const QPoint pixel = painter.deviceTransform().map(QPoint(0, PrintY(row)));
            if (std::exchange(last, pixel) == pixel && isScreen && row > area.minRow) continue;
            for (int column = area.minColumn; column <= area.maxColumn; ++column) {
                if (columns.Size(column) <= 0) continue;
                const CCellBlock range = GetMergeRange(row, column);
                const std::pair head(range.minRow, range.minColumn);
                if (range.Cells() > 1 && merged.contains(head)) continue;
                if (range.Cells() > 1) merged.insert(head);
                PrintCell(painter,
                    {range.minRow, range.minColumn},
                    {row, column, std::min(range.maxRow, area.maxRow), std::min(range.maxColumn, area.maxColumn)});
            }
        }
}

// Drawn as on the screen, through a painter that is scaled to the page.
void CGridCtrl::PrintCell(QPainter& painter, CCellID at, const CCellBlock& area)
{
    CGridCell* cell = GetCell(at.row, at.column);
    if (!cell) return;
    const QPoint start(PrintX(area.minColumn), PrintY(area.minRow));
    const QPoint end(PrintX(area.maxColumn + 1), PrintY(area.maxRow + 1));
    const double x = double(printScale[0]) / printScale[1], y = double(printScale[2]) / printScale[3];
    cell->state &= ~GCS_COMPUTED;
    CellPlace place =
        PlaceOf(at.row, at.column, *cell, {0, 0, qRound((end.x() - start.x()) / x), qRound((end.y() - start.y()) / y)});
    place.printing = true;
    place.style.font->setPixelSize(QFontInfo(*place.style.font).pixelSize()); // whatever the page's resolution
    painter.save();
    painter.translate(start);
    painter.scale(x, y);
    cell->Draw(painter, place);
    painter.restore();
}

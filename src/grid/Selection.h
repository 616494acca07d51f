#pragma once
#include <QRegion>
#include <vector>

struct CCellID {
    int row = -1, column = -1;
    bool operator==(const CCellID&) const = default;
    explicit operator bool() const { return row >= 0 && column >= 0; }
};

/// A rectangle of cells, its last row and column included.
struct CCellBlock {
    int minRow = -1, minColumn = -1, maxRow = -1, maxColumn = -1;
    bool operator==(const CCellBlock&) const = default;
    explicit operator bool() const
    {
        return minRow >= 0 && minColumn >= 0 && maxRow >= minRow && maxColumn >= minColumn;
    }
    bool Contains(int row, int column) const
    {
        return row >= minRow && row <= maxRow && column >= minColumn && column <= maxColumn;
    }
    int Cells() const { return (maxRow - minRow + 1) * (maxColumn - minColumn + 1); }
};

/// The block between two cells, whichever comes first.
inline CCellBlock BlockBetween(CCellID a, CCellID b)
{
    return {std::min(a.row, b.row), std::min(a.column, b.column), std::max(a.row, b.row), std::max(a.column, b.column)};
}

/// The selected cells of a grid. They are kept as rectangles, so that all rows of a long list cost no more than one.
class Selection {
public:
    void Add(const CCellBlock& block) { cells += Rect(block); }
    void Remove(const CCellBlock& block) { cells -= Rect(block); }
    void Remove(const Selection& other) { cells -= other.cells; }
    void Clear() { cells = {}; }
    bool IsEmpty() const { return cells.isEmpty(); }
    bool Contains(int row, int column) const;
    CCellBlock Bounds() const;
    std::vector<CCellBlock> Blocks() const;  // from top to bottom, none overlaps another
    std::vector<int> Rows(int column) const; // that are selected in this column, in order

private:
    static QRect Rect(const CCellBlock& b) { return {QPoint(b.minColumn, b.minRow), QPoint(b.maxColumn, b.maxRow)}; }
    static CCellBlock Block(const QRect& r) { return {r.top(), r.left(), r.bottom(), r.right()}; }

    QRegion cells; // x is the column, y the row
};

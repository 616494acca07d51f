// Sorting, grouping and ranking of CSqlTable.
#include "core/Places.h"
#include "data/tables/HeapSort.h"
#include "data/tables/SqlFilter.h"
#include <algorithm>
#include <functional>
#include <limits>
#include <QHash>
#include <QStringList>

static int ColumnOf(int column) { return column; }
static int ColumnOf(const SortKey& key) { return key.column; }
static int ColumnOf(const CSqlTable::Aggregation& wanted) { return wanted.column; }

// A list of columns ends at the first that the table does not have.
template <class Item> static std::vector<Item> Known(const CSqlTable& table, const std::vector<Item>& list)
{
    const auto end =
        std::find_if(list.begin(), list.end(), [&](const Item& item) { return !table.GetColumn(ColumnOf(item)); });
    return {list.begin(), end};
}

std::vector<SortKey> CSqlTable::ParseOrder(const QString& order) const
{
    std::vector<SortKey> keys;
    for (const QString& part : order.split(',')) {
        QString column = part.trimmed();
        const bool descending = column.endsWith("DESC", Qt::CaseInsensitive);
        if (descending) column.chop(4);
        else if (column.endsWith("ASC", Qt::CaseInsensitive)) column.chop(3);
        keys.push_back({GetColumnIndex(column.trimmed()), descending});
    }
    return Known(*this, keys);
}

std::vector<int> CSqlTable::ParseColumnList(const QString& names) const
{
    std::vector<int> list;
    for (const QString& column : names.split(',')) list.push_back(GetColumnIndex(column.trimmed()));
    return Known(*this, list);
}

QStringList CSqlTable::GetColumnNames(const std::vector<int>& list) const
{
    QStringList names;
    for (int column : list) names << GetColumnName(column);
    return names;
}

// ---- Sorting

static int CompareRows(const CSqlRow& a, const CSqlRow& b, const std::vector<SortKey>& keys)
{
    for (const auto [column, descending] : keys) {
        const CSqlCell &x = a[size_t(column)], &y = b[size_t(column)];
        if (x->IsNull() && y->IsNull()) continue;
        if (x->IsNull()) return -1;
        if (y->IsNull()) return 1;
        if (const int order = x->Compare(*y)) return descending ? order : -order;
    }
    return 0;
}

// The place of each text of a column among all that occur in it.
static QHash<QString, qint64> PlacesOfTexts(const std::vector<CSqlRow>& rows, size_t column)
{
    QHash<QString, qint64> places;
    for (const CSqlRow& row : rows) places[row[column]->Format()] = 0;
    QStringList texts = places.keys();
    std::sort(texts.begin(), texts.end());
    for (qsizetype i = 0; i < texts.size(); ++i) places[texts[i]] = i;
    return places;
}

// For each row and key a number, smaller for what comes first: comparing them costs a tenth of comparing the values, which
// lie scattered in memory. Empty when some value has no such number.
static std::vector<qint64> SortNumbers(const std::vector<CSqlRow>& rows, const std::vector<SortKey>& keys)
{
    std::vector<qint64> numbers(rows.size() * keys.size());
    for (size_t k = 0; k < keys.size(); ++k) {
        const size_t column = size_t(keys[k].column);
        const bool isText = !rows.empty() && rows[0][column]->IsText();
        const auto places = isText ? PlacesOfTexts(rows, column) : QHash<QString, qint64>();
        for (size_t row = 0; row < rows.size(); ++row) {
            const CSqlData& value = *rows[row][column];
            qint64& number = numbers[row * keys.size() + k];
            if (value.IsNull()) {
                number = std::numeric_limits<qint64>::max();
                continue;
            }
            const auto own = isText ? places.value(value.Format()) : value.GetSortNumber();
            if (!own) return {};
            number = keys[k].descending ? ~*own : *own;
        }
    }
    return numbers;
}

std::vector<int> CSqlTable::SortedRows(const std::vector<SortKey>& keys) const
{
    const std::vector<qint64> numbers = SortNumbers(rows, keys);
    if (numbers.empty())
        return HeapSort(GetNbRows(), [&](int a, int b) { return CompareRows(rows[size_t(a)], rows[size_t(b)], keys); });
    return HeapSort(GetNbRows(), [&, width = keys.size()](int a, int b) {
        const qint64 *x = &numbers[size_t(a) * width], *y = &numbers[size_t(b) * width];
        for (size_t k = 0; k < width; ++k)
            if (x[k] != y[k]) return x[k] < y[k] ? 1 : -1;
        return 0;
    });
}

void CSqlTable::PutInOrder(const std::vector<int>& order)
{
    std::vector<CSqlRow> sorted;
    sorted.reserve(rows.size());
    for (int row : order) sorted.push_back(std::move(rows[size_t(row)]));
    rows = std::move(sorted);
}

void CSqlTable::Sort(const std::vector<SortKey>& keys)
{
    const std::vector<SortKey> known = Known(*this, keys);
    const auto precedes = [&](const CSqlRow& a, const CSqlRow& b) { return CompareRows(a, b, known) > 0; };
    if (std::adjacent_find(rows.begin(), rows.end(), std::not_fn(precedes)) == rows.end()) return; // in order already
    PutInOrder(SortedRows(known));
}

void CSqlTable::SortWith(const std::function<int(int, int)>& compare) { PutInOrder(HeapSort(GetNbRows(), compare)); }

void CSqlTable::Shuffle(Random random)
{
    std::vector<int> numbers(rows.size());
    for (int& number : numbers) number = random.Next();
    SortWith([&](int a, int b) { return numbers[size_t(b)] - numbers[size_t(a)]; });
}

// ---- Selection

std::optional<std::vector<int>> CSqlTable::SelectRows(const QString& condition) const
{
    CSqlFilter filter;
    if (!filter.Parse(*this, condition)) return {};
    std::vector<int> selected;
    for (int row = 0; row < GetNbRows(); ++row)
        if (filter.Matches(*this, row)) selected.push_back(row);
    return selected;
}

std::unique_ptr<CSqlTable> CSqlTable::Select(const QString& condition, int rowIdAt) const
{
    const auto selected = SelectRows(condition);
    if (!selected) return nullptr;
    auto copy = CopyStructure();
    for (int row : *selected) copy->rows.push_back(rows[size_t(row)]);
    if (rowIdAt < 0 || !copy->InsertColumnAt(rowIdAt, {CSqlLong(), "@@rowid"})) return copy;
    for (int i = 0; i < copy->GetNbRows(); ++i) copy->SetCellInt(i, rowIdAt, (*selected)[size_t(i)]);
    for (int& key : copy->keyColumns) key += key >= rowIdAt;
    return copy;
}

std::unique_ptr<CSqlTable> CSqlTable::ExtractColumns(const std::vector<int>& list) const
{
    auto copy = std::make_unique<CSqlTable>();
    const std::vector<int> known = Known(*this, list);
    for (int column : known) copy->columns.AddField(*GetColumn(column));
    copy->rows.resize(rows.size());
    for (size_t row = 0; row < rows.size(); ++row) {
        copy->rows[row].reserve(known.size());
        for (int column : known) copy->rows[row].push_back(rows[row][size_t(column)]);
    }
    return copy;
}

// ---- Ranks

void CSqlTable::SetRanking(int target, const QString& order, bool keepOrder, const QString& condition)
{
    if (!GetColumn(target)) return;
    CSqlFilter filter;
    if (!condition.isEmpty()) filter.Parse(*this, condition);
    const std::vector<SortKey> keys = ParseOrder(order);
    const std::vector<int> sorted = SortedRows(keys);

    Places places;
    QString previous;
    std::vector<std::pair<int, int>> ranks;
    for (int row : sorted) {
        if (!condition.isEmpty() && !filter.Matches(*this, row)) continue;
        QString text;
        for (const SortKey& key : keys) text += GetCell(row, key.column) + "|";
        ranks.emplace_back(row, places.Next(text == previous));
        previous = text;
    }
    for (const auto& [row, value] : ranks) SetCellInt(row, target, value);
    if (!keepOrder) PutInOrder(sorted);
}

// ---- Groups

std::vector<CSqlTable::Group> CSqlTable::GroupBy(const std::vector<int>& columnList) const
{
    const std::vector<int> keys = Known(*this, columnList);
    std::vector<Group> groups;
    for (int row = 0; row < GetNbRows(); ++row) {
        const bool starts = groups.empty() || std::any_of(keys.begin(), keys.end(), [&](int key) {
            return rows[size_t(row)][size_t(key)]->Compare(*rows[size_t(groups.back().first)][size_t(key)]) != 0;
        });
        if (starts) groups.push_back({row, row});
        groups.back().last = row;
    }
    return groups;
}

std::unique_ptr<CSqlTable> CSqlTable::Aggregate(
    const std::vector<int>& columnList, const std::vector<Aggregation>& wantedList) const
{
    const std::vector<int> keys = Known(*this, columnList);
    const std::vector<Aggregation> list = Known(*this, wantedList);
    static constexpr struct {
        const char* name;
        char operation;
    } kinds[] = {{"Count(*)", 0}, {"Sum", '+'}, {"Avg", '+'}, {"Max", 'M'}, {"Min", 'm'}, {"Prod", '*'}};

    auto result = std::make_unique<CSqlTable>();
    for (int key : keys) result->AddColumn(*GetColumn(key));
    for (const Aggregation& wanted : list) {
        const char* kind = kinds[size_t(wanted.kind)].name;
        if (wanted.kind == Aggregated::Count) {
            result->AddColumn({CSqlLong(), kind});
            continue;
        }
        CSqlField field = *GetColumn(wanted.column);
        field.SetName(QString("%1(%2)").arg(kind, field.GetName()));
        result->AddColumn(field);
    }

    for (const Group& group : GroupBy(keys)) {
        CSqlRecord& record = result->GetRecord();
        const int size = group.last - group.first + 1;
        for (size_t k = 0; k < keys.size(); ++k)
            GetCellData(group.first, keys[k])->CopyTo(record.GetField(int(k))->GetData());
        for (size_t i = 0; i < list.size(); ++i) {
            CSqlData& total = record.GetField(int(keys.size() + i))->GetData();
            if (list[i].kind == Aggregated::Count) {
                total.SetLong(size);
                continue;
            }
            GetCellData(group.first, list[i].column)->CopyTo(total);
            for (int row = group.first + 1; row <= group.last; ++row)
                total.Compute(kinds[size_t(list[i].kind)].operation, *GetCellData(row, list[i].column), total);
            if (list[i].kind == Aggregated::Avg) total.Compute('/', total, size);
        }
        result->AddRow();
    }
    return result;
}

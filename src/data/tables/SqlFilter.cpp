#include "data/tables/SqlFilter.h"
#include <algorithm>
#include <optional>

namespace {

class Reader {
public:
    explicit Reader(const QString& text) : text(text) {}

    bool SkipSpaces()
    {
        const qsizetype start = at;
        while (at < text.size() && text[at].isSpace()) ++at;
        return at > start;
    }

    QString Token()
    {
        const bool spaced = SkipSpaces();
        if (at >= text.size()) return {};
        if (text[at] == '\'') return Quoted();
        for (const char* word : {">=", "<=", "!=", "=", ">", "<"})
            if (Take(word)) return word;
        for (const char* word : {"IN ", "NOT IN "})
            if (spaced && Take(word)) return word;
        const qsizetype start = at;
        while (at < text.size() && !QStringView(u" \t\r\n<>=").contains(text[at]) && !text.mid(at, 2).startsWith("!="))
            ++at;
        return text.mid(start, at - start);
    }

    // "(K1H, 'C1')"; a comma always separates, quotes are dropped
    std::optional<QStringList> List()
    {
        SkipSpaces();
        const qsizetype end = text.indexOf(')', at);
        if (at >= text.size() || text[at] != '(' || end < 0) return {};
        QStringList items;
        for (QString item : text.mid(at + 1, end - at - 1).split(',')) {
            item.replace("''", QChar(1)).remove('\'').replace(QChar(1), "'");
            if (item = item.trimmed(); !item.isEmpty()) items << item;
        }
        at = end + 1;
        return items;
    }

private:
    bool Take(const char* word)
    {
        if (!QStringView(text).mid(at).startsWith(QLatin1String(word), Qt::CaseInsensitive)) return false;
        at += qsizetype(strlen(word));
        return true;
    }

    QString Quoted()
    {
        QString token;
        for (++at; at < text.size(); ++at) {
            if (text[at] != '\'') token += text[at];
            else if (text.mid(at + 1, 1) == "'") token += text[at++];
            else return ++at, token;
        }
        return {};
    }

    const QString& text;
    qsizetype at = 0;
};

}

bool CSqlFilter::Parse(const CSqlTable& table, const QString& text)
{
    static constexpr const char* operators[] = {"=", "!=", ">", "<", ">=", "<=", "IN ", "NOT IN ", "LIKE"};
    Reader reader(text);
    for (;;) {
        const int column = table.GetColumnIndex(reader.Token());
        if (column < 0) return false;
        const QString word = reader.Token();
        const auto* known = std::find_if(std::begin(operators), std::end(operators), [&](const char* name) {
            return word.compare(QLatin1String(name), Qt::CaseInsensitive) == 0;
        });
        if (known == std::end(operators)) return false;
        Condition condition{column, Operator(known - operators), {}};

        const CSqlField& field = *table.GetColumn(column);
        if (condition.operation == In || condition.operation == NotIn) {
            const auto items = reader.List();
            if (!items) return false;
            for (const QString& item : *items)
                condition.values.emplace_back(field.GetData())->SetString(item, field.GetFormat());
        } else {
            CSqlData& value = *condition.values.emplace_back(field.GetData());
            if (const QString token = reader.Token(); token.isEmpty()) value.SetNull();
            else value.SetString(token);
        }
        conditions.push_back(std::move(condition));

        const QString connective = reader.Token();
        if (connective.isEmpty()) return true;
        conditions.back().joinedByAnd = connective.compare("AND", Qt::CaseInsensitive) == 0;
        if (!conditions.back().joinedByAnd && connective.compare("OR", Qt::CaseInsensitive) != 0) return false;
    }
}

bool CSqlFilter::Matches(const CSqlTable& table, int row, const Condition& condition)
{
    const CSqlData& cell = *table.GetCellData(row, condition.column);
    const auto found = [&] {
        return std::any_of(condition.values.begin(), condition.values.end(), [&](const CSqlCell& value) {
            return cell.Compare(*value) == 0;
        });
    };
    const auto order = [&] { return cell.Compare(*condition.values.front()); };
    switch (condition.operation) {
    case Equal: return order() == 0;
    case NotEqual: return order() != 0;
    case Greater: return order() > 0;
    case Less: return order() < 0;
    case GreaterOrEqual: return order() >= 0;
    case LessOrEqual: return order() <= 0;
    case In: return found();
    case NotIn: return !found();
    case Like:
        return table.GetCell(row, condition.column)
            .startsWith(
                condition.values.front()->Format(table.GetColumn(condition.column)->GetFormat()), Qt::CaseInsensitive);
    }
    return false;
}

bool CSqlFilter::Matches(const CSqlTable& table, int row) const
{
    if (conditions.empty()) return false;
    bool result = Matches(table, row, conditions.front());
    for (size_t i = 1; i < conditions.size(); ++i) {
        const bool outcome = Matches(table, row, conditions[i]);
        result = conditions[i - 1].joinedByAnd ? result && outcome : result || outcome;
    }
    return result;
}

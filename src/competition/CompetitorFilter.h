#pragma once
#include <QStringList>
#include <vector>

/// Criteria on registered boats, as the condition text that CSqlTable::Select reads.
struct Criterion {
    enum Kind { Range, Equal, List } kind;
    const char* column;
    QString first, last; // of a range; a list has its pieces, separated by commas, in `first`
};

/// Of names that are typed in part, separated by commas, the whole ones: "torcy" gives "Torcy CK". One that is written just
/// so stands for itself alone.
QString CompleteNames(const QString& typed, const QStringList& names);

QString MakeFilter(const std::vector<Criterion>& criteria);
QString MakeCategoryFilter(const QStringList& codes); // boats of any of these, also of the empty one

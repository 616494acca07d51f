#include "competition/CompetitorFilter.h"
#include "core/Text.h"
#include "data/values/SqlText.h"

static QString Condition(const Criterion& criterion, bool alone)
{
    const QString column = criterion.column;
    if (criterion.kind == Criterion::Range)
        return " " + column + " >= " + criterion.first + " AND " + column + " <= " + criterion.last;
    if (criterion.kind == Criterion::Equal) return " " + column + " = " + SqlText(criterion.first) + " ";
    QStringList pieces;
    for (const QString& piece : criterion.first.split(',')) pieces << SqlText(piece.trimmed());
    if (pieces.size() > 1 && !alone)
        return " " + column + " IN (" + pieces.join(", ") + ") "; // an OR would take in all that follows
    return " " + column + " = " + pieces.join("  OR  " + column + " = ") + " ";
}

QString CompleteNames(const QString& typed, const QStringList& names)
{
    QStringList complete;
    for (const QString& piece : typed.split(',')) {
        const QString wanted = PlainLetters(piece.trimmed());
        QStringList same, longer;
        for (const QString& name : names)
            if (const QString plain = PlainLetters(name); plain == wanted) same << name;
            else if (!wanted.isEmpty() && plain.contains(wanted)) longer << name;
        complete << (!same.isEmpty() ? same : !longer.isEmpty() ? longer : QStringList(piece.trimmed()));
    }
    complete.removeDuplicates();
    return complete.join(", ");
}

QString MakeFilter(const std::vector<Criterion>& criteria)
{
    QString filter;
    for (const Criterion& criterion : criteria) {
        if (!filter.isEmpty()) filter += " And ";
        filter += Condition(criterion, criteria.size() == 1);
    }
    return filter;
}

QString MakeCategoryFilter(const QStringList& codes)
{
    QStringList texts;
    for (const QString& code : codes) texts << SqlText(code);
    if (texts.size() == 1) return "Code_categorie = " + texts[0];
    const QString filter = "Code_categorie IN (" + texts.join(",") + ")";
    return codes.contains("") ? filter + " OR Code_categorie = ''" : filter; // a list passes over an empty text
}

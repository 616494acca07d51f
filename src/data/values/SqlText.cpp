#include "data/values/SqlText.h"
#include <algorithm>
#include <QRegularExpression>

// A zero, which a disturbed line may send, would end the statement.
QString QuoteSqlString(const QString& text) { return QString(text).remove(QChar(0)).replace("'", "''"); }

QString SqlText(const QString& text) { return "'" + QuoteSqlString(text) + "'"; }

QString SqlTexts(const QStringList& texts)
{
    QStringList quoted;
    for (const QString& text : texts) quoted << SqlText(text);
    return quoted.join(", ");
}

// Both databases know this quote, and never take what it holds for a text.
QString SqlName(const QString& name) { return "`" + QString(name).remove(QChar(0)).replace("`", "``") + "`"; }

QString SqlNames(const QStringList& names)
{
    QStringList quoted;
    for (const QString& name : names) quoted << SqlName(name);
    return quoted.join(", ");
}

// SQLite knows the two cases of plain letters only, and many lists write capitals without accents. So any letter does where
// one may have an accent, and is then looked at by itself.
QString SqlBegins(const QString& column, const QString& text)
{
    static const QStringList families{"aàâäáãå", "cç", "eéèêë", "iîïíì", "nñ", "oôöóòõ", "uùûüú", "yÿý"};
    QString pattern = text, letters;
    for (qsizetype i = 0; i < text.size(); ++i) {
        const auto family =
            std::ranges::find_if(families, [&](const QString& one) { return one.contains(text[i].toLower()); });
        if (family == families.end() && text[i].unicode() < 128) continue;
        pattern[i] = '_';
        if (family != families.end())
            letters += QString(" And Substr(%1, %2, 1) In (%3)")
                           .arg(column)
                           .arg(i + 1)
                           .arg(SqlTexts((*family + family->toUpper()).split("", Qt::SkipEmptyParts)));
    }
    return column + " Like " + SqlText(pattern + "%") + letters;
}

// The statement with every quoted text blanked out, position by position.
static QString Masked(const QString& statement)
{
    QString mask = statement;
    QChar quote;
    for (QChar& c : mask) {
        if (quote.isNull()) quote = c == u'\'' || c == u'"' || c == u'`' ? c : QChar();
        else if (c == quote) quote = {};
        else c = u'.';
    }
    return mask;
}

SqlRewrite RewriteSql(const QString& statement)
{
    SqlRewrite result{statement, {}};
    if (!statement.contains('#') && !statement.contains("getdate")) return result;
    QString& text = result.statement;

    constexpr auto anyCase = QRegularExpression::CaseInsensitiveOption;
    static const QRegularExpression into("(?<!insert)(?<!replace)\\sinto #([^\\s;)]+)", anyCase),
        select("\\bselect\\s", anyCase);
    for (QRegularExpressionMatch found; (found = into.match(Masked(text))).hasMatch();) {
        const QString name = text.mid(found.capturedStart(1), found.capturedLength(1));
        text.replace(found.capturedStart(), found.capturedLength(), " ");
        const qsizetype start = Masked(text).lastIndexOf(select, found.capturedStart());
        if (start < 0) continue;
        text.insert(start, "Create Temporary Table tmp" + name + " As ");
        result.temporaryTables << "tmp" + name;
    }

    static const QRegularExpression word("#|getdate");
    const QString mask = Masked(text);
    for (qsizetype at = mask.size(); at > 0 && (at = mask.lastIndexOf(word, at - 1)) >= 0;)
        text.replace(at, mask[at] == u'#' ? 1 : 7, mask[at] == u'#' ? "tmp" : "now");
    return result;
}

QString SpellTables(const QString& statement, const QHash<QString, QString>& spelling)
{
    // A name stands after one of these words or a comma, or before the point that a column follows.
    static const QRegularExpression names(
        "(?:\\b(?:from|join|into|update|table|exists|on)\\s+|,\\s*)\\(?\\K\\w+|\\b\\w+(?=\\.)",
        QRegularExpression::CaseInsensitiveOption);
    QString text = statement;
    for (auto found = names.globalMatch(Masked(statement)); found.hasNext();) {
        const QRegularExpressionMatch name = found.next();
        const QString lower = name.captured().toLower();
        text.replace(name.capturedStart(),
            lower.size(),
            lower.startsWith("tmp") ? lower : spelling.value(lower, name.captured()));
    }
    return text;
}

#include "data/SqlText.h"
#include <QRegularExpression>

QString QuoteSqlString(const QString& text) { return QString(text).replace("'", "''"); }

QString SqlText(const QString& text) { return "'" + QuoteSqlString(text) + "'"; }

// The statement in lower case with every quoted text blanked out, position by position.
static QString Masked(const QString& statement)
{
    QString mask = statement;
    QChar quote;
    for (QChar& c : mask) {
        const bool ends = c == quote;
        if (quote.isNull() && (c == u'\'' || c == u'"' || c == u'`')) quote = c;
        else if (ends) quote = {};
        else if (quote.isNull()) c = c.unicode() < 128 ? c.toLower() : c;
        else c = u'.';
    }
    return mask;
}

SqlRewrite RewriteSql(const QString& statement, const QString& connector)
{
    SqlRewrite result{statement, {}};
    if (!statement.contains('#') && !statement.contains("getdate")) return result;
    QString& text = result.statement;

    static const QRegularExpression into("\\sinto #([^\\s;)]+)"), select("\\bselect\\s");
    for (QRegularExpressionMatch found; (found = into.match(Masked(text))).hasMatch();) {
        const QString name = text.mid(found.capturedStart(1), found.capturedLength(1));
        text.replace(found.capturedStart(), found.capturedLength(), " ");
        const qsizetype start = Masked(text).lastIndexOf(select, found.capturedStart());
        if (start < 0) continue;
        text.insert(start, "Create Temporary Table tmp" + name + connector);
        result.temporaryTables << "tmp" + name;
    }

    const QString mask = Masked(text);
    for (qsizetype at = mask.size(); (at = mask.lastIndexOf(QRegularExpression("#|getdate"), at - 1)) >= 0;) {
        text.replace(at, mask[at] == u'#' ? 1 : 7, mask[at] == u'#' ? "tmp" : "now");
        if (at == 0) break;
    }
    return result;
}

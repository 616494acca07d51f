#pragma once
#include <QStringList>

/// Texts in SQL statements.

QString QuoteSqlString(const QString& text); // every single quote doubled
QString SqlText(const QString& text);        // the whole literal: 'l''eau'

/// The dialect in which statements are written: "into #name" makes a temporary table, "#" before a name means "tmp",
/// "getdate" is the current date. What stands between quotes is left alone.
struct SqlRewrite {
    QString statement;
    QStringList temporaryTables; // to be dropped first
};
SqlRewrite RewriteSql(const QString& statement, const QString& connector); // " As " or " ENGINE = HEAP "

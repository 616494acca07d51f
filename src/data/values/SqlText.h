#pragma once
#include <QHash>
#include <QStringList>

/// Texts in SQL statements.

QString QuoteSqlString(const QString& text); // every single quote doubled
QString SqlText(const QString& text);        // the whole literal: 'l''eau'
QString SqlTexts(const QStringList& texts);  // with commas, for In

/// The condition that a column begins so, whatever the capitals and accents: "l'hote" finds L'HÔTE, and "l'hôte" L'Hote.
QString SqlBegins(const QString& column, const QString& text);

/// Tables and columns, which a database that comes from elsewhere may have named in any way: `Date d'entrée`.
QString SqlName(const QString& name);
QString SqlNames(const QStringList& names); // with commas

/// The dialect in which statements are written: "into #name" makes a temporary table, "#" before a name means "tmp",
/// "getdate" is the current date. What stands between quotes is left alone.
struct SqlRewrite {
    QString statement;
    QStringList temporaryTables; // to be dropped first
};
SqlRewrite RewriteSql(const QString& statement);

/// The statement with its table names in the spelling that is given for their lower case; temporary tables (tmp...) are
/// written in lower case throughout.
QString SpellTables(const QString& statement, const QHash<QString, QString>& spelling);

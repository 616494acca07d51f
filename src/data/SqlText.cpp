#include "data/SqlText.h"

QString QuoteSqlString(const QString& text) { return QString(text).replace("'", "''"); }

QString SqlText(const QString& text) { return "'" + QuoteSqlString(text) + "'"; }

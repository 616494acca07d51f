#pragma once
#include "report/style/Looks.h"
#include <QStringList>

/// The fields of a line of page text.

QString EscapePageText(QString text); // ":;,|#" and CR LF become "\colon" and so on
QString UnescapePageText(QString text);
QString EscapeTitle(QString text); // "|" and "#" stay
QString UnescapeTitle(QString text);

/// "type:a,b,c;" as its type and what follows without the semicolon; both empty for any other shape.
std::pair<QString, QString> SplitHeader(const QString& line);

/// Each field with a comma before it: numbers and flags whole, a double with six decimals, a text escaped.
QString PageField(int value);
QString PageField(double value);
QString PageField(const QString& text);
QString PageField(const Stroke& stroke); // on, width in inches, style, colour
QString PageField(const ReportFont& font, int alignment);
QString PageFields(const auto&... values) { return (PageField(values) + ...); }

/// Reads them in turn. One that is missing is 0 or empty.
class TokenReader {
public:
    TokenReader(const QString& text, QChar separator) : tokens(text.split(separator)) {}
    qsizetype Count() const { return tokens.size(); }

    QString Raw() { return tokens.value(next++); }
    QString Text() { return UnescapePageText(Raw()); }
    int Int();
    double Double();
    bool Flag() { return Int() != 0; }
    Stroke ReadStroke();
    void ReadFont(ReportFont& font, int& alignment);

private:
    QStringList tokens;
    qsizetype next = 0;
};

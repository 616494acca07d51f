#include "grid/CellText.h"
#include <algorithm>
#include <QRegularExpression>

QStringList CutPastedLine(QString line)
{
    static const QRegularExpression separators("[\t,]");
    if (line.endsWith('\r')) line.chop(1);
    QStringList texts = line.split(separators);
    if (texts.last().isEmpty()) texts.removeLast();
    for (QString& text : texts) text = text.trimmed();
    return texts;
}

static bool IsEmpty(const QString& text) { return text.trimmed().isEmpty(); }

// Spreadsheets put a text with a line break or a separator between quotes, and double those that it has. Answers where the
// closing one stands; `from` when the quote there is one of the text.
static qsizetype EndOfQuoted(const QString& text, qsizetype from, const QString& separators)
{
    for (qsizetype at = from + 1; text[from] == '"' && at < text.size(); ++at) {
        if (text[at] != '"') continue;
        if (at + 1 == text.size() || text[at + 1] == '\n' || separators.contains(text[at + 1])) return at;
        if (text[++at] != '"') break;
    }
    return from;
}

static QString Unquoted(QString text) { return text.replace("\"\"", "\"").replace('\n', ' '); } // a name is one line

PastedTable CutPastedText(QString text, const PasteRules& rules)
{
    text.replace("\r\n", "\n").replace('\r', '\n');
    const QStringList newLine(QString{});
    QList<QStringList> lines(1, newLine);
    for (qsizetype at = 0; at < text.size(); ++at) {
        QString& field = lines.last().last();
        const qsizetype end = field.isEmpty() ? EndOfQuoted(text, at, rules.separators) : at;
        if (end > at) {
            field = Unquoted(text.mid(at + 1, end - at - 1));
            at = end;
        } else if (rules.separators.contains(text[at])) lines.last() << QString();
        else if (text[at] == '\n') lines << newLine;
        else field += text[at];
    }
    qsizetype width = 0;
    for (const QStringList& line : lines) width = std::max(width, line.size());
    for (QStringList& line : lines) line.resize(width);

    QStringList titles = rules.headings ? lines.takeFirst() : QStringList(width, QString());
    if (rules.dropEmptyLines)
        lines.removeIf([](const QStringList& line) { return std::all_of(line.begin(), line.end(), IsEmpty); });
    if (rules.dropEmptyColumns && !lines.isEmpty())
        for (qsizetype column = width; column-- > 0;) {
            if (!std::all_of(lines.begin(), lines.end(), [&](auto& line) { return IsEmpty(line[column]); })) continue;
            titles.removeAt(column);
            for (QStringList& line : lines) line.removeAt(column);
        }
    return {titles, lines};
}

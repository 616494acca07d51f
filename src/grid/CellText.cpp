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

static bool IsEmpty(const QString& text) { return text.isEmpty(); }

PastedTable CutPastedText(QString text, const PasteRules& rules)
{
    text.replace("\r\n", "\n").replace('\r', '\n');
    const QStringList newLine(QString{});
    QList<QStringList> lines(1, newLine);
    for (const QChar character : text) {
        if (rules.separators.contains(character)) lines.last() << QString();
        else if (character == '\n') lines << newLine;
        else lines.last().last() += character;
    }
    qsizetype width = 0;
    for (const QStringList& line : lines) width = std::max(width, line.size());
    for (QStringList& line : lines) line.resize(width);

    QStringList titles = rules.headings ? lines.takeFirst() : QStringList(width, QString());
    if (rules.dropEmptyLines)
        lines.removeIf([](const QStringList& line) { return std::all_of(line.begin(), line.end(), IsEmpty); });
    if (rules.dropEmptyColumns && !lines.isEmpty())
        for (qsizetype column = width; column-- > 0;) {
            if (!std::all_of(lines.begin(), lines.end(), [&](auto& line) { return line[column].isEmpty(); })) continue;
            titles.removeAt(column);
            for (QStringList& line : lines) line.removeAt(column);
        }
    return {titles, lines};
}

#include "core/Text.h"
#include <algorithm>

QStringList SplitToArray(const QString& text, QChar separator, bool trim)
{
    QStringList pieces = text.split(separator);
    if (trim)
        for (QString& piece : pieces) piece = piece.trimmed();
    if (pieces.last().isEmpty()) pieces.removeLast();
    return pieces;
}

QString NameSome(const QStringList& names)
{
    constexpr int most = 10;
    return names.mid(0, most).join('\n') + (names.size() > most ? "\n..." : "");
}

QString PlainLetters(const QString& text)
{
    QString letters = text.normalized(QString::NormalizationForm_D).toCaseFolded();
    letters.removeIf([](QChar character) { return character.isMark(); });
    return letters.replace("œ", "oe").replace("æ", "ae");
}

QString FitToWidth(const QString& text, int width, bool cut, QChar fill, bool atEnd)
{
    return atEnd ? text.leftJustified(width, fill, cut) : text.rightJustified(width, fill, cut);
}

bool IsNumber(const QString& text)
{
    return !text.isEmpty() && std::all_of(text.begin(), text.end(), [](QChar c) { return c >= u'0' && c <= u'9'; });
}

QString MakeValidFileName(const QString& text)
{
    static const QString accents = "àâäéèêëïôöûü", letters = "aaaeeeeioouu", forbidden = "\\/*?<>!\":|";
    QString name;
    for (QChar c : text)
        if (const qsizetype at = accents.indexOf(c); at >= 0) name += letters[at];
        else if (!forbidden.contains(c)) name += c;
    return name;
}

QList<CommandOption> ParseCommandLine(const QStringList& arguments)
{
    QList<CommandOption> options;
    for (const QString& argument : arguments) {
        if (argument.startsWith('-')) {
            options << CommandOption{argument.mid(1), {}};
            continue;
        }
        if (options.isEmpty()) options << CommandOption{};
        QString& value = options.last().value;
        value += value.isEmpty() ? argument : " " + argument;
    }
    return options;
}

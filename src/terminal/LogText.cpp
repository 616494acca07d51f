#include "terminal/LogText.h"
#include "core/Text1252.h"
#include <QFileInfo>

void AddRun(LogText& log, const QString& text, LogRun::Colour colour)
{
    if (text.isEmpty()) return;
    if (!log.isEmpty() && log.back().colour == colour) log.back().text += text;
    else log.append({text, colour});
}

QString PlainText(const LogText& log)
{
    QString text;
    for (const LogRun& run : log) text += run.text;
    return text;
}

// ---- Files

QByteArray ToTextFile(const LogText& log) { return To1252(PlainText(log)).replace("\n", "\r\n"); }

static QByteArray RtfText(const QString& text)
{
    QByteArray rtf;
    for (const char byte : To1252(text))
        if (byte == '\n') rtf += "\\par\r\n";
        else if (byte == '\t') rtf += "\\tab ";
        else if (byte == '\\' || byte == '{' || byte == '}') rtf.append('\\').append(byte);
        else if (uchar(byte) < ' ' || uchar(byte) > '~') rtf += "\\'" + QByteArray(1, byte).toHex();
        else rtf += byte;
    return rtf;
}

QByteArray ToRtfFile(const LogText& log, const QString& fontFamily, int points)
{
    const QList<quint32> colours{LogRun::Info, LogRun::Received, LogRun::Sent};
    QByteArray rtf = "{\\rtf1\\ansi\\ansicpg1252\\deff0{\\fonttbl{\\f0\\fnil\\fcharset0 " + RtfText(fontFamily) + ";}}";
    rtf += "\r\n{\\colortbl;";
    for (const quint32 rgb : colours)
        rtf += QString("\\red%1\\green%2\\blue%3;").arg(rgb >> 16).arg(rgb >> 8 & 0xFF).arg(rgb & 0xFF).toLatin1();
    rtf += "}\r\n\\f0\\fs" + QByteArray::number(2 * points);
    for (const LogRun& run : log)
        rtf += "\\cf" + QByteArray::number(colours.indexOf(run.colour) + 1) + ' ' + RtfText(run.text);
    return rtf + "\\cf0}\r\n";
}

QString EnsureExtension(const QString& path, const QString& extension)
{
    const QString own = QFileInfo(path).suffix();
    return !own.isEmpty() && own[0].isLetter() ? path : path + extension; // that of "log 27.12" is a date
}

// ---- Searching

qsizetype Search::FindIn(const QString& log, qsizetype from) const
{
    const auto isInWord = [&](qsizetype at) { return at >= 0 && at < log.size() && log[at].isLetterOrNumber(); };
    for (;; ++from) {
        from = log.indexOf(text, from, matchesCase ? Qt::CaseSensitive : Qt::CaseInsensitive);
        if (from < 0 || !isWholeWord || (!isInWord(from - 1) && !isInWord(from + text.size()))) return from;
    }
}

#pragma once
#include <QList>
#include <QString>

/// A part of the log with its colours, and the files and searches that are made of it. A line ends with "\n".
struct LogRun {
    enum Colour : quint32 { Info = 0x000000, Received = 0x008000, Sent = 0x0000FF }; // 0xRRGGBB

    QString text;
    Colour colour;

    bool operator==(const LogRun&) const = default;
};
using LogText = QList<LogRun>;

void AddRun(LogText& log, const QString& text, LogRun::Colour colour); // lengthens the last run if it has that colour
QString PlainText(const LogText& log);

QByteArray ToTextFile(const LogText& log); // Windows-1252, with CR-LF
QByteArray ToRtfFile(const LogText& log, const QString& fontFamily, int points);
QString EnsureExtension(const QString& path, const QString& extension); // a name that has one keeps it

struct Search {
    QString text;
    bool isWholeWord = false;
    bool matchesCase = false;

    qsizetype FindIn(const QString& log, qsizetype from) const; // -1: not found
};

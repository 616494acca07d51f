#pragma once
#include <QStringList>

/// The pieces between separators. An empty piece between two separators counts, an empty last one does not.
QStringList SplitToArray(const QString& text, QChar separator, bool trim = false);

/// The first ones, each on a line of its own; "..." stands for the others.
QString NameSome(const QStringList& names);

/// Small letters without accents, to find what somebody typed.
QString PlainLetters(const QString& text);

/// Pads with `fill` up to the width, at the end or at the beginning; a longer text is cut only when asked.
QString FitToWidth(const QString& text, int width, bool cut, QChar fill, bool atEnd);

/// Digits only: no sign, no point, no space.
bool IsNumber(const QString& text);

/// Without the characters that a file name may not have on some disk, such as a stick in FAT, and without accents.
QString MakeValidFileName(const QString& text);

/// "-import a b.pce -exit" gives ("import", "a b.pce") and ("exit", ""); what comes before any option has no key.
struct CommandOption {
    QString key, value;
};
QList<CommandOption> ParseCommandLine(const QStringList& arguments);

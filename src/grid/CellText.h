#pragma once
#include <QStringList>

/// How cells travel as text, between grids and to other programs: a line for each row, tabs between its cells.

/// The cell texts of a line that is pasted. Commas separate as well; white space around a text is dropped, and so is an
/// empty text at the end: "1,5⇥7" is 1, 5, 7.
QStringList CutPastedLine(QString line);

/// What to cut a text at, and what to make of its first line.
struct PasteRules {
    QString separators = "\t";
    bool headings = true; // the first line names the columns
    bool dropEmptyColumns = true, dropEmptyLines = true;
};

/// A pasted text cut into lines of equal length.
struct PastedTable {
    QStringList titles; // empty where the text names none
    QList<QStringList> lines;
};
PastedTable CutPastedText(QString text, const PasteRules& rules);

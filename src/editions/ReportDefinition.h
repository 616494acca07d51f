#pragma once
#include "data/tables/SqlTable.h"

/// One column of a printed report of a race: a column of the result table, or a macro that begins with "@".
struct CEditionCourse {
    QString code;
    int value = 0;         // its width in characters
    QString label;         // the header
    QString justification; // "" left, "R" right, "CE" centre
};

/// What an organiser chooses for such a report.
struct ReportDefinition {
    std::vector<CEditionCourse> columns;
    QString orderBy, rupture, image;
    QString fntEveryRow, fntHeader, fntHeaderPlus, fntTrailer, fntRupture;
    int sautLigne = 0;                                              // competitors between two breaks
    int left = 0, right = 0, topFirst = 0, topNext = 0, bottom = 0; // margins in millimetres
    bool entetePlus = false, piedPage = false, portrait = false, quadrillage = false, pageBreak = false;
};

/// A column that may be chosen, as the lists show it, with what it begins with.
struct PrintableColumn {
    QString code, name, header;
    int width;
};

/// All of them for a race of that many runs; split times as far as its results have them.
std::vector<PrintableColumn> PrintableColumns(int nbRuns, const CSqlTable& results);

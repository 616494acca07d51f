#pragma once
#include "data/tables/SqlTable.h"
#include "report/style/Looks.h"
#include "report/style/Units.h"

/// One column of a printed report of a race: a column of the result table, or a macro that begins with "@".
struct CEditionCourse {
    QString code;
    int value = 0;         // its width in characters; below 0 in tenths of a millimetre
    QString label;         // the header
    QString justification; // "" left, "R" right, "CE" centre
    bool isAdded = false;  // by somebody: it stays where a list leaves out what this race lacks
    bool operator==(const CEditionCourse&) const = default;
};

/// The layout of such a report, as its file gives it (settings/LayoutFile.h) and the organiser may change it. Lengths are
/// tenths of a millimetre.
struct ReportDefinition {
    QString titre;
    std::vector<CEditionCourse> columns;
    QString orderBy, rupture;
    int sautLigne = 0;      // rows on a page; no limit below 1
    bool pageBreak = false; // a page for each group
    bool quadrillage = false;
    QString manche = "Manche"; // what a run is called
    int initInter = 0;         // the run whose split times are printed

    int paper = 9; // ReportDocument::Paper
    bool portrait = false;
    PageMargins firstMargins, nextMargins;
    QString fntEveryRowSmall; // empty: that of the rows, two points smaller
    QString fntEveryRow, fntHeader, fntHeaderPlus, fntTrailer, fntRupture; // style texts

    bool entetePlus = false, entetePlusToutesPages = false, piedPage = false;
    int entetePlusLangue = 0; // 1: in two languages
    QString dateFormat;
    QString image;                      // behind the header
    PageRect imageRect{-1, -1, -1, -1}; // an edge below 0 is the margin

    bool ofPhase = true; // else the columns of the chosen phase of a freestyle would be those of its first
};

/// A column that may be chosen, as the lists show it, with what it begins with.
struct PrintableColumn {
    QString code, name, header;
    int width;
    const char* justification = "R"; // numbers and times stand to the right
};

/// All of them for a race of that many runs; split times as far as its results have them.
std::vector<PrintableColumn> PrintableColumns(int nbRuns, const CSqlTable& results, bool ofPhase = true);

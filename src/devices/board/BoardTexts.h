#pragma once
#include "devices/board/BoardTemplate.h"
#include "devices/Boards.h"
#include <map>
#include <optional>

/// What the fields of one board's race page say, from the tables of its window. Tables are asked for by name each time.
///
///     texts.Begin({.bib = 12, .time = 63430, .text = format});
///     for (const BoardField& field : pages.running) Show(texts.GetText(field));
class BoardTexts {
public:
    BoardTexts(const BoardTemplate& pages, IBoardHost& host) : pages(pages), host(host) {}

    void Begin(const Boards::Competitor& competitor); // its bib, and the running time with its format
    QString GetText(const BoardField& field);
    bool HasFinished(int bib); // in this run

private:
    CSqlTable* FindTable(const QString& name) const;
    int FindRow(const CSqlTable& table, const QString& column, qint64 value, int offset = 0);
    int FindRowOfBib(const CSqlTable& table) { return FindRow(table, pages.bibColumn, shown.bib); }

    QString GetKeywordText(const QString& keyword);
    QString GetRankingText(const CSqlTable& table, const QString& column, int place);
    QString GetOrderText(CSqlTable& table, const QString& column, int offset);
    void NumberPassage(CSqlTable& table, int row);

    const BoardTemplate& pages;
    IBoardHost& host;

    // Since Begin: the window is asked once, however many fields want to know
    Boards::Competitor shown{-1};
    std::optional<int> penalty;
    std::map<int, bool> hasTime;

    struct Passages {
        int count = 0, lastBib = -1;
    };
    std::map<QString, Passages> passages;                   // by table
    std::map<std::tuple<QString, QString, int>, int> found; // where to look first: by table, column and offset
};

/// "LÉVY Anne/ROUX Zoé" is "LÉVY/ROUX". Any other name stays whole.
QString CrewSurnames(const QString& name);

/// The bibs whose criterion begins with "A", or that have any, in order: "3,9".
QString ListQualified(CBase& base, bool onlyFinalA);

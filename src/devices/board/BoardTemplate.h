#pragma once
#include <QStringList>
#include <vector>

/// A place on a line board, and what it shows.
struct BoardField {
    enum Kind { Plain, Ranking, Order, Banner };
    Kind kind = Plain;
    int line = 1, first = 1, last = 1; // columns, both included
    QString alignment = "L";

    QString source;  // a table; without a column the text itself
    QString column;  // without a source a keyword
    int place = 0;   // in the ranking; of an order field, how far from the boat that is shown
    int period = 0;  // of a banner's steps, in milliseconds
    int run = 1;     // the page of results that it belongs to
    int seconds = 0; // for which that page stays
    bool hasDot = false;

    int Width() const { return last - first + 1; }
    QString FitToField(const QString& text) const; // cut, and filled when it is aligned "L" or "R"
};

/// The pages of a line board, as a file of Tableau/ describes them. Standard.ini explains the grammar.
struct BoardTemplate {
    using Fields = std::vector<BoardField>;
    Fields running, result, penaltyFree, ranking, order; // the race page
    Fields offRace, afterRace;

    int version = 1;   // above 1 the results turn from run to run
    int lineCount = 0; // 0: it has no field
    QString bibColumn = "Dossard", timeColumn = "TpsM", rankColumn = "CltM", orderColumn = "Rang";
    QStringList malformed; // "[Course] Ligne_2_1"

    QString RunColumnName(const BoardField& field, int run) const; // "TpsM" is Tps2 in run 2
};

BoardTemplate LoadTemplate(const QString& path);

#pragma once
#include "devices/Boards.h"
#include "results/SqlTableChrono.h"

/// What happens in the race, in the words of the line board or of the scripts, whichever there is.
class BoardFeed {
public:
    explicit BoardFeed(const CSqlTableChrono& results) : results(results) {}
    Boards* boards = nullptr;

    void OnList(CSqlTable& onCourse, CSqlTable& finished, CSqlTable& ranking, CSqlTable& all) const;
    void OnRace(const QString& bib, int time);
    void OnEmptyCourse(); // whoever stood there as on course has been taken back
    void OnInter(int point, const QString& bib, int time, int rank, int categoryRank);
    void OnFinish(const QString& bib, int time);
    void ShowFinished(int bib, int time) const; // the line board's own

private:
    void ShowOnCourse(const QString& bib, int time) const;

    const CSqlTableChrono& results;
    bool showsCourse = false; // the last boat was shown as on course
};

#pragma once
#include "editions/reports/ReportCourse.h"

/// The time between two starts of a run. Once its categories have their own, it counts no more.
struct StartInterval {
    int ofRun;
    QHash<QString, int> ofCategories;
    int Of(const QString& category) const;
};

/// A row for each run of boats that are alike in the columns of an order text: @REGROUP their texts, @COUNT how many, and
/// @DUREE_M<run> the time that they take to start.
CSqlTable Regroup(const CSqlTable& sorted, const QString& order, const std::vector<StartInterval>& intervals);

std::vector<StartInterval> StartIntervals(const CBase& base); // of its runs

/// The regrouped start list of an activity, with a line of totals.
template <class Activity> class RegroupedList : public Activity {
public:
    bool OpenEdition(const QString& code, CSqlTableChrono& results, const ReportOptions& options) override
    {
        if (!Activity::OpenEdition(code, results, options)) return false;
        const std::vector<StartInterval> intervals = StartIntervals(*this->base);
        groups = Regroup(results, this->layout.orderBy, intervals);
        total = Regroup(results, {}, intervals);
        this->table = &groups;
        this->groupColumn = -1;
        return true;
    }

protected:
    bool IsPageFull(int row) const override { return row == this->layout.sautLigne; }

    void LastRow() override
    {
        std::vector<CellLines> cells;
        for (const auto& column : this->printed) cells.push_back({{PrintedText(total, 0, column.sources[0])}});
        this->CheckPageBreak(this->RowHeight());
        DrawRule(this->doc, this->body.left, this->body.right, this->y);
        this->PrintCells(cells, this->fonts.everyRow.Bold());
        DrawRule(this->doc, this->body.left, this->body.right, this->y);
    }

private:
    CSqlTable groups, total;
};

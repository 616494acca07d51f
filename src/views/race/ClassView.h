#pragma once
#include "timing/race/SlalomRules.h"
#include "views/race/BibField.h"
#include "views/race/GateFields.h"
#include "views/race/RaceView.h"
#include "views/race/SlipGrid.h"

/// The input view of a slalom. The judges' slips are typed one after the other: the bib in the heading, Enter, what it got,
/// and "*". So no slip can move those behind it.
class CClassView : public RaceView {
public:
    /// What it leaves to its frame.
    struct Tools {
        std::function<void()> toggleManualEntry, toggleTimingBar, exportRace;
        std::function<bool()> areTimesTyped;
    };
    CClassView(RaceDesk& desk, SlalomRules& rules, CBestClassView& ranking, const Tools& tools);
    bool OnKey(const QKeyEvent& key) override;

private:
    void Delete(int firstBib, int lastBib, int kind) override;
    void FindBib() override;
    void SetStatus(int status) override;
    QString GoTo(const QString& typed);            // the cursor, to its boat; else it answers why not
    QString WhyNoSlip(const QString& typed) const; // of the boat under the cursor; empty: it awaits one
    bool TakeBib();                                // the cursor goes to that boat; false: it was refused
    void BeginSlip(const QString& typed);
    QString GetClickHint() const;
    void RefuseMarks(const QString& typed);
    bool DropResult(); // of the clicked boat, from the field of the bib
    void PrintJudgeSheet();

    SlalomRules& rules;
    SlipGrid& slips;
    const QString clickHint; // for who has clicked on a name and typed its result
    BibField bib;
    std::optional<GateFields> gates; // where they are judged one by one
};

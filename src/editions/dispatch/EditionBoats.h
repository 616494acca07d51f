#pragma once
#include "editions/dispatch/EditionPlan.h"
#include "results/LoadResults.h"

/// The boats that a report prints: those of the race, narrowed to what the user chose and treated as its plan says.
class EditionBoats {
public:
    EditionBoats(CBase& race, const EditionPlan& plan, const CSqlTableChrono::Selection& selection);

    /// Narrows them for a plan with SelectLast, once the report has computed its columns.
    void KeepSelected();

    /// What an official result leaves in the database, whatever was selected: the ranking of the whole race. The user is
    /// told when that fails.
    void Store();

    const std::unique_ptr<CSqlTableChrono> results;
    CSqlTableChrono entrants; // all of the categories that were selected
    CSqlTable nonFinalists;

private:
    const CSqlTableChrono::Selection selection;
    CSqlTableChrono toStore;
};

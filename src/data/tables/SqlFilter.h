#pragma once
#include "data/tables/SqlTable.h"

/// The conditions of a text such as "Dossard > 10 And Sexe = 'F'", bound to the columns of a table. There is no
/// precedence: each outcome is joined to all before it.
class CSqlFilter {
public:
    /// False at the first thing that does not parse; the conditions before it are kept.
    bool Parse(const CSqlTable& table, const QString& text);
    bool Matches(const CSqlTable& table, int row) const; // without conditions, none does

private:
    enum Operator { Equal, NotEqual, Greater, Less, GreaterOrEqual, LessOrEqual, In, NotIn, Like };
    struct Condition {
        int column;
        Operator operation;
        std::vector<CSqlCell> values;
        bool joinedByAnd = false;
    };
    static bool Matches(const CSqlTable& table, int row, const Condition& condition);
    std::vector<Condition> conditions;
};

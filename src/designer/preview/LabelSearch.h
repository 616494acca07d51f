#pragma once
#include "report/style/Units.h"
#include <QString>
class ReportDocument;

/// Goes through the labels of a document that hold a text, and the rows of its grids, page by page. Each step looks at
/// the document as it is then.
class LabelSearch {
public:
    struct Query {
        QString text;
        bool matchesCase = false, wholeText = false;
        bool operator==(const Query&) const = default;
    };
    struct Hit {
        int count = 0;  // of all hits
        int number = 0; // of this one, from 1
        int page = 0;
        PageRect place;
        int label = -1;       // its identifier; a row of a grid has none
        bool isAtEnd = false; // there is no further one in that direction
    };

    Hit Step(const ReportDocument& document, const Query& query, bool forward); // another query begins anew
    void Restart() { last = {}; }

private:
    Query last;
    int position = 0;
};

#include "designer/preview/LabelSearch.h"
#include "report/entities/ReportEntityLabel.h"
#include "report/ReportDocument.h"
#include <QStringMatcher>

static std::vector<int> FindLabels(const ReportDocument& document, const LabelSearch::Query& query)
{
    const QStringMatcher matcher(query.text, query.matchesCase ? Qt::CaseSensitive : Qt::CaseInsensitive);
    std::vector<int> found;
    for (int page = 1; page <= document.GetPageCount(); ++page)
        for (const CDiagramEntity* entity : document.FindPage(page)->GetData()) {
            const QString text = entity->GetText();
            if (query.wholeText && text.size() != query.text.size()) continue;
            if (entity->visible && matcher.indexIn(text) >= 0 && dynamic_cast<const CReportEntityLabel*>(entity))
                found.push_back(entity->GetIndex());
        }
    return found;
}

LabelSearch::Hit LabelSearch::Step(const ReportDocument& document, const Query& query, bool forward)
{
    const std::vector<int> hits = FindLabels(document, query);
    if (hits.empty()) return Restart(), Hit();
    const int count = int(hits.size());
    if (std::exchange(last, query) != query) position = forward ? -1 : count;
    const int wanted = position + (forward ? 1 : -1);
    position = std::clamp(wanted, 0, count - 1);
    return {count, position + 1, hits[position], wanted != position};
}

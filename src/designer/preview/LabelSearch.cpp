#include "designer/preview/LabelSearch.h"
#include "designer/preview/GridPage.h"
#include "report/entities/ReportEntityLabel.h"
#include "report/ReportDocument.h"

namespace {

struct Match {
    int position; // among all objects and grid rows, matching or not
    const CDiagramEntity* entity;
    int line = 0; // in a grid
};

const GridPage* GridOf(const CDiagramEntity& entity)
{
    const auto* grid = dynamic_cast<const CReportEntityGrid*>(&entity);
    return grid ? dynamic_cast<const GridPage*>(grid->GetBoundGrid()) : nullptr;
}

std::vector<Match> FindAll(const ReportDocument& document, const LabelSearch::Query& query)
{
    const QStringMatcher matcher(query.text, query.matchesCase ? Qt::CaseSensitive : Qt::CaseInsensitive);
    const auto matches = [&](const QString& text) {
        return (!query.wholeText || text.size() == query.text.size()) && matcher.indexIn(text) >= 0;
    };
    std::vector<Match> found;
    int position = 0;
    for (int page = 1; page <= document.GetPageCount(); ++page)
        for (const CDiagramEntity* entity : document.FindPage(page)->GetData()) {
            ++position;
            if (!entity->visible) continue;
            if (dynamic_cast<const CReportEntityLabel*>(entity)) {
                if (matches(entity->GetText())) found.push_back({position, entity});
            } else if (const GridPage* grid = GridOf(*entity)) {
                const QList<QStringList> lines = grid->CellTexts();
                for (int line = 0; line < lines.size(); ++line, ++position)
                    if (std::ranges::any_of(lines[line], matches)) found.push_back({position, entity, line});
            }
        }
    return found;
}

}

LabelSearch::Hit LabelSearch::Step(const ReportDocument& document, const Query& query, bool forward)
{
    const std::vector<Match> all = FindAll(document, query);
    if (all.empty()) {
        Restart();
        return {};
    }
    if (std::exchange(last, query) != query) position = forward ? 0 : INT_MAX;
    // The last hit may be one no more: the user has corrected it.
    const auto wanted = forward ? std::ranges::upper_bound(all, position, {}, &Match::position) - all.begin()
                                : std::ranges::lower_bound(all, position, {}, &Match::position) - all.begin() - 1;
    const int count = int(all.size()), index = std::clamp(int(wanted), 0, count - 1);
    const auto [at, entity, line] = all[index];
    position = at;

    const GridPage* grid = GridOf(*entity);
    const PageRect place = grid ? grid->PlaceOfLine(line, entity->GetRect()) : entity->GetRect();
    return {count, index + 1, entity->GetPageNumber(), place, grid ? -1 : entity->GetIndex(), wanted != index};
}

#include "designer/preview/LabelSearch.h"
#include "designer/preview/GridPage.h"
#include "report/entities/ReportEntityLabel.h"
#include "report/ReportDocument.h"

namespace {

struct Match {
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
    for (int page = 1; page <= document.GetPageCount(); ++page)
        for (const CDiagramEntity* entity : document.FindPage(page)->GetData()) {
            if (!entity->visible) continue;
            if (dynamic_cast<const CReportEntityLabel*>(entity)) {
                if (matches(entity->GetText())) found.push_back({entity});
            } else if (const GridPage* grid = GridOf(*entity)) {
                const QList<QStringList> lines = grid->CellTexts();
                for (int line = 0; line < lines.size(); ++line)
                    if (std::ranges::any_of(lines[line], matches)) found.push_back({entity, line});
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
    const int count = int(all.size());
    if (std::exchange(last, query) != query) position = forward ? -1 : count;
    const int wanted = position + (forward ? 1 : -1);
    position = std::clamp(wanted, 0, count - 1);

    const auto [entity, line] = all[position];
    const GridPage* grid = GridOf(*entity);
    const PageRect place = grid ? grid->PlaceOfLine(line, entity->GetRect()) : entity->GetRect();
    return {count, position + 1, entity->GetPageNumber(), place, grid ? -1 : entity->GetIndex(), wanted != position};
}

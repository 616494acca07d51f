#include "competition/BibDraw.h"
#include "core/Number.h"
#include "data/values/SqlText.h"
#include "results/TimedBibs.h"
#include <algorithm>

static bool IsUnnamed(const CSqlTable& boats, int row) { return boats.GetCell(row, "Bateau") == unnamedBoat; }

// ---- Proposals

static constexpr const char* descentOrder[] = {"C1HS",
    "C1HV",
    "C1HJ",
    "C1HC",
    "K1HS",
    "K1HV",
    "K1HJ",
    "K1HC",
    "K1DS",
    "K1DV",
    "K1DJ",
    "K1DC",
    "C2HS",
    "C2HV",
    "C2HJ",
    "C2HC"};

static int DescentOrder(const QString& code, bool veteransAmongSeniors)
{
    if (code.startsWith("C2M")) return 17;
    const auto* at = std::find_if(std::begin(descentOrder), std::end(descentOrder), [&](const char* known) {
        return code == QLatin1String(known);
    });
    if (at == std::end(descentOrder)) return 0;
    return int(at - descentOrder) + (veteransAmongSeniors && code.endsWith('V') ? 0 : 1);
}

static void NumberForDescent(std::vector<DrawCategory>& categories, bool veteransAmongSeniors)
{
    for (DrawCategory& category : categories) category.order = DescentOrder(category.code, veteransAmongSeniors);
    std::sort(categories.begin(), categories.end(), [](const auto& a, const auto& b) {
        return std::pair(a.order, a.code) < std::pair(b.order, b.code);
    });
    int last = -1, number = 0;
    for (DrawCategory& category : categories) {
        number += category.order == 0 || category.order != last;
        last = std::exchange(category.order, number);
    }
}

std::vector<DrawCategory> ProposeCategories(const CSqlTable& boats, const QString& activity, bool veteransAmongSeniors)
{
    std::vector<DrawCategory> categories;
    QHash<QString, size_t> known;
    const int code = boats.GetColumnIndex("Code_categorie"), bib = boats.GetColumnIndex("Dossard");
    bool anyBib = false;
    for (int row = 0; row < boats.GetNbRows(); ++row) {
        if (IsUnnamed(boats, row)) continue;
        const QString name = boats.GetCell(row, code);
        if (!known.contains(name)) {
            known[name] = categories.size();
            categories.push_back({name});
        }
        DrawCategory& category = categories[known[name]];
        ++category.boats;
        const int number = boats.GetCellInt(row, bib);
        if (number < 1) continue;
        anyBib = true;
        category.firstBib = category.firstBib < 0 ? number : std::min(category.firstBib, number);
        category.lastBib = std::max(category.lastBib, number);
    }

    if (activity == "DES" && (veteransAmongSeniors || !anyBib)) {
        NumberForDescent(categories, veteransAmongSeniors);
        return categories;
    }
    std::sort(categories.begin(), categories.end(), [](const auto& a, const auto& b) {
        return std::pair(a.firstBib, a.code) < std::pair(b.firstBib, b.code);
    });
    for (size_t i = 0; i < categories.size(); ++i) {
        categories[i].order = int(i) + 1;
        if (i + 1 < categories.size() && categories[i].lastBib > 0)
            categories[i].emptyBibs = std::max(categories[i + 1].firstBib - categories[i].lastBib - 1, 0);
    }
    return categories;
}

std::vector<int> ProposeMissingBibs(const CSqlTable& boats, const std::vector<DrawCategory>& categories)
{
    QSet<int> worn;
    for (int row = 0, bib = boats.GetColumnIndex("Dossard"); row < boats.GetNbRows(); ++row) {
        if (boats.GetCellInt(row, bib) < 1 && !IsUnnamed(boats, row)) return {};
        worn.insert(boats.GetCellInt(row, bib));
    }
    std::vector<int> missing;
    for (const DrawCategory& category : categories)
        for (int bib = category.firstBib; bib <= category.lastBib; ++bib)
            if (bib > 0 && !worn.contains(bib)) missing.push_back(bib);
    std::sort(missing.begin(), missing.end());
    missing.erase(std::unique(missing.begin(), missing.end()), missing.end());
    return missing;
}

// ---- The draw

// The members of a team also race alone: the worst of their own rankings is what the team counts for.
static void TakeTeamPoints(CBase& base, CSqlTable& team, const QString& category)
{
    static constexpr struct {
        const char *team, *boat;
    } boatTypes[] = {{"EKH", "K1H"}, {"EC1", "C1H"}, {"EC2", "C2H"}, {"EKD", "K1D"}};
    const auto* type = std::find_if(std::begin(boatTypes), std::end(boatTypes), [&](const auto& t) {
        return category.startsWith(QLatin1String(t.team));
    });
    if (type == std::end(boatTypes)) return;

    CSqlTable& crew = *base.GetTable("Resultat_Equipe");
    for (int row = 0; row < team.GetNbRows(); ++row) {
        base.LoadResultatEquipe(base.GetIdEvenement(), team.GetCell(row, "Code_coureur"));
        QStringList numbers;
        for (int member = 0; member < crew.GetNbRows(); ++member)
            numbers << SqlText(type->boat + Digits(crew.GetCellInt(member, "Matric"), 6));
        if (numbers.isEmpty()) continue;
        const auto boats = base.driver.SelectTable(
            "Select Classement From Liste_Bateaux Where Origine = " + SqlText(base.GetCodeActivite()) +
            " And Numero In (" + numbers.join(",") + ") Order By Classement");
        if (boats && boats->GetNbRows() >= 3)
            team.SetCellString(row, "Point", boats->GetCell(boats->GetNbRows() - 1, 0));
    }
}

// The rows of `boats` in the order of their start.
static std::vector<int> DrawOrder(CSqlTable& group, bool byPoints, Random& random)
{
    if (byPoints) group.OrderBy("Point ASC,Bateau ASC"); // without points last
    const int id = group.GetColumnIndex("@@rowid"), points = group.GetColumnIndex("Point");
    std::vector<int> order, pool;
    int last = group.GetNbRows() - 1;
    for (; last >= 0 && (!byPoints || group.IsCellNull(last, points)); --last)
        pool.push_back(group.GetCellInt(last, id));
    while (!pool.empty()) {
        const auto drawn = pool.begin() + random.Next() % int(pool.size());
        order.push_back(*drawn);
        pool.erase(drawn);
    }
    for (; last >= 0; --last) order.push_back(group.GetCellInt(last, id));
    return order;
}

// The boats of these categories with their row in a column "@@rowid"; no condition would find those without category.
static std::unique_ptr<CSqlTable> SelectCategories(const CSqlTable& boats, const QSet<QString>& codes)
{
    auto selected = boats.CopyStructure();
    selected->AddColumn({CSqlLong(), "@@rowid"});
    for (int row = 0, code = boats.GetColumnIndex("Code_categorie"); row < boats.GetNbRows(); ++row) {
        if (!codes.contains(boats.GetCell(row, code)) || IsUnnamed(boats, row)) continue;
        boats.CopyRowToRecord(row, selected->GetRecord());
        selected->GetRecord().SetLong("@@rowid", row);
        selected->AddRow();
    }
    return selected;
}

bool HasTies(const std::vector<DrawCategory>& categories, const QString& activity)
{
    QSet<int> places;
    for (const DrawCategory& category : categories) places.insert(category.order);
    return activity != "DES" && places.size() < int(categories.size());
}

bool DrawBibs(CBase& base, CSqlTable& boats, std::vector<DrawCategory> categories, const BibDraw& draw, Random random)
{
    const QString activity = base.GetCodeActivite();
    if (HasTies(categories, activity)) return false;
    std::stable_sort(
        categories.begin(), categories.end(), [](const auto& a, const auto& b) { return a.order < b.order; });

    const int bibColumn = boats.GetColumnIndex("Dossard"), pointColumn = boats.GetColumnIndex("Point");
    QSet<int> missing = draw.missing;
    QSet<QString> drawn;
    for (const DrawCategory& category : categories) drawn.insert(category.code);
    for (int row = 0; row < boats.GetNbRows(); ++row)
        if (IsUnnamed(boats, row) || !drawn.contains(boats.GetCell(row, "Code_categorie")))
            missing.insert(boats.GetCellInt(row, bibColumn));
        else boats.SetCellNull(row, bibColumn);
    const auto nextFree = [&](int bib) {
        while (missing.contains(bib)) ++bib;
        return bib;
    };
    int bib = nextFree(std::max(draw.firstBib, 1)); // 0 would be none
    for (auto first = categories.begin(); first != categories.end();) {
        const auto end = std::find_if(first, categories.end(), [&](const auto& c) { return c.order != first->order; });
        QSet<QString> codes;
        for (auto category = first; category != end; ++category) codes.insert(category->code);
        const auto group = SelectCategories(boats, codes);
        if (first->code.size() >= 3 && first->code.startsWith('E')) TakeTeamPoints(base, *group, first->code);
        const int id = group->GetColumnIndex("@@rowid");
        for (int row = 0; row < group->GetNbRows(); ++row)
            group->GetCellData(row, pointColumn)->CopyTo(*boats.GetCellData(group->GetCellInt(row, id), pointColumn));
        for (int row : DrawOrder(*group, activity != "FRE", random)) {
            boats.SetCellInt(row, bibColumn, bib);
            bib = nextFree(bib + 1);
        }
        bib = nextFree(bib + (first->emptyBibs ? first->emptyBibs : draw.emptyBibs));
        first = end;
    }
    return true;
}

void DrawRemaining(CSqlTable& boats, int first, RemainingOrder order, Random random, const QSet<int>& wornByOthers)
{
    if (order == RemainingOrder::PointsAscending) boats.OrderBy("Point ASC");
    if (order == RemainingOrder::PointsDescending) { // who has no points comes first here
        const int points = boats.GetColumnIndex("Point");
        boats.SortWith([&](int a, int b) {
            const bool noneA = boats.IsCellNull(a, points), noneB = boats.IsCellNull(b, points);
            if (noneA || noneB) return int(noneA) - int(noneB);
            return boats.GetCellData(a, points)->Compare(*boats.GetCellData(b, points));
        });
    }
    const int bib = boats.GetColumnIndex("Dossard");
    QSet<int> worn = wornByOthers;
    std::vector<int> without, numbers;
    for (int row = 0; row < boats.GetNbRows(); ++row)
        if (boats.GetCellInt(row, bib) > 0) worn.insert(boats.GetCellInt(row, bib));
        else if (!IsUnnamed(boats, row)) without.push_back(row);
    for (int number = std::max(first, 1); numbers.size() < without.size(); ++number)
        if (!worn.contains(number)) numbers.push_back(number);
    for (int row : without) {
        const auto number =
            numbers.begin() + (order == RemainingOrder::Random ? random.Next() % int(numbers.size()) : 0);
        boats.SetCellInt(row, bib, *number);
        numbers.erase(number);
    }
}

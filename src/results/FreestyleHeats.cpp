#include "results/FreestyleHeats.h"
#include "core/Places.h"
#include "data/engines/LiveWrites.h"
#include "results/Progress.h"
#include "results/Ranks.h"
#include "results/SaveResults.h"
#include <algorithm>
#include <QSet>

// ---- The rules

int HeatOf(int placement, int boats, int boatsPerHeat, bool reversed)
{
    return (reversed ? boats - placement - 1 : placement) / std::max(boatsPerHeat, 1) + 1;
}

bool SharesPlace(int tieBreak, int before) { return tieBreak < 1 || tieBreak == before; }

std::vector<int> PlacesByScore(std::span<const FreestyleScore> scores)
{
    std::vector<size_t> order;
    for (size_t i = 0; i < scores.size(); ++i)
        if (scores[i].total && !scores[i].absent) order.push_back(i);
    std::stable_sort(order.begin(), order.end(), [&](size_t a, size_t b) {
        return std::pair(*scores[a].total, scores[a].tieBreak) > std::pair(*scores[b].total, scores[b].tieBreak);
    });

    std::vector<int> result(scores.size(), 0);
    Places places;
    const FreestyleScore* last = nullptr;
    for (size_t i : order) {
        const FreestyleScore& score = scores[i];
        const bool isTied = last && score.total == last->total && SharesPlace(score.tieBreak, last->tieBreak);
        result[i] = *score.total < 0 ? -1 : places.Next(isTied);
        last = &score;
    }
    return result;
}

// ---- Heats

namespace {

// Numbers that run on from category to category and leave out those that are given already.
class FreeNumbers {
public:
    void Take(int number)
    {
        taken.insert(number);
        highest = std::max(highest, number);
    }
    int Next()
    {
        while (taken.contains(++last)) {}
        highest = std::max(highest, last);
        return last;
    }
    int AfterAll()
    {
        Take(highest + 1);
        return highest;
    }

private:
    QSet<int> taken;
    int last = 0, highest = 0;
};

class HeatDraw {
public:
    HeatDraw(CSqlTableChrono& results, int level, Random random)
        : results(results),
          base(*results.base),
          level(level),
          random(random),
          heat(results.GetRunColumn("Info", level)),
          colour(results.GetRunColumn("Dsq", level)),
          rank(results.GetRunColumn("Rang", level))
    {}

    bool Run()
    {
        if (heat < 0 || colour < 0 || rank < 0) return true;
        results.undecided.clear();
        const bool first = level == 32, coloured = results.HasColouredBibs();
        if (first && !coloured) results.OrderBy("Code_categorie,Dossard");
        ReadCategories();
        KeepFixedHeats();
        for (const Category& category : categories) {
            if (!first) DrawLaterLevel(category);
            else if (coloured) DrawColours(category);
            else FillInBibOrder(category);
        }
        if (!changed.empty() && !Store()) return false;
        std::sort(leaving.begin(), leaving.end(), std::greater());
        for (int row : leaving) results.RemoveRowAt(row);
        return true;
    }

private:
    struct Category {
        QString code;
        int boatsPerHeat;
        bool judged; // its heats stay as they are
        std::vector<int> rows = {};
    };

    void ReadCategories()
    {
        QHash<QString, size_t> known;
        const int column = results.GetColumnIndex("Code_categorie");
        for (int row = 0; row < results.GetNbRows(); ++row) {
            const QString name = results.GetCell(row, column);
            if (!known.contains(name)) {
                known[name] = categories.size();
                categories.push_back({name,
                    std::min(base.GetFreestyleBoatsPerPool(name, level), 999),
                    base.HasFreestyleResults(name, level)});
            }
            categories[known[name]].rows.push_back(row);
        }
    }

    int HeatAt(int row) const { return results.GetCell(row, heat).toInt(); }
    bool HasHeat(int row) const { return !results.GetCell(row, heat).isEmpty(); }

    bool HasFixedHeats(const Category& category) const
    {
        return category.judged || (level == 32 && results.HasColouredBibs() && IsDrawn(category));
    }

    // A coloured draw is made once, and again only while a boat lacks a colour that it should have.
    bool IsDrawn(const Category& category) const
    {
        const auto countIf = [&](auto condition) {
            return size_t(std::count_if(category.rows.begin(), category.rows.end(), condition));
        };
        const size_t boats = category.rows.size(), placed = countIf([&](int row) { return HasHeat(row); }),
                     coloured = countIf([&](int row) { return !results.IsCellNull(row, colour); });
        if (coloured == boats) return true;
        const int boatsPerHeat = std::max(category.boatsPerHeat, 1);
        const bool hasColours = !ColourAt(0, boatsPerHeat).isEmpty(),
                   hasEnough = !ColourAt(boatsPerHeat - 1, boatsPerHeat).isEmpty();
        return placed == boats && !hasEnough && (coloured > 0 || !hasColours);
    }

    void KeepFixedHeats()
    {
        std::vector<int> unranked; // exchange files have heats without start ranks
        for (const Category& category : categories) {
            if (!HasFixedHeats(category)) continue;
            std::vector<std::pair<int, int>> order;
            for (int row : category.rows) {
                heats.Take(HeatAt(row));
                ranks.Take(results.GetCellInt(row, rank));
                if (HasHeat(row) && results.IsCellNull(row, rank))
                    order.emplace_back(PlacementOf(row, category.boatsPerHeat), row);
            }
            std::sort(order.begin(), order.end());
            for (const auto& [placement, row] : order) unranked.push_back(row);
        }
        for (int row : unranked) Change(row, [&] { results.SetCellInt(row, rank, ranks.Next()); });
    }

    QString ColourAt(int placement, int boatsPerHeat) const
    {
        const CSqlTable& settings = *base.GetTable("Epreuve_Freestyle");
        if (settings.GetNbRows() == 0) return "";
        return settings.GetCell(0, "Dossard_couleur_" + QString::number(placement % boatsPerHeat + 1));
    }

    // ---- The first level

    void DrawColours(const Category& category)
    {
        if (category.judged) return AddLateBoats(category);
        if (HasFixedHeats(category)) return;
        if (category.boatsPerHeat < 1) return Leave(category.rows);
        std::vector<int> rows = category.rows; // by placement
        for (size_t left = rows.size(); left > 1; --left) std::swap(rows[left - 1], rows[size_t(random.Next()) % left]);
        for (int placement = 0; placement < int(rows.size()); ++placement)
            PlaceInColour(rows[size_t(placement)], placement, category.boatsPerHeat, ranks.Next());
    }

    void AddLateBoats(const Category& category)
    {
        int next = 0;
        std::vector<int> late;
        for (int row : category.rows) {
            if (HasHeat(row)) next = std::max(next, PlacementOf(row, category.boatsPerHeat) + 1);
            else late.push_back(row);
        }
        if (category.boatsPerHeat < 1) return Leave(late);
        for (int row : late) PlaceInColour(row, next++, category.boatsPerHeat, ranks.AfterAll());
    }

    // The colour tells the place in the heat; without one, or with an unknown one, it could be any up to the last.
    int PlacementOf(int row, int boatsPerHeat) const
    {
        const QString own = results.GetCell(row, colour);
        const int end = HeatAt(row) * boatsPerHeat;
        for (int placement = end - boatsPerHeat; placement < end && !own.isEmpty(); ++placement)
            if (ColourAt(placement, boatsPerHeat) == own) return placement;
        return end - 1;
    }

    void PlaceInColour(int row, int placement, int boatsPerHeat, int startRank)
    {
        Place(row, placement / boatsPerHeat + 1, startRank, ColourAt(placement, boatsPerHeat));
    }

    void FillInBibOrder(const Category& category)
    {
        int last = 0, boats = 0; // the last heat, and how many it has
        const auto count = [&](int number) {
            boats = number > last ? 1 : boats + (number == last);
            last = std::max(last, number);
        };
        const auto isPlaced = [&](int row) { return category.judged && HasHeat(row); };
        const auto next = [&](FreeNumbers& numbers) { return category.judged ? numbers.AfterAll() : numbers.Next(); };
        for (int row : category.rows)
            if (isPlaced(row)) count(HeatAt(row));
        for (int row : category.rows) {
            if (isPlaced(row)) continue;
            const bool full = last == 0 || (category.boatsPerHeat > 0 && boats >= category.boatsPerHeat);
            count(full ? next(heats) : last);
            Place(row, last, next(ranks));
        }
    }

    // ---- Later levels

    void DrawLaterLevel(const Category& category)
    {
        std::vector<int> rows = category.rows;
        if (category.judged) {
            std::erase_if(rows, [&](int row) { return HasHeat(row); });
            return Leave(rows);
        }
        const int before = base.GetNextFreestyleLevel(category.code, level);
        if (!before || category.boatsPerHeat < 1) return Leave(rows);
        NameUnscored(category, before);

        // The best places go on; the last of them starts first.
        const auto ranked = SortByPlace(rows, category.code, before);
        const int boats = std::min(base.GetFreestyleNbQualifies(category.code, before), int(ranked - rows.begin()));
        NameTied({rows.begin(), ranked}, size_t(boats), category.code, before);
        std::vector<int> numbers(size_t((boats + category.boatsPerHeat - 1) / category.boatsPerHeat));
        for (int& number : numbers) number = heats.Next();
        for (int placement = 0; placement < boats; ++placement)
            Place(rows[size_t(boats - 1 - placement)],
                numbers[size_t(HeatOf(placement, boats, category.boatsPerHeat, IsReversed()) - 1)],
                ranks.Next(),
                ColourAt(placement, category.boatsPerHeat));
        rows.erase(rows.begin(), rows.begin() + boats);
        for (int row : rows) Forget(row);
        Leave(rows);
    }

    // Best first; answers where those without a place begin.
    std::vector<int>::iterator SortByPlace(std::vector<int>& rows, const QString& category, int before)
    {
        RankFreestyleCategory(results, category, before);
        const int place = results.GetRunColumn("Cltc", before), name = results.GetColumnIndex("Bateau");
        const auto ranked = std::stable_partition(
            rows.begin(), rows.end(), [&](int row) { return results.GetCellInt(row, place) > 0; });
        std::sort(rows.begin(), ranked, [&](int a, int b) {
            const auto first = StandingAt(a, before), second = StandingAt(b, before);
            return first != second ? first < second : results.GetCell(a, name) > results.GetCell(b, name);
        });
        return ranked;
    }

    std::pair<int, int> StandingAt(int row, int before) const
    {
        return {results.GetCellInt(row, results.GetRunColumn("Cltc", before)),
            -results.GetCellInt(row, results.GetRunColumn("Clt_chrono", before))};
    }

    // A forgotten note leaves its run without a score, and may cost the boat its place here.
    void NameUnscored(const Category& category, int before)
    {
        QStringList names;
        for (int row : FindUnscored(results, category.rows, before)) names << results.GetCell(row, "Bateau");
        if (!names.isEmpty())
            results.undecided << QString("%1 : il manque des notes à %2.").arg(category.code, names.join(", "));
    }

    // Of those who share the last place that qualifies, the names alone decide who goes on.
    void NameTied(const std::vector<int>& ranked, size_t qualified, const QString& category, int before)
    {
        if (!qualified || qualified >= ranked.size()) return;
        const auto last = StandingAt(ranked[qualified - 1], before);
        if (StandingAt(ranked[qualified], before) != last) return;
        QStringList taken, left;
        for (size_t i = 0; i < ranked.size(); ++i)
            if (StandingAt(ranked[i], before) == last)
                (i < qualified ? taken : left) << results.GetCell(ranked[i], "Bateau");
        results.undecided << QString("%1 : égalité à la dernière place qualificative.\nPris : %2. Écarté : %3.")
                                 .arg(category, taken.join(", "), left.join(", "));
    }

    bool IsReversed() const
    {
        const CSqlTable& runs = *base.GetTable("Epreuve_Manche");
        return runs.GetCellInt(runs.FindRow(runs.GetColumnIndex("Code_manche"), CSqlLong(level)), "type_liste_depart");
    }

    // ---- What the draw decides

    void Place(int row, int newHeat, int newRank, const std::optional<QString>& newColour = {})
    {
        Change(row, [&] {
            results.SetCellString(row, heat, QString::number(newHeat));
            results.SetCellInt(row, rank, newRank);
            if (newColour) results.SetCellString(row, colour, *newColour);
        });
    }

    // A draw that no longer holds.
    void Forget(int row)
    {
        Change(row, [&] {
            for (int column : {heat, colour, rank}) results.SetCellNull(row, column);
        });
    }

    template <class Apply> void Change(int row, Apply apply)
    {
        const QString before = StateOf(row);
        apply();
        if (StateOf(row) != before) changed.push_back(row);
    }

    void Leave(const std::vector<int>& rows) { leaving.insert(leaving.end(), rows.begin(), rows.end()); }

    QString StateOf(int row) const
    {
        const auto value = [&](int column) { return results.GetCellData(row, column)->GetSqlValue(); };
        return value(colour) + value(heat) + value(rank);
    }

    bool Store()
    {
        if (base.driver.GetTransactionLevel() == 0) return false;
        Transaction part(base.driver); // without its commit the whole is rolled back
        if (std::ranges::all_of(
                changed, [&](int row) { return SaveRunColumns(results, row, level, {"Dsq", "Info", "Rang"}); }))
            part.Commit();
        return true;
    }

    CSqlTableChrono& results;
    CBase& base;
    const int level;
    Random random;
    const int heat, colour, rank;
    std::vector<Category> categories;
    FreeNumbers heats, ranks;
    std::vector<int> changed, leaving; // rows
};

}

void TakeFreestyleTurn(CBase& base)
{
    base.driver.SelectInt(
        "Select Id From Evenement Where Id = " + QString::number(base.GetIdEvenement()) + ForUpdate(base.driver));
}

bool ManageFreestyleHeats(CSqlTableChrono& results, Random random, int level)
{
    BuildCategoryList(results);
    return results.base->GetTable("Epreuve")->GetNbRows() == 0 ||
           HeatDraw(results, level < 1 ? results.base->currentRun : level, random).Run();
}

QString DescribeUndecided(const CSqlTableChrono& results)
{
    if (results.undecided.isEmpty()) return {};
    return results.undecided.join("\n\n") + "\n\nAvant de noter cette phase, complétez la précédente : les notes (0 "
                                            "pour un run non couru), les absences de toute la phase (F6), le "
                                            "« Départage » des ex æquo.";
}

// ---- Places

// By the totals of a column: those of the level, or of one of its runs.
static std::vector<FreestyleScore> ScoresOf(
    const CSqlTableChrono& results, const std::vector<int>& rows, int level, int total)
{
    const int tie = results.GetRunColumn("Clt_chrono", level), status = results.GetRunColumn("Tps_chrono", level);
    std::vector<FreestyleScore> scores;
    for (int row : rows) {
        FreestyleScore& score = scores.emplace_back();
        if (!results.IsCellNull(row, total)) score.total = results.GetCellDouble(row, total);
        score.tieBreak = std::max(results.GetCellInt(row, tie), 0);
        score.absent = results.GetCellInt(row, status) == ChronoAbsent;
    }
    return scores;
}

int RankFreestyleCategory(CSqlTableChrono& results, const QString& category, int level, int run, const QString& boat)
{
    const QString suffix = run < 0 ? QString() : "_" + QString::number(run);
    const int total = results.GetColumnIndex(QString("Total_freestyle%1").arg(level) + suffix),
              place = results.GetColumnIndex(QString("Cltc%1").arg(level) + suffix),
              code = results.GetColumnIndex("Code_coureur"), categoryColumn = results.GetColumnIndex("Code_categorie");
    if (total < 0 || place < 0) return -1;

    std::vector<int> rows;
    for (int row = 0; row < results.GetNbRows(); ++row)
        if (results.GetCell(row, categoryColumn) == category) rows.push_back(row);
    const std::vector<FreestyleScore> scores = ScoresOf(results, rows, level, total);

    int found = -1;
    const std::vector<int> places = PlacesByScore(scores);
    for (size_t i = 0; i < rows.size(); ++i) {
        if (scores[i].absent || !scores[i].total) results.SetCellNull(rows[i], place);
        else results.SetCellInt(rows[i], place, places[i]);
        if (!boat.isEmpty() && results.GetCell(rows[i], code) == boat) found = results.GetCellInt(rows[i], place);
    }
    return found;
}

void RankFreestyleLevel(CSqlTableChrono& results, int level, int run)
{
    const CSqlTable* categories = results.base->GetTable("CritereEvenement");
    for (int row = 0; categories && row < categories->GetNbRows(); ++row)
        RankFreestyleCategory(results, categories->GetCell(row, 0), level, run);
}

void RankFreestyleLevels(CSqlTableChrono& results)
{
    for (int level : freestyleLevels) {
        int run = 1;
        for (; results.GetColumnIndex(QString("Total_freestyle%1_%2").arg(level).arg(run)) >= 0; ++run)
            RankFreestyleLevel(results, level, run);
        if (run > 1) RankFreestyleLevel(results, level);
    }
}

// The boats of one category, from the final back: those whom a level ranks follow all who got further.
static void RankOverLevels(CSqlTableChrono& results, std::vector<int> rows)
{
    const int place = results.GetColumnIndex("Cltc");
    for (int row : rows) results.SetCellNull(row, place);
    const size_t boats = rows.size();
    for (int level : freestyleLevels) {
        const int ahead = int(boats - rows.size());
        const std::vector<int> places =
            PlacesByScore(ScoresOf(results, rows, level, results.GetRunColumn("Total_freestyle", level)));
        std::vector<int> left;
        for (size_t i = 0; i < rows.size(); ++i)
            if (places[i] > 0) results.SetCellInt(rows[i], place, ahead + places[i]);
            else left.push_back(rows[i]);
        if (left.size() == boats) return; // there was no final
        rows = left;
    }
}

void RankFreestyleOverall(CSqlTableChrono& results)
{
    QHash<QString, std::vector<int>> categories;
    for (int row = 0, column = results.GetColumnIndex("Code_categorie"); row < results.GetNbRows(); ++row)
        categories[results.GetCell(row, column)].push_back(row);
    for (const std::vector<int>& rows : std::as_const(categories)) RankOverLevels(results, rows);

    QString order = "Categorie,Code_categorie,Cltc";
    for (int level : freestyleLevels) order += QString(",Total_freestyle%1 DESC").arg(level);
    results.OrderBy(order + ",Bateau");
}

#include "results/FreestyleHeats.h"
#include "core/Places.h"
#include "data/SqlText.h"
#include "results/Ranks.h"
#include <algorithm>
#include <numeric>
#include <QSet>

// ---- The rules

int HeatOf(int placement, int boats, int boatsPerHeat, bool reversed)
{
    return (reversed ? boats - placement - 1 : placement) / std::max(boatsPerHeat, 1) + 1;
}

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
    double last = -1;
    for (size_t i : order) {
        const double total = *scores[i].total;
        if (total < 0) result[i] = -1;
        else result[i] = places.Next(total == std::exchange(last, total) && scores[i].tieBreak < 1);
    }
    return result;
}

// ---- Heats

namespace {

// Numbers that run on from category to category and leave out those that are given already.
class FreeNumbers {
public:
    void Take(int number) { taken.insert(number); }
    int Next()
    {
        do ++last;
        while (taken.contains(last));
        return last;
    }

private:
    QSet<int> taken;
    int last = 0;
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
          rank(results.GetRunColumn("Rang", level)),
          code(results.GetColumnIndex("Code_coureur"))
    {
        const CSqlTable& runs = *base.GetTable("Epreuve_Manche");
        const int row = runs.FindRow(runs.GetColumnIndex("Code_manche"), CSqlLong(level));
        reversed = level != 32 && runs.GetCellInt(row, "type_liste_depart") != 0;
    }

    void Run()
    {
        if (heat < 0 || colour < 0 || rank < 0) return;
        const bool coloured = base.GetTable("Epreuve")->GetCellInt(0, "Dossard_couleur_freestyle") == 1;
        if (level == 32 && !coloured) results.OrderBy("Code_categorie,Dossard");
        ReadCategories();
        Transaction transaction(base.driver);
        for (Category& category : categories) {
            if (level != 32) DrawLaterLevel(category);
            else if (coloured) DrawColours(category);
            else FillInBibOrder(category);
        }
        transaction.Commit();
        std::sort(leaving.begin(), leaving.end(), std::greater());
        for (int row : leaving) results.RemoveRowAt(row);
    }

private:
    struct Category {
        QString code;
        std::vector<int> rows;
        int boatsPerHeat = 0;
        bool judged = false;
    };

    bool HasHeat(int row) const
    {
        return results.GetCellInt(row, "Code_evenement") && !results.GetCell(row, heat).isEmpty();
    }

    void ReadCategories()
    {
        QHash<QString, size_t> known;
        const int column = results.GetColumnIndex("Code_categorie");
        for (int row = 0; row < results.GetNbRows(); ++row) {
            const QString name = results.GetCell(row, column);
            if (!known.contains(name)) {
                known[name] = categories.size();
                categories.push_back(
                    {name, {}, base.GetFreestyleBoatsPerPool(name, level), base.HasFreestyleResults(name, level)});
            }
            categories[known[name]].rows.push_back(row);
        }
        for (const Category& category : categories)
            if (category.judged || (level == 32 && IsDrawn(category)))
                for (int row : category.rows)
                    if (HasHeat(row)) Keep(row);
    }

    void Keep(int row)
    {
        heats.Take(results.GetCell(row, heat).toInt());
        ranks.Take(results.GetCellInt(row, rank));
    }

    QString ColourAt(int placement, int boatsPerHeat) const
    {
        return base.GetTable("Epreuve_Freestyle")
            ->GetCell(0, "Dossard_couleur_" + QString::number(placement % std::max(boatsPerHeat, 1) + 1));
    }

    // A coloured draw is complete when every boat has a heat, and a colour as far as there are enough of them.
    bool IsDrawn(const Category& category) const
    {
        const bool coloured = base.GetTable("Epreuve")->GetCellInt(0, "Dossard_couleur_freestyle") == 1;
        if (!coloured) return false;
        const bool enough = !ColourAt(category.boatsPerHeat - 1, category.boatsPerHeat).isEmpty();
        return std::all_of(category.rows.begin(), category.rows.end(), [&](int row) {
            return HasHeat(row) && !(enough && results.IsCellNull(row, colour));
        });
    }

    void DrawColours(Category& category)
    {
        if (category.boatsPerHeat < 1) return Dismiss(category.rows);
        if (IsDrawn(category)) return;
        std::vector<int> placements(category.rows.size());
        std::iota(placements.begin(), placements.end(), 0);
        if (category.judged) { // who comes late takes the next places
            const auto late = std::stable_partition(
                category.rows.begin(), category.rows.end(), [&](int row) { return HasHeat(row); });
            placements.erase(placements.begin(), placements.begin() + (late - category.rows.begin()));
            category.rows.erase(category.rows.begin(), late);
        }
        const int boats = int(category.rows.size());
        std::vector<int> drawn(category.rows.size());
        for (int& placement : drawn) {
            const auto at = placements.begin() + random.Next() % int(placements.size());
            placement = *at;
            placements.erase(at);
        }
        std::vector<int> startRanks(category.rows.size());
        for (int& startRank : startRanks) startRank = ranks.Next();
        const int first = *std::min_element(drawn.begin(), drawn.end());
        for (size_t i = 0; i < category.rows.size(); ++i)
            Place(category.rows[i],
                HeatOf(drawn[i], boats, category.boatsPerHeat, reversed),
                startRanks[size_t(drawn[i] - first)],
                ColourAt(drawn[i], category.boatsPerHeat));
    }

    void FillInBibOrder(const Category& category)
    {
        int current = 0, boats = 0;
        for (int row : category.rows)
            if (category.judged && HasHeat(row)) current = std::max(current, results.GetCell(row, heat).toInt());
        for (int row : category.rows)
            boats += category.judged && results.GetCell(row, heat).toInt() == current && current;
        for (int row : category.rows) {
            if (category.judged && HasHeat(row)) continue;
            if (current == 0 || (category.boatsPerHeat && boats == category.boatsPerHeat)) {
                current = heats.Next();
                boats = 0;
            }
            ++boats;
            Place(row, current, ranks.Next(), {});
        }
    }

    void DrawLaterLevel(const Category& category)
    {
        std::vector<int> out;
        if (category.judged) {
            std::copy_if(category.rows.begin(), category.rows.end(), std::back_inserter(out), [&](int row) {
                return !HasHeat(row);
            });
            return Dismiss(out);
        }
        const int before = base.GetNextFreestyleLevel(category.code, level);
        if (!before || category.boatsPerHeat < 1) return Dismiss(category.rows);
        RankFreestyleCategory(results, category.code, before);

        // The best places go on; the last of them starts first.
        const int place = results.GetRunColumn("Cltc", before), tie = results.GetRunColumn("Clt_chrono", before),
                  name = results.GetColumnIndex("Bateau");
        std::vector<int> rows = category.rows;
        const auto ranked = std::stable_partition(
            rows.begin(), rows.end(), [&](int row) { return results.GetCellInt(row, place) > 0; });
        std::sort(rows.begin(), ranked, [&](int a, int b) {
            const auto key = [&](int row) {
                return std::pair(results.GetCellInt(row, place), -results.GetCellInt(row, tie));
            };
            return key(a) != key(b) ? key(a) < key(b) : results.GetCell(a, name) > results.GetCell(b, name);
        });
        const int boats = std::min(base.GetFreestyleNbQualifies(category.code, before), int(ranked - rows.begin()));
        out.assign(rows.begin() + boats, rows.end());
        rows.resize(size_t(boats));

        std::vector<int> numbers(size_t(HeatOf(std::max(boats - 1, 0), boats, category.boatsPerHeat, false)));
        if (boats > 0)
            for (int& number : numbers) number = heats.Next();
        for (int p = 0; p < boats; ++p)
            Place(rows[size_t(boats - 1 - p)],
                numbers[size_t(HeatOf(p, boats, category.boatsPerHeat, reversed) - 1)],
                ranks.Next(),
                ColourAt(p, category.boatsPerHeat));
        Dismiss(out);
    }

    QString RowOf(int row) const
    {
        return QString(" Where Code_evenement = %1 And Code_manche = %2 And Code_coureur = ")
                   .arg(base.GetIdEvenement())
                   .arg(level) +
               SqlText(results.GetCell(row, code));
    }

    void Place(int row, int newHeat, int newRank, const QString& newColour)
    {
        if (results.GetCell(row, heat) == QString::number(newHeat) && results.GetCellInt(row, rank) == newRank &&
            results.GetCell(row, colour) == newColour)
            return;
        results.SetCellString(row, heat, QString::number(newHeat));
        results.SetCellInt(row, rank, newRank);
        results.SetCellString(row, colour, newColour);
        const QString text = newColour.isEmpty() ? "null" : SqlText(newColour);
        if (base.driver.SelectInt("Select count(*) From Resultat_Manche" + RowOf(row)))
            base.driver.Execute(QString("Update Resultat_Manche Set Dsq = %1, Info = '%2', Rang = %3")
                                    .arg(text)
                                    .arg(newHeat)
                                    .arg(newRank) +
                                RowOf(row));
        else
            base.driver.Execute(QString("Insert Into Resultat_Manche (Code_evenement, Code_manche, Code_coureur, Dsq, "
                                        "Info, Rang) Values (%1, %2, ")
                                    .arg(base.GetIdEvenement())
                                    .arg(level) +
                                SqlText(results.GetCell(row, code)) + ", " + text +
                                QString(", '%1', %2)").arg(newHeat).arg(newRank));
    }

    // The boats leave the table, and a heat that they were given earlier is forgotten.
    void Dismiss(const std::vector<int>& rows)
    {
        for (int row : rows) {
            if (HasHeat(row))
                base.driver.Execute("Update Resultat_Manche Set Dsq = null, Info = null, Rang = null" + RowOf(row));
            leaving.push_back(row);
        }
    }

    CSqlTableChrono& results;
    CBase& base;
    const int level;
    Random random;
    const int heat, colour, rank, code;
    bool reversed = false;
    std::vector<Category> categories;
    FreeNumbers heats, ranks;
    std::vector<int> leaving;
};

}

void ManageFreestyleHeats(CSqlTableChrono& results, Random random, int level)
{
    BuildCategoryList(results);
    if (results.base->GetTable("Epreuve")->GetNbRows() > 0)
        HeatDraw(results, level < 1 ? results.base->currentRun : level, random).Run();
}

// ---- Places

int RankFreestyleCategory(CSqlTableChrono& results, const QString& category, int level, int run, const QString& boat)
{
    const QString suffix = run < 0 ? QString() : "_" + QString::number(run);
    const int total = results.GetColumnIndex(QString("Total_freestyle%1").arg(level) + suffix),
              place = results.GetColumnIndex(QString("Cltc%1").arg(level) + suffix),
              tie = results.GetRunColumn("Clt_chrono", level), status = results.GetRunColumn("Tps_chrono", level),
              code = results.GetColumnIndex("Code_coureur"), categoryColumn = results.GetColumnIndex("Code_categorie");
    if (total < 0 || place < 0) return -1;

    std::vector<int> rows;
    std::vector<FreestyleScore> scores;
    for (int row = 0; row < results.GetNbRows(); ++row) {
        if (results.GetCell(row, categoryColumn) != category) continue;
        rows.push_back(row);
        FreestyleScore& score = scores.emplace_back();
        if (!results.IsCellNull(row, total)) score.total = results.GetCellDouble(row, total);
        score.tieBreak = std::max(results.GetCellInt(row, tie), 0);
        score.absent = results.GetCellInt(row, status) == ChronoAbsent;
    }

    int found = -1;
    const std::vector<int> places = PlacesByScore(scores);
    for (size_t i = 0; i < rows.size(); ++i) {
        if (scores[i].absent) results.SetCellNull(rows[i], place);
        else if (scores[i].total) results.SetCellInt(rows[i], place, places[i]);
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

void RankFreestyleOverall(CSqlTableChrono& results)
{
    QString order = "Categorie";
    for (int level : freestyleLevels) order += QString(",Total_freestyle%1 DESC").arg(level);
    results.OrderBy(order + ",Bateau");

    const int category = results.GetColumnIndex("Code_categorie"), place = results.GetColumnIndex("Cltc");
    QString current;
    Places places;
    std::pair<int, double> last;
    bool hasFinal = false;
    for (int row = 0; row < results.GetNbRows(); ++row) {
        std::optional<std::pair<int, double>> reached; // the last level with a total, and that total
        for (int level : freestyleLevels)
            if (const int total = results.GetRunColumn("Total_freestyle", level);
                !reached && !results.IsCellNull(row, total))
                reached = {level, results.GetCellDouble(row, total)};
        if (const QString code = results.GetCell(row, category); row == 0 || code != current) {
            current = code;
            places = {};
            last = {};
            hasFinal = reached && reached->first == 1; // its finalists come first
        }
        if (!reached || !hasFinal) results.SetCellNull(row, place);
        else results.SetCellInt(row, place, places.Next(*reached == std::exchange(last, *reached)));
    }
}

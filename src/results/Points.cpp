#include "results/Points.h"
#include "core/Notify.h"
#include "core/Number.h"
#include "data/values/SqlText.h"
#include <algorithm>
#include <cmath>
#include <numeric>
#include <QSet>

// ---- The rules

static double Mean(std::span<const double> values)
{
    return std::accumulate(values.begin(), values.end(), 0.0) / double(values.size());
}

std::optional<double> ReferenceTime(std::span<const double> references, int count, int dropped)
{
    if (dropped < 0 || count <= dropped || references.size() < size_t(count)) return {};
    std::vector<double> first(references.begin(), references.begin() + count);
    const double mean = Mean(first);
    std::stable_sort(
        first.begin(), first.end(), [&](double a, double b) { return std::abs(a - mean) < std::abs(b - mean); });
    return Mean(std::span(first).first(size_t(count - dropped)));
}

std::optional<double> CorrectionCoefficient(std::span<const PointsPair> boats, double mostApart)
{
    double held = 0, raw = 0;
    for (const PointsPair& boat : boats) {
        if (std::abs(boat.held - boat.raw) > mostApart) continue;
        held += boat.held;
        raw += boat.raw;
    }
    if (raw == 0) return {};
    return held / raw;
}

// ---- On the results of a race

namespace {

struct Finisher {
    int row;
    QString boat;
    double time;                     // in seconds, by the coefficient of the boat
    std::optional<double> held;      // points before the race
    std::optional<double> base = {}; // the time of 0 points

    double Reference() const { return time * 1000 / (*held + 1000); }
    double Raw() const { return (time - *base) * 1000 / *base; }
};

QSet<QString> GetOfficialCategories(const CSqlTableChrono& results)
{
    const auto categories = results.base->GetTable("Categorie")->Select("Officiel = 'O'");
    const int code = categories->GetColumnIndex("Code");
    QSet<QString> official;
    for (int row = 0; row < categories->GetNbRows(); ++row) official.insert(categories->GetCell(row, code));
    return official;
}

// The boats that count, fastest first.
std::vector<Finisher> GetFinishers(
    const CSqlTableChrono& results, const QString& timeColumn, const QHash<QString, double>& coefficients = {})
{
    const QSet<QString> official = GetOfficialCategories(results);
    std::vector<Finisher> finishers;
    const int time = results.GetColumnIndex(timeColumn), points = results.GetColumnIndex("Point"),
              category = results.GetColumnIndex("Code_categorie"), type = results.GetColumnIndex("Code_embarcation");
    for (int row = 0; row < results.GetNbRows(); ++row) {
        if (results.GetCellInt(row, time) <= 1 || !official.contains(results.GetCell(row, category))) continue;
        const QString boat = results.GetCell(row, type);
        Finisher finisher{row, boat, results.GetCellInt(row, time) / 1000.0 / coefficients.value(boat, 1), {}};
        if (const double held = results.GetCellDouble(row, points); held > -1000) finisher.held = held; // null is less
        finishers.push_back(finisher);
    }
    std::stable_sort(
        finishers.begin(), finishers.end(), [](const Finisher& a, const Finisher& b) { return a.time < b.time; });
    return finishers;
}

template <class Counts>
std::optional<double> ReferenceTimeOf(const std::vector<Finisher>& finishers, int count, int dropped, Counts counts)
{
    std::vector<double> references;
    for (const Finisher& finisher : finishers)
        if (finisher.held && counts(finisher)) references.push_back(finisher.Reference());
    return ReferenceTime(references, count, dropped);
}

bool TellTooFew(const std::vector<Finisher>& finishers, int needed)
{
    Notify(QString("Les points ne peuvent pas être calculés car ") +
           (int(finishers.size()) < needed ? "il n'y a pas assez de compétiteurs classés à l'arrivée."
                                           : "trop peu de bateaux classés ont déjà des points."));
    return false;
}

// ---- One base time, to which each type of boat is brought by its coefficient

QHash<QString, double> ReadBoatCoefficients(const CSqlTableChrono& results, const QString& condition = {})
{
    CSqlTable& table = *results.base->GetTable("Calcul_Coefficient");
    results.base->driver.LoadTable(
        table, "Select * From Calcul_Coefficient Where Code_activite = " + SqlText(results.activity) + condition);
    const int boat = table.GetColumnIndex("Code_embarcation"), value = table.GetColumnIndex("CI");
    QHash<QString, double> coefficients;
    for (int row = table.GetNbRows() - 1; row >= 0; --row) // the first of a boat prevails
        if (const double coefficient = table.GetCellDouble(row, value); coefficient > 0)
            coefficients[table.GetCell(row, boat)] = coefficient;
    return coefficients;
}

QHash<QString, double> GetBoatCoefficients(const CSqlTableChrono& results)
{
    constexpr int tenMinutes = 600000;
    int best = 0;
    for (int row = 0, column = results.GetColumnIndex("Tps"); row < results.GetNbRows(); ++row)
        if (const int time = results.GetCellInt(row, column); time > 0 && (best == 0 || time < best)) best = time;
    const int mode = results.activity == "DES" && best > tenMinutes;
    return ReadBoatCoefficients(results, " And Mode_calcul = " + QString::number(mode));
}

bool SetBaseTime(CSqlTableChrono& results, const CSqlTable& rule, std::vector<Finisher>& finishers)
{
    const bool byPoints = rule.GetCell(0, "TB") == "N";
    std::optional<double> base;
    if (byPoints) {
        const int below = rule.GetCellInt(0, "Z");
        base =
            ReferenceTimeOf(finishers, rule.GetCellInt(0, "X"), rule.GetCellInt(0, "Y"), [&](const Finisher& finisher) {
                return *finisher.held < below;
            });
        if (!base) return TellTooFew(finishers, rule.GetCellInt(0, "X"));
    }
    if (finishers.empty()) return false;
    const double best = finishers.front().time;
    results.points.baseTime = base = std::min(base.value_or(best), best);
    for (Finisher& finisher : finishers) finisher.base = base;
    return true;
}

// ---- A base time for each boat class; one with too few finishers takes that of another

bool SetClassTimes(CSqlTableChrono& results, const CSqlTable& rule, std::vector<Finisher>& finishers)
{
    static constexpr std::pair<CSqlTableChrono::BoatClass, const char*> classes[] = {{CSqlTableChrono::K1H, "K1H"},
        {CSqlTableChrono::C1, "C1"},
        {CSqlTableChrono::C2, "C2"},
        {CSqlTableChrono::K1D, "K1D"}};
    if (finishers.empty()) return false;
    auto& times = results.points.classTimes;
    for (const auto& [boatClass, prefix] : classes)
        times[boatClass] = ReferenceTimeOf(
            finishers, rule.GetCellInt(0, "X"), rule.GetCellInt(0, "Y"), [&, name = prefix](const Finisher& finisher) {
                return finisher.boat.startsWith(name);
            });

    const auto replace = [&](auto missing, auto... others) {
        for (const auto other : {others...})
            if (!times[missing]) times[missing] = times[other];
    };
    replace(CSqlTableChrono::K1D, CSqlTableChrono::C1, CSqlTableChrono::C2, CSqlTableChrono::K1H);
    replace(CSqlTableChrono::C1, CSqlTableChrono::K1D);
    replace(CSqlTableChrono::C2, CSqlTableChrono::C1);
    replace(CSqlTableChrono::K1H, CSqlTableChrono::K1D);
    if (!times[CSqlTableChrono::K1H]) {
        constexpr int needed = 5;
        const auto ofAll = ReferenceTimeOf(finishers, needed, 2, [](const Finisher&) { return true; });
        if (!ofAll) return TellTooFew(finishers, needed);
        times.fill(ofAll);
    }
    for (Finisher& finisher : finishers)
        for (const auto& [boatClass, prefix] : classes)
            if (finisher.boat.startsWith(prefix)) finisher.base = times[boatClass];
    std::erase_if(finishers, [](const Finisher& finisher) { return !finisher.base; }); // of no class
    return true;
}

// ---- The rule that the type of the competition has in the table Type

// Answers the activity, level and type by which it was looked up; none when the competition lacks one.
QStringList ReadRule(const CSqlTableChrono& results, const char* noType, bool showMessages)
{
    const CSqlRecord& competition = *results.base->GetTableRecord("Evenement");
    const std::pair<const char*, const char*> needed[] = {{"Code_activite", "Activité incorrecte"},
        {"Code_niveau", "Niveau non saisie"},
        {"Code_type_competition", noType}};
    QStringList codes;
    for (const auto& [field, complaint] : needed) {
        codes << competition.GetString(field);
        if (!codes.last().isEmpty()) continue;
        results.base->GetTable("Type")->RemoveAllRows(); // it has the rules of others
        if (showMessages) Notify(QString("Impossible de calculer les points (%1)").arg(complaint));
        return {};
    }
    results.base->driver.LoadTable(*results.base->GetTable("Type"),
        "Select * From Type Where Code_activite = " + SqlText(codes[0]) + " And Code_niveau = " + SqlText(codes[1]) +
            " And Code_type = " + SqlText(codes[2]));
    return codes;
}

// Its method; 0 when there is none, of which the user is told the reason.
int LoadRule(const CSqlTableChrono& results, bool showMessages)
{
    const auto stop = [&](const QString& message) {
        if (showMessages) Notify(message);
        return 0;
    };
    const QStringList codes = ReadRule(results, "Type Compétition non saisie", showMessages);
    if (codes.isEmpty()) return 0;
    const CSqlTable& rule = *results.base->GetTable("Type");
    const QString wanted =
        " associée à l'activité " + codes[0] + ", au niveau " + codes[1] + " et au type de compétition " + codes[2];
    if (rule.GetNbRows() == 0)
        return stop("Calcul des points impossible !\nIl n'y a pas de formule de point" + wanted + "...");
    if (const int method = rule.GetCellInt(0, "Methode_calcul")) return method;
    return stop("Calcul des points impossible !\nLa formule de point" + wanted + " est incorrecte ...");
}

// A fixed coefficient T is counted in hundredths, but for freestyle.
struct PointsColumn {
    const char* name;
    double unitsOfT;
};
constexpr PointsColumn timedPoints{"@POINT_COURSE", 100}, freestylePoints{"Point_course", 1};

void GivePoints(CSqlTableChrono& results, const CSqlTable& rule, const std::vector<Finisher>& finishers,
    const PointsColumn& column = timedPoints)
{
    std::vector<PointsPair> pairs;
    for (const Finisher& finisher : finishers)
        if (finisher.held) pairs.push_back({*finisher.held, finisher.Raw()});
    const auto coefficient = CorrectionCoefficient(pairs, rule.GetCellInt(0, "W"));
    if (!coefficient) {
        if (std::ranges::any_of(pairs, [](const PointsPair& boat) { return boat.raw > 0; }))
            Notify("Les points ne peuvent pas être calculés car les écarts entre les temps sont trop grands. Un temps "
                   "est-il bien trop court ?");
        return;
    }
    const int fixed = rule.GetCellInt(0, "T"), added = rule.GetCellInt(0, "V");
    const bool isFixed = GetCalcMethod(results) == 1 && !rule.IsCellNull(0, "T") && fixed != 1;
    results.points.coefficient = isFixed ? fixed / column.unitsOfT : *coefficient;

    const int points = results.GetColumnIndex(column.name);
    for (const Finisher& finisher : finishers)
        results.SetCellDouble(finisher.row, points, finisher.Raw() * results.points.coefficient + added);
}

// The time that counts where there is one base time for all.
QString GetTimeColumn(const CSqlTableChrono& results)
{
    if (results.nbRuns == 1) return "Tps1";
    return results.IsSlalom() && (results.bestRunCounts || results.lastRunCounts) ? "@BEST_TIME" : "Tps";
}

// ---- Freestyle

int EmptyColumn(CSqlTable& results, const QString& name, const QString& format = {})
{
    if (!results.GetColumn(name)) results.AddColumn({CSqlDouble(), name, format});
    const int column = results.GetColumnIndex(name);
    results.SetColumnsNull(column, 1);
    return column;
}

void ComputeCoefficientPoints(CSqlTableChrono& results, const CSqlTable& rule)
{
    auto finishers = GetFinishers(results, "Tps", ReadBoatCoefficients(results));
    if (CountRowsWithTime(results) == 0)
        Notify(
            "La formule de points de ce type de compétition part des temps, qu'un freestyle n'a pas : choisissez-en un "
            "autre dans les paramètres (F3).");
    else if (SetBaseTime(results, rule, finishers)) GivePoints(results, rule, finishers, freestylePoints);

    const int time = EmptyColumn(results, "TS"), gap = EmptyColumn(results, "N"), counted = EmptyColumn(results, "NW");
    EmptyColumn(results, "TF");
    for (const Finisher& finisher : finishers) {
        results.SetCellDouble(finisher.row, time, finisher.time);
        if (!finisher.base) continue;
        results.SetCellDouble(finisher.row, gap, finisher.Raw());
        if (finisher.held && std::abs(*finisher.held - finisher.Raw()) <= rule.GetCellInt(0, "W"))
            results.SetCellDouble(finisher.row, counted, finisher.Raw());
    }
}

// The steps are whole points, and a boat without a place counts among those of its category.
void ComputePlacePoints(CSqlTableChrono& results, int best)
{
    const int category = results.GetColumnIndex("Code_categorie"), rank = results.GetColumnIndex("Cltc"),
              points = results.GetColumnIndex(freestylePoints.name);
    QHash<QString, int> boats;
    for (int row = 0; row < results.GetNbRows(); ++row) ++boats[results.GetCell(row, category)];
    const QSet<QString> official = GetOfficialCategories(results);
    for (int row = 0; row < results.GetNbRows(); ++row) {
        const QString code = results.GetCell(row, category);
        const int place = results.GetCellInt(row, rank), step = best / boats[code];
        if (place > 0 && official.contains(code)) results.SetCellDouble(row, points, best - step * (place - 1.0));
    }
}

}

void ComputeRacePoints(CSqlTableChrono& results, bool showMessages)
{
    if (results.GetColumnIndex("@POINT_COURSE") < 0) results.AddColumn({CSqlDouble(), "@POINT_COURSE", "%0.lf"});
    results.points = {};
    const int method = LoadRule(results, showMessages);
    const CSqlTable& rule = *results.base->GetTable("Type");
    if (method == 1) {
        auto finishers = GetFinishers(results, GetTimeColumn(results), GetBoatCoefficients(results));
        if (SetBaseTime(results, rule, finishers)) GivePoints(results, rule, finishers);
    } else if (method == 2) {
        auto finishers = GetFinishers(results, "Tps");
        if (SetClassTimes(results, rule, finishers)) GivePoints(results, rule, finishers);
    }
}

void ComputeFreestylePoints(CSqlTableChrono& results)
{
    EmptyColumn(results, freestylePoints.name, "%0.lf");
    results.points = {};
    if (ReadRule(results, "Type competition non saisie", true).isEmpty()) return;
    const CSqlTable& rule = *results.base->GetTable("Type");
    if (GetCalcMethod(results) == 1) ComputeCoefficientPoints(results, rule);
    else if (GetCalcMethod(results) == 2) ComputePlacePoints(results, rule.GetCellInt(0, "A"));
}

int GetCalcMethod(const CSqlTableChrono& results)
{
    const CSqlTable& rule = *results.base->GetTable("Type");
    return rule.GetNbRows() > 0 ? rule.GetCellInt(0, "Methode_calcul") : -1;
}

int CountRowsWithTime(const CSqlTableChrono& results)
{
    int count = 0;
    for (int row = 0, time = results.GetColumnIndex("Tps"); row < results.GetNbRows(); ++row)
        count += results.GetCellInt(row, time) > 0;
    return count;
}

QString FormatPointsValue(std::optional<double> value) { return value ? FormatNumber("%.02lf", *value) : "*"; }

#include "editions/slalom/ClubChallenge.h"
#include "core/Folders.h"
#include "core/Notify.h"
#include "core/Number.h"
#include "core/Places.h"
#include "core/Text.h"
#include "data/documents/IniDocument.h"
#include "data/values/Chrono.h"
#include "results/BoatCategories.h"
#include "results/RunWriters.h"
#include <QMap>

static constexpr const char *caption = "Challenge des Clubs", *pointsFormat = "%.0lf";

// ---- The points of a race

static void GivePoints(CSqlTableChrono& results, int step)
{
    constexpr int ofWinner = 42;
    const int total = results.GetColumnIndex("Tps"), firstRun = results.GetColumnIndex("Tps1"),
              secondRun = results.GetColumnIndex("Tps2"), points = results.GetColumnIndex("Pts"),
              code = results.GetColumnIndex("Code_categorie"), name = results.GetColumnIndex("Categorie"),
              placeOfRace = results.GetColumnIndex("Cltc");
    const auto categoryOf = [&](int row) { return std::pair(results.GetCell(row, code), results.GetCell(row, name)); };
    QSet<std::pair<QString, QString>> ranTwice;
    for (int row = 0; row < results.GetNbRows(); ++row)
        if (results.GetCellInt(row, secondRun) > 0) ranTwice << categoryOf(row);
    const auto goesByFirstRun = [&](int row) { // its category has not run twice yet
        return !results.GetCellInt(row, secondRun) && !ranTwice.contains(categoryOf(row));
    };
    for (int row = 0; row < results.GetNbRows(); ++row)
        if (const int time = results.GetCellInt(row, firstRun); time && goesByFirstRun(row))
            results.SetCellInt(row, total, time);

    results.OrderBy("Categorie,Code_categorie,Tps"); // one may have but a name, or but a code
    for (const auto [first, last] : results.GroupBy({name, code})) {
        Places places;
        const auto pointsOf = [&](int row) {
            const int time = results.GetCellInt(row, total), status = GetChronoClass(time);
            if (status == ChronoDisqualified || status == ChronoAbsent || status == ChronoNone) return 0;
            int place = places.Next(time == results.GetCellInt(row - 1, total));
            if (time < 0) return step; // it gave up, or capsized
            const int ofRace = results.HasStages() ? results.GetCellInt(row, placeOfRace) : 0;
            if (ofRace > 0) place = ofRace; // who came further is ahead, whatever his time
            else if (results.GetCellInt(row, secondRun) <= 0 && !goesByFirstRun(row)) return 0;
            return std::max(ofWinner - (place - 1) * step, step);
        };
        for (int row = first; row <= last; ++row) results.SetCellDouble(row, points, pointsOf(row));
    }
    results.SetColumnFormat("Pts", pointsFormat);
}

static QString PlainName(const QString& club) { return PlainLetters(club.trimmed()).toUpper(); }

static QMap<QString, double> SumByClub(const CSqlTable& results)
{
    QMap<QString, double> sums;
    const int club = results.GetColumnIndex("Club"), points = results.GetColumnIndex("Pts");
    for (int row = 0; row < results.GetNbRows(); ++row)
        if (const QString name = PlainName(results.GetCell(row, club)); !name.isEmpty())
            sums[name] += results.GetCellDouble(row, points);
    return sums;
}

// ---- Into the challenge

// The entries of exactly that club, with or without blanks; else those that begin so and are not another club of the race.
static QStringList EntriesOf(
    const QString& club, const QMultiMap<QString, QString>& entries, const QSet<QString>& ofRace)
{
    QStringList same, longer;
    for (const auto& [name, code] : entries.asKeyValueRange())
        if (BareCode(name) == BareCode(club)) same << code;
        else if (name.startsWith(club) && !ofRace.contains(BareCode(name))) longer << code;
    return same.isEmpty() ? longer : same;
}

// Answers the clubs that the challenge does not have; none when nothing could be stored.
static std::optional<QStringList> StoreSums(
    CSqlDriver& driver, int challenge, int run, const QMap<QString, double>& sums)
{
    const auto stored =
        driver.SelectTable(QString("Select Club, Code_coureur From Resultat Where Code_evenement = %1").arg(challenge));
    if (!stored) return {};
    QMultiMap<QString, QString> entries;
    for (int row = 0; row < stored->GetNbRows(); ++row)
        entries.insert(PlainName(stored->GetCell(row, 0)), stored->GetCell(row, 1));

    QSet<QString> ofRace;
    for (const QString& club : sums.keys()) ofRace << BareCode(club);
    QStringList unknown;
    QMap<QString, double> points;
    for (const QString& code : std::as_const(entries)) points[code] = 0; // also who had some from another race
    for (const auto& [club, sum] : sums.asKeyValueRange()) {
        const QStringList codes = EntriesOf(club, entries, ofRace);
        if (codes.isEmpty()) unknown << club;
        for (const QString& code : codes) points[code] += sum;
    }
    Transaction transaction(driver);
    for (const auto& [code, sum] : points.asKeyValueRange())
        if (!UpdateRunColumns(driver, {challenge, code, run}, "Pts = " + FormatNumber("%lf", sum))) return {};
    // The total, as which the challenge of a race is added to that of a season
    if (!driver.Execute(QString("Update Resultat Set Pts = (Select Sum(Pts) From Resultat_Manche a Where "
                                "a.Code_evenement = %1 And a.Code_coureur = Resultat.Code_coureur) Where "
                                "Code_evenement = %1")
                .arg(challenge)))
        return {};
    return transaction.Commit() ? std::optional(unknown) : std::nullopt;
}

void GenerateClubChallenge(CSqlTableChrono& results, const QString& report)
{
    const bool isTeamRace = report.contains("EQUIPE");
    GivePoints(results, isTeamRace ? 3 : 1);
    UniteClubs(results);
    results.OrderBy("Club,Tps");

    CSqlDriver& driver = results.base->driver;
    const int challenge = CIniDocument(FindFile("EDITION.INI")).GetInt(report, "Course_destination");
    if (!driver.SelectInt(QString("Select Count(*) From Evenement Where Id = %1").arg(challenge)))
        return Notify("Les points ne sont pas enregistrés : la clé Course_destination de la section [" + report +
                          "] du fichier " + HomeFolder() +
                          "EDITION.INI doit donner l'« Id » de la compétition du challenge, comme dans la liste des "
                          "compétitions.",
            caption,
            Icon::Warning);

    if (challenge == results.base->GetIdEvenement()) // which has no times: every club would get 0
        return Notify(
            "Les points ne sont pas enregistrés : ils se génèrent depuis une course, pas depuis le challenge.",
            caption,
            Icon::Warning);

    const auto unknown = StoreSums(driver, challenge, isTeamRace ? 1 : 2, SumByClub(results));
    if (!unknown) Notify("Les points des clubs n'ont pas pu être enregistrés.", caption, Icon::Error);
    else if (!unknown->isEmpty())
        Notify("Ces clubs ne sont pas inscrits au challenge, leurs points ne sont pas enregistrés :\n" +
                   unknown->join(", "),
            caption,
            Icon::Warning);
}

// ---- The standings

static void AddUpRuns(CSqlTable& clubs)
{
    const int total = clubs.GetColumnIndex("Pts"),
              runs[] = {clubs.GetColumnIndex("Pts1"), clubs.GetColumnIndex("Pts2")};
    for (int row = 0; row < clubs.GetNbRows(); ++row) {
        std::optional<double> sum;
        for (int run : runs)
            if (!clubs.IsCellNull(row, run)) sum = sum.value_or(0) + clubs.GetCellDouble(row, run);
        if (sum) clubs.SetCellDouble(row, total, *sum);
        else clubs.SetCellNull(row, total);
    }
}

void RankClubChallenge(CSqlTableChrono& clubs, const QString& report)
{
    static constexpr std::pair<const char*, const char*> columns[] = {
        {"TOTAL", "Pts"}, {"EQUIPE", "Pts1"}, {"INDIVIDUEL", "Pts2"}};
    if (report.contains("TOTAL")) AddUpRuns(clubs);
    QString ranked;
    for (const auto& [word, column] : columns) {
        clubs.SetColumnFormat(column, pointsFormat);
        if (report.contains(word)) ranked = column;
    }
    if (ranked.isEmpty()) return;

    clubs.OrderBy(ranked + " DESC,Club");
    const int points = clubs.GetColumnIndex(ranked), rank = clubs.GetColumnIndex("Clt");
    Places places;
    for (int row = 0; row < clubs.GetNbRows(); ++row)
        if (clubs.IsCellNull(row, points)) clubs.SetCellNull(row, rank);
        else
            clubs.SetCellInt(
                row, rank, places.Next(clubs.GetCellDouble(row, points) == clubs.GetCellDouble(row - 1, points)));
}

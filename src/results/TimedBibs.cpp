#include "results/TimedBibs.h"
#include "core/Number.h"
#include "data/engines/LiveWrites.h"
#include "data/values/Chrono.h"
#include "data/values/SqlText.h"
#include "results/BoatUpdates.h"
#include "results/KeyedRow.h"
#include <algorithm>
#include <array>

namespace {

struct Wearer {
    QString code;
    int bib, kept; // the latter instead of the bib, or 0
};
using Wearers = std::vector<Wearer>;

/// A column that names boats by their bibs. Where it is part of a key, what a boat that is gone has left there gives way.
struct BibColumn {
    const char *table, *name;
    bool isKey = false;
};
constexpr BibColumn columns[] = {{"Resultat_Chrono", "Dossard"},
    {"Resultat_Chrono", "Dossard_anc"},
    {"Resultat_Chrono_Saisie", "Dossard", true},
    {"Resultat_Manche_Dit", "Dossard", true}};

QString OfRace(int competition) { return " Where Code_evenement = " + QString::number(competition); }

std::optional<Wearers> ReadWearers(CSqlDriver& driver, int competition, const QString& end = {})
{
    const auto boats = driver.SelectTable(
        "Select r.Code_coureur, r.Dossard, k.Dossard From Resultat r Left Join Resultat_Dossard k On "
        "k.Code_evenement = r.Code_evenement And k.Code_coureur = r.Code_coureur Where "
        "r.Code_evenement = " +
        QString::number(competition) + end);
    if (!boats) return {};
    Wearers wearers;
    for (int row = 0; row < boats->GetNbRows(); ++row)
        wearers.push_back({boats->GetCell(row, 0), std::max(boats->GetCellInt(row, 1), 0), boats->GetCellInt(row, 2)});
    return wearers;
}

QSet<int> ReadNamedBibs(CSqlDriver& driver, int competition)
{
    QSet<int> bibs;
    for (const BibColumn& column : columns) {
        const auto stored = driver.SelectTable(
            QString("Select Distinct %1 From %2").arg(column.name, column.table) + OfRace(competition));
        for (int row = 0; stored && row < stored->GetNbRows(); ++row) bibs.insert(LeadingInt(stored->GetCell(row, 0)));
    }
    bibs.remove(0); // openers, and the whole run
    return bibs;
}

// Times that come from another computer's competition have no impulses here.
bool IsAnybodyTimed(CSqlDriver& driver, int competition)
{
    return !ReadNamedBibs(driver, competition).isEmpty() ||
           driver.SelectInt("Select Count(*) From Resultat_Manche" + OfRace(competition) + " And Tps_chrono > 0") > 0;
}

QHash<int, int> CountWearers(const Wearers& boats)
{
    QHash<int, int> counts;
    for (const Wearer& boat : boats)
        if (boat.bib > 0) ++counts[boat.bib];
    return counts;
}

// Of several boats with one bib, it is that of the first one: who came later keeps his own. Else nobody knows whose it is.
TimedBibs GetTimedBibs(Wearers boats)
{
    QSet<int> kept;
    for (const Wearer& boat : boats) kept.insert(boat.kept);
    for (Wearer& boat : boats)
        if (boat.kept > 0 || kept.contains(boat.bib)) boat.bib = 0;
    const QHash<int, int> counts = CountWearers(boats);
    TimedBibs bibs;
    for (const auto& [code, bib, keptBib] : boats)
        if (const int timed = keptBib > 0 ? keptBib : counts.value(bib) == 1 ? bib : 0) bibs.insert(code, timed);
    return bibs;
}

struct Changes {
    QHash<int, int> moves;
    QHash<QString, int> worn; // before, by those that move
    QStringList kept;         // rows of Resultat_Dossard
};

Changes GetChanges(const TimedBibs& before, const Wearers& boats, int competition)
{
    const QHash<int, int> counts = CountWearers(boats);
    QSet<int> taken(counts.keyBegin(), counts.keyEnd());
    Changes changes;
    for (const auto& [code, bib, kept] : boats) {
        const int former = before.value(code, kept);
        if (former == 0) continue;
        const bool isOwn = bib > 0 && (bib == former || counts[bib] == 1);
        int timed = isOwn ? bib : former;
        while (!isOwn && taken.contains(timed)) timed += aboveAllBibs;
        taken.insert(timed);
        if (timed != former) {
            changes.moves.insert(former, timed);
            changes.worn.insert(code, former);
        }
        if (!isOwn || counts[bib] > 1)
            changes.kept << QString("(%1, %2, %3)").arg(QString::number(competition), SqlText(code)).arg(timed);
    }
    return changes;
}

// Two boats may have exchanged theirs: so each new bib has a sign until all are written.
bool Move(CSqlDriver& driver, const BibColumn& column, const QString& ofRace, const QHash<int, int>& moves)
{
    const QString name = column.name, table = column.table;
    const auto stored = driver.SelectTable("Select Distinct " + name + " From " + table + ofRace + ForUpdate(driver));
    if (!stored) return false;
    BoatUpdates updates(driver, table, ofRace, {name}, name);
    QStringList moved;
    for (int row = 0; row < stored->GetNbRows(); ++row) {
        const QString text = stored->GetCell(row, 0), now = MovedBib(text, moves);
        if (now == text) continue;
        moved << now;
        if (!updates.Set(text, {SqlText('-' + now)})) return false;
    }
    return moved.isEmpty() || (updates.Finish() &&
                                  (!column.isKey || driver.Execute("Delete From " + table + ofRace + " And " + name +
                                                                   " In (" + SqlTexts(moved) + ")")) &&
                                  driver.Execute("Update " + table + " Set " + name + " = Substr(" + name + ", 2)" +
                                                 ofRace + " And " + name + " Like '-%'"));
}

bool MoveAll(CSqlDriver& driver, const QString& ofRace, const QHash<int, int>& moves)
{
    return moves.isEmpty() ||
           std::ranges::all_of(columns, [&](const BibColumn& column) { return Move(driver, column, ofRace, moves); });
}

// Whoever has raced with a bib, or is on course, may be registered only after another boat has got it, and a new one.
bool KeepWorn(CSqlDriver& driver, int competition, const QHash<QString, int>& worn)
{
    if (worn.isEmpty()) return true;
    const auto impulses =
        driver.SelectTable("Select Distinct Code_manche, Dossard From Resultat_Chrono" + OfRace(competition));
    const auto results = driver.SelectTable(
        "Select Code_manche, Code_coureur, Dossard_porte, Tps_chrono, Penalite From Resultat_Manche" +
        OfRace(competition));
    if (!impulses || !results) return false;
    QHash<int, QString> wearers;
    for (const auto& [boat, bib] : worn.asKeyValueRange()) wearers.insert(bib, boat);
    std::map<int, QSet<QString>> raced; // by run
    for (int row = 0; row < impulses->GetNbRows(); ++row)
        if (const QString boat = wearers.value(LeadingInt(impulses->GetCell(row, 1))); !boat.isEmpty())
            raced[impulses->GetCellInt(row, 0)].insert(boat);
    for (int row = 0; row < results->GetNbRows(); ++row) {
        const QString boat = results->GetCell(row, 1);
        const int time = results->GetCellInt(row, 3);
        const bool hasRaced =
            (time != ChronoNone && time != ChronoAbsent) || !results->GetCell(row, 4).trimmed().isEmpty();
        QSet<QString>& ofRun = raced[results->GetCellInt(row, 0)];
        if (!results->IsCellNull(row, 2)) ofRun.remove(boat); // it is known
        else if (hasRaced && worn.contains(boat)) ofRun.insert(boat);
    }
    return std::ranges::all_of(raced, [&](const auto& each) {
        KeyedRows rows = KeyedRows("Resultat_Manche", competition, {"Dossard_porte"}).With("Code_manche", each.first);
        for (const QString& boat : each.second) rows.Set(boat, {QString::number(worn[boat])});
        return each.second.isEmpty() || rows.Write(driver);
    });
}

bool Store(CSqlDriver& driver, int competition, const Changes& changes)
{
    const QString ofRace = OfRace(competition);
    return driver.Execute("Delete From Resultat_Dossard" + ofRace) &&
           (changes.kept.isEmpty() ||
               driver.Execute("Insert Into Resultat_Dossard (Code_evenement, Code_coureur, Dossard) Values " +
                              changes.kept.join(", "))) &&
           KeepWorn(driver, competition, changes.worn) && MoveAll(driver, ofRace, changes.moves);
}

}

bool ChangeBibs(CSqlDriver& driver, int competition, const std::function<bool()>& change)
{
    Transaction transaction(driver);
    const auto before = ReadWearers(driver, competition, ForUpdate(driver));
    if (!before || !change()) return false;
    const auto now = ReadWearers(driver, competition, ForUpdate(driver));
    if (!now) return false;
    const Changes changes = IsAnybodyTimed(driver, competition) // else a bib is nothing but its number
                                ? GetChanges(GetTimedBibs(*before), *now, competition)
                                : Changes();
    return Store(driver, competition, changes) && transaction.Commit();
}

std::optional<TimedBibs> ReadTimedBibs(CSqlDriver& driver, int competition)
{
    const auto boats = ReadWearers(driver, competition);
    return boats ? std::optional(GetTimedBibs(*boats)) : std::nullopt;
}

static QString OfRun(int competition, int run)
{
    return OfRace(competition) + " And Code_manche = " + QString::number(run);
}

static bool GiveResults(CSqlDriver& driver, int competition, int run, const Heirs& heirs, const QStringList& forgotten)
{
    const QString ofRun = OfRun(competition, run), places = "Rang, Heure_depart",
                  ofBoats = ofRun + " And Code_coureur In (";
    const QStringList boats = heirs.keys() + heirs.values();
    const auto planned = driver.SelectTable(
        "Select Code_coureur, " + places + " From Resultat_Manche" + ofBoats + SqlTexts(boats) + ")");
    if (!planned) return false;
    KeyedRows starts = KeyedRows("Resultat_Manche", competition, places.split(", ")).With("Code_manche", run);
    for (const QString& boat : boats) starts.Set(boat, {"null", "null"});
    for (int row = 0; row < planned->GetNbRows(); ++row)
        starts.Set(planned->GetCell(row, 0),
            {planned->GetCellData(row, 1)->GetSqlValue(), planned->GetCellData(row, 2)->GetSqlValue()});
    const auto give = [&](const QString& table) { // two may exchange theirs, as in Move
        BoatUpdates updates(driver, table, ofRun, {"Code_coureur"});
        for (const auto& [boat, heir] : heirs.asKeyValueRange())
            if (!updates.Set(boat, {SqlText('-' + heir)})) return false;
        return (forgotten.isEmpty() || driver.Execute("Delete From " + table + ofBoats + SqlTexts(forgotten) + ")")) &&
               updates.Finish() &&
               driver.Execute("Update " + table + " Set Code_coureur = Substr(Code_coureur, 2)" + ofRun +
                              " And Code_coureur Like '-%'");
    };
    return give("Resultat_Manche") && give("Resultat_Inter") && starts.Write(driver);
}

bool GiveRuns(CSqlDriver& driver, int competition, int run, const Heirs& heirs)
{
    Transaction transaction(driver);
    const auto bibs = ReadTimedBibs(driver, competition);
    if (!bibs) return false;
    QHash<int, int> moves;
    QStringList forgotten;
    for (const auto& [boat, heir] : heirs.asKeyValueRange()) {
        const int bib = bibs->value(boat), heirsBib = bibs->value(heir);
        if (bib > 0 && heirsBib > 0) moves.insert(bib, heirsBib); // else nothing names them by a bib
        if (heirs.contains(heir)) continue;
        forgotten << heir;
        if (heirsBib > 0 && !ForgetBib(driver, competition, heirsBib, run)) return false;
    }
    return GiveResults(driver, competition, run, heirs, forgotten) && MoveAll(driver, OfRun(competition, run), moves) &&
           transaction.Commit();
}

bool ForgetBib(CSqlDriver& driver, int competition, int bib, int run)
{
    const QString where = run ? OfRun(competition, run) : OfRace(competition);
    return std::ranges::all_of(columns, [&](const BibColumn& column) {
        const QString table = column.table, name = column.name, ofBib = where + " And " + name + " = '%1'";
        return driver.Execute(
            (column.isKey ? "Delete From " + table : "Update " + table + " Set " + name + " = null") + ofBib.arg(bib));
    });
}

QString MovedBib(const QString& text, const QHash<int, int>& moves)
{
    const int bib = LeadingInt(text);
    const auto now = moves.find(bib);
    return now == moves.end() ? text : QString::number(*now) + text.mid(QString::number(bib).size());
}

QSet<int> ReadFormerBibs(CSqlDriver& driver, int competition)
{
    QSet<int> bibs = ReadNamedBibs(driver, competition);
    for (int timed : ReadTimedBibs(driver, competition).value_or(TimedBibs())) bibs.remove(timed);
    return bibs;
}

// An unnamed boat is there because it was timed.
bool HasAnyBoatRaced(CSqlDriver& driver, int competition)
{
    const auto boats = ReadWearers(driver, competition);
    const QSet<int> named = ReadNamedBibs(driver, competition);
    const auto isNamed = [&](const Wearer& boat) { return named.contains(boat.bib) || named.contains(boat.kept); };
    return !boats || std::ranges::any_of(*boats, isNamed) ||
           driver.SelectInt("Select Count(*) From Resultat a Left Join Resultat_Manche b On b.Code_evenement = "
                            "a.Code_evenement And b.Code_coureur = a.Code_coureur Where a.Code_evenement = " +
                                QString::number(competition) + " And (a.Bateau = " + SqlText(unnamedBoat) +
                                " Or b.Tps_chrono <> 0 Or Trim(b.Penalite) <> '')",
               -1) != 0;
}

bool IsBib(const QString& text) { return LeadingInt(text) < aboveAllBibs; }

QString ShownBib(int bib) { return bib < aboveAllBibs ? QString::number(bib) : "–"; }

QString CSqlBib::Format(const QString& format) const
{
    return value < aboveAllBibs ? CSqlLong::Format(format) : QString();
}

// A server may refuse its users the triggers that raise the number of a file.
std::optional<int> ReadBoatsMark(CSqlDriver& driver, int competition)
{
    const auto mark = driver.SelectTable(
        driver.GetCode() == CSqlDriver::MySql
            ? "Select Coalesce(Sum(Cast(Crc32(Code_coureur) As Signed) * (Coalesce(Dossard, 0) + 1)), 0) % 2147483647 "
              "From Resultat" +
                  OfRace(competition)
            : "Select Numero From Resultat_Changement");
    return mark ? std::optional(mark->GetCellInt(0, 0)) : std::nullopt;
}

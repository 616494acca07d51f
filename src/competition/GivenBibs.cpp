#include "competition/GivenBibs.h"
#include "competition/Deletion.h"
#include "core/Number.h"
#include "core/Text.h"
#include "data/values/Chrono.h"
#include "data/values/SqlText.h"
#include "results/BoardTimeFormat.h"
#include "results/RunTimes.h"
#include "results/TimedBibs.h"
#include "timing/impulses/NetTime.h"
#include "timing/impulses/SequenceStore.h"
#include "timing/run/Judgements.h"
#include "timing/run/TimeWords.h"
#include <algorithm>
#include <ranges>

// ---- What was run with a bib

namespace {

struct Passage {
    int start = 0, finish = 0; // hours of day, or 0
    int time = ChronoNone;
};
using Passages = std::map<std::pair<int, int>, Passage>; // by run and bib

}

static QString OfRace(const CBase& base) { return " Where Code_evenement = " + QString::number(base.GetIdEvenement()); }

// An absence is none, nor is a planned hour.
static std::optional<Passages> ReadPassages(CBase& base, const TimedBibs& bibs)
{
    const auto impulses =
        base.driver.SelectTable("Select Code_manche, Dossard, Origine, Max(Heure) From Resultat_Chrono" + OfRace(base) +
                                " And Dossard <> '' And Heure > 0 And Coalesce(Provenance, '') <> " +
                                SqlText(Provenance::Theoretical) + " Group By Code_manche, Dossard, Origine");
    const auto results = base.driver.SelectTable(
        "Select Code_manche, Code_coureur, Tps_chrono, Penalite From Resultat_Manche" + OfRace(base));
    if (!impulses || !results) return {};
    Passages passages;
    for (int row = 0; row < impulses->GetNbRows(); ++row) {
        const int bib = LeadingInt(impulses->GetCell(row, 1));
        if (bib < 1) continue; // an opener
        Passage& passage = passages[{impulses->GetCellInt(row, 0), bib}];
        const auto channel = ChannelNamed(&ChannelNames::origin, impulses->GetCell(row, 2));
        if (channel == Channel::Start) passage.start = impulses->GetCellInt(row, 3);
        if (channel == Channel::Finish) passage.finish = impulses->GetCellInt(row, 3);
    }
    for (int row = 0; row < results->GetNbRows(); ++row) {
        const int bib = bibs.value(results->GetCell(row, 1)), time = results->GetCellInt(row, 2);
        if (bib > 0 && (HasRaced(time) || !results->GetCell(row, 3).trimmed().isEmpty()))
            passages[{results->GetCellInt(row, 0), bib}].time = time;
    }
    return passages;
}

static QString Describe(const CBase& base, const Passage& passage)
{
    const auto hour = [](int time) { return FormatChrono(time, "%2hh%2m:%2s"); };
    QStringList parts;
    if (passage.start > 0) parts << "départ " + hour(passage.start);
    if (passage.finish > passage.start) parts << "arrivée " + hour(passage.finish);
    if (parts.isEmpty() && passage.time != ChronoNone)
        parts << "temps " + FormatChrono(passage.time, GetRunTimeFormat(base));
    return parts.isEmpty() ? "pénalités" : parts.join(", ");
}

static int GetLastRun(const Passages& passages) { return passages.empty() ? 0 : passages.rbegin()->first.first; }

static bool HasRun(const Passages& passages, int bib)
{
    return std::ranges::any_of(passages, [=](const auto& each) { return each.first.second == bib; });
}

static QStringList ListUnnamed(CBase& base, const QString& condition = {})
{
    const auto boats = base.driver.SelectTable(
        "Select Code_coureur From Resultat" + OfRace(base) + " And Bateau = " + SqlText(unnamedBoat) + condition);
    QStringList codes;
    for (int row = 0; boats && row < boats->GetNbRows(); ++row) codes << boats->GetCell(row, 0);
    return codes;
}

GivenBibs::GivenBibs(CBase& base, std::vector<Boat> all) : base(base), boats(std::move(all))
{
    const auto bibs = ReadTimedBibs(base.driver, base.GetIdEvenement()).value_or(TimedBibs());
    std::erase_if(boats, [&](const Boat& boat) { return bibs.value(boat.code) == boat.bib; });
}

static QString Ask(const CBase& base, int run, const std::vector<std::pair<Boat, Passage>>& boats)
{
    if (boats.size() == 1)
        return QString("Le dossard %1 a couru la manche %2 : ").arg(boats[0].first.bib).arg(run) +
               Describe(base, boats[0].second) + ".\nÉtait-ce " + boats[0].first.name + " ?";
    QStringList lines;
    for (const auto& [boat, passage] : boats) lines << QString("%1 : ").arg(boat.bib) + boat.name;
    return QString("Ces dossards ont déjà couru la manche %1 :\n").arg(run) + NameSome(lines) +
           "\nOnt-ils couru avec leur nouveau dossard ?";
}

std::vector<GivenBibs::Question> GivenBibs::GetQuestions() const
{
    const auto bibs = ReadTimedBibs(base.driver, base.GetIdEvenement());
    const auto passages = bibs ? ReadPassages(base, *bibs) : std::nullopt;
    const QStringList unnamed = ListUnnamed(base);
    std::vector<Question> questions;
    for (int run = passages ? GetLastRun(*passages) : 0; run > 0; --run) {
        std::vector<std::pair<Boat, Passage>> asked;
        for (const Boat& boat : boats)
            if (const auto passage = passages->find({run, boat.bib});
                passage != passages->end() && !unnamed.contains(bibs->key(boat.bib)))
                asked.push_back({boat, passage->second});
        if (!asked.empty()) questions.push_back({run, Ask(base, run, asked)});
    }
    return questions;
}

// ---- A bib that was handed back at the finish

// With the impulses that it has lost to a later start.
static std::vector<Sequence> ReadImpulses(const CBase& base, int run, int bib)
{
    std::vector<Sequence> rows = SequenceStore(base.driver, base.GetIdEvenement()).Read(run);
    std::erase_if(rows,
        [=](const Sequence& row) { return (row.bib.isEmpty() ? row.formerBib : row.bib) != QString::number(bib); });
    return rows;
}

// Who starts with a bib that has come down is the next boat.
static auto FindNextStart(const std::vector<Sequence>& rows)
{
    bool hasStarted = false, hasFinished = false;
    return std::ranges::find_if(rows, [&](const Sequence& row) {
        const bool isStart = row.channel == Channel::Start && row.time > 0;
        hasStarted |= isStart;
        hasFinished |= hasStarted && row.channel == Channel::Finish;
        return isStart && hasFinished;
    });
}

// Of each kind the last one has its bib again.
static bool MoveImpulses(CBase& base, std::vector<Sequence> rows, int bib)
{
    std::set<Channel> passed;
    for (Sequence& row : rows | std::views::reverse) {
        const bool isLast = passed.insert(row.channel).second;
        row.bib = isLast ? QString::number(bib) : QString();
        row.formerBib = isLast ? QString() : QString::number(bib);
    }
    return SequenceStore(base.driver, base.GetIdEvenement()).Write(rows);
}

// What was said and decided before that start.
static bool MoveWords(CBase& base, int run, const LastWords::Word& start, int seq, int bib)
{
    const QString ofRun = OfRace(base) + " And Code_manche = " + QString::number(run) +
                          " And Dossard = " + SqlText(QString::number(start.bib)),
                  set = QString(" Set Dossard = '%1'").arg(bib) + ofRun;
    const qint64 day = start.hour / millisecondsPerDay, hour = start.hour % millisecondsPerDay;
    return base.driver.Execute("Update Resultat_Chrono_Saisie" + set + " And Seq < " + QString::number(seq)) &&
           base.driver.Execute("Update Resultat_Manche_Dit" + set +
                               QString(" And (Jour < %1 Or (Jour = %1 And Heure < %2))").arg(day).arg(hour));
}

// As it follows from its impulses and from what was said.
static bool StoreResult(CBase& base, int run, const Boat& boat)
{
    int start = 0, finish = 0;
    for (const Sequence& row : ReadImpulses(base, run, boat.bib))
        if (!row.bib.isEmpty() && !IsInter(row.channel)) (row.channel == Channel::Start ? start : finish) = row.time;
    LastWords words(base.driver, base.GetIdEvenement(), SystemClock);
    words.Load(run);
    TimeWords time(words, boat.bib);
    if (const int measured = RunResult(start, finish, GetFormatPrecision(GetRunTimeFormat(base))))
        time.Take({boat.bib, LastWords::Measured, 0, measured});
    QString penalties;
    Judgements(words, {boat.bib}).Follow(penalties, boat.bib);
    RunRows rows(base.driver, base.GetIdEvenement(), run, {{boat.bib, boat.code}});
    rows.SetTime(boat.bib, time.Get());
    rows.SetPenalties(boat.bib, penalties);
    return rows.Write() && words.Store(time.GetNew());
}

static bool ReturnFormerPassage(CBase& base, int run, int bib, const Boat& owner)
{
    std::vector<Sequence> rows = ReadImpulses(base, run, bib);
    const auto next = FindNextStart(rows);
    if (next == rows.end() || owner.bib == 0) return true;
    const int seq = next->seq;
    rows.erase(next, rows.end());
    LastWords words(base.driver, base.GetIdEvenement(), SystemClock);
    words.Load(run);
    const auto said = words.Read({bib});
    if (!said || !ForgetBib(base.driver, base.GetIdEvenement(), owner.bib, run)) return false;
    for (const LastWords::Word& word : *said)
        if (const auto isFormer = [&](const Sequence& row) { return row.time == word.value; };
            word.subject == LastWords::Start && std::ranges::any_of(rows, isFormer) &&
            !MoveWords(base, run, word, seq, owner.bib))
            return false;
    return MoveImpulses(base, rows, owner.bib) && StoreResult(base, run, owner);
}

// ---- Storing

// Under a bib that nobody has since its boat was deleted, another one stands until all is stored.
static const QString deletedBoat = "?";

// They give these bibs up. None: the database refused.
static std::optional<QStringList> FreeBibs(CBase& base, const std::vector<Boat>& boats)
{
    const int competition = base.GetIdEvenement();
    const auto bibs = ReadTimedBibs(base.driver, competition);
    const auto passages = bibs ? ReadPassages(base, *bibs) : std::nullopt;
    if (!passages) return {};
    QStringList given;
    for (const Boat& boat : boats) {
        given << QString::number(boat.bib);
        const bool isNobodys = HasRun(*passages, boat.bib) && bibs->key(boat.bib).isEmpty();
        if (isNobodys && !InsertBoat(base.driver, competition, {boat.bib, deletedBoat + given.last(), unnamedBoat}))
            return {};
    }
    const QStringList unnamed = ListUnnamed(base, " And Dossard In (" + given.join(", ") + ")");
    const auto free = [&] {
        return base.driver.Execute(
            "Update Resultat Set Dossard = null" + OfRace(base) + " And Code_coureur In (" + SqlTexts(unnamed) + ")");
    };
    return unnamed.isEmpty() || ChangeBibs(base.driver, competition, free) ? std::optional(unnamed) : std::nullopt;
}

static bool RemoveUnnamed(CBase& base, QStringList unnamed)
{
    const auto bibs = ReadTimedBibs(base.driver, base.GetIdEvenement());
    const auto passages = bibs ? ReadPassages(base, *bibs) : std::nullopt;
    if (!passages) return false;
    unnamed.removeIf(
        [&](const QString& boat) { return !boat.startsWith(deletedBoat) && HasRun(*passages, bibs->value(boat)); });
    return std::ranges::all_of(unnamed, [&](const QString& boat) {
        return !bibs->contains(boat) || ForgetBib(base.driver, base.GetIdEvenement(), bibs->value(boat));
    }) && DeleteBoats(base, base.GetIdEvenement(), unnamed);
}

// What the owner has had in exchange is his, unless that was nothing and he has handed his bib back after his own run.
static bool TakeRun(CBase& base, int run, const Boat& taker, const Boat& owner, bool isExchange)
{
    if (!ExchangeRun(base.driver, base.GetIdEvenement(), run, taker.code, owner.code)) return false;
    if (owner.code.startsWith(deletedBoat)) return StoreResult(base, run, taker);
    return isExchange || owner.name == unnamedBoat || ReturnFormerPassage(base, run, taker.bib, owner);
}

bool GivenBibs::Store(const std::set<int>& runs, const std::function<bool()>& change) const
{
    if (boats.empty()) return change();
    Transaction transaction(base.driver);
    const auto unnamed = FreeBibs(base, boats);
    const auto before = ReadTimedBibs(base.driver, base.GetIdEvenement());
    const auto passages = before ? ReadPassages(base, *before) : std::nullopt;
    if (!unnamed || !passages || !change()) return false;
    const auto now = ReadTimedBibs(base.driver, base.GetIdEvenement());
    if (!now) return false;
    for (int run = GetLastRun(*passages); run > 0; --run) {
        TimedBibs ran = *before; // with which bib, as far as that is known by now
        for (const Boat& boat : boats) {
            if (!passages->contains({run, boat.bib})) continue;
            const QString taker = now->key(boat.bib), owner = ran.key(boat.bib);
            if (taker.isEmpty() || owner.isEmpty() || taker == owner) continue;
            const bool hasRun = passages->contains({run, before->value(taker)}), isUnnamed = unnamed->contains(owner);
            if (isUnnamed && !owner.startsWith(deletedBoat) ? hasRun : !runs.contains(run)) continue;
            ran.insert(owner, ran.value(taker));
            ran.insert(taker, boat.bib);
            const Boat former{now->value(owner), owner, isUnnamed ? unnamedBoat : QString()};
            if (!TakeRun(base, run, {boat.bib, taker}, former, hasRun)) return false;
        }
    }
    return RemoveUnnamed(base, *unnamed) && transaction.Commit();
}

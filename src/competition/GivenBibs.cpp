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
    int worn = 0; // another bib than that of the boat today, or 0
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
        "Select Code_manche, Code_coureur, Tps_chrono, Penalite, Dossard_porte From Resultat_Manche" + OfRace(base));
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
        const bool hasResult = HasRaced(time) || !results->GetCell(row, 3).trimmed().isEmpty();
        const std::pair key{results->GetCellInt(row, 0), bib};
        if (bib == 0 || (!hasResult && !passages.contains(key))) continue; // else it is on course
        if (hasResult) passages[key].time = time;
        passages[key].worn = results->GetCellInt(row, 4);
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

// Under which number a boat ran with this bib; 0: nobody did. Another one may have got the bib since, and its times with it,
// while those of an unnamed boat wait for whoever it was.
static int FindRunner(const Passages& passages, int run, int bib, const TimedBibs& bibs, const QStringList& unnamed)
{
    int runner = 0;
    for (const auto& [key, passage] : passages) {
        const auto& [ofRun, number] = key;
        if (ofRun != run || (passage.worn > 0 ? passage.worn : number) % aboveAllBibs != bib) continue;
        if (unnamed.contains(bibs.key(number))) return number;
        if (runner == 0 || number == bib) runner = number;
    }
    return runner;
}

static QMap<QString, QString> ReadNames(CBase& base, const QString& condition = {})
{
    const auto boats = base.driver.SelectTable("Select Code_coureur, Bateau From Resultat" + OfRace(base) + condition);
    QMap<QString, QString> names;
    for (int row = 0; boats && row < boats->GetNbRows(); ++row) names[boats->GetCell(row, 0)] = boats->GetCell(row, 1);
    return names;
}

GivenBibs::GivenBibs(CBase& base, std::vector<Boat> all) : base(base), boats(std::move(all))
{
    const auto bibs = ReadTimedBibs(base.driver, base.GetIdEvenement()).value_or(TimedBibs());
    const auto lost = base.driver.SelectTable("Select Code_coureur From Resultat_Dossard" + OfRace(base));
    std::erase_if(boats, [&](const Boat& boat) {
        return bibs.value(boat.code) == boat.bib && lost && lost->FindRowText(0, boat.code) < 0;
    });
}

namespace {

struct Claim {
    Boat boat;
    Passage passage;
    QString owner; // whose it is today
};

}

static GivenBibs::Question Ask(const CBase& base, int run, const std::vector<Claim>& claims)
{
    GivenBibs::Question question;
    QStringList lines;
    for (const Claim& claim : claims) {
        const auto& [boat, passage, owner] = claim;
        question.about.insert({run, boat.bib});
        question.text = QString("Le dossard %1 a couru la manche %2 : ").arg(boat.bib).arg(run) +
                        Describe(base, passage) + ",\nenregistré pour " + owner + ".\nÉtait-ce " + boat.name + " ?";
        lines << QString("%1 : ").arg(boat.bib) + boat.name + " (enregistré pour " + owner + ")";
        if (claims.size() > 1) question.each.push_back(Ask(base, run, {claim}));
    }
    if (claims.size() > 1)
        question.text = QString("Ces dossards ont déjà couru la manche %1 :\n").arg(run) + NameSome(lines) +
                        "\nCes bateaux avaient-ils tous déjà leur nouveau dossard ?";
    return question;
}

std::vector<GivenBibs::Question> GivenBibs::GetQuestions() const
{
    const auto bibs = ReadTimedBibs(base.driver, base.GetIdEvenement());
    const auto passages = bibs ? ReadPassages(base, *bibs) : std::nullopt;
    const QMap<QString, QString> names = ReadNames(base);
    const QStringList unnamed = names.keys(unnamedBoat);
    std::vector<Question> questions;
    for (int run = passages ? GetLastRun(*passages) : 0; run > 0; --run) {
        std::vector<Claim> claims;
        for (const Boat& boat : boats) {
            const int own = bibs->value(boat.code), runner = FindRunner(*passages, run, boat.bib, *bibs, unnamed);
            if (runner == 0 || runner == own) continue;
            const QString owner = bibs->key(runner);
            if (passages->contains({run, own}) || !unnamed.contains(owner))
                claims.push_back({boat, passages->at({run, runner}), names.value(owner, "un bateau supprimé")});
        }
        if (!claims.empty()) questions.push_back(Ask(base, run, claims));
    }
    return questions;
}

QString GivenBibs::DescribeNotes() const
{
    const auto noted =
        base.driver.SelectTable("Select Code_coureur From Resultat_manche_run_juges" + OfRace(base) +
                                " And Total_run_juge Is Not Null Union Select Code_coureur From Resultat_Manche" +
                                OfRace(base) + " And Total_freestyle Is Not Null");
    QStringList names;
    for (const Boat& boat : boats)
        if (noted && noted->FindRowText(0, boat.code) >= 0) names << boat.name;
    if (names.isEmpty()) return {};
    return "Les notes restent avec les noms :\n" + NameSome(names) +
           "\nRetapez celles de qui a couru avec le dossard d'un autre.";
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
static bool StoreResult(CBase& base, int run, const Boat& boat, bool isAbsent = false)
{
    int start = 0, finish = 0;
    for (const Sequence& row : ReadImpulses(base, run, boat.bib))
        if (!row.bib.isEmpty() && !IsInter(row.channel)) (row.channel == Channel::Start ? start : finish) = row.time;
    LastWords words(base.driver, base.GetIdEvenement(), SystemClock);
    words.Load(run);
    TimeWords time(words, boat.bib);
    if (const int measured = RunResult(start, finish, GetFormatPrecision(GetRunTimeFormat(base))))
        time.Take({boat.bib, LastWords::Measured, 0, measured});
    if (isAbsent) time.Take({boat.bib, LastWords::Time, 0, ChronoAbsent});
    QString penalties;
    Judgements(words, {boat.bib}).Follow(penalties, boat.bib);
    RunRows rows(base.driver, base.GetIdEvenement(), run, {{boat.bib, boat.code}});
    rows.SetTime(boat.bib, time.Get());
    rows.SetPenalties(boat.bib, penalties);
    return rows.Write() && words.Store(time.GetNew());
}

// Also its absence, to which the time of another has put an end.
static bool ReturnFormerPassage(CBase& base, int run, int bib, const Boat& owner)
{
    if (owner.bib == 0) return true;
    LastWords words(base.driver, base.GetIdEvenement(), SystemClock);
    words.Load(run);
    const auto said = words.Read({bib});
    if (!said) return false;
    std::vector<Sequence> rows = ReadImpulses(base, run, bib);
    const auto next = FindNextStart(rows);
    if (next == rows.end()) {
        const auto absence = std::ranges::find(*said, int(ChronoAbsent), &LastWords::Word::value);
        return absence == said->end() || StoreResult(base, run, owner, true);
    }
    const int seq = next->seq;
    rows.erase(next, rows.end());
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
    QStringList holders; // also of a bib that is lost, and of a run that was raced with it
    for (const auto& [table, column] :
        {std::pair("Resultat", "Dossard"), {"Resultat_Dossard", "Dossard"}, {"Resultat_Manche", "Dossard_porte"}})
        holders << QString("Select Code_coureur From %1").arg(table) + OfRace(base) +
                       QString(" And %1 % %2 In (").arg(column).arg(aboveAllBibs) + given.join(", ") + ")";
    const QStringList unnamed =
        ReadNames(base, " And Code_coureur In (" + holders.join(" Union ") + ")").keys(unnamedBoat);
    QStringList sharing; // with a boat that had the bib before them: without a number their runs would be nobody's
    for (const QString& boat : unnamed)
        if (!bibs->contains(boat) && !boat.startsWith(deletedBoat)) sharing << boat;
    if (!sharing.isEmpty() &&
        !base.driver.Execute(QString("Update Resultat Set Dossard = Dossard + %1").arg(aboveAllBibs) + OfRace(base) +
                             " And Code_coureur In (" + SqlTexts(sharing) + ")"))
        return {};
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
    unnamed.removeIf([&](const QString& boat) {
        const bool hasRun = HasRun(*passages, bibs->value(boat)) || CountTimed(base, base.GetIdEvenement(), {boat}) > 0;
        return !boat.startsWith(deletedBoat) && hasRun;
    });
    return std::ranges::all_of(unnamed, [&](const QString& boat) {
        return !bibs->contains(boat) || ForgetBib(base.driver, base.GetIdEvenement(), bibs->value(boat));
    }) && DeleteBoats(base, base.GetIdEvenement(), unnamed);
}

// Who has nothing in exchange may have run before, and handed his bib back.
static bool TakeRuns(CBase& base, int run, const Heirs& heirs, const TimedBibs& bibs, const QStringList& unnamed)
{
    if (heirs.isEmpty()) return true;
    if (!GiveRuns(base.driver, base.GetIdEvenement(), run, heirs)) return false;
    const QStringList takers = heirs.values();
    for (const auto& [owner, taker] : heirs.asKeyValueRange()) {
        const int bib = bibs.value(taker);
        if (owner.startsWith(deletedBoat) && !StoreResult(base, run, {bib, taker})) return false;
        if (!takers.contains(owner) && !unnamed.contains(owner) &&
            !ReturnFormerPassage(base, run, bib, {bibs.value(owner), owner}))
            return false;
    }
    return true;
}

// It wears the bib under which a boat ran before it got its own, unless another one does.
static QString AddUnnamed(CBase& base, const TimedBibs& bibs, int bib)
{
    const auto isWorn = [&] {
        return !bibs.key(bib).isEmpty() || base.driver.SelectInt("Select Count(*) From Resultat" + OfRace(base) +
                                                                 " And Dossard = " + QString::number(bib)) > 0;
    };
    while (isWorn()) bib += aboveAllBibs;
    const Boat boat = MakeUnnamed(base.driver, base.GetIdEvenement(), bib);
    return InsertBoat(base.driver, base.GetIdEvenement(), boat) ? boat.code : QString();
}

static bool HideNumbers(CBase& base)
{
    const QString numbers = OfRace(base) + QString(" And Dossard > %1").arg(aboveAllBibs);
    const auto hide = [&] { return base.driver.Execute("Update Resultat Set Dossard = null" + numbers); };
    return base.driver.SelectInt("Select Count(*) From Resultat" + numbers) == 0 ||
           ChangeBibs(base.driver, base.GetIdEvenement(), hide);
}

// The boat has got its new bib on course.
static bool AreHalves(const Passages& passages, int run, int starter, int finisher)
{
    const auto start = passages.find({run, starter}), finish = passages.find({run, finisher});
    return start != passages.end() && finish != passages.end() && start->second.start > 0 &&
           start->second.finish == 0 && finish->second.start == 0 && finish->second.finish > 0;
}

bool GivenBibs::Store(
    const RanWith& ranWith, const std::function<bool()>& change, const std::function<bool()>& changeRuns) const
{
    if (boats.empty()) return change() && changeRuns();
    Transaction transaction(base.driver);
    const auto unnamed = FreeBibs(base, boats);
    const auto before = ReadTimedBibs(base.driver, base.GetIdEvenement());
    const auto passages = before ? ReadPassages(base, *before) : std::nullopt;
    if (!unnamed || !passages || !change()) return false;
    const auto now = ReadTimedBibs(base.driver, base.GetIdEvenement());
    if (!now) return false;
    QHash<QString, QString> nobodies; // by who has run what is theirs now
    for (int run = GetLastRun(*passages); run > 0; --run) {
        const auto hasRun = [&](const QString& boat) { return passages->contains({run, before->value(boat)}); };
        Heirs heirs;
        for (const Boat& boat : boats) {
            const int runner = FindRunner(*passages, run, boat.bib, *before, *unnamed);
            const QString taker = now->key(boat.bib), owner = before->key(runner);
            if (taker.isEmpty() || owner.isEmpty() || taker == owner) continue;
            const bool isAsked = hasRun(taker) || !unnamed->contains(owner) || owner.startsWith(deletedBoat);
            if (isAsked && !ranWith.contains({run, boat.bib})) continue;
            if (!unnamed->contains(owner) || !AreHalves(*passages, run, before->value(taker), runner))
                heirs.insert(owner, taker);
            else if (!MoveImpulses(base, ReadImpulses(base, run, now->value(owner)), boat.bib) ||
                     !StoreResult(base, run, {boat.bib, taker}))
                return false;
        }
        for (const QString& taker : heirs.values()) {
            if (heirs.contains(taker) || !hasRun(taker)) continue;
            QString& nobody = nobodies[taker];
            if (nobody.isEmpty()) nobody = AddUnnamed(base, *now, before->value(taker));
            if (nobody.isEmpty()) return false;
            heirs.insert(taker, nobody);
        }
        if (!TakeRuns(base, run, heirs, *now, *unnamed)) return false;
    }
    return RemoveUnnamed(base, *unnamed) && HideNumbers(base) && changeRuns() && transaction.Commit();
}

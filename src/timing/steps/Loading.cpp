#include "timing/steps/Loading.h"
#include "core/Number.h"
#include "devices/link/InfoTrameTCPIP.h"
#include "results/KnockOut.h"
#include "results/Progress.h"
#include "results/StartOrder.h"
#include "results/TimedBibs.h"
#include "timing/run/DecidedTimes.h"
#include "timing/run/KeptModes.h"
#include "timing/steps/Intake.h"
#include "timing/steps/Patrol.h"
#include "timing/steps/Proposals.h"
#include "timing/steps/Relinking.h"
#include "timing/steps/ResultEntries.h"
#include "timing/steps/Rounds.h"
#include "timing/Warnings.h"
#include <QScopedValueRollback>
#include <ranges>

namespace {

/// The boats in start order, and the hours that it goes by.
struct StartList {
    std::unique_ptr<CSqlTableChrono> boats;
    CategoryHours hours;
    QStringList moved{}; // categories that have got another hour since
};

// An absence can be noted long before.
bool HasAnyLeft(const TimedRun& run)
{
    return std::ranges::any_of(
        run.GetAll(), [](const Sequence& row) { return row.time > 0 && !row.bib.isEmpty() && !IsOuvreur(row.bib); });
}

QStringList FindMoved(const CategoryHours& before, const CategoryHours& now)
{
    QStringList moved;
    for (const auto& [category, hour] : now.asKeyValueRange())
        if (before.value(category, hour) != hour) moved << category + " " + FormatChrono(hour, "%2hh%2m:%2s");
    moved.sort();
    return moved;
}

// Until a boat has left, an open window follows the list. Then that holds which was posted, whatever other results would
// make of it today; but a category that is put off starts when its new hour says.
StartList ReadStartList(TimedRun& run, int number, bool mayMove = true)
{
    StartList list{
        RunResults::Read(run.base, number, number == 2), ReadCategoryHours(run.base, number).value_or(CategoryHours())};
    const int nbRuns = std::min(list.boats->nbRuns, run.results.All().nbRuns); // a desk may have taken this one away
    if (!run.isOpen || number != run.number || number > nbRuns || (mayMove && !HasAnyLeft(run))) return list;
    if (!mayMove) list.hours = run.categoryHours;
    list.moved = FindMoved(run.categoryHours, list.hours);
    if (list.moved.isEmpty()) run.remaining.KeepOrder(*list.boats);
    else run.remaining.MoveCategories(*list.boats);
    return list;
}

void Take(TimedRun& run, StartList&& list)
{
    if (!list.moved.isEmpty()) run.listener.Log("Heures de départ changées : " + list.moved.join(", "));
    run.categoryHours = std::move(list.hours);
    for (const QString& line : list.boats->lateFinalists)
        if (!run.results.All().lateFinalists.contains(line)) run.listener.Warn(line);
    run.results.Fill(std::move(*list.boats));
}

/// What the database holds of a run. It is read whole before anything in memory gives way to it.
struct StoredRun {
    StoredRun(TimedRun& run, int number)
        : number(number),
          boatsMark(ReadBoatsMark(run.base.driver, run.competition).value_or(0)),
          startList(ReadStartList(run, number)),
          sequences(run.store.Read(number)),
          entries(run.store.ReadEntries(number)),
          lastSeq(run.store.GetLastSeq()),
          ouvreurs(run.ouvreurs.Read(number))
    {}

    int number, boatsMark;
    StartList startList;
    std::vector<Sequence> sequences;
    QHash<QString, Entry> entries;
    int lastSeq;
    CSqlTable ouvreurs;
};

// As after a crash between the two commits of a finish.
void LogMissingTimes(TimedRun& run)
{
    QStringList bibs;
    for (const Sequence& finish : run.GetAll(Channel::Finish))
        if (!IsOuvreur(finish.bib) && BibTime(run, finish.bib).time > 0 &&
            run.results.GetInt(run.results.FindRow(finish.bib), "Tps_chrono", run.number) == ChronoNone)
            bibs << run.GetShown(finish.bib);
    bibs.removeDuplicates();
    if (!bibs.isEmpty()) run.listener.Log("Départ et arrivée sans temps, à re-générer : dossards " + bibs.join(", "));
}

// What was typed at a desk stands in the results alone. What was taken back there, it tells anew once it is linked.
void TakeUpTypedTimes(TimedRun& run)
{
    const CSqlTableChrono& results = run.results.All();
    for (int row = 0, column = results.GetColumnIndex("Dossard"); row < results.GetNbRows(); ++row) {
        const int number = results.GetCellInt(row, column);
        const QString bib = QString::number(number);
        const auto known = run.results.GetTime(number, run.number);
        const qint64 said = run.words.Get(number, LastWords::Time);
        if (!known) continue;
        const BibTime boat(run, bib);
        if (known->manual && known->time != ChronoNone && !(boat.isEntered && boat.time == known->time))
            run.entries.insert(bib, MakeEntry(run, bib, known->time, said > 0 ? run.words.GetAge(said) : 0));
        else if (known->manual != boat.isEntered || (known->time == ChronoNone && boat.time > 0))
            run.words.ForgetTime(number);
    }
}

static bool HasNoted(const TimedRun& run, const QString& bib)
{
    const auto isStatus = [&](Channel end) {
        return std::ranges::any_of(run.GetAll(end),
            [&](const Sequence& row) { return row.time < 0 && (row.bib == bib || row.formerBib == bib); });
    };
    return isStatus(Channel::Start) || isStatus(Channel::Finish);
}

// A stored time or status that no finish here gives is that of another computer, also below what a person decided.
void TakeUpPeerTimes(TimedRun& run)
{
    run.peerTimes.clear();
    if (!run.settings.isClient || run.modes.IsOn(Mode::Relay)) return;
    QSet<int> finished;
    for (const Channel end : {Channel::Start, Channel::Finish}) // or did not start
        for (const Sequence& row : run.GetAll(end))
            if (!row.IsOfPeer() && (end == Channel::Finish || row.time < 0)) finished << LeadingInt(row.bib);
    const CSqlTableChrono& results = run.results.All();
    for (const LastWords::Word& noted : run.words.GetAll({LastWords::Noted})) // below a finish that may be a slip
        if (const QString bib = QString::number(noted.bib);
            noted.value < 0 && finished.contains(noted.bib) && !HasNoted(run, bib))
            SetPeerTime(run, bib, noted.value, run.words.GetAge(noted.hour));
    for (int row = 0, column = results.GetColumnIndex("Dossard"); row < results.GetNbRows(); ++row) {
        const int bib = results.GetCellInt(row, column);
        const EnteredTime stored = run.results.GetTime(bib, run.number).value_or(EnteredTime());
        const LastWords::Word said = run.words.GetMeasured(bib);
        const int measured = stored.manual ? said.value : stored.time;
        if (measured == ChronoNone || finished.contains(bib)) continue;
        SetPeerTime(run, QString::number(bib), measured, said.value == measured ? run.words.GetAge(said.hour) : 0);
    }
}

// With lanes, a row and its twin are one. Whatever was corrected without lanes stands in the twin, which gave the time.
std::vector<Sequence> JoinTwins(const TimingModes& modes, const std::vector<Sequence>& stored)
{
    std::vector<Sequence> rows;
    for (Sequence row : stored) {
        row.twin = modes.GetTwin(row.channel);
        const bool follows = row.twin && !rows.empty() && rows.back().channel == *row.twin &&
                             rows.back().seq == row.FirstSeq() && rows.back().provenance == row.provenance;
        if (follows) {
            row.bib = rows.back().bib;
            row.time = rows.back().time;
            rows.pop_back();
        } else {
            row.twin.reset();
        }
        rows.push_back(row);
    }
    return rows;
}

// In a knock-out a round is ranked by itself.
void FollowRounds(TimedRun& run)
{
    run.results.SortBy(run.modes.IsOn(Mode::KnockOut) || run.number == 1 ? run.number : -1);
    FillLists(run);
}

// As when they came one by one.
void ListPassages(TimedRun& run)
{
    run.finished.Reset(run.results, run.number);
    QStringList bibs = run.entries.keys();
    for (const Sequence& start : run.GetAll(Channel::Start))
        if (start.time < 0) bibs << start.bib;
    for (const Sequence& finish : run.GetAll(Channel::Finish)) bibs << finish.bib;
    for (const QString& bib : bibs)
        if (!bib.isEmpty()) BibTime(run, bib).ListFinish();

    for (const Channel point : {Channel::Inter1, Channel::Inter2})
        for (const Sequence& passage : run.GetAll(point))
            if (!passage.bib.isEmpty()) BibSplit(run, point, passage.bib).List();
    run.finished.UpdateSplits();
}

// Where the run goes on, what was heard, typed and opened in it stays.
void Load(TimedRun& run, StoredRun stored, bool goesOn = false)
{
    run.number = run.base.currentRun = stored.number;
    run.boatsMark = stored.boatsMark;
    run.lastSeq = std::max(stored.lastSeq, run.out.backup.GetLastSeq(run.number));
    Take(run, std::move(stored.startList));
    run.ouvreurs.Table() = stored.ouvreurs;
    run.ouvreurs.Table().SetColumnFormat("Base", run.results.All().GetTimeFormat());
    for (ChannelState& channel : run.channels) {
        channel.sequences.Clear();
        if (!goesOn || !channel.IsTyped()) channel.bibText.clear();
    }
    if (!goesOn) ForgetLastImpulses(run);
    for (const Sequence& row : JoinTwins(run.modes, stored.sequences)) {
        run.Sequences(row.channel).Put(row);
        if (const int sent = row.SentTime()) run.channels[row.channel].heard.insert(sent);
    }
    run.entries = std::move(stored.entries);
    run.words.Load(run.number);
    TakeUpPeerTimes(run);
    TakeUpTypedTimes(run);
    run.toShow = {};
    FollowRounds(run);
    ListPassages(run);
    if (!goesOn && run.modes.IsOn(Mode::AutoStart) && run.remaining.GetNbRows() > 0)
        run.BibText(Channel::Start) = run.channels[Channel::Start].proposedBib = run.remaining.GetBib(0);
    ProposeBibs(run);

    LogMissingTimes(run);
    if (!goesOn) run.listener.RunLoaded();
    ListToBoards(run);
}

// None stands for all.
std::vector<std::optional<Channel>> GetCleared(const TimedRun& run, std::optional<Channel> only)
{
    if (!only) return {only};
    std::vector<std::optional<Channel>> lanes;
    for (Channel channel : allChannels)
        if (run.modes.Times(channel, *only)) lanes.push_back(channel);
    return lanes;
}

bool DeleteTimes(TimedRun& run, std::optional<Channel> only)
{
    const QString ofRace = " Where Code_evenement = " + QString::number(run.competition),
                  number = QString::number(run.number), ofRun = ofRace + " And Code_manche = " + number;
    QStringList statements{"Update Resultat_Manche Set Tps_chrono = null, Modif_manuel = null, Dsq = null, Penalite = "
                           "null, Dossard_porte = null" +
                           ofRun};
    if (run.modes.IsOn(Mode::Relay)) statements << "Update Resultat_Equipe Set Tps_chrono = null, Tps = null" + ofRace;
    if (!only || run.modes.IsOn(Mode::InterTimes)) // with all their impulses the splits go too
        statements << "Update Resultat_Inter Set Tps_chrono = null, Tps = null" + ofRun +
                          " And Code_inter In (1, 2, 1000, 2000)";
    if (run.modes.IsOn(Mode::KnockOut))
        statements << "Delete From Resultat_Parallele" + ofRace + " And Code_tour = " + number;
    const auto clear = [&](std::optional<Channel> channel) { return run.store.Delete(run.number, channel); };
    return std::ranges::all_of(GetCleared(run, only), clear) && run.store.DeleteEntries(run.number) &&
           std::ranges::all_of(
               statements, [&](const QString& statement) { return run.base.driver.Execute(statement); });
}

}

void FillLists(TimedRun& run)
{
    run.onCourse.Reset(run.results);
    for (const Sequence& start : run.GetAll(Channel::Start))
        if (const BibTime boat(run, start.bib); boat.IsOnCourse() && boat.start->seq == start.seq)
            run.onCourse.Put(start, run.GetName(start.bib));

    const CSqlTable& boats = run.results.All();
    run.remaining.beaten = run.modes.IsOn(Mode::KnockOut) ? FindBeaten(run) : QSet<QString>();
    run.remaining.Reset(run.results, run.number);
    for (int row = 0; row < boats.GetNbRows(); ++row)
        if (const BibTime boat(run, run.results.GetBib(row)); boat.left && !boat.start && boat.IsOnCourse())
            run.onCourse.Put(*boat.left, run.GetName(boat.bib));
        else if (!boat.left && boat.time == ChronoNone && run.remaining.Expects(row) &&
                 run.results.GetInt(row, "Tps_chrono", run.number) == ChronoNone) // as of a run begun elsewhere
            run.remaining.Insert(run.remaining.GetNbRows(), boat.bib, row);
}

void ListToBoards(TimedRun& run)
{
    run.boards.OnList(run.onCourse, run.finished, run.results.Ranking(), run.results.All());
}

void ForgetLastImpulses(TimedRun& run)
{
    for (ChannelState& channel : run.channels) channel.heard.clear();
}

static bool Reload(TimedRun& run, const TimingModes& modes, int number, bool goesOn = false)
{
    std::optional<StoredRun> stored;
    const auto read = [&] {
        const QScopedValueRollback kept(run.base.currentRun, number); // the start order is that of this run
        return FitNbRuns(run, number) && MarkKnockOut(run.base, modes.IsOn(Mode::KnockOut)) &&
               (stored.emplace(run, number), true);
    };
    if (!TryTransaction(run.base.driver, read)) return false;
    run.modes = modes;
    Load(run, std::move(*stored), goesOn);
    run.CompleteBackup();
    return true;
}

static bool LoadOther(TimedRun& run, const TimingModes& modes, int number)
{
    const bool wasKnockOut = run.modes.IsOn(Mode::KnockOut);
    if (!Reload(run, modes, number)) return false;
    if (wasKnockOut || modes.IsOn(Mode::KnockOut)) TellKnockOut(run);
    AskForWords(run); // what was said of that run meanwhile; and a desk hears who has started with whom
    return true;
}

// ---- With other computers

static QStringList ListRemaining(const TimedRun& run)
{
    QStringList bibs;
    for (int row = 0; row < run.remaining.GetNbRows(); ++row) bibs << run.remaining.GetBib(row);
    return bibs;
}

// Each slip of the run before can change a reversed one.
static void LogNewList(TimedRun& run)
{
    if (HasAnyLeft(run)) run.listener.Log("La liste de départ a changé.");
    else if (!std::exchange(run.toldList, true))
        run.listener.Log("La liste de départ a changé : les dossards proposés la suivent jusqu'au premier départ.");
}

static bool ReadBoats(TimedRun& run, bool mayMove)
{
    const Reading reading(run.base.driver);
    const auto mark = ReadBoatsMark(run.base.driver, run.competition);
    StartList startList = ReadStartList(run, run.number, mayMove);
    if (!reading.IsWhole()) return false;
    run.boatsMark = *mark;
    Take(run, std::move(startList));
    ListPassages(run);
    const QStringList before = ListRemaining(run);
    FillLists(run);
    if (ListRemaining(run) != before) LogNewList(run);
    ProposeBibs(run);
    FollowTeams(run);
    return true;
}

static QHash<QString, int> GetUntimed(const TimedRun& run) // bibs, by boat
{
    QHash<QString, int> untimed;
    const CSqlTableChrono& boats = run.results.All();
    for (int row = 0; row < boats.GetNbRows(); ++row)
        if (run.results.GetInt(row, "Tps_chrono", run.number) == ChronoNone)
            untimed.insert(boats.GetCell(row, "Code_coureur"), boats.GetCellInt(row, "Dossard"));
    return untimed;
}

// Of a boat that has finished with the bib that it gets only now, no other computer has heard a time. Those of the others
// follow their boats there too: told anew they would arrive crossed while bibs are exchanged.
static void TellFirstTimes(TimedRun& run, const QHash<QString, int>& untimed)
{
    const CSqlTableChrono& boats = run.results.All();
    for (int row = 0; row < boats.GetNbRows(); ++row) {
        const int bib = boats.GetCellInt(row, "Dossard");
        const auto [time, typed] = run.results.GetTime(bib, run.number).value_or(EnteredTime());
        const bool isFirst = time != ChronoNone && untimed.value(boats.GetCell(row, "Code_coureur"), bib) != bib;
        if (isFirst && !BibTime(run, QString::number(bib)).IsTimedElsewhere())
            run.out.SendLogged({run.number, 'A', bib, time, typed ? TypedExtra(0) : 0});
    }
}

static bool FollowMoves(TimedRun& run, const QHash<int, int>& moves)
{
    const QHash<QString, int> untimed = GetUntimed(run);
    if (!Reload(run, run.modes, run.number, true)) return false;
    for (Impulse& impulse : run.pending.all) // what has waited was for who wore that bib then
        if (impulse.hasTakenBib) impulse.row.bib = MovedBib(impulse.row.bib, moves);
    ProposeBibs(run);
    run.out.hasNewBackup = true;
    run.listener.Log("Des dossards ont changé : les temps suivent leurs bateaux.");
    FollowTeams(run);
    if (!RestoreTimes(run)) return false;
    TellFirstTimes(run, untimed);
    return true;
}

// Who had none when the run was read may have got one since, and his impulses with him.
static bool HaveImpulsesMoved(const TimedRun& run, const TimedBibs& unknown)
{
    if (unknown.isEmpty()) return false;
    const QSet<int> bibs(unknown.begin(), unknown.end());
    QHash<int, QString> known;
    for (const ChannelState& channel : run.channels)
        for (const Sequence& row : channel.sequences.GetAll()) known.insert(row.seq, row.bib);
    return std::ranges::any_of(run.store.Read(run.number), [&](const Sequence& row) {
        return bibs.contains(LeadingInt(row.bib)) && known.value(row.seq, row.bib) != row.bib;
    });
}

bool FollowBibs(TimedRun& run)
{
    const BriefWaits brief(run.base.driver);
    const auto mark = ReadBoatsMark(run.base.driver, run.competition);
    if (!mark || *mark == run.boatsMark) return mark.has_value();
    auto bibs = ReadTimedBibs(run.base.driver, run.competition);
    if (!bibs) return false;
    QHash<int, int> moves;
    bool isAnyGone = false;
    const CSqlTableChrono& known = run.results.All();
    for (int row = 0; row < known.GetNbRows(); ++row) {
        const int before = known.GetCellInt(row, "Dossard"), bib = bibs->take(known.GetCell(row, "Code_coureur"));
        isAnyGone |= bib == 0;
        if (bib > 0 && bib != before) moves.insert(before, bib);
    }
    if (!moves.isEmpty() || HaveImpulsesMoved(run, *bibs)) return FollowMoves(run, moves);
    run.boatsMark = *mark;
    return (!isAnyGone && bibs->isEmpty()) || ReadBoats(run, false); // an impulse takes the bib that is shown
}

bool FollowDatabase(TimedRun& run)
{
    return FollowBibs(run) && Change::Commit(run, [&](Change& change) {
        QHash<int, Sequence> known;
        for (const ChannelState& channel : run.channels)
            for (const Sequence& row : channel.sequences.GetAll()) known.insert(row.seq, row);

        const auto isPending = [&](const Sequence& row) { // else that computer took the number first
            return std::ranges::any_of(run.pending.all, [&](const Impulse& each) {
                return each.row.seq == row.seq && each.row.channel == row.channel && each.row.time == row.time;
            });
        };
        const std::vector<Sequence> stored = JoinTwins(run.modes, run.store.Read(run.number));
        for (const Sequence& row : stored | std::views::reverse) // a new start before the one that has lost its bib
            if (known.take(row.seq) != row && !isPending(row)) change.Follow(row);
        for (const Sequence& row : std::as_const(known)) change.Follow(row, true);
    });
}

// What the results say that a person decided, and this window has not heard.
static std::optional<std::map<int, int>> ReadUnheard(TimedRun& run)
{
    const auto decided = ReadDecidedTimes(run.base.driver, run.competition, run.number);
    if (!decided) return {};
    const CSqlTableChrono& results = run.results.All();
    const auto rows = results.GetRowsByCode();
    std::map<int, int> unheard; // times by bib
    for (const auto& [boat, time] : decided->asKeyValueRange()) {
        const int bib = results.GetCellInt(rows.value(boat, -1), "Dossard");
        const BibTime known(run, QString::number(bib));
        if (bib > 0 && !(known.isEntered && known.time == time)) unheard[bib] = time;
    }
    return unheard;
}

// What a desk on the same database has decided, it tells the others itself. What was pasted nobody has said: it counts as if
// it were typed here now.
static bool TakeUpDecided(TimedRun& run)
{
    if (run.modes.IsOn(Mode::Relay)) return true;
    const auto unheard = ReadUnheard(run);
    return unheard && std::ranges::all_of(*unheard, [&run](const auto& each) {
        const auto& [bib, time] = each;
        const LastWords::Word said = run.words.ReadLast(bib, LastWords::Time);
        if (said.value != time) return EnterTime(run, QString::number(bib), time);
        const QScopedValueRollback mute(run.out.isMute, true);
        return LearnDecision(run, bib, time, run.words.GetAge(said.hour));
    });
}

void FollowRegistration(TimedRun& run)
{
    if (FollowBibs(run) && TakeUpDecided(run)) ReadBoats(run, true);
}

// The results have columns for each of them, and keep those of this run as long as it is timed.
static bool HaveRunsOrGatesChanged(const TimedRun& run)
{
    const CSqlTable& known = *run.base.GetTable("Epreuve");
    const auto now = run.base.driver.SelectTable(
        QString("Select Nombre_de_manche, Nombre_de_penalite From Epreuve Where Id = %1 And Nombre_de_manche >= %2")
            .arg(run.base.GetIdEpreuve())
            .arg(run.number));
    const auto isOther = [&](const char* column) { return now->GetCellInt(0, column) != known.GetCellInt(0, column); };
    return now && now->GetNbRows() > 0 && (isOther("Nombre_de_manche") || isOther("Nombre_de_penalite"));
}

static bool HaveHoursChanged(TimedRun& run)
{
    const auto hours = ReadCategoryHours(run.base, run.number);
    if (!hours) return false;
    const bool haveMoved = !FindMoved(run.categoryHours, *hours).isEmpty();
    if (!haveMoved) run.categoryHours = *hours; // perhaps of a new one
    return haveMoved;
}

// What a desk changes in a common database reaches a window that stays in front.
static void FollowStartList(TimedRun& run)
{
    if (run.HoldsImpulses() || !run.pending.all.empty() || run.base.driver.GetTransactionLevel() > 0) return;
    const BriefWaits brief(run.base.driver);
    std::vector<Channel> emptied; // by a person, as before a test of the cell
    std::ranges::copy_if(allChannels, std::back_inserter(emptied), [&](Channel channel) {
        return run.BibText(channel).trimmed().isEmpty() && !FindNext(run, channel).isEmpty();
    });
    if (FollowBibs(run) && TakeUpDecided(run) &&
        (!HasAnyLeft(run) || HaveHoursChanged(run) || HaveRunsOrGatesChanged(run)))
        ReadBoats(run, true);
    for (const Channel channel : emptied) run.BibText(channel).clear();
}

static void KeepFollowing(TimedRun& run)
{
    const auto follow = [&run] {
        FollowStartList(run);
        KeepFollowing(run);
    };
    run.work.Later(follow, run.settings.followsEvery);
}

// ---- Opening and closing

// Its impulses may be in the file alone, or on another computer that has told only the times.
static bool HasBegun(const TimedRun& run, const StoredRun& stored)
{
    return !stored.sequences.empty() || run.out.backup.GetLastSeq(run.number) > 0 ||
           HasBegun(*stored.startList.boats, run.number);
}

QString OpenRun(TimedRun& run)
{
    const Reading reading(run.base.driver);
    run.base.InitCurrentEvent();
    run.nbGivenRuns = run.base.nbRuns;
    StoredRun stored(run, run.number);
    run.base.LoadEventTable("Medaille", -1, " Order By Ordre");
    if (!reading.IsWhole()) return DescribeNotOpened(run.base);
    const CSqlTableChrono& boats = *stored.startList.boats;
    const QString warnings = Abridged(boats.warnings);
    if (boats.sharesBibs || (!warnings.isEmpty() && boats.GetNbRows() == 0)) return warnings;

    run.out.OpenBackup(FileOwner(run.base));
    if (HasBegun(run, stored)) TakeUpModes(run);
    if (IsKnockOut(run.base)) run.modes.Set(Mode::KnockOut, true);
    Load(run, std::move(stored));
    if (!reading.IsWhole()) return DescribeNotOpened(run.base);
    run.isOpen = true;
    run.CompleteBackup();
    run.out.Send({run.number, 'o', 1, 1, 1}, QString("Reseau : Envoi %1 %2 (o)").arg(run.competition).arg(run.number));
    if (run.modes.IsOn(Mode::KnockOut)) TellKnockOut(run);
    FollowTeams(run);
    TakeUpPending(run);
    KeepFollowing(run);
    if (!warnings.isEmpty()) run.out.TellFailure(warnings + "\n\nLes autres bateaux peuvent partir.");
    return {};
}

void CloseRun(TimedRun& run)
{
    if (!CatchUp(run)) run.pending.KeepInFile(); // a last try for those that it had no room for
    FitNbRuns(run, run.ownNumber);
    run.out.Send({run.number, 'o', -1, -1, -1});
}

// ---- Loading anew

// What was noted at the other end of the course: an absence has no finish to lose, nor an abandon a start.
static bool KeepStatuses(TimedRun& run, Channel cleared, const QHash<QString, Entry>& entries)
{
    return Change::Commit(run, [&](Change& change) {
        for (Channel end : {Channel::Start, Channel::Finish})
            for (const Sequence& row : run.GetAll(end))
                if (row.time < 0) change.Retime(end, row.bib);
        for (const auto& [bib, entry] : entries.asKeyValueRange())
            if (cleared == Channel::Finish && entry.time == ChronoAbsent)
                change.Enter(bib, Entry{entry.time, entry.seq, entry.hour}, run.words.Now());
    });
}

int CountCleared(const TimedRun& run)
{
    const CSqlTableChrono& boats = run.results.All();
    const int time = boats.GetRunColumn("Tps_chrono", run.number), gates = boats.GetRunColumn("Penalite", run.number);
    int count = 0;
    for (int row = 0; row < boats.GetNbRows(); ++row)
        count += boats.GetCellInt(row, time) != ChronoNone || !boats.GetCell(row, gates).trimmed().isEmpty() ||
                 run.LinkedTo(Channel::Start, run.results.GetBib(row)).has_value();
    return count;
}

bool ClearRun(TimedRun& run, std::optional<Channel> only)
{
    const QHash<QString, Entry> before = run.entries;
    const auto clock = std::tuple(run.hourSet, run.isHourDoubtful, run.clock, run.words.ahead);
    if (!only) ForgetClock(run);
    std::optional<StoredRun> stored;
    const auto clear = [&] {
        if (run.words.FollowClock() && DeleteTimes(run, only) && run.words.StoreClear())
            stored.emplace(run, run.number);
        return stored.has_value();
    };
    if (!TryTransaction(run.base.driver, clear))
        return std::tie(run.hourSet, run.isHourDoubtful, run.clock, run.words.ahead) = clock, false;
    for (const auto& [bib, entry] : run.entries.asKeyValueRange())
        if (!entry.isStored) run.out.backup.AddEntry(run.number, bib, entry); // a desk's, which goes with the results
    for (const auto& channel : GetCleared(run, only)) run.out.backup.AddClear(run.number, channel);
    run.out.SyncBackup();
    Load(run, std::move(*stored));
    run.out.SendLogged({run.number, LateFrame::Cleared, 0, 1});
    if (only) run.Store([=, &run] { return KeepStatuses(run, *only, before); });
    return true;
}

void LogEntries(TimedRun& run)
{
    QStringList bibs;
    for (const auto& [bib, entry] : run.entries.asKeyValueRange())
        if (BibTime(run, bib).isEntered) bibs << run.GetShown(bib);
    std::ranges::sort(bibs, {}, [](const QString& bib) { return std::pair(LeadingInt(bib), bib); });
    if (!bibs.isEmpty()) run.listener.Log("Saisis à la main, et gardés : dossards " + bibs.join(", "));
}

bool RegenerateNetTimes(TimedRun& run)
{
    if (!Change::Commit(run, &Change::RetimeAll)) return false;
    LogEntries(run);
    return true;
}

bool SetLoadedMode(TimedRun& run, Mode mode, bool isOn)
{
    TimingModes modes = run.modes;
    modes.Set(mode, isOn);
    const int number = mode == Mode::KnockOut && !isOn ? run.ownNumber : run.number;
    return LoadOther(run, modes, number);
}

bool SetLoadedModes(TimedRun& run, const TimingModes& modes)
{
    return modes == run.modes || LoadOther(run, modes, run.number);
}

bool SetRound(TimedRun& run, int round) { return round == run.number || LoadOther(run, run.modes, round); }

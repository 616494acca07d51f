#include "timing/steps/Keys.h"
#include "timing/impulses/Limits.h"
#include "timing/impulses/NetTime.h"
#include "timing/steps/Duplication.h"
#include "timing/steps/Proposals.h"
#include <ranges>

// Several keys may wait when the device tells: whose is an impulse? Each way needs more guesses than the one before, and is
// asked only when that has no answer:
//   1. An hour that was typed for each boat tells by itself, in whatever order these were typed.
//   2. MatchAtOnce: each key was pressed with its boat, before the next one came.
//   3. MatchInOrder: the keys come in the order of the boats, and who has none is one who was expected there.
//   4. FindNearest: as many keys as possible have an impulse, and then the nearest.

// ---- The key comes after the device

// What only a hand has noted is no boat that the device has heard as well.
static std::optional<Sequence> FindLastPassage(TimedRun& run, Channel channel)
{
    const auto isHeard = [](const Sequence& row) { return row.time > 0 && !row.HasTypedHour(); };
    for (const Impulse& impulse : run.pending.all | std::views::reverse)
        if (impulse.row.channel == channel && !impulse.row.bib.isEmpty() && isHeard(impulse.row)) return impulse.row;
    const CSqlTableHeureChrono& rows = run.Sequences(channel);
    int last = rows.FindLastWithBib(rows.GetNbRows());
    while (last >= 0 && !isHeard(rows.At(last))) last = rows.FindLastWithBib(last);
    return last < 0 ? std::nullopt : std::optional(rows.At(last));
}

// What a person has typed meanwhile is another boat.
static std::optional<Sequence> FindHeard(TimedRun& run, const Sequence& key)
{
    if (run.isDeviceLost || run.channels[key.channel].IsTyped()) return {};
    const auto last = FindLastPassage(run, key.channel);
    return last && AreOnePassage(key, *last) ? last : std::nullopt;
}

// ---- The device comes after the key

struct Heard {
    Sequence row;
    std::optional<int> lateness; // so much later than usual, when that is known
    bool IsLate(bool whenUnknown) const { return lateness ? *lateness > tellsLate : whenUnknown; }
};

static int GetError(const Sequence& key, const Sequence& row) { return std::abs(TimeBetween(row.time, key.time)); }

// Until the hour of the device was known, keys had that of the computer, which is a little off. Whoever has typed the bib of
// his key means that boat alone: what the device tells right behind it is the next one.
static int GetEarliest(const Sequence& key, const Heard& impulse)
{
    const bool isTyped = key.provenance == Provenance::Manual && !key.isProposed;
    if (isTyped && !impulse.IsLate(true)) return 0;
    return -(impulse.lateness ? keyEarly : betweenClocks);
}

// A little early, or at any time until the device told of the boat: only then does it count against what is typed.
static bool IsPressedFor(const TimedRun& run, const Sequence& key, const Heard& impulse)
{
    const int lag = TimeBetween(impulse.row.time, key.Pressed());
    const bool isAnyTime = impulse.IsLate(false) && !key.HasTypedHour();
    return lag >= GetEarliest(key, impulse) && (lag <= keyLate || isAnyTime) &&
           (lag > 0 || !run.channels[key.channel].IsTyped());
}

// An hour that was typed tells more, but may be a slip of a digit.
static bool IsFor(const TimedRun& run, const Sequence& key, const Heard& impulse)
{
    if (!key.HasTypedHour()) return IsPressedFor(run, key, impulse);
    return impulse.IsLate(true) && (GetError(key, impulse.row) < slipInHour || IsPressedFor(run, key, impulse));
}

// The device has told of its boat, perhaps of the very hour that was typed, in hundredths.
static bool IsHeard(TimedRun& run, const Sequence& key)
{
    const std::set<int>& heard = run.channels[key.channel].heard;
    const auto same = heard.upper_bound(key.sent - hundredth);
    if (key.sent > 0 && same != heard.end() && *same < key.sent + hundredth) return true;
    return std::ranges::any_of(
        run.pending.all, [&](const Impulse& impulse) { return impulse.keySeq > 0 && impulse.keySeq == key.seq; });
}

// The first impulse that a new window hears may be an old one, which shows by its hour. Else a key that was pressed some
// seconds before it is that of a boat which the device has missed.
static bool IsOfBoatBefore(const TimedRun& run, const Sequence& key, const Heard& first)
{
    const int computer = run.clock.Now() - run.clock.GetOffset();
    const bool isNow =
        !run.wasDeviceLost && !first.lateness && std::abs(TimeBetween(first.row.time, computer)) <= betweenClocks;
    return isNow && TimeBetween(key.Pressed(), first.row.time) > keyEarly;
}

// Each may be for one of the impulses, and has none yet.
static std::vector<Sequence> FindKeys(TimedRun& run, const std::vector<Heard>& impulses)
{
    const Channel channel = impulses.front().row.channel;
    std::vector<Sequence> keys = run.Sequences(channel).GetAll();
    for (const Impulse& impulse : run.pending.all)
        if (impulse.row.channel == channel) keys.push_back(impulse.row);
    std::erase_if(keys, [&](const Sequence& key) {
        const auto isFor = [&](const Heard& impulse) { return IsFor(run, key, impulse); };
        return !key.IsByHand() || key.time <= 0 || IsOfBoatBefore(run, key, impulses.front()) ||
               std::ranges::none_of(impulses, isFor) || (key.bib.isEmpty() && !FindGun(run, key.seq)) ||
               IsHeard(run, key);
    });
    return keys;
}

// True when it is known that the boat of the key comes before the other one, false after it.
static std::optional<bool> IsExpectedBefore(TimedRun& run, const Sequence& key, const QString& other)
{
    if (key.bib.isEmpty() || other.isEmpty()) return {};
    if (key.Timed() == Channel::Start) return run.results.FindRow(key.bib) < run.results.FindRow(other);
    const auto start = run.LinkedTo(Channel::Start, key.bib), ofOther = run.LinkedTo(Channel::Start, other);
    if (!start || !ofOther || start->time == ofOther->time) return {};
    return TimeBetween(start->time, ofOther->time) > 0;
}

using Match = std::vector<const Sequence*>; // the key of each impulse, or none

// Each key was pressed soon after an impulse and before the next one.
static std::optional<Match> MatchAtOnce(const std::vector<Heard>& impulses, const std::vector<Sequence>& keys)
{
    Match matched(impulses.size());
    for (const Sequence& key : keys) {
        const auto lag = [&](const Heard& impulse) { return TimeBetween(impulse.row.time, key.Pressed()); };
        const auto next = std::ranges::find_if(impulses, [&](const Heard& impulse) { return lag(impulse) < 0; });
        const bool isEarly = next != impulses.end() && lag(*next) >= -keyEarly,
                   isSoon = next != impulses.begin() && lag(*std::prev(next)) <= keyPrompt;
        if (isEarly == isSoon || key.HasTypedHour()) return {}; // it may be of either, or is of neither
        const Sequence*& own = matched[size_t(next - impulses.begin()) - isSoon];
        if (std::exchange(own, &key)) return {};
    }
    return matched;
}

// Who was not entered is one of those who were expected next. None: the keys do not fit that order.
static std::optional<Match> MatchInOrder(
    TimedRun& run, const std::vector<Heard>& impulses, const std::vector<Sequence>& keys)
{
    if (keys.size() > impulses.size()) return {};
    Match matched;
    QStringList others;
    size_t nbOthers = impulses.size() - keys.size();
    for (auto key = keys.begin(); const Heard& impulse : impulses) {
        const QString other = nbOthers > 0 ? FindNext(run, impulse.row.channel, others) : QString();
        const bool mayBeEither = nbOthers > 0 && key != keys.end();
        const auto isOfKey = mayBeEither ? IsExpectedBefore(run, *key, other) : std::optional(nbOthers == 0);
        if (!isOfKey || (*isOfKey && !IsFor(run, *key, impulse))) return {};
        matched.push_back(*isOfKey ? &*key++ : nullptr);
        if (*isOfKey) continue;
        others << other;
        --nbOthers;
    }
    return matched;
}

struct Nearest {
    std::pair<int, qint64> score; // the pairs, and how near they are
    std::optional<Sequence> keyOfFirst{};
    bool IsPrompt() const { return -score.second <= qint64(sameHour) * score.first; } // each key came with its boat
};

// As many as possible have their impulse, in their order, and then the nearest one.
static Nearest FindNearest(const TimedRun& run, const std::vector<Heard>& impulses, const std::vector<Sequence>& keys)
{
    std::vector<decltype(Nearest::score)> best(keys.size() + 1), ofOthers;
    for (const Heard& impulse : impulses | std::views::reverse) {
        ofOthers = best;
        for (size_t i = keys.size(); i-- > 0;) {
            best[i] = std::max(ofOthers[i], best[i + 1]);
            const auto& [nbPairs, nearness] = ofOthers[i + 1];
            if (!IsFor(run, keys[i], impulse)) continue;
            const int lag = std::abs(TimeBetween(impulse.row.time, keys[i].Pressed()));
            best[i] = std::max(best[i], {nbPairs + 1, nearness - std::min(lag, GetError(keys[i], impulse.row))});
        }
    }
    for (size_t i = 0; i < keys.size() && best[i] != ofOthers[i]; ++i)
        if (best[i] != best[i + 1]) return {best.front(), keys[i]};
    return {best.front()};
}

static std::optional<Sequence> FindKey(TimedRun& run, const Sequence& row)
{
    std::vector<Heard> impulses{{row, run.clock.GetLateness(row.time)}};
    for (const Impulse& other : run.pending.all)
        if (!other.hasTakenBib && other.row.channel == row.channel && other.row.bib.isEmpty() && !other.row.IsByHand())
            impulses.push_back({other.row, run.clock.GetLateness(other.row.time)});
    const std::vector<Sequence> keys = FindKeys(run, impulses);
    if (keys.empty()) return {};
    if (std::ranges::all_of(keys, &Sequence::HasTypedHour)) { // who types them may press the keys in any order
        std::vector<Sequence> byHour = keys;
        std::ranges::stable_sort(byHour, {}, &Sequence::time);
        if (const Nearest typed = FindNearest(run, impulses, byHour); typed.IsPrompt()) return typed.keyOfFirst;
    }
    auto matched = MatchAtOnce(impulses, keys);
    if (!matched) matched = MatchInOrder(run, impulses, keys);
    if (!matched) return FindNearest(run, impulses, keys).keyOfFirst;
    return matched->front() ? std::optional(*matched->front()) : std::nullopt;
}

bool HasKey(TimedRun& run, const Sequence& row)
{
    return !FindKeys(run, {{row, run.clock.GetLateness(row.time)}}).empty();
}

// ---- Either

// The key may have been pressed a little early all the same, and then every boat behind would have the hour of another.
static void LogNextBoat(TimedRun& run, const Sequence& row)
{
    const CSqlTableHeureChrono& rows = run.Sequences(row.channel);
    const Sequence key = rows.GetNbRows() > 0 ? rows.At(rows.GetNbRows() - 1) : Sequence();
    const bool isTyped = key.provenance == Provenance::Manual && !key.isProposed && !key.bib.isEmpty();
    if (!isTyped || !AreOnePassage(key, row) || TimeBetween(key.time, row.time) < 0) return;
    run.listener.Log(QString("%1 de %2 : c'est sans doute le bateau qui suit le dossard %3, pris à la main, à vérifier")
            .arg(channelNames[row.channel].title, FormatChrono(row.time, sequenceTimeFormat), key.bib));
}

std::optional<Sequence> FindSamePassage(TimedRun& run, const Sequence& row)
{
    if (!row.bib.isEmpty() || row.time <= 0 || run.GetLight(row.channel) == Light::WithoutBib) return {};
    if (row.IsByHand()) return FindHeard(run, row);
    const bool isOfDevice = row.provenance == Provenance::Device || row.provenance == Provenance::Peer;
    const auto key = isOfDevice ? FindKey(run, row) : std::nullopt;
    if (isOfDevice && !key) LogNextBoat(run, row);
    return key;
}

// So far beside that of the device it is a person's decision.
static bool KeepsHour(const Sequence& key, const Sequence& row)
{
    return key.HasTypedHour() && GetError(key, row) >= sameHour;
}

void ShareBib(TimedRun& run, Impulse& impulse, const Sequence& known)
{
    Sequence& row = impulse.row;
    const QString hour = FormatChrono(row.time, sequenceTimeFormat),
                  bib = known.bib.isEmpty() ? known.formerBib : known.bib;
    const char* what = "sans dossard, car c'est sans doute encore le dossard %1, qui vient de passer";
    if (!row.IsByHand()) {
        impulse.keySeq = known.seq;
        const bool isGun = FindGun(run, known.seq).has_value(), keepsHour = KeepsHour(known, row);
        (isGun || keepsHour ? row.formerBib : row.bib) = bib;
        what = keepsHour ? "sans dossard, car c'est sans doute le dossard %1, qui garde l'heure tapée"
               : isGun   ? "c'est sans doute celui du dossard %1, et tous ceux qui sont partis avec lui ont cette heure"
                         : "c'est sans doute le dossard %1, qui vient de passer";
    }
    run.listener.Log(
        QString("%1 de %2 : %3, à vérifier").arg(channelNames[row.channel].title, hour, QString(what).arg(bib)));
}

bool TakeOverKey(TimedRun& run, Change& change, const Impulse& impulse)
{
    auto key = run.WithSeq(impulse.keySeq), row = run.WithSeq(impulse.row.seq);
    if (!key || !row) return false;
    if (!row->bib.isEmpty()) {
        // What was a slip for the key is one for the device, and goes back to whose it was before. A typed hour is no slip.
        if (row->takenFrom == key->seq && !key->HasTypedHour()) row->takenFrom = key->takenFrom;
        return change.Put(*row), false;
    }
    const bool keepsHour = KeepsHour(*key, *row);
    key->sent = row->time;
    change.Put(*key);
    if (!keepsHour) MoveWave(run, change, key->time, row->time);
    return true;
}

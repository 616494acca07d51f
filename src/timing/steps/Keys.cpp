#include "timing/steps/Keys.h"
#include "timing/impulses/NetTime.h"
#include "timing/steps/Duplication.h"
#include "timing/steps/Proposals.h"
#include <ranges>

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

// Pressed a little early, or at any time until the device told of the boat: only then does it count against what is typed.
// An hour that was typed instead may be a little off.
static bool MayBeFor(const TimedRun& run, const Sequence& key, const Sequence& row, std::optional<int> told)
{
    constexpr int usual = 5000, late = 1000, slip = 1000;
    const int lag = TimeBetween(row.time, key.time);
    if (key.sent > 0) return told.value_or(late) >= late && std::abs(lag) < slip;
    return AreOnePassage(key, row, std::max(usual, told.value_or(0))) &&
           (lag > 0 || !run.channels[row.channel].IsTyped());
}

// The device has told of the very hour that was typed, or of the gun whose wave has its hour since.
static bool IsTold(TimedRun& run, const Sequence& key)
{
    constexpr int hundredth = 10;
    const ChannelState& channel = run.channels[key.channel];
    if (key.sent > 0) {
        const auto same = channel.heard.lower_bound(key.time);
        if (same != channel.heard.end() && *same < key.time + hundredth) return true;
    } else if (key.bib.isEmpty() && channel.sequences.SentAt(key.time)) {
        return true;
    }
    return std::ranges::any_of(
        run.pending.all, [&](const Impulse& impulse) { return impulse.keySeq > 0 && impulse.keySeq == key.seq; });
}

// Of which it has not told.
static std::vector<Sequence> FindKeys(TimedRun& run, const Sequence& row)
{
    const CSqlTableHeureChrono& rows = run.Sequences(row.channel);
    const int farthest = std::max(10000, TimeBetween(row.time, run.clock.Now()));
    std::vector<Sequence> keys = rows.WithTime(row.time, farthest);
    for (const Impulse& impulse : run.pending.all)
        if (impulse.row.channel == row.channel) keys.push_back(impulse.row);
    std::erase_if(keys, [&](const Sequence& key) {
        return !key.IsByHand() || (key.bib.isEmpty() && !FindGun(run, key.seq)) || IsTold(run, key);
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

// Who was not entered is one of those who were expected next. None: the keys do not fit that order.
static std::optional<std::vector<const Sequence*>> MatchInOrder(
    TimedRun& run, const std::vector<Sequence>& impulses, const std::vector<Sequence>& keys)
{
    if (keys.size() > impulses.size()) return {};
    std::vector<const Sequence*> matched;
    QStringList others;
    size_t nbOthers = impulses.size() - keys.size();
    for (auto key = keys.begin(); const Sequence& impulse : impulses) {
        const QString other = nbOthers > 0 ? FindNext(run, impulse.channel, others) : QString();
        const bool mayBeEither = nbOthers > 0 && key != keys.end();
        const auto isOfKey = mayBeEither ? IsExpectedBefore(run, *key, other) : std::optional(nbOthers == 0);
        if (!isOfKey || (*isOfKey && !MayBeFor(run, *key, impulse, run.clock.GetLateness(impulse.time)))) return {};
        matched.push_back(*isOfKey ? &*key++ : nullptr);
        if (*isOfKey) continue;
        others << other;
        --nbOthers;
    }
    return matched;
}

struct Nearest {
    std::optional<Sequence> keyOfFirst;
    bool isPrompt; // each key came with its boat, and so there is no doubt
};

// As many as possible have their impulse, in their order, and then the nearest one.
static Nearest FindNearest(
    const TimedRun& run, const std::vector<Sequence>& impulses, const std::vector<Sequence>& keys)
{
    constexpr int prompt = 1000;
    using Score = std::pair<int, qint64>; // the pairs, and how near they are
    std::vector<Score> best(keys.size() + 1), ofOthers;
    for (const Sequence& impulse : impulses | std::views::reverse) {
        ofOthers = best;
        const auto told = run.clock.GetLateness(impulse.time);
        for (size_t i = keys.size(); i-- > 0;) {
            best[i] = std::max(ofOthers[i], best[i + 1]);
            const auto& [nbPairs, nearness] = ofOthers[i + 1];
            if (MayBeFor(run, keys[i], impulse, told))
                best[i] =
                    std::max(best[i], {nbPairs + 1, nearness - std::abs(TimeBetween(impulse.time, keys[i].time))});
        }
    }
    const bool isPrompt = -best.front().second <= qint64(prompt) * best.front().first;
    for (size_t i = 0; i < keys.size() && best[i] != ofOthers[i]; ++i)
        if (best[i] != best[i + 1]) return {keys[i], isPrompt};
    return {{}, isPrompt};
}

static std::optional<Sequence> FindKey(TimedRun& run, const Sequence& row)
{
    const std::vector<Sequence> keys = FindKeys(run, row);
    if (keys.empty()) return {};
    std::vector<Sequence> impulses{row};
    for (const Impulse& other : run.pending.all)
        if (!other.hasTakenBib && other.row.channel == row.channel && other.row.bib.isEmpty() && !other.row.IsByHand())
            impulses.push_back(other.row);
    const Nearest nearest = FindNearest(run, impulses, keys);
    const auto matched = nearest.isPrompt ? std::nullopt : MatchInOrder(run, impulses, keys);
    if (!matched) return nearest.keyOfFirst;
    return matched->front() ? std::optional(*matched->front()) : std::nullopt;
}

bool HasKey(TimedRun& run, const Sequence& row)
{
    const auto told = run.clock.GetLateness(row.time);
    return std::ranges::any_of(FindKeys(run, row), [&](const Sequence& key) { return MayBeFor(run, key, row, told); });
}

// ---- Either

std::optional<Sequence> FindSamePassage(TimedRun& run, const Sequence& row)
{
    if (!row.bib.isEmpty() || run.GetLight(row.channel) == Light::WithoutBib) return {};
    return row.IsByHand() ? FindHeard(run, row) : FindKey(run, row);
}

void ShareBib(TimedRun& run, Impulse& impulse, const Sequence& known)
{
    Sequence& row = impulse.row;
    const QString hour = FormatChrono(row.time, sequenceTimeFormat),
                  bib = known.bib.isEmpty() ? known.formerBib : known.bib;
    const char* what = "sans dossard, car c'est sans doute encore le dossard %1, qui vient de passer";
    if (!row.IsByHand()) {
        impulse.keySeq = known.seq;
        const bool isGun = FindGun(run, known.seq).has_value();
        (isGun ? row.formerBib : row.bib) = bib;
        what = isGun ? "c'est sans doute celui du dossard %1, et tous ceux qui sont partis avec lui ont cette heure"
                     : "c'est sans doute le dossard %1, qui vient de passer";
    }
    run.listener.Log(
        QString("%1 de %2 : %3, à vérifier").arg(channelNames[row.channel].title, hour, QString(what).arg(bib)));
}

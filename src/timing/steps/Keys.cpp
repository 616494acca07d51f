#include "timing/steps/Keys.h"
#include "timing/impulses/NetTime.h"
#include "timing/steps/Duplication.h"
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

// A little early, or at any time until the device told of the boat. Only then does it count against what is typed.
static bool MayBeFor(const TimedRun& run, const Sequence& key, const Sequence& row)
{
    constexpr int usual = 5000;
    const int told = TimeBetween(row.time, run.clock.Now());
    return AreOnePassage(key, row, std::max(usual, told)) &&
           (TimeBetween(row.time, key.time) > 0 || !run.channels[row.channel].IsTyped());
}

// Of which the device has not told.
static std::vector<Sequence> FindKeys(TimedRun& run, const Sequence& row)
{
    const CSqlTableHeureChrono& rows = run.Sequences(row.channel);
    const int farthest = std::max(10000, TimeBetween(row.time, run.clock.Now()));
    std::vector<Sequence> keys = rows.WithTime(row.time, farthest);
    for (const Impulse& impulse : run.pending.all)
        if (impulse.row.channel == row.channel) keys.push_back(impulse.row);
    std::erase_if(keys, [&](const Sequence& key) {
        const bool isTold = std::ranges::any_of(
            run.pending.all, [&](const Impulse& impulse) { return impulse.keySeq > 0 && impulse.keySeq == key.seq; });
        const bool hasBoats = !key.bib.isEmpty() || (FindGun(run, key.seq) && !rows.SentAt(key.time));
        return !key.IsByHand() || key.SentTime() > 0 || isTold || !hasBoats;
    });
    return keys;
}

// They follow each other as the boats did. As many as possible have their impulse, and then the nearest one.
static std::optional<Sequence> FindKeyOfFirst(
    const TimedRun& run, const std::vector<Sequence>& impulses, const std::vector<Sequence>& keys)
{
    using Score = std::pair<int, qint64>; // the pairs, and how near they are
    std::vector<Score> best(keys.size() + 1), ofOthers;
    for (const Sequence& impulse : impulses | std::views::reverse) {
        ofOthers = best;
        for (size_t i = keys.size(); i-- > 0;) {
            best[i] = std::max(ofOthers[i], best[i + 1]);
            const auto& [nbPairs, nearness] = ofOthers[i + 1];
            if (MayBeFor(run, keys[i], impulse))
                best[i] =
                    std::max(best[i], {nbPairs + 1, nearness - std::abs(TimeBetween(impulse.time, keys[i].time))});
        }
    }
    for (size_t i = 0; i < keys.size() && best[i] != ofOthers[i]; ++i)
        if (best[i] != best[i + 1]) return keys[i];
    return {};
}

static std::optional<Sequence> FindKey(TimedRun& run, const Sequence& row)
{
    const std::vector<Sequence> keys = FindKeys(run, row);
    if (keys.empty()) return {};
    std::vector<Sequence> impulses{row};
    for (const Impulse& other : run.pending.all)
        if (!other.hasTakenBib && other.row.channel == row.channel && other.row.bib.isEmpty() && !other.row.IsByHand())
            impulses.push_back(other.row);
    return FindKeyOfFirst(run, impulses, keys);
}

bool HasKey(TimedRun& run, const Sequence& row)
{
    return std::ranges::any_of(FindKeys(run, row), [&](const Sequence& key) { return MayBeFor(run, key, row); });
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

#include "timing/steps/Restarts.h"
#include "core/Number.h"
#include "results/Penalties.h"
#include "timing/impulses/Limits.h"
#include "timing/impulses/NetTime.h"
#include "timing/run/Judgements.h"
#include "timing/steps/Patrol.h"
#include "timing/Warnings.h"

// A planned hour is no attempt.
static bool IsAttempt(const Sequence& row)
{
    return row.Timed() == Channel::Start && row.time > 0 && row.provenance != Provenance::Theoretical;
}

// The same start may have been noted twice: by the device, and by hand.
static bool IsAnother(const Sequence& former, const Sequence& start)
{
    return IsAttempt(former) && IsAttempt(start) && TimeBetween(former.time, start.time) > newStart;
}

void Restarts::Add(const Sequence& former, const Sequence& start, bool isTrue)
{
    const bool isKnown = run.results.FindRow(start.bib) >= 0 && run.number <= run.results.All().nbRuns;
    if (isKnown && IsAnother(former, start) && !IsOtherBoat(run, start, former))
        all.push_back({LeadingInt(start.bib), former.time, start.time, isTrue, start.IsOfPeer()});
}

void Restarts::TakeBib(const Sequence& former, const Sequence& start)
{
    Add(former, start, true);
    if (TimeBetween(former.time, start.time) >= 0) return;
    GiveBack(start, former);                                                        // it was another boat's
    if (const auto first = run.WithSeq(former.takenFrom)) Add(*first, start, true); // it has started again, but earlier
}

void Restarts::GiveBack(const Sequence& former, const Sequence& start) { Add(former, start, false); }

void Restarts::Move(const Sequence& former, const Sequence& before, const Sequence& start)
{
    if (IsAnother(former, before) && !IsAnother(former, start)) GiveBack(former, before);
    else TakeBib(former, start);
}

// When a run is rebuilt, the hour of the device may not be known yet. What was said of these starts as they happened stands.
void Restarts::FindHours(const std::vector<int>& bibs, bool isReplay)
{
    std::map<std::pair<int, int>, qint64> said; // by bib and former start
    if (isReplay)
        for (const auto& [bib, subject, hour, formerStart] :
            run.words.Read(bibs).value_or(std::vector<LastWords::Word>()))
            if (subject == LastWords::Start) said[{bib, formerStart}] = hour;
    for (OfBoat& each : all) {
        const auto known = said.find({each.bib, each.formerStart});
        each.hour = known != said.end() ? known->second : run.GetHour(each.start);
    }
}

bool Restarts::Store(bool isReplay)
{
    if (all.empty()) return true;
    std::vector<int> bibs;
    for (const OfBoat& each : all) bibs.push_back(each.bib);
    FindHours(bibs, isReplay);
    Judgements judgements(run.words, bibs);
    for (OfBoat& each : all) {
        const CSqlTableChrono& results = run.results.All();
        const BoatRun known = GetBoatRun(results, results.FindRowByBib(each.bib), run.number);
        const BoatRun key = FollowBoat(run.base.driver, known, each.bib);
        const auto text = ChangeRunPenalties(run.base.driver, key, 0, [&](QString& penalties) {
            if (each.isTrue) judgements.StartAgain(penalties, each.bib, each.formerStart, each.hour);
            else each.formerStart = judgements.TakeStartBack(penalties, each.bib, each.formerStart, each.hour);
        });
        if (!text) return false;
        each.penalties = *text;
    }
    return judgements.Store();
}

void Restarts::Publish() const
{
    const CSqlTableChrono& results = run.results.All();
    for (const OfBoat& each : all) {
        const int row = results.FindRowByBib(each.bib), before = GetRunPenalty(results, run.number, row);
        run.results.SetPenalties(each.bib, run.number, each.penalties);
        run.finished.Update(QString::number(each.bib));
        if (const int change = GetRunPenalty(results, run.number, row) - before)
            run.listener.Log(RestartLine(each.bib, each.isTrue, std::abs(change)));
        if (each.isOfPeer) continue; // which has told the desks
        const int age = each.isTrue ? run.words.GetAge(each.hour) : 0;
        run.out.SendLogged({run.number, 'N', each.bib, each.formerStart, age});
    }
}

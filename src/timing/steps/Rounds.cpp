#include "timing/steps/Rounds.h"
#include "core/Bits.h"
#include <ranges>

namespace {

struct Start {
    QString bib;
    int hour;
};
using Heat = std::vector<Start>;

std::vector<Start> GetStarts(const TimedRun& run, int round)
{
    std::vector<Start> starts;
    for (const Sequence& row : run.store.Read(round)) // with lanes, also the twins
        if (row.channel == Channel::Start && row.time > 0 && !row.bib.isEmpty() && !IsOuvreur(row.bib))
            starts.push_back({row.bib, row.time});
    std::ranges::stable_sort(starts, {}, &Start::hour);
    return starts;
}

// Boats that start together; where each starts alone, they all race against each other.
std::vector<Heat> GetHeats(const std::vector<Start>& starts)
{
    constexpr int together = 5000; // two lanes do not start in the same thousandth
    std::vector<Heat> heats;
    for (const Start& start : starts)
        if (heats.empty() || start.hour - heats.back().back().hour > together) heats.push_back({start});
        else heats.back().push_back(start);
    if (heats.size() == starts.size()) heats.assign(1, starts);
    return heats;
}

int GetTime(const TimedRun& run, int boat, int round)
{
    const int time = run.results.GetInt(boat, "Tps", round);
    return time != ChronoNone ? time : run.results.GetInt(boat, "Tps_chrono", round); // no penalties were typed
}

}

QSet<QString> FindBeaten(const TimedRun& run)
{
    const CSqlTable& boats = run.results.All();
    const int nbRounds = Log2OfPowerOfTwo(boats.GetNbRows());
    QSet<QString> beaten;
    for (int round = 1; round < run.number; ++round) {
        for (int boat = 0; boat < boats.GetNbRows(); ++boat)
            if (GetTime(run, boat, round) < 0) beaten << boats.GetCell(boat, "Dossard"); // it may not have started
        const std::vector<Heat> heats = GetHeats(GetStarts(run, round));
        for (const Heat& heat : heats) {
            std::vector<std::pair<int, QString>> arrived;
            for (const Start& start : heat) {
                beaten << start.bib;
                if (const int time = GetTime(run, run.results.FindRow(start.bib), round); time > 0)
                    arrived.emplace_back(time, start.bib);
            }
            std::ranges::sort(arrived);
            const size_t places = heats.size() > 1 ? (heat.size() + 1) / 2 : size_t(1) << std::max(nbRounds - round, 0);
            for (const auto& [time, bib] : arrived | std::views::take(places)) beaten.remove(bib);
        }
    }
    return beaten;
}

// ---- The race

static int GetLastRun(const TimedRun& run, const QString& table, const QString& condition = {})
{
    return run.base.driver.SelectInt(
        QString("Select Max(Code_manche) From %1 Where Code_evenement = %2").arg(table).arg(run.competition) +
        condition);
}

bool FitNbRuns(TimedRun& run, int round)
{
    const int before = run.base.nbRuns;
    const int used = std::max(
        GetLastRun(run, "Resultat_Chrono"), GetLastRun(run, "Resultat_Manche", " And Coalesce(Tps_chrono, 0) != 0"));
    const int needed = std::max({round, run.nbGivenRuns, std::min(used, before)});
    return needed == before || run.base.driver.Execute(QString("Update Epreuve Set Nombre_de_manche = %1 Where Id = %2")
                                                           .arg(needed)
                                                           .arg(run.base.GetIdEpreuve()));
}

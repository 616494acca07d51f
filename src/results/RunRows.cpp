#include "results/RunRows.h"
#include "data/engines/LiveWrites.h"
#include "data/values/SqlText.h"
#include <algorithm>

static constexpr const char* ofRuns = "Resultat_Manche";

static KeyedRows RowsOf(const char* table, int competition, int run, const QStringList& columns)
{
    return KeyedRows(table, competition, columns).With("Code_manche", run);
}

RunRows::RunRows(CSqlDriver& driver, int competition, int run, const BoatCodes& boats)
    : driver(driver),
      competition(competition),
      run(run),
      codes(boats.isEmpty() ? boats : FollowBoats(driver, competition, boats)),
      times(RowsOf(ofRuns, competition, run, {"Tps_chrono", "Modif_manuel"})),
      penalties(RowsOf(ofRuns, competition, run, {"Penalite"})),
      starts(RowsOf(ofRuns, competition, run, {"Heure_depart_reel"}))
{}

std::unique_ptr<CSqlTable> RunRows::Read(const QString& columns, const QString& end) const
{
    return driver.SelectTable(
        QString("Select Code_coureur, %1 From %2 Where Code_evenement = %3 And Code_manche = %4 And Code_coureur In (")
            .arg(columns, ofRuns)
            .arg(competition)
            .arg(run) +
        SqlTexts(codes.values()) + ")" + end);
}

EnteredTime RunRows::GetTime(int bib)
{
    if (!knownTimes) {
        knownTimes.emplace();
        const auto stored = Read("Tps_chrono, Modif_manuel");
        for (int row = 0; stored && row < stored->GetNbRows(); ++row)
            knownTimes->insert(stored->GetCell(row, 0), {stored->GetCellInt(row, 1), !stored->IsCellNull(row, 2)});
    }
    return knownTimes->value(codes[bib]);
}

void RunRows::SetTime(int bib, const EnteredTime& time)
{
    if (GetTime(bib) == time) return;
    knownTimes->insert(codes[bib], time);
    times.Set(codes[bib], {QString::number(time.time), time.manual ? "'X'" : "null"});
}

QString RunRows::GetPenalties(int bib)
{
    if (!knownPenalties) {
        knownPenalties.emplace();
        const auto stored = Read("Penalite", ForUpdate(driver));
        for (int row = 0; stored && row < stored->GetNbRows(); ++row)
            knownPenalties->insert(stored->GetCell(row, 0), stored->GetCell(row, 1));
    }
    return knownPenalties->value(codes[bib]);
}

void RunRows::SetPenalties(int bib, const QString& text)
{
    if (knownPenalties) knownPenalties->insert(codes[bib], text);
    penalties.Set(codes[bib], {SqlText(text)});
}

void RunRows::SetStart(int bib, int hour) { starts.Set(codes[bib], {QString::number(hour)}); }

void RunRows::SetSplit(int bib, int point, int time)
{
    const KeyedRows rows = RowsOf("Resultat_Inter", competition, run, {"Tps_chrono"});
    splits.try_emplace(point, rows.With("Code_inter", point)).first->second.Set(codes[bib], {QString::number(time)});
}

bool RunRows::Write() const
{
    return times.Write(driver) && penalties.Write(driver) && starts.Write(driver) &&
           std::ranges::all_of(splits, [this](const auto& ofPoint) { return ofPoint.second.Write(driver); });
}

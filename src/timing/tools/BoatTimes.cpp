#include "timing/tools/BoatTimes.h"

BoatTimes::BoatTimes(const CSqlTableChrono& results, int run, const QSet<QString>& beaten) : results(results), run(run)
{
    AddColumn({CSqlLong(), "Dossard", "", "", 7});
    AddColumn({CSqlString(), "Bateau", "", "", 24});
    AddColumn({CSqlString(), "Code_categorie", "", "Catégorie", 9});
    AddColumn({CSqlString(), "Club", "", "", 20});
    AddColumn({CSqlChrono(), "Temps", results.GetTimeColumnFormat(), "", 10});

    const auto boats = results.SelectColumns("Dossard,Bateau,Code_categorie,Club");
    const int time = results.GetRunColumn("Tps_chrono", run);
    for (const bool hasTime : {false, true})
        for (int from = 0; from < results.GetNbRows(); ++from) {
            if (boats->IsCellNull(from, Bib) || (results.GetCellInt(from, time) != ChronoNone) != hasTime) continue;
            if (!hasTime && beaten.contains(boats->GetCell(from, Bib))) continue;
            const int row = AddRow();
            for (const Column column : {Bib, Name, Category, Club})
                SetCellString(row, column, boats->GetCell(from, column));
        }
    Update();
}

void BoatTimes::Update()
{
    const int bib = results.GetColumnIndex("Dossard"), time = results.GetRunColumn("Tps_chrono", run);
    QHash<int, int> times;
    for (int row = 0; row < results.GetNbRows(); ++row)
        times.insert(results.GetCellInt(row, bib), results.GetCellInt(row, time));
    for (int row = 0; row < GetNbRows(); ++row) SetCellInt(row, Time, times.value(GetBib(row)));
}

int BoatTimes::GetNbWithoutTime() const
{
    int count = 0;
    for (int row = 0; row < GetNbRows(); ++row) count += GetTime(row) == ChronoNone;
    return count;
}

#include "timing/tools/BoatTimes.h"
#include "results/TimedBibs.h"

BoatTimes::BoatTimes(const CSqlTableChrono& results, int run, const QSet<QString>& beaten) : results(results), run(run)
{
    AddColumn({CSqlBib(), "Dossard", "", "", 7});
    AddColumn({CSqlString(), "Bateau", "", "", 24});
    AddColumn({CSqlString(), "Code_categorie", "", "Catégorie", 9});
    AddColumn({CSqlString(), "Club", "", "", 20});
    AddColumn({CSqlChrono(), "Temps", results.GetTimeColumnFormat(), "", 10});

    const auto boats = results.SelectColumns("Dossard,Bateau,Code_categorie,Club");
    const int time = results.GetRunColumn("Tps_chrono", run);
    for (const bool hasTime : {false, true})
        for (int from = 0; from < results.GetNbRows(); ++from) {
            if (boats->IsCellNull(from, Bib) || (results.GetCellInt(from, time) != ChronoNone) != hasTime) continue;
            if (!hasTime && beaten.contains(QString::number(boats->GetCellInt(from, Bib)))) continue;
            const int row = AddRow();
            codes << results.GetCell(from, "Code_coureur");
            for (const Column column : {Bib, Name, Category, Club})
                SetCellString(row, column, boats->GetCell(from, column));
        }
    Update();
}

void BoatTimes::Update()
{
    const int bib = results.GetColumnIndex("Dossard"), time = results.GetRunColumn("Tps_chrono", run);
    const QHash<QString, int> boats = results.GetRowsByCode();
    for (int row = 0; row < GetNbRows(); ++row) {
        const int boat = boats.value(codes[row], -1);
        if (boat < 0) continue; // it was deleted
        SetCellInt(row, Bib, results.GetCellInt(boat, bib));
        SetCellInt(row, Time, results.GetCellInt(boat, time));
    }
}

int BoatTimes::GetNbWithoutTime() const
{
    int count = 0;
    for (int row = 0; row < GetNbRows(); ++row) count += GetTime(row) == ChronoNone;
    return count;
}

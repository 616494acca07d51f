// A race of 5,000 boats in two runs: the rankings beside the database's own, the load beside the bare reading of its rows.
#include "BareSqlite.h"
#include "Bench.h"
#include "results/Race.h"
#include "results/Ranks.h"
#include "results/RunTimes.h"

namespace {

constexpr int nbBoats = 5000;

void Fill(Race& race)
{
    race.Execute("Update Epreuve_Manche Set Heure_depart = 36000000, Duree_inter_depart = 30000");
    Transaction filling(race.driver);
    Random random(1);
    const auto run = [&] { return Race::Run{80000 + random.Next() * 2, "00200000000000000000"}; };
    for (int bib = 1; bib <= nbBoats; ++bib) race.Add(bib, "K1H" + QString::number(bib % 20), {run(), run()});
    Require(filling.Commit(), "race");
}

// Puts the times into a table of their own, and answers the query that ranks them.
QString PrepareRanking(const BareSqlite& bare, const CSqlTableChrono& results)
{
    const QStringList columns{"Tps_chrono", "Tps_chrono1", "Tps_chrono2", "Tps", "Tps1", "Tps2"};
    bare.Execute("Create Temp Table Times (Code_categorie, " + columns.join(", ") + ")");
    for (int row = 0; row < results.GetNbRows(); ++row) {
        QStringList values{"'" + results.GetCell(row, "Code_categorie") + "'"};
        for (const QString& column : columns) values << QString::number(results.GetCellInt(row, column));
        bare.Execute("Insert Into Times Values (" + values.join(", ") + ")");
    }
    QStringList ranks;
    for (const QString& column : columns)
        ranks
            << QString("rank() Over (Order By %1), rank() Over (Partition By Code_categorie Order By %1)").arg(column);
    return "Select " + ranks.join(", ") + " From Times";
}

}

void Measure()
{
    Race race("SLA", "Nombre_de_penalite = 20");
    Fill(race);
    CSqlTableChrono results = race.Load();
    const BareSqlite bare(race.path);

    const auto readBare = [&] {
        bare.ReadAll("Select * From Resultat Order By Code_coureur");
        bare.ReadAll("Select * From Resultat_Manche Order By Code_coureur, Code_manche");
    };
    Compare("load the results of 5,000 boats / bare SQLite", [&] { race.Load(); }, readBare, Ratio(3));

    const QString ranking = PrepareRanking(bare, results);
    Compare(
        "rank 5,000 boats / SQLite's window functions",
        [&] { ComputeRankings(results); },
        [&] { bare.ReadAll(ranking); },
        Ratio(1));

    Random random(2);
    const auto finish = [&] { SetRunTime(results, random.Next() % nbBoats + 1, 2, 80000 + random.Next() * 2); };
    Report({"take a time among 5,000 boats", Time(finish)}, AtMost(2));
}

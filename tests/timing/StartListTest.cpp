// The printed start list, the timing and a second computer, which got the race in a file, agree on who starts when.
#include "exchange/PceFile.h"
#include "exchange/Progress.h"
#include "Notices.h"
#include "results/LoadResults.h"
#include "results/StartOrder.h"
#include "timing/Timing.h"

namespace {

constexpr int nbBoats = 14;
const QStringList categories{"K1H", "C1H", "K1D", "C1D"};

// Boats without a bib are on the list, but there is no timing then.
QString Printed(CBase& base, int run, const QString& columns)
{
    base.currentRun = run;
    const auto boats = LoadResults(base, true);
    KeepStartsAtZero(*boats);
    boats->OrderBy(QString("Heure_depart%1,Rang%1,Dossard").arg(run));
    return Timing::Column(*boats, columns);
}

QString Timed(Timing& race, int run)
{
    race.Open(run);
    return Timing::Column(race->GetRemaining(), "Dossard");
}

void SetStarts(Timing& race, bool withBibs, Random& random)
{
    const auto any = [&](int count) { return random.Next() % count; };
    std::vector<int> bibs(nbBoats);
    std::iota(bibs.begin(), bibs.end(), 1);
    for (size_t left = bibs.size(); left > 1; --left) std::swap(bibs[left - 1], bibs[size_t(any(int(left)))]);
    for (int boat = 1; boat <= nbBoats; ++boat) {
        race.AddRun("B" + QString::number(boat), 1, {{"Rang", any(nbBoats)}}); // as a file brings it, for a final
        race.driver.Execute(
            QString("Update Resultat Set Dossard = %1, Code_categorie = '%2' Where Code_coureur = 'B%3'")
                .arg(withBibs || any(8) ? QString::number(bibs[size_t(boat) - 1] * 3) : "null",
                    categories[any(4)],
                    QString::number(boat)));
    }
    if (any(3) == 0) // a final, in which the last of the qualification starts first
        race.driver.Execute(
            "Update Evenement Set Type_depart = 100; Update Resultat Set OrdreEdition = Dossard * 7 % 43");
    if (any(3) == 0) race.driver.Execute("Update Evenement Set Type_course = 'Finale'");
    for (int run : {1, 2}) {
        race.driver.Execute(QString("Replace Into Epreuve_Manche Values (1, %1, %2, 0, 0, '%3')")
                                .arg(run)
                                .arg(any(2))
                                .arg(any(3) ? 'X' : 'N'));
        for (const QString& category : categories)
            if (any(6))
                race.driver.Execute(QString("Insert Into Epreuve_Manche_Categorie Values (1, %1, '%2', %3, %4)")
                                        .arg(run)
                                        .arg(category)
                                        .arg(any(5) ? ten + any(6) * 75000 : 0)
                                        .arg(any(3) * 30000));
    }
    race.base.SelectEvenement(1);
}

void Check(quint32 seed)
{
    SCOPED_TRACE(seed);
    const bool withBibs = seed % 3;
    Random random(seed);
    Timing race(nbBoats), other(0);
    SetStarts(race, withBibs, random);
    const QString path = race.folder.filePath("a.pce");
    const Progress progress;
    for (int run : {1, 2}) {
        const QString columns = QString("Code_coureur,Rang%1,Heure_depart%1").arg(run);
        EXPECT_TRUE(CPceFile(race.base).Export(path) && CPceFile(other.base).Import(path));
        EXPECT_EQ(Printed(other.base, run, columns), Printed(race.base, run, columns));
        if (!withBibs) continue;
        EXPECT_EQ(Timed(race, run), Printed(race.base, run, "Dossard"));
        EXPECT_EQ(Timed(other, run), Timed(race, run));
        for (int boat = 1; boat <= nbBoats && run == 1; ++boat)
            race.driver.Execute(
                QString("Update Resultat_Manche Set Tps_chrono = %1, Penalite = '000' Where Code_coureur = 'B%2'")
                    .arg(random.Next() % 4 ? 60000 + random.Next() % 5 * 1000 : ChronoAbandon)
                    .arg(boat));
    }
}

}

TEST(StartList, IsTheSameOnPaperInTheTimingAndElsewhere)
{
    for (quint32 seed = 1; seed <= 15; ++seed) Check(seed);
}

#include "results/Points.h"
#include "Race.h"

TEST(Points, ReferenceTime)
{
    EXPECT_DOUBLE_EQ(*ReferenceTime(std::vector{100.0, 101.0, 102.0, 120.0, 90.0, 1.0}, 5, 2), 101);
    EXPECT_FALSE(ReferenceTime(std::vector{100.0, 101.0}, 3, 1)) << "too few";
    EXPECT_FALSE(ReferenceTime(std::vector{100.0, 101.0}, 2, 2)) << "none left";
}

class PointsOf : public Race {
public:
    explicit PointsOf(const QString& activity, const QString& rule)
        : Race(activity, "Nombre_de_manche = 2, Nombre_de_penalite = 0, Calcul_Total = 'M'")
    {
        Execute("Update Evenement Set Code_niveau = 'REG', Code_type_competition = 'X'");
        Execute(
            "Insert Into Type (Code_activite, Code_niveau, Code_type, Methode_calcul, X, Y, Z, W, TB, T, V) Values ('" +
            activity + "', 'REG', 'X', " + rule + ")");
        base.SelectEvenement(1);
    }
    void Add(int bib, const QString& boat, int time, const char* points)
    {
        Race::Add(bib, boat, {{time}});
        Execute(QString("Update Resultat Set Code_embarcation = Code_categorie, Point = %1 Where Dossard = %2")
                .arg(points)
                .arg(bib));
    }
    QString Compute()
    {
        results = Load();
        ComputeRacePoints(results);
        results.OrderBy("Dossard");
        return Column(results, "@POINT_COURSE");
    }
    CSqlTableChrono results;
};

TEST(Points, OneBaseTimeForAll)
{
    PointsOf race("SLA", "1, 5, 2, 400, 100, 'O', 1, 10");
    race.Execute("Insert Into Calcul_Coefficient Values ('SLA', 'C1H', 1.05, 0), ('SLA', 'C1H', 2, 1)");
    race.Add(1, "K1H", 100000, "0");
    race.Add(2, "K1H", 105000, "60");
    race.Add(3, "C1H", 115500, "120");
    race.Add(4, "INV", 90000, "0");
    race.Add(5, "K1H", ChronoAbandon, "0");
    race.Add(6, "K1H", 110000, "Null");
    EXPECT_EQ(race.Compute(), "10 70 130   130");
    EXPECT_EQ(FormatPointsValue(race.results.points.baseTime), "100.00");
    EXPECT_DOUBLE_EQ(race.results.points.coefficient, 1.2);
    EXPECT_EQ(CountRowsWithTime(race.results), 5);
    EXPECT_EQ(GetCalcMethod(race.results), 1);

    race.Execute("Update Type Set T = 90");
    EXPECT_EQ(race.Compute(), "10 55 100   100");
    race.Execute("Update Type Set TB = 'N'");
    race.Add(7, "K1H", 110000, "Null");
    EXPECT_EQ(race.Compute(), "      ");
    EXPECT_TRUE(TakeNotices().join("").contains("trop peu de bateaux classés ont déjà des points")) << "three of five";
}

TEST(Points, AreMissedAloudWhenOneTimeIsFarTooShort)
{
    PointsOf race("SLA", "1, 5, 2, 400, 100, 'O', 1, 10");
    race.Add(1, "K1H", 10000, "0");
    race.Add(2, "K1H", 105000, "60");
    race.Add(3, "K1H", 110000, "120");
    EXPECT_EQ(race.Compute(), "  ");
    EXPECT_TRUE(TakeNotices().join("").contains("bien trop court"));
}

TEST(Points, ABaseTimeForEachBoatClass)
{
    PointsOf race("DES", "2, 3, 1, 400, 100, 'O', Null, 10");
    race.Add(1, "C1H", 100000, "0");
    race.Add(2, "C1H", 105000, "50");
    race.Add(3, "C1H", 110000, "100");
    race.Add(4, "C2H", 120000, "200");
    EXPECT_EQ(race.Compute(), "10 60 110 210");
    EXPECT_EQ(FormatPointsValue(race.results.points.classTimes[CSqlTableChrono::C2]), "100.00") << "that of C1";
    EXPECT_EQ(FormatPointsValue(race.results.points.baseTime), "*");

    race.Execute("Update Type Set X = 4");
    EXPECT_EQ(race.Compute(), "   ");
    EXPECT_TRUE(TakeNotices().join("").contains("pas assez de compétiteurs classés"));
    race.Add(5, "K1H", 100000, "0");
    EXPECT_EQ(race.Compute(), "10 60 110 210 10") << "one for all boats";
}

TEST(Points, SaysWhyThereAreNone)
{
    PointsOf race("SLA", "0, 5, 2, 400, 100, 'O', 1, 10");
    race.Add(1, "K1H", 100000, "0");
    CSqlTableChrono results = race.Load();
    ComputeRacePoints(results, false);
    EXPECT_TRUE(TakeNotices().isEmpty());
    for (const auto& [change, told] : {std::pair("Code_type_competition = 'X'", "formule de point associé"),
             {"Code_type_competition = 'Y'", "Il n'y a pas de formule"},
             {"Code_type_competition = ''", "(Type Compétition non saisie)"},
             {"Code_niveau = ''", "(Niveau non saisie)"}}) {
        race.Execute(QString("Update Evenement Set ") + change);
        race.base.SelectEvenement(1);
        ComputeRacePoints(results);
        EXPECT_TRUE(TakeNotices().join("").contains(told)) << told;
    }
}

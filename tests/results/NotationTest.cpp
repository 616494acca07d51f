#include "results/Notation.h"
#include "Fixture.h"
#include "Notices.h"

TEST(Notation, SumsTheBest)
{
    using Notes = std::vector<std::optional<double>>;
    const Notes notes{7.0, 6.5, 8.0, 7.5, {}};
    EXPECT_EQ(SumOfBest(notes, 3), 22.5);
    EXPECT_EQ(SumOfBest(notes, 0), std::nullopt);
    EXPECT_EQ(SumOfBest(notes, 5), std::nullopt);
    EXPECT_EQ(SumOfBest(Notes{}, 0), 0);
}

TEST(Notation, ScoresAndRanksACompetition)
{
    Database database;
    const int competition = database.AddCompetition("FRE", 2);
    for (int bib = 1; bib <= 3; ++bib) {
        const QString boat = QString("B%1").arg(bib);
        database.AddBoat(boat, bib);
        for (int run = 1; run <= 2; ++run)
            for (int judge = 1; judge <= 2; ++judge)
                database.Insert("Resultat_Notation",
                    {{"Code_evenement", competition},
                        {"Code_coureur", boat},
                        {"Code_course", 1},
                        {"Code_manche", run},
                        {"Code_juge", judge},
                        {"Note",
                            run == 2   ? 10.0
                            : bib == 3 ? 7.0
                                       : 5.0 + bib * 0.0002}});
    }
    CSqlTable settings;
    for (const char* column : {"Nb_manche", "Nb_juge", "Type_clt_manche", "Type_clt_course"})
        settings.AddColumn({CSqlLong(), column});
    settings.AddColumn({CSqlString(), "Qualification"});
    settings.SetNbRows(2);
    settings.SetCellInt(0, "Nb_manche", 2);
    settings.SetCellInt(0, "Nb_juge", 2);
    settings.SetCellString(1, "Qualification", "Q");

    database.base.LoadEventTable("Resultat");
    CSqlTableChrono results(*database.base.GetTable("Resultat"));
    database.Insert("Resultat_Notation",
        {{"Code_evenement", competition},
            {"Code_coureur", "B1"},
            {"Code_course", 1},
            {"Code_manche", 1},
            {"Code_juge", 0},
            {"Note", 99}});
    ComputeNotation(results, settings, "%-.1lf", database.base);
    EXPECT_TRUE(results.IsCellNull(0, "Notation_C1_M1")) << "the note of no judge is no score";
    for (int row = 0; row < 3; ++row) {
        for (int run = 1; run <= 2; ++run) EXPECT_TRUE(ComputeRunScore(results, row, 1, run, 2, 0));
        EXPECT_TRUE(ComputeCourseScore(results, row, 1, 2, 0));
        EXPECT_TRUE(ComputeTotalScore(results, row, settings, 0));
    }
    EXPECT_TRUE(RankNotation(results));
    EXPECT_FALSE(RankNotation(results, 3));
    EXPECT_EQ(results.GetCell(2, "Notation"), "34.0");
    EXPECT_EQ(
        results.GetCell(0, "Notation_Clt") + results.GetCell(1, "Notation_Clt") + results.GetCell(2, "Notation_Clt"),
        "221");
}

#include "results/Penalties.h"
#include "Race.h"

// The cells of a run: of each gate, then their sum; "-" is not judged.
static QString Judged(const CSqlTableChrono& results, const QStringList& columns)
{
    QStringList cells;
    for (const QString& column : columns) cells << (results.IsCellNull(0, column) ? "-" : results.GetCell(0, column));
    return cells.join(' ');
}

TEST(Penalties, TextToGatesAndBack)
{
    Race race("SLA", "Nombre_de_manche = 1, Nombre_de_penalite = 5");
    race.Add(7, "K1H", {{95310, ""}});
    CSqlTableChrono results = race.Load();
    struct Case {
        const char *text, *gates;
        int time;
        const char* written;
    };
    for (const auto& [text, gates, time, written] : {
             Case{"02050", "0 2 0 50 0 52", 147310, "02050"},
             Case{"000", "0 0 0 - - -", 0, "000  "},
             Case{"0x200", "0 - 2 0 0 -", 0, "0 200"},
             Case{"0000022", "0 0 0 0 0 0", 95310, "00000"},
             Case{"", "- - - - - -", 0, "     "},
         }) {
        EXPECT_EQ(SetPenaltyText(results, 7, 1, text), 0);
        EXPECT_EQ(Judged(results, {"PenaM1-1", "PenaM1-2", "PenaM1-3", "PenaM1-4", "PenaM1-5", "PenaM1"}), gates);
        EXPECT_EQ(results.GetCellInt(0, "Tps1"), time) << text;
        EXPECT_EQ(GetPenaltyText(results, 1, 0), written);
    }
    EXPECT_EQ(SetPenaltyText(results, 8, 1, "00000"), -1);
}

TEST(Penalties, OfEachBoatOfATeam)
{
    Race race("SLA", "Nombre_de_manche = 1, Nombre_de_penalite = 2, Nombre_de_bateau = 3");
    race.Add(7, "EKH", {{100000, "002500"}});
    CSqlTableChrono results = race.Load();
    const QStringList columns{"PenaM1-1-3", "PenaM1-1", "PenaM1-2-1", "PenaM1-2", "PenaM1"};
    EXPECT_EQ(Judged(results, columns), "2 2 50 50 52");
    EXPECT_EQ(GetPenaltyText(results, 1, 0), "002500");

    SetPenaltyText(results, 7, 1, "00250");
    EXPECT_EQ(Judged(results, columns), "2 2 50 - -");
    EXPECT_EQ(GetRunPenalty(results, 1, 0), 52);
    EXPECT_EQ(Judged(results, columns), "2 2 50 - -") << "asking changes nothing";
    EXPECT_EQ(results.GetCellInt(0, "Tps"), 0);
}

TEST(Penalties, OfALargeTeamOnALongCourse)
{
    Race race("SLA", "Nombre_de_manche = 1, Nombre_de_penalite = 99, Nombre_de_bateau = 99");
    race.Add(7, "EKH", {{100000, QString(99 * 99 - 1, '0') + "2"}});
    EXPECT_EQ(race.Load().GetCellInt(0, "Tps"), 102000);
}

TEST(Penalties, AreSetGateByGate)
{
    Race race("SLA", "Nombre_de_manche = 2, Nombre_de_penalite = 2");
    race.Add(7, "K1H", {{60000, "00"}, {60000, "0"}});
    CSqlTableChrono results = race.Load();
    const int gate = GetGateColumnIndex(results, 2, 2);
    EXPECT_EQ(GetColumnGate(results, gate), 2);
    EXPECT_EQ(SetGatePenalty(results, 7, gate, 50).before, -1);
    EXPECT_EQ(results.GetCell(0, "EtatPenaM2-2"), "V");
    EXPECT_EQ(results.GetCellInt(0, "Tps"), 170000);
    EXPECT_EQ(SetGatePenalty(results, 7, gate, -1).before, 50);
    EXPECT_EQ(results.GetCellInt(0, "Tps"), 0);
    EXPECT_EQ(SetGatePenalty(results, 8, gate, 2).row, -1);
}

TEST(Penalties, AreForSlalomOnly)
{
    Race race("DES", "Nombre_de_manche = 1, Nombre_de_penalite = 5");
    race.Add(7, "K1H", {{60000, "2"}});
    const CSqlTableChrono results = race.Load();
    EXPECT_EQ(results.GetCellInt(0, "Tps"), 60000);
    EXPECT_TRUE(results.IsCellNull(0, "PenaM1"));
}

#include "competition/Deletion.h"
#include "Fixture.h"
#include <gtest/gtest.h>

TEST(Deletion, LeavesNothingOfACompetition)
{
    Database database;
    int ids[2];
    for (int& id : ids) {
        id = database.AddCompetition("FRE", 2);
        database.AddBoat("K1H1", 1);
        database.AddRun("K1H1", 1, {{"Tps_chrono", 60000}});
        for (const char* table : {"Resultat_Inter (Code_evenement, Code_manche, Code_inter, Code_coureur",
                 "Resultat_Manche_Run (Code_evenement, Code_manche, Code_run, Code_coureur"})
            database.driver.Execute(QString("Insert Into %1) Values (%2, 1, 1, 'K1H1')").arg(table).arg(id));
    }
    const auto rows = [&](int id) {
        int count = 0;
        for (const auto& table : database.base.GetTables())
            for (const char* key : {"Code_evenement", "Id_evenement"})
                if (table->GetColumn(key))
                    count += database.driver.SelectInt(
                        QString("Select count(*) From %1 Where %2 = %3").arg(table->GetName(), key).arg(id));
        return count + database.driver.SelectInt(QString("Select count(*) From Evenement Where Id = %1").arg(id));
    };
    const int before = rows(ids[0]), other = database.driver.SelectInt("Select count(*) From Epreuve_Manche");
    EXPECT_GT(before, 5);
    EXPECT_TRUE(DeleteCompetition(database.base, ids[1]));
    EXPECT_EQ(rows(ids[1]), 0);
    EXPECT_EQ(rows(ids[0]), before);
    EXPECT_EQ(database.driver.SelectInt("Select count(*) From Epreuve_Manche") * 2, other);

    database.driver.Execute(
        QString("Insert Into Resultat_Qualif (Code_evenement, Code_coureur, Code_qualif) Values (%1, 'K1H1', 1)")
            .arg(ids[0]));
    EXPECT_TRUE(RenameBoat(database.base, ids[0], "K1H1", "K1H2"));
    EXPECT_TRUE(DeleteBoats(database.base, ids[0], {"K1H2"}));
    EXPECT_EQ(database.driver.SelectInt("Select count(*) From Resultat_Inter"), 0);
    EXPECT_EQ(database.driver.SelectString("Select Code_coureur From Resultat_Qualif"), "K1H2"); // who leaves a final
}

#include "grid/ColumnLayout.h"
#include "core/Profile.h"
#include "data/tables/SqlTable.h"
#include "User.h"
#include <gtest/gtest.h>

TEST(ColumnLayout, KeepsWhatTheTableStillHas)
{
    CSqlTable table("Resultat");
    for (const char* name : {"Dossard", "Bateau", "Club"}) table.AddColumn({CSqlString(), name});
    EXPECT_FALSE(LoadColumnLayout(table, "401"));

    EXPECT_TRUE(SaveColumnLayout(table, {{2, 40}, {0, 120}}, "401", "Depart"));
    EXPECT_EQ(profile().Text("401", "DepartGrid:Resultat"), "Club,40|Dossard,120|");
    EXPECT_EQ(LoadColumnLayout(table, "401", "Depart"), (ColumnLayout{{2, 40}, {0, 120}}));

    profile().Write("401", {{"Grid:Resultat", "bateau,120|Gone,30|,7|Club,40|Dossard,99"}});
    EXPECT_EQ(LoadColumnLayout(table, "401"), (ColumnLayout{{1, 120}, {2, 40}}));
}

// Two computers that are linked, and the competitions that they have open.
#include "timing/LinkedRace.h"
#include "Fixture.h"
#include <gtest/gtest.h>

namespace {

struct Race {
    const char *name = "Coupe", *day = "2024/05/18", *activity = "SLA";
    int nbBoats = 1, roundsBefore = 0;
};

int Add(Database& computer, const Race& race)
{
    const int id = computer.AddCompetition(race.activity);
    const QString ofRace = " Where Id = " + QString::number(id);
    computer.driver.Execute(
        QString("Update Evenement Set Nom = '%1', Date_debut = '%2'").arg(race.name, race.day) + ofRace);
    computer.driver.Execute(
        QString("Update Epreuve Set Nombre_de_bateau = %1 Where Id_evenement = %2").arg(race.nbBoats).arg(id));
    for (int round = 1; round <= race.roundsBefore; ++round)
        computer.Insert("Resultat_Qualif", {{"Code_evenement", id}, {"Code_qualif", round}, {"Code_coureur", "B1"}});
    return id;
}

LinkedRace Open(Database& computer, int race) { return {computer.base, race}; }

}

TEST(LinkedRace, IsKnownByWhatItsCopiesHaveInCommon)
{
    const struct {
        const char* what;
        Race here, there;
        bool isOther;
        std::vector<Race> alsoHere{};
    } cases[] = {
        {"a copy", {}, {}, false, {{}, {"Autre"}}},
        {"one whose title was corrected", {}, {"Coupe du Gave"}, false, {{"Autre"}}},
        {"one whose day was put off", {}, {.day = "2024/05/25"}, false},
        {"its final", {}, {.name = "Coupe - Finale", .roundsBefore = 1}, true},
        {"its final, which was given its name", {}, {.roundsBefore = 1}, true},
        {"a final from an older exchange file",
            {.name = "Coupe - Finale", .roundsBefore = 1},
            {"Coupe - Finale"},
            false},
        {"teams", {}, {.nbBoats = 3}, true},
        {"another activity", {}, {.activity = "DES"}, true},
        {"the next day", {}, {"Coupe 2", "2024/05/19"}, true},
        {"another one that is known here", {}, {"Coupe 2"}, true, {{"Coupe 2"}}},
    };
    for (const auto& [what, here, there, isOther, alsoHere] : cases) {
        Database computer, peer;
        Add(peer, {"Ancienne"}); // so that a copy has another number
        const RaceMark heard = Open(peer, Add(peer, there)).GetMark();
        const LinkedRace race = Open(computer, Add(computer, here));
        for (const Race& other : alsoHere) Add(computer, other); // imported since the window was opened
        EXPECT_EQ(race.IsOther(heard), isOther) << what;
    }
}

TEST(LinkedRace, IsThatOfAStationThatDoesNotSay)
{
    Database computer;
    EXPECT_FALSE(Open(computer, Add(computer, {})).IsOther({7, 0xffff, 0xffff, -1}));
}

TEST(MySqlLinkedRace, IsKnownByItsNumberOnACommonDatabase)
{
    Database server(CSqlDriver::MySql), file;
    const int first = Add(server, {});
    const LinkedRace race = Open(server, first);
    EXPECT_TRUE(race.IsOther(Open(server, Add(server, {})).GetMark())) << "a copy";
    server.driver.Execute("Update Evenement Set Nom = 'Coupe du Gave' Where Id = " + QString::number(first));
    EXPECT_FALSE(race.IsOther(Open(server, first).GetMark()));

    Add(file, {"Ancienne"});
    EXPECT_FALSE(race.IsOther(Open(file, Add(file, {"Coupe du Gave"})).GetMark())) << "a computer that has its own";
}

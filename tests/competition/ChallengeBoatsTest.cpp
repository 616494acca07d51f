#include "competition/ChallengeRounds.h"
#include "competition/Stored.h"
#include <gtest/gtest.h>

// Each boat is "code;name;category;club". Answers their codes in the challenge.
static QString AddRound(Database& season, int challenge, const QStringList& boats)
{
    season.AddCompetition("SLA", 1, 0);
    for (int i = 0; i < boats.size(); ++i) {
        const QStringList boat = boats[i].split(';');
        season.AddBoat(boat[0], i + 1, boat[2], {{"Bateau", boat[1]}, {"Club", boat.value(3)}});
        season.AddRun(boat[0], 1, {{"Tps_chrono", (i + 1) * 1000}});
    }
    CSqlTableChrono results;
    results.LoadEveryBoat(season.base);
    EXPECT_TRUE(AddRound(results, -1, challenge, {}));
    return Stored(season,
        "Select Code_coureur From Resultat_Manche Where Code_manche = (Select Max(Id) From Epreuve) Order By Tps")
        .replace("; ", " ");
}

TEST(ChallengeBoats, AreKnownByTheirLicencesElseByTheirNames)
{
    using Rounds = std::vector<std::pair<QStringList, const char*>>;
    const std::pair<const char*, Rounds> cases[] = {
        {"without a licence, where each race numbers them by itself",
            {{{"EXT1;ROUX;K1H;Gap", "EXT2;ROUX;K1H;Die", "EXT3;BRUN;K1H", "EXT4;FAURE;C1H"}, "EXT1 EXT2 EXT3 EXT4"},
                {{"EXT1;Brun;K1H;Gap", "EXT2;FAURE;K1H", "EXT3;ROUX;K1H;Die", "EXT4;FAURE;C1H"}, "EXT3 EXT5 EXT2 EXT4"},
                {{"EXT1;BRUN;K1H", "EXT2;BRUN;K1H", "EXT3;ROUX;K1H;Gap", "EXT4;FAURE;C1H"}, "EXT3 EXT6 EXT1 EXT4"}}},
        {"a crew, whoever sits in front",
            {{{"C2H200001000002;A / B;C2H"}, "C2H200001000002"}, {{"C2H000002200001;B / A;C2H"}, "C2H200001000002"}}},
        {"who gets a licence, has none with him, and changes his category",
            {{{"EXT1;DURAND Léa;K1D"}, "EXT1"},
                {{"EXT1;ROCHE Anne;K1D", "TMP45678;Durand Lea;K1D"}, "EXT2 TMP45678"},
                {{"EXT9;LÉA DURAND;K1D"}, "TMP45678"},
                {{"K1D045678;DURAND Léa;K1DS"}, "TMP45678"}}},
        {"father and son",
            {{{"EXT1;MARTIN Paul;K1H", "K1H000001;MARTIN Paul;K1H"}, "EXT1 K1H000001"},
                {{"EXT5;MARTIN Paul;K1H"}, "EXT1"},
                {{"K1H000002;MARTIN Paul;K1H"}, "K1H000002"},
                {{"K1H000001;MARTIN Paul;K1H", "K1H000002;MARTIN Paul;K1H"}, "K1H000001 K1H000002"}}},
        {"one licence in a kayak and in a canoe",
            {{{"TMP000005;ROY Luc;K1H"}, "TMP000005"},
                {{"TMP000005;ROY Luc;C1H"}, "C1000005"},
                {{"TMP5;ROY Luc;C1HS", "K1H000005;ROY Luc;K1H"}, "C1000005 TMP000005"}}},
    };
    for (const auto& [name, rounds] : cases) {
        Database season;
        const int challenge = season.AddCompetition("CHA-CMB", 0);
        season.driver.Execute("Update Epreuve Set Reserve2 = 'CMB'");
        for (const auto& [boats, codes] : rounds)
            EXPECT_EQ(AddRound(season, challenge, boats), codes) << name << ": " << qPrintable(boats[0]);
    }
}

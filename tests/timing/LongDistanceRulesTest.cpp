#include "Notices.h"
#include "timing/Race.h"

namespace {

struct Descent : Station<LongDistanceRules> {
    explicit Descent(const CBase& base) : Station(base)
    {
        QObject::connect(&rules, &LongDistanceRules::Listed, [this](int list, int, const QString& line) {
            listed << QString("SRF-").at(list) + (':' + line);
        });
    }
    void Correct(int bib, int time, int extra, const std::string& name)
    {
        rules.OnTimingFrame({bib, -1, '+', time, extra, &name});
    }
    QStringList listed;
};

}

static const RaceShape descent{"DES"};
static const QString splits = "Select Code_coureur, Code_inter, Tps_chrono From Resultat_Inter Order By 1";

TEST(LongDistanceRules, ABoatGoesFromListToListAndARepeatedRecordCountsOnce)
{
    RaceBase race(descent);
    Descent station(race.base);
    station.Record('D', 12, 0);
    station.Record('E', 12, 0);
    station.Record('H', 12, ten);
    station.Record('I', 12, 400000);
    station.Record('F', 12, 0);
    station.Record('A', -1, 842310);
    station.Record('A', -1, 842310, 5);
    EXPECT_EQ(station.listed, QStringList({"S:12 B12", "R:12  B12", "R:12  B12", "F:12 B12 : 14:02.31 (1) "}));
    EXPECT_EQ(race.Stored(12, "Heure_depart_reel, Tps_chrono"), "36000000 842310");
    EXPECT_EQ(race.Query(splits), "B12 1 400000");
    EXPECT_EQ(station.TakeFrames(), "A 12 842310 0");

    for (const int time : {int(ChronoAbandon), int(ChronoNone)}) station.rules.ApplyBibTime(12, time, true);
    EXPECT_EQ(station.listed.last(), "F:12 B12 : 14:02.31 (1) ") << "the abandon was a slip";
    station.rules.ApplyBibTime(12, ChronoNone, true);
    EXPECT_EQ(station.listed.last(), "R:12  B12"); // it is still on the water
    station.Record('E', 3, 0);                     // nobody has finished since
    station.Record('A', -1, 850000);
    EXPECT_EQ(station.errors, QStringList("ERREUR Dossard -1 Temps 14:10.00 : dossard inconnu"));
}

TEST(LongDistanceRules, AtAPostEveryRecordIsASplitAndOnlySplitsAreDeleted)
{
    RaceBase race(descent);
    race.AddRun("B8", 1, {{"Tps_chrono", 900000}});
    race.base.currentInter = 2;
    Descent station(race.base);
    station.Record('A', 7, 400000);
    station.Record('H', 8, 410000);
    EXPECT_EQ(race.Query(splits), "B7 2 400000, B8 2 410000");
    EXPECT_EQ(race.Stored(7, "Tps_chrono"), "");

    station.rules.Delete(8, 8);
    EXPECT_EQ(race.Stored(8, "Tps_chrono"), "900000");
    EXPECT_EQ(
        Timing::Column(Descent(race.base).desk.GetResults(), "Tps_inter"), "-, -, -, -, -, -, 400000, -, -, -, -, -");
}

TEST(LongDistanceRules, TheRelayReceiverCountsFromTheStartOfTheBoatsRace)
{
    RaceBase race(descent);
    race.driver.Execute("Update Epreuve Set Sexe = 'M'");
    race.driver.Execute("Update Resultat Set Sexe = Case Dossard When 1 Then 'M' When 2 Then 'F' Else 'X' End");
    const auto addStart = [&](int id, int time) {
        race.Insert("Epreuve_Nordique", {{"Code_evenement", 1}, {"Code_epreuve", id}, {"Heure_depart", time}});
    };
    const auto impulse = [&](int bib, int time) {
        Descent station(race.base);
        station.rules.deviceModel = "505 Relais";
        station.Record('I', bib, time);
        return station.TakeFrames() + station.failures.join("");
    };
    addStart(1, 36000000);
    EXPECT_EQ(impulse(2, 36123450), "A 2 123450 0");
    EXPECT_EQ(impulse(4, 35000000), "");

    addStart(race.Insert("Epreuve", {{"Id_evenement", 1}, {"Sexe", "F"}}), 36100000);
    EXPECT_EQ(impulse(2, 36123450), "A 2 23450 0");
    EXPECT_EQ(impulse(3, 36123450), "Aucune Heure de Départ pour la Catégorie K1H et le sexe X");
    EXPECT_EQ(race.Query(splits), "B3 1 36123450, B4 1 35000000");
}

TEST(LongDistanceRules, ACorrectionNeverGivesOneBibOrOneCodeToTwoBoats)
{
    RaceBase race(descent);
    race.AddBoat("EXT300", 20);
    Descent station(race.base);
    race.AddBoat("Late", 21);
    station.Correct(300, 801000, 1, "L'\xC9mile");
    station.Correct(400, 802000, 1, "");
    station.Correct(5, 803000, 1, "Known");
    station.Correct(21, 804000, 1, "Known since");
    station.Correct(66, 805000, 2, "B6");
    station.Correct(7, 806000, 2, "B8");
    station.Correct(9, 807000, 2, "Nobody");
    station.Correct(10, 808000, 3, "B10");
    EXPECT_EQ(race.Query("Select r.Code_coureur, Dossard, Bateau, m.Tps_chrono From Resultat r Join Resultat_Manche m "
                         "On m.Code_coureur = r.Code_coureur Order By 4"),
        "EXT301 300 L'Émile 801000, EXT400 400 ??? 802000, B5 5 B5 803000, Late 21 Late 804000, B6 66 B6 805000");
    EXPECT_EQ(race.Query("Select Count(*), Count(Distinct Dossard) From Resultat"), "16 16");
    EXPECT_EQ(station.errors.size(), 2);
    const QRegularExpression isNoStart("^[^S]"); // which are listed anew with each boat
    EXPECT_EQ(station.listed.filter(isNoStart).mid(4), QStringList({"-:", "F:66 B6 : 13:25.00 (5) "}));
}

TEST(LongDistanceRules, PeersGiveTimesOfThisRunAndTheCountersFollow)
{
    RaceBase race(descent);
    Descent station(race.base);
    int bib = 0;
    for (const int time : {800000, 810000, -600, -700, -500, -800, -900}) station.Frame('A', ++bib, time);
    station.Frame('A', 8, 820000, 0, 2);
    station.Frame('P', 9, 2, 1);
    EXPECT_EQ(station.lines.last(), "Reseau : Recu P 9 2 1");
    EXPECT_EQ(station.TakeFrames(), "");
    const auto counters = [&] {
        const auto [all, ranked, absent, abandoned, disqualified, untreated] = station.rules.GetCounters();
        return std::vector{all, ranked, absent, abandoned, disqualified, untreated};
    };
    EXPECT_EQ(counters(), (std::vector{12, 2, 2, 1, 2, 5}));

    station.listed.clear();
    station.rules.Delete(2, 2);
    EXPECT_EQ(counters(), (std::vector{12, 1, 2, 1, 2, 6}));
    EXPECT_EQ(station.listed.join(' '), "S:12 B12 S:11 B11 S:10 B10 S:9 B9 S:8 B8 S:2 B2");
}

#include "results/TimedBibs.h"
#include "Fixture.h"
#include "Notices.h"

// Boats a, b and c are timed under 7, 8 and 9; d comes late, and has no bib yet.
static void GoWithTheirBoats(CSqlDriver::Code engine)
{
    const struct {
        const char* what;
        QStringList steps; // the new bibs
        const char* timedUnder;
    } cases[] = {{"exchanged", {"a 8 b 7"}, "8 7 9"},
        {"in a ring", {"a 8 b 9 c 7"}, "8 9 7"},
        {"to one that nobody has", {"a 70"}, "70 8 9"},
        {"that of one who starts as another", {"a 70 d 7"}, "70 8 9"},
        {"taken away", {"a 0"}, "7 8 9"},
        {"passed on", {"a 0 d 7"}, "100007 8 9"},
        {"passed on twice", {"a 0 d 7", "b 0", "d 8 c 0", "b 7 c 8 d 9"}, "100007 7 8"},
        {"and another one later", {"a 0", "d 7", "a 70"}, "70 8 9"},
        {"all cleared, and drawn anew", {"a 0 b 0 c 0", "a 9 b 7", "c 8"}, "9 7 8"},
        {"shared until the first one has another", {"b 7", "a 8"}, "8 7 9"},
        {"shared until the second one has another", {"b 7", "b 12"}, "7 12 9"},
        {"of three", {"b 7 d 7", "a 10", "d 0"}, "10 7 9"}};
    Database database(engine);
    for (const auto& [what, steps, timedUnder] : cases) {
        const int competition = database.AddCompetition();
        const QString race = QString::number(competition);
        for (const auto& [boat, bib] : {std::pair("a", 7), {"b", 8}, {"c", 9}, {"d", 0}}) {
            database.AddBoat(boat, bib);
            if (bib == 0) continue;
            const QString number = QString::number(bib);
            database.driver.Execute(
                "Insert Into Resultat_Chrono (Code_evenement, Code_manche, Seq, Dossard, Dossard_anc) Values (" + race +
                ", 2, " + number + ", '" + number + "A', '" + number + "')");
            database.driver.Execute("Insert Into Resultat_Chrono_Saisie (Code_evenement, Code_manche, Dossard, Seq) "
                                    "Values (" +
                                    race + ", 1, '" + number + "', " + number + ")");
            database.driver.Execute(
                "Insert Into Resultat_Manche_Dit Values (" + race + ", 1, " + number + ", 0, 1, 1, " + number + ")");
        }
        for (const QString& step : steps)
            EXPECT_TRUE(ChangeBibs(database.driver, competition, [&] {
                const QStringList words = step.split(' ');
                for (qsizetype i = 0; i < words.size(); i += 2)
                    if (!database.driver.Execute("Update Resultat Set Dossard = Nullif(" + words[i + 1] +
                                                 ", 0) Where Code_coureur = '" + words[i] +
                                                 "' And Code_evenement = " + race))
                        return false;
                return true;
            }));
        const auto timed = [&](const QString& column, const QString& table, const char* order) {
            const auto rows = database.driver.SelectTable(
                "Select " + column + " From " + table + " Where Code_evenement = " + race + " Order By " + order);
            QStringList bibs;
            for (int row = 0; row < rows->GetNbRows(); ++row) bibs << rows->GetCell(row, 0);
            return bibs.join(' ');
        };
        EXPECT_EQ(timed("Dossard", "Resultat_Chrono", "Seq").remove('A'), timedUnder) << what;
        EXPECT_EQ(timed("Dossard_anc", "Resultat_Chrono", "Seq"), timedUnder) << what;
        EXPECT_EQ(timed("Dossard", "Resultat_Chrono_Saisie", "Seq"), timedUnder) << what;
        EXPECT_EQ(timed("Dossard", "Resultat_Manche_Dit", "Valeur"), timedUnder) << what;
        const auto bibs = ReadTimedBibs(database.driver, competition).value();
        EXPECT_EQ(QString("%1 %2 %3").arg(bibs["a"]).arg(bibs["b"]).arg(bibs["c"]), timedUnder) << what;
    }
}

TEST(TimedBibs, GoWithTheirBoats) { GoWithTheirBoats(CSqlDriver::Sqlite); }
TEST(MySqlTimedBibs, GoWithTheirBoats) { GoWithTheirBoats(CSqlDriver::MySql); }

static void TellOfEachChange(CSqlDriver::Code engine)
{
    Database database(engine);
    const int competition = database.AddCompetition();
    for (const auto& [boat, bib] : {std::pair("EXT2", 20), {"EXT9", 33}}) database.AddBoat(boat, bib);
    QSet<int> marks;
    const auto ask = [&] { marks.insert(ReadBoatsMark(database.driver, competition).value()); };
    ask();
    database.driver.Execute("Update Resultat Set Bateau = 'A'");
    ask();
    EXPECT_EQ(marks.size(), 1);
    for (const char* change : {"Update Resultat Set Dossard = 53 - Dossard",
             "Update Resultat Set Dossard = null Where Code_coureur = 'EXT2'",
             "Update Resultat Set Code_coureur = 'c' Where Code_coureur = 'EXT2'",
             "Replace Into Resultat (Code_evenement, Code_coureur, Dossard) Values (1, 'c', 5)",
             "Delete From Resultat Where Code_coureur = 'c'",
             "Delete From Resultat"}) {
        const qsizetype before = marks.size();
        database.driver.Execute(change);
        ask();
        EXPECT_EQ(marks.size(), before + 1) << change;
    }
}

TEST(TimedBibs, TellOfEachChange) { TellOfEachChange(CSqlDriver::Sqlite); }
TEST(MySqlTimedBibs, TellOfEachChange) { TellOfEachChange(CSqlDriver::MySql); }

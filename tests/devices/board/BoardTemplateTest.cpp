#include "devices/board/BoardRace.h"
#include "devices/board/BoardTexts.h"
#include "Notices.h"

TEST(BoardTemplate, ReadsBothVersionsOfAField)
{
    const BoardTemplate second =
        ReadTemplate("[Version]\nVersion=2\n[Course]\nLigne_1_1=A|2|ChronoGeneral::Dossard|1|20|R|1|5");
    const BoardField& field = second.result.at(0);
    EXPECT_EQ(field.source + " " + field.column + " " + field.alignment, "ChronoGeneral Dossard R");
    EXPECT_EQ(
        std::tuple(field.run, field.first, field.last, field.hasDot, field.seconds), std::tuple(2, 1, 20, true, 5));

    const BoardTemplate first = ReadTemplate("[Course]\nLigne_1_1=ASsPena|x|1|20|L|1501\nLigne_1_2=C_M3|x|1|2\n"
                                             "Ligne_1_3=O_M1|x|1|2\nLigne_1_4=O2|x|1|2\nLigne_3_1=E|x|1|2\n"
                                             "[HorsCourse]\nLigne_1_1=B|x|1|9|5|R");
    EXPECT_FALSE(first.penaltyFree.at(0).hasDot);
    EXPECT_EQ(
        std::tuple(first.ranking.at(0).place, first.order.at(0).place, first.order.at(1).place), std::tuple(3, -1, 2));
    EXPECT_EQ(first.offRace.at(0).period, 20);
    EXPECT_EQ(first.lineCount, 1); // there is no line 2
    EXPECT_TRUE(first.running.empty() && first.malformed.isEmpty());
}

TEST(BoardTemplate, AMalformedFieldEndsItsLineAndIsNamed)
{
    for (const QString value : {"X|Texte|1|5", "E|x|1", "E|x|0|5", "E|x|5|4", "E|x|1|1000", "E", ""}) {
        const BoardTemplate pages =
            ReadTemplate("[Course]\nLigne_1_1=E|a|1|5\nLigne_1_2=" + value + "\nLigne_1_3=E|b|1|5\nLigne_2_1=E|c|1|5");
        EXPECT_EQ(pages.running.size(), 2u) << qPrintable(value);
        EXPECT_EQ(pages.malformed, QStringList("[Course] Ligne_1_2"));
    }
    for (const char* shipped : {"Tableau/Standard.ini", "Tableau/Slalom.ini"})
        EXPECT_EQ(LoadTemplate(FindFile(shipped)).malformed, QStringList());
}

TEST(BoardTexts, FieldsSayWhatTheTablesHold)
{
    BoardRace race;
    const struct {
        const char* field;
        int bib;
        const char* text;
    } cases[] = {{"A|Manche", 99, "Manche"},
        {"A|ChronoGeneral::TpsM", 12, "1:07.43"},
        {"A|ChronoGeneral::TpsM", 3, ""},
        {"A|ChronoGeneral::TpsM@SEC", 12, "67,43"},
        {"A|ChronoGeneral::Rang", 3, "3"},
        {"A|ChronoGeneral::Tps1@sec", 12, "64,00"},
        {"A|ChronoGeneral::Bateau@SEC", 12, ""},
        {"A|ChronoGeneral::TPS_CHRONO_PENA1@SEC", 12, "129,43"},
        {"A|ChronoGeneral::TPS_CHRONO", 7, ""},
        {"A|ChronoGeneral::Poids", 12, "?"},
        {"A|ChronoGeneral::Bateau", 99, ""},
        {"A|Ailleurs::Bateau", 12, ""},
        {"E|::tps", 12, "1:03.4"},
        {"E|::TPS@SEC", 12, "63,43"},
        {"E|::TPSPENA", 12, "65,43"},
        {"E|::TPSMPENA", 12, "67,43"},
        {"E|::TPSMPENA", 3, ""},
        {"E|::TPSMPENATOT", 12, "131,43"},
        {"E|::PENA", 12, "2"},
        {"E|::PENATOT", 12, "6"},
        {"E|::TPSPENATOT", 12, "129,43"},
        {"E|::TPSPENATOT", 7, "65,43"},
        {"E|::TPSTOTPENA1", 12, "127,43"},
        {"E|::TPSTOT", 12, "2:03.4"},
        {"E|::TPSTOT@SEC", 12, "123,43"},
        {"E|::AUTRE", 12, ""},
        {"C1|ChronoOrder::TpsM", 7, "67,43"},
        {"C2|ChronoOrder::Dossard", 7, ""},
        {"C4|ChronoOrder::Dossard", 7, ""},
        {"O_P2|ChronoGeneral::Dossard", 7, "3"},
        {"O1|ChronoGeneral::Dossard", 3, ""}};
    for (const auto& [field, bib, text] : cases) {
        const BoardTemplate pages = ReadTemplate(QString("[Course]\nLigne_1_1=%1|1|9").arg(field));
        BoardTexts texts(pages, race);
        texts.Begin({.bib = bib, .time = 63430, .text = "%1m:%2s.%1f"});
        QStringList said;
        for (const auto& list : {pages.running, pages.result, pages.ranking, pages.order})
            for (const BoardField& each : list) said << texts.GetText(each);
        EXPECT_EQ(said, QStringList(text)) << field;
    }

    const BoardTemplate pages = ReadTemplate("[Course]\nLigne_1_1=A|::TPSMPENA|1|9");
    BoardTexts texts(pages, race);
    race.results.SetCellInt(0, "Tps_chrono2", ChronoAbandon);
    texts.Begin({7});
    EXPECT_EQ(texts.GetText(pages.result.at(0)), "Abd");
}

TEST(BoardTexts, TheBoatBeforeIsTheOneThatWasShownBefore)
{
    BoardRace race;
    const BoardTemplate pages = ReadTemplate("[Course]\nLigne_1_1=O_M1|ChronoGeneral::Dossard|1|9");
    BoardTexts texts(pages, race);
    QStringList before;
    for (const int bib : {12, 7, 7, 12}) {
        texts.Begin({bib});
        before << texts.GetText(pages.order.at(0));
    }
    EXPECT_EQ(before, QStringList({"", "12", "12", "7"}));
    EXPECT_EQ(race.results.GetCell(0, "Ordre") + race.results.GetCell(1, "Ordre"), "12");
}

TEST(BoardTexts, CrewsAreShownByTheirSurnames)
{
    const std::pair<const char*, const char*> cases[] = {{"LÉVY Anne/ROUX Zoé", "LÉVY/ROUX"},
        {"ABCD/IJKL Mnop", "ABCD/IJKL"},
        {"ABCD/IJKL", "ABCD/IJKL"},
        {"LE GAL-D'OR Yann / ROUX Zoé", "LE GAL-D'OR/ROUX"},
        {"Dupont/Martin", "Dupont/Martin"},
        {"DUPONT Jean", "DUPONT Jean"}};
    for (const auto& [name, shown] : cases) EXPECT_EQ(CrewSurnames(name), shown);
}

#include "competition/PasteImport.h"
#include "competition/Stored.h"
#include "data/engines/SqlMySql.h"
#include "data/engines/SqlSqlite.h"
#include "Notices.h"
#include <barrier>
#include <gtest/gtest.h>
#include <thread>

TEST(PasteImport, ChangesOnlyWhatWasPasted)
{
    Database database;
    const int competition = database.AddCompetition("SLA");
    database.AddBoat("TMP123456", 3, "K1H", {{"Club", "Val"}, {"Bateau", "MARTIN"}});
    database.AddRun("TMP123456", 2, {{"Penalite", "0200"}});
    CSqlTable registered(*database.base.GetTable("Resultat"));
    registered.SetColumnTitle("Code_coureur", "Numéro");
    CSqlTable pasted;
    for (const char* title : {"Numéro", "Tps.Manche1", "Tps.Manche2", "Rang Départ.Manche1", "(à ignorer)", "Bateau"})
        pasted.AddColumn({CSqlString(), title});
    pasted.SetNbRows(2);
    const char* line[] = {"123456", "1:02,5", "1:03,5", "4", "x"};
    for (int c = 0; c < 5; ++c) pasted.SetCellString(0, c, line[c]);
    pasted.SetCellString(1, 5, "DURAND / ROUX");
    pasted.SetCellString(1, 1, "14:05"); // as in a timing window: minutes and seconds

    pasted.GetColumn(0)->SetTitle(" Numéro ");
    EXPECT_EQ(DescribeMistake(database.base, pasted, registered), "");
    pasted.RemoveColumns(5);
    EXPECT_TRUE(ImportPasted(database.base, pasted, registered));
    EXPECT_EQ(
        database.driver.SelectString("Select Dossard || Club || Bateau From Resultat Where Code_coureur = 'TMP123456'"),
        "3ValMARTIN");
    const auto runs =
        database.driver.SelectTable(QString("Select Tps_chrono, Rang, Penalite From Resultat_Manche Where "
                                            "Code_evenement = %1 And Code_coureur = 'TMP123456' Order By Code_manche")
                .arg(competition));
    EXPECT_EQ(runs->GetCellInt(0, 0), 62500);
    EXPECT_EQ(runs->GetCellInt(0, 1), 4);
    EXPECT_EQ(runs->GetCellInt(1, 0), 63500);
    EXPECT_EQ(runs->GetCell(1, 2), "0200");
    pasted.SetCellString(0, 1, "1:02,7");
    const PasteOverlap again = FindOverlap(database.base, pasted, registered);
    EXPECT_EQ(again.times, 1) << "the other one is the same";
    EXPECT_EQ(again.ListQuestions().size(), 3) << "the second boat has neither a name nor a category";
    EXPECT_EQ(
        Stored(database, "Select Tps_chrono From Resultat_Manche Where Code_coureur Like 'EXT%' And Code_manche = 1"),
        "0014:05.000");
    EXPECT_EQ(DescribeMistake(database.base, pasted, registered), "");
    pasted.SetCellString(1, 2, "1h0x");
    EXPECT_TRUE(DescribeMistake(database.base, pasted, registered).startsWith("Le temps \"1h0x\" de la ligne n°2"));
    pasted.SetCellString(1, 2, "AB");
    EXPECT_TRUE(DescribeMistake(database.base, pasted, registered)
            .endsWith("Un abandon s'écrit « Abd », une absence « Abs »."));
    pasted.GetColumn(0)->SetTitle("?");
    EXPECT_TRUE(DescribeMistake(database.base, pasted, registered).startsWith("La colonne \"?\" n°1 n'est pas"));
}

TEST(PasteImport, ReadsNumbersAsSpreadsheetsShowThem)
{
    Database database;
    database.AddCompetition("SLA");
    CSqlTable pasted;
    for (const char* title : {"Code_coureur", "Dossard", "Point", "Bateau"}) pasted.AddColumn({CSqlString(), title});
    for (const auto& [code, bib, points] : {std::tuple("A", "12", "1\u202f234,5"), {"B", "x12", "NC"}}) {
        const int row = pasted.AddRow();
        for (int c = 0; const char* text : {code, bib, points, code}) pasted.SetCellString(row, c++, text);
    }
    EXPECT_TRUE(ImportPasted(database.base, pasted, *database.base.GetTable("Resultat")));
    EXPECT_EQ(Stored(database, "Select Dossard, Point From Resultat Where Code_coureur = 'A'"), "12|1234.50");
    EXPECT_EQ(Stored(database, "Select Dossard Is Null, Point Is Null From Resultat Where Code_coureur = 'B'"), "1|1");
}

TEST(PasteImport, ABoatThatIsPastedAgainKeepsItsCrew)
{
    Database database;
    const int competition = database.AddCompetition("SLA");
    database.Insert("Categorie", {{"Code", "OPEN"}, {"Libelle", "Tous"}});
    database.base.LoadReferenceTables();
    database.AddBoat("K1H000012", 3, "K1H", {{"Bateau", "MARTIN Paul"}, {"Categorie", "Kayak"}});
    database.Insert("Resultat_Equipe",
        {{"Code_evenement", competition}, {"Code_coureur", "K1H000012"}, {"Numero", 1}, {"Matric", 12}});
    CSqlTable pasted;
    pasted.SetNbRows(1);
    for (const auto& [title, text] :
        {std::pair("Code_coureur", "K1H000012"), {"Bateau", "Paul Martin"}, {"Code_categorie", "OPEN"}})
        pasted.SetCellString(0, pasted.AddColumn({CSqlString(), title}), text);
    EXPECT_TRUE(ImportPasted(database.base, pasted, *database.base.GetTable("Resultat")));
    EXPECT_EQ(Stored(database, "Select Matric, Categorie From Resultat_Equipe, Resultat"), "12|Tous");
}

static CSqlTable Pasted(std::initializer_list<std::pair<const char*, QString>> cells) // one line
{
    CSqlTable pasted;
    pasted.SetNbRows(1);
    for (const auto& [title, text] : cells) pasted.SetCellString(0, pasted.AddColumn({CSqlString(), title}), text);
    return pasted;
}

TEST(PasteImport, ATimeStandsLikeATypedOneUnlessItIsTheMeasuredOne)
{
    Database database;
    database.AddCompetition("SLA", 1);
    database.AddBoat("K1H000012", 3, "K1H");
    database.AddRun("K1H000012", 1, {{"Tps_chrono", 95314}});
    for (const auto& [text, stored] :
        {std::pair("95,31", "95314|"), {"95,32", "95320|X"}, {"Abd", "-500|X"}, {"-", "0|"}}) {
        EXPECT_TRUE(ImportPasted(database.base,
            Pasted({{"Code_coureur", "K1H000012"}, {"Tps.Manche1", text}}),
            *database.base.GetTable("Resultat")));
        EXPECT_EQ(Stored(database, "Select Tps_chrono + 0, Modif_manuel From Resultat_Manche"), stored);
    }
}

TEST(PasteImport, ANameThatIsSpelledBetterReachesTheCrew)
{
    Database database;
    database.AddCompetition("SLA");
    for (const char* name : {"ROUX Lea", "ROUX Léa"})
        EXPECT_TRUE(ImportPasted(
            database.base, Pasted({{"Code_coureur", "1001"}, {"Bateau", name}}), *database.base.GetTable("Resultat")));
    EXPECT_EQ(Stored(database, "Select Bateau, Nom From Resultat, Resultat_Equipe"), "ROUX Léa|ROUX Léa");
}

TEST(PasteImport, ATimeNeedsARunThatTheRaceHas)
{
    Database database;
    for (const int runs : {1, 2}) {
        const int competition = database.AddCompetition("SLA", runs);
        for (const auto& [title, answer] : {std::pair("Tps.Manche", runs == 1 ? "" : "La colonne \"Tps.Manche\" n°1"),
                 {"tps.manche 1", ""},
                 {"Tps.Manche3", runs == 1 ? "La course n°1 n'a pas de manche 3 !" : "La course n°2 n'a pas"}}) {
            const CSqlTable pasted = Pasted({{title, "1:02.5"}, {"Bateau", title}}),
                            &registered = *database.base.GetTable("Resultat");
            const QString mistake = DescribeMistake(database.base, pasted, registered);
            EXPECT_EQ(mistake.left(QString(answer).size()), answer);
            EXPECT_EQ(mistake.isEmpty(), !*answer) << title << runs;
            EXPECT_TRUE(!mistake.isEmpty() || ImportPasted(database.base, pasted, registered));
        }
        EXPECT_EQ(Stored(database,
                      QString("Select Distinct Code_manche, Tps_chrono From Resultat_Manche Where Code_evenement = %1")
                          .arg(competition)),
            "1|0001:02.500");
    }
}

TEST(PasteImport, RefusesWhatItWouldHaveToCut)
{
    Database database;
    database.AddCompetition("SLA");
    const QString crew = "MARTIN Paul / DURAND Luc / ROUX Lea";
    for (const auto& [title, text, answer] : {std::tuple("Bateau", crew, ""),
             {"Bateau", QString(crew).replace('/', '-') + " - PETIT Jean-Christophe - BLANC Marie", "Ligne 1 : ce nom"},
             {"Bateau", (crew + " / ").repeated(8), "Ligne 1 : ce texte"},
             {"Dossard", "99999", ""},
             {"Dossard", "4006381333931", "Ligne 1 : un dossard"}}) {
        const QString mistake =
            DescribeMistake(database.base, Pasted({{title, text}}), *database.base.GetTable("Resultat"));
        EXPECT_EQ(mistake.left(QString(answer).size()), answer);
        EXPECT_EQ(mistake.isEmpty(), !*answer) << mistake.toStdString();
    }
    database.AddBoat("TMP7", 7);
    for (const auto& [bib, replaced] : {std::pair("7", 0), {"8", 1}, {"", 0}}) {
        const CSqlTable pasted = Pasted({{"Code_coureur", "7"}, {"Dossard", bib}});
        EXPECT_EQ(FindOverlap(database.base, pasted, *database.base.GetTable("Resultat")).bibs.size(), replaced) << bib;
    }
}

TEST(PasteImport, TellsOfBoatsAndBibsThatAreThereTwice)
{
    Database database;
    database.AddCompetition("SLA");
    database.AddBoat("TMP7", 7, "K1H", {{"Bateau", "MARTIN Paul"}});
    database.AddBoat("TMP8", 8);
    const CSqlTable& registered = *database.base.GetTable("Resultat");
    using Line = std::array<const char*, 3>;
    const struct {
        std::vector<Line> lines; // number, name, bib
        int twice, sharedBibs;
    } cases[] = {{{{"", "DURAND  Luc", "1"}, {"", " DURAND Luc", "2"}}, 1, 0},
        {{{"", "MARTIN\u00a0 Paul", "1"}, {"", "ROUX Lea", "1"}}, 0, 1},
        {{{"", "ROUX Lea", "7"}}, 0, 1},
        {{{"", "MARTIN\u00a0 Paul", "7"}}, 0, 0},
        {{{"7", "", "8"}, {"8", "", "7"}}, 0, 0}, // exchanged
        {{{"7", "", "9"}, {"TMP7", "", "9"}}, 1, 0},
        {{{"", "", ""}, {"", "", ""}}, 0, 0}};
    for (const auto& [lines, twice, sharedBibs] : cases) {
        CSqlTable pasted;
        for (const char* title : {"Code_coureur", "Bateau", "Dossard"}) pasted.AddColumn({CSqlString(), title});
        for (const Line& line : lines)
            for (int row = pasted.AddRow(), column = 0; column < 3; ++column)
                pasted.SetCellString(row, column, line[size_t(column)]);
        const PasteOverlap overlap = FindOverlap(database.base, pasted, registered);
        EXPECT_EQ((std::array{overlap.twice.size(), overlap.sharedBibs.size()}),
            (std::array<qsizetype, 2>{twice, sharedBibs}))
            << lines[0][1] << lines[0][2];
    }
    EXPECT_TRUE(ImportPasted(database.base, Pasted({{"Bateau", "DURAND  Luc /  ROUX"}}), registered));
    EXPECT_EQ(Stored(database, "Select Bateau From Resultat Where Code_coureur Like 'EXT%'"), "DURAND Luc / ROUX");
}

TEST(PasteImport, AsksBeforeItReplacesWhatARegisteredBoatHas)
{
    Database database;
    database.AddCompetition("SLA");
    database.AddBoat("TMP7", 7, "K1H", {{"Bateau", "MARTIN Paul"}});
    const CSqlTable& registered = *database.base.GetTable("Resultat");
    for (const auto& [column, text, asks] : {std::tuple("Code_categorie", "k1h", false),
             {"Code_categorie", "K1D", true},
             {"Club", "Pau", false}, // it had none
             {"Bateau", " MARTIN  Paul", false},
             {"Bateau", "", true},
             {"Dossard", "8", false}}) { // which has a question of its own
        const PasteOverlap overlap =
            FindOverlap(database.base, Pasted({{"Code_coureur", "7"}, {column, text}}), registered);
        EXPECT_EQ(overlap.changed, asks ? QStringList("MARTIN Paul") : QStringList()) << column << text;
    }
}

TEST(PasteImport, ANumberOfNobodyBecomesNoBoatWithoutAName)
{
    Database database;
    database.AddCompetition("SLA");
    database.AddBoat("TMP7", 7);
    const CSqlTable& registered = *database.base.GetTable("Resultat");
    for (const auto& [number, name, unknown] : {std::tuple("7", "", ""),
             {"EXT99", "", "EXT99"},
             {"1008", "", "1008"},
             {"1008", "ROUX Lea", ""},
             {"", "", ""}}) {
        const CSqlTable pasted = Pasted({{"Code_coureur", number}, {"Bateau", name}, {"Club", "Pau"}});
        EXPECT_EQ(FindOverlap(database.base, pasted, registered).unknown.join(' '), unknown) << number << name;
        EXPECT_TRUE(ImportPasted(database.base, pasted, registered));
    }
    EXPECT_EQ(Stored(database, "Select Code_coureur From Resultat Order By 1"), "EXT1; TMP1008; TMP7");
}

// A table as it is copied from a spreadsheet.
static CSqlTable Sheet(const QString& text)
{
    CSqlTable sheet;
    QStringList lines = text.split('\n');
    for (const QString& title : lines.takeFirst().split(';')) sheet.AddColumn({CSqlString(), title});
    for (const QString& line : lines)
        for (int row = sheet.AddRow(), column = 0; const QString& cell : line.split(';'))
            sheet.SetCellString(row, column++, cell);
    return sheet;
}

TEST(PasteImport, ALineFindsItsBoatByItsNumberTypeAndName)
{
    const struct {
        const char *line, *asked, *types, *unknown, *stored;                         // number, name, category
    } cases[] = {{"45678;Paul MARTIN;K1D", "", "", "", "K1H045678|Paul MARTIN|K1D"}, // a correction
        {"TMP045678;MARTIN Paul;K1H", "", "", "", "K1H045678|MARTIN Paul|K1H"},
        {"45678;;K1HV", "", "", "", "K1H045678||K1HV"},
        {"45678;MARTIN Paul;C1H",
            "",
            "MARTIN Paul (K1H → C1H)",
            "",
            "C1H045678|MARTIN Paul|C1H; K1H045678|MARTIN Paul|K1H"},
        {"K1H045678;MARTIN Paul;C1H", // a copied line
            "",
            "MARTIN Paul (K1H → C1H)",
            "",
            "C1H045678|MARTIN Paul|C1H; K1H045678|MARTIN Paul|K1H"},
        {"K1H045678;MARTIN Paul;K1D", "", "", "", "K1H045678|MARTIN Paul|K1D"},
        {"K1H045678;MARTIN Paul;Loisir", "", "", "", "K1H045678|MARTIN Paul|Loisir"},
        {"45678;;C1H", "", "", "45678", "K1H045678|MARTIN Paul|K1H"},
        {"45678;MARTIN Léa;K1H", "MARTIN Paul → MARTIN Léa", "", "", "EXT1|MARTIN Léa|K1H; K1H045678|MARTIN Paul|K1H"},
        {";MARTIN Paul;K1HV", "MARTIN Paul (K1H → K1HV)", "", "", "EXT1|MARTIN Paul|K1HV; K1H045678|MARTIN Paul|K1H"},
        {"45679;MARTIN Paul;K1H",
            "MARTIN Paul (045678 → 045679)",
            "",
            "",
            "K1H045678|MARTIN Paul|K1H; TMP45679|MARTIN Paul|K1H"},
        {"1;ROUX Léa;K1H\n2;ZOLA Anne;K1H",
            "",
            "",
            "",
            "EXT1|ROUX Léa|K1H; EXT2|ZOLA Anne|K1H; K1H045678|MARTIN Paul|K1H"}};
    for (const auto& [line, asked, types, unknown, stored] : cases) {
        Database database;
        database.AddCompetition("SLA");
        database.AddBoat("K1H045678", 3, "K1H", {{"Bateau", "MARTIN Paul"}});
        const CSqlTable sheet = Sheet(QString("Code_coureur;Bateau;Code_categorie\n") + line),
                        &registered = *database.base.GetTable("Resultat");
        const PasteOverlap overlap = FindOverlap(database.base, sheet, registered);
        EXPECT_EQ(overlap.alike.values().join(' '), asked) << line;
        EXPECT_EQ(overlap.types.join(' '), types) << line;
        EXPECT_EQ(overlap.unknown.join(' '), unknown) << line;
        EXPECT_TRUE(ImportPasted(database.base, sheet, registered));
        EXPECT_EQ(Stored(database, "Select Code_coureur, Bateau, Code_categorie From Resultat Order By 1"), stored);
        EXPECT_EQ(database.driver.SelectString("Select Code_coureur From Resultat Where Dossard = 3"), "K1H045678");
    }
}

TEST(PasteImport, EachOfACrewMayHaveAColumnForHisLicence)
{
    for (const auto& [line, code] : {std::pair("101858;102339;ROY Luc / BRUN Guy;C2H", "101858 / 102339"),
             {"101858;102339;ROY - BRUN;Loisir", "101858 / 102339"},
             {"101858;102339;Les Copains;C2H", "101858 / 102339"},
             {"101858;;ROY Luc;K1H", "TMP101858"},
             {";101858;ROY Luc;K1H", "TMP101858"},
             {"101858;7401;ROY Luc;K1H", "TMP101858"}, // his club's
             {"1858;102339;ROY Luc / BRUN Guy;C2H", "1858 / 102339"},
             {"7401;101858 / 102339;ROY Luc / BRUN Guy;C2H", "101858 / 102339"}}) {
        Database database;
        database.AddCompetition("SLA");
        const CSqlTable sheet = Sheet(QString("Code_coureur;Code_coureur;Bateau;Code_categorie\n") + line);
        for (int time = 0; time < 2; ++time)
            EXPECT_TRUE(ImportPasted(database.base, sheet, *database.base.GetTable("Resultat")));
        EXPECT_EQ(Stored(database, "Select Code_coureur From Resultat"), code) << line;
    }
}

TEST(PasteImport, AsksAboutACrewOnTwoLines)
{
    for (const auto& [lines, halves] : {std::pair("ROY Luc;C2HS;Pau\nBRUN Guy;C2HS;Pau", "ROY Luc / BRUN Guy"),
             {"ROY Luc;C2HS;Pau\nBRUN Guy;C2HS;Metz", ""},
             {"ROY Luc;C2HS;Pau\nBRUN Guy;C2MS;Pau", ""},
             {"ROY Luc;K1HS;Pau\nBRUN Guy;K1HS;Pau", ""},
             {"ROY - BRUN;C2HS;Pau\nPETIT et NOEL;C2HS;Pau\nBLANC/NOIR;C2HS;Pau", ""}}) {
        Database database;
        database.AddCompetition("SLA");
        const CSqlTable sheet = Sheet(QString("Bateau;Code_categorie;Club\n") + lines),
                        &registered = *database.base.GetTable("Resultat");
        EXPECT_EQ(FindOverlap(database.base, sheet, registered).halves.join(' '), halves);
        EXPECT_TRUE(ImportPasted(database.base, sheet, registered));
        EXPECT_TRUE(FindOverlap(database.base, sheet, registered).halves.isEmpty()) << "he was asked already";
    }
}

TEST(PasteImport, ACrewIsTheSameWhoeverSitsInFront)
{
    Database database;
    database.AddCompetition("SLA");
    database.AddBoat("C2H000012045678", 1, "C2H", {{"Bateau", "BRUN Luc / ROUX Yves"}});
    const CSqlTable sheet = Sheet("Code_coureur;Bateau;Code_categorie\nC2H045678000012;ROUX Yves / BRUN Luc;C2H"),
                    &registered = *database.base.GetTable("Resultat");
    EXPECT_TRUE(FindOverlap(database.base, sheet, registered).alike.isEmpty());
    EXPECT_TRUE(ImportPasted(database.base, sheet, registered));
    EXPECT_EQ(Stored(database, "Select Code_coureur From Resultat"), "C2H000012045678");
}

TEST(PasteImport, TheUserSaysLineByLineWhichBoatsAreTheSame)
{
    for (const auto& [chosen, stored] : {std::pair(-1, "CHARRON Luc|1; MARTIN Paul|2; MARTIN Paul|0; ROLLAND Yves|0"),
             {0, "MARTIN Paul|2; MARTIN Paul|0; ROLLAND Yves|1"},
             {1, "CHARRON Luc|1; MARTIN Paul|2; ROLLAND Yves|0"}}) {
        Database database;
        database.AddCompetition("SLA");
        database.AddBoat("EXT1", 1, "K1H", {{"Bateau", "CHARRON Luc"}, {"Club", "Pau"}});
        database.AddBoat("EXT2", 2, "K1H", {{"Bateau", "MARTIN Paul"}, {"Club", "Pau"}});
        const CSqlTable sheet = Sheet("Code_coureur;Bateau;Club\nEXT1;ROLLAND Yves;Metz\n;MARTIN Paul;Metz"),
                        &registered = *database.base.GetTable("Resultat");
        const auto questions = FindOverlap(database.base, sheet, registered).AskWhoIsWho();
        ASSERT_TRUE(questions.size() == 1 && questions[0].each.size() == 2);
        EXPECT_EQ(questions[0].text,
            "Bateaux peut-être déjà inscrits : 2.\nCHARRON Luc → ROLLAND Yves (Pau → Metz)\nMARTIN Paul (Pau → Metz)\n"
            "Même bateau ? « Non » en inscrit un autre.");
        const WhoIsWho who = chosen < 0 ? WhoIsWho() : questions[0].each[size_t(chosen)].about;
        EXPECT_TRUE(FindOverlap(database.base, sheet, registered, who).changed.isEmpty()) << "he was asked already";
        EXPECT_TRUE(ImportPasted(database.base, sheet, registered, {}, who));
        EXPECT_EQ(Stored(database, "Select Bateau, Coalesce(Dossard, 0) From Resultat Order By 1, 2 Desc"), stored);
    }
}

TEST(PasteImport, NamesWhoIsNewOnASheetThatIsMostlyThere)
{
    Database database;
    database.AddCompetition("SLA");
    const CSqlTable& registered = *database.base.GetTable("Resultat");
    EXPECT_TRUE(ImportPasted(database.base, Sheet("Bateau\nROUX Lea\nHENRY Paul\nBLANC Guy"), registered));
    for (const auto& [sheet, added] : {std::pair("Bateau\nROUX Lea\nHENRI Paul\nBLANC Guy", "HENRI Paul"),
             {"Bateau\nROUX Lea\nHENRI Paul\nBLANC Guy\nMOREL Zoe", "HENRI Paul MOREL Zoe"},
             {"Bateau\nROUX Lea\nPETIT Luc\nMOREL Zoe", ""}}) // of another club
        EXPECT_EQ(FindOverlap(database.base, Sheet(sheet), registered).added.join(' '), added);
}

TEST(PasteImport, OfNamesakesEachHasHisOwnBoat)
{
    const struct {
        const char *before, *sheet, *asked, *stored; // licence, name, category, club
    } cases[] = {                                    // the father, and then his son as well
        {";VIDAL Jean;K1HV;Pau",
            ";VIDAL Jean;K1HC;Pau\n;VIDAL Jean;K1HV;Pau",
            "",
            "VIDAL Jean|K1HC|Pau|; VIDAL Jean|K1HV|Pau|1"},
        {";VIDAL Jean;K1HV;Pau",
            ";VIDAL Jean;K1HC;Pau",
            "VIDAL Jean (K1HV → K1HC)",
            "VIDAL Jean|K1HC|Pau|; VIDAL Jean|K1HV|Pau|1"},
        {";MARTIN Paul;Jeune;Pau",
            ";MARTIN Paul;Adulte;Pau",
            "MARTIN Paul (Jeune → Adulte)",
            "MARTIN Paul|Adulte|Pau|; MARTIN Paul|Jeune|Pau|1"},
        {";BLANC Nicolas;K1H;Grenoble",
            ";BLANC Nicolas;K1H;Vienne",
            "BLANC Nicolas (Grenoble → Vienne)",
            "BLANC Nicolas|K1H|Grenoble|1; BLANC Nicolas|K1H|Vienne|"},
        {";NOEL Jean;K1HC;Pau\n;NOEL Jean;K1HV;Pau",
            ";NOEL Jean;K1HV;CK Pau\n;NOEL Jean;K1HC;CK Pau",
            "NOEL Jean (Pau → CK Pau) NOEL Jean (Pau → CK Pau)",
            "NOEL Jean|K1HC|CK Pau|; NOEL Jean|K1HC|Pau|1; NOEL Jean|K1HV|CK Pau|; NOEL Jean|K1HV|Pau|1"},
        {"123103;GARNIER Inès;K1D;Pau",
            "123104;GARNIER Inès;K1D;Metz",
            "",
            "GARNIER Inès|K1D|Metz|; GARNIER Inès|K1D|Pau|1"},
        {";MARTIN Lucas;K1HC;Metz",
            ";MARTIN Lucas;K1HC;Pau\n;MARTIN Lucas;K1HC;Pau",
            "MARTIN Lucas (Metz → Pau)",
            "MARTIN Lucas|K1HC|Metz|1; MARTIN Lucas|K1HC|Pau|; MARTIN Lucas|K1HC|Pau|"},
        {"123103;MARTIN Lucas;K1HC;Pau",
            "123104;MARTIN Lucas;K1HC;Pau\n123103;MARTIN Lucas;K1HC;Pau",
            "",
            "MARTIN Lucas|K1HC|Pau|; MARTIN Lucas|K1HC|Pau|1"}};
    for (const auto& [before, lines, asked, stored] : cases) {
        Database database;
        database.AddCompetition("SLA");
        const CSqlTable& registered = *database.base.GetTable("Resultat");
        const QString titles = "Code_coureur;Bateau;Code_categorie;Club\n";
        const CSqlTable sheet = Sheet(titles + lines);
        EXPECT_TRUE(ImportPasted(database.base, Sheet(titles + before), registered));
        database.driver.Execute("Update Resultat Set Dossard = 1");
        EXPECT_EQ(FindOverlap(database.base, sheet, registered).alike.values().join(' '), asked) << lines;
        for (int time = 0; time < 2; ++time) {
            EXPECT_TRUE(ImportPasted(database.base, sheet, registered));
            EXPECT_EQ(
                Stored(database, "Select Bateau, Code_categorie, Club, Dossard From Resultat Order By 1, 2, 3, 4"),
                stored);
            const PasteOverlap again = FindOverlap(database.base, sheet, registered);
            EXPECT_EQ(again.alike.values() + again.ListQuestions(), QStringList()) << lines;
        }
    }
}

TEST(PasteImport, FatherAndSonDifferInTheirAgeWhereAllRaceTogether)
{
    Database database;
    database.AddCompetition("SLA");
    const CSqlTable& registered = *database.base.GetTable("Resultat");
    for (const char* lines : {"VIDAL Jean;K1H;Vétéran", "VIDAL Jean;K1H;Cadet\nVIDAL Jean;K1H;Vétéran"})
        EXPECT_TRUE(ImportPasted(database.base, Sheet(QString("Bateau;Embarcation;Catégorie\n") + lines), registered));
    EXPECT_EQ(Stored(database, "Select Code_coureur, Code_categorie, Code_age From Resultat Order By 1"),
        "EXT1|K1H|V; EXT2|K1H|C");
}

// With the licence that he had not given before, by which he is known from then on.
TEST(PasteImport, WhoIsRegisteredWithoutALicenceGetsThatOfTheSheet)
{
    Database database;
    database.AddCompetition("SLA");
    database.AddBoat("EXT1", 1, "K1H", {{"Bateau", "MARTIN Paul"}});
    database.AddRun("EXT1", 1, {{"Tps_chrono", 61000}});
    const CSqlTable& registered = *database.base.GetTable("Resultat");
    const CSqlTable sheet =
        Sheet("Code_coureur;Bateau;Code_categorie;Club\n45678;Martin Paul;K1H;Pau\n45679;ROUX Léa;K1D;Pau");
    for (int time = 0; time < 2; ++time) {
        EXPECT_TRUE(FindOverlap(database.base, sheet, registered).alike.isEmpty());
        EXPECT_TRUE(ImportPasted(database.base, sheet, registered));
    }
    EXPECT_EQ(Stored(database,
                  "Select Code_coureur, Dossard, Club, m.Tps_chrono + 0 From Resultat Left Join Resultat_Manche m "
                  "Using (Code_evenement, Code_coureur) Order By 1"),
        "TMP45678|1|Pau|61000; TMP45679||Pau|");
}

// What he had may be the licence of somebody else, who comes with the same list.
TEST(PasteImport, ACorrectedLicenceArrives)
{
    Database database;
    database.AddCompetition("SLA");
    database.AddBoat("TMP45679", 1, "K1H", {{"Bateau", "MARTIN Paul"}});
    database.AddBoat("TMP45670", 2, "K1H", {{"Bateau", "BRUN Luc"}});
    database.AddRun("TMP45679", 1, {{"Tps_chrono", 61000}});
    const CSqlTable& registered = *database.base.GetTable("Resultat");
    const CSqlTable sheet =
        Sheet("Code_coureur;Bateau;Code_categorie\n45678;MARTIN Paul;K1H\n45679;BRUN Luc;K1H\n45670;ROUX Yves;K1H");
    for (const int asked : {2, 0}) {
        const PasteOverlap overlap = FindOverlap(database.base, sheet, registered);
        EXPECT_EQ(overlap.alike.size(), asked);
        EXPECT_TRUE(ImportPasted(
            database.base, sheet, registered, {}, WhoIsWho(overlap.alike.keyBegin(), overlap.alike.keyEnd())));
    }
    EXPECT_EQ(Stored(database,
                  "Select Code_coureur, Bateau, Dossard, m.Tps_chrono + 0 From Resultat Left Join Resultat_Manche m "
                  "Using (Code_evenement, Code_coureur) Order By 1"),
        "K1H045670|ROUX Yves||; K1H045679|BRUN Luc|2|; TMP45678|MARTIN Paul|1|61000");
}

TEST(PasteImport, OfTwoLinesOfABoatTheLastCountsHoweverOftenTheyArePasted)
{
    Database database;
    database.AddCompetition("SLA");
    const CSqlTable sheet = Sheet("Code_coureur;Bateau;Code_categorie;Tps.Manche1;Rang Départ.Manche1\n"
                                  "100001;ROY;Kayak;1:35;\n100001;ROY;SUP;2:05;7");
    for (int time = 0; time < 2; ++time) {
        EXPECT_TRUE(ImportPasted(database.base, sheet, *database.base.GetTable("Resultat")));
        EXPECT_EQ(
            Stored(database, "Select Code_categorie, m.Tps_chrono + 0 From Resultat, Resultat_Manche m"), "SUP|125000");
    }
}

TEST(PasteImport, OneLicenceMayHaveAKayakAndACanoe)
{
    Database database;
    database.AddCompetition("SLA");
    const CSqlTable& registered = *database.base.GetTable("Resultat");
    const CSqlTable sheet = Sheet(
        "Code_coureur;Bateau;Code_categorie;Tps.Manche1\n045678;MARTIN Paul;K1H;1:01\n045678;MARTIN Paul;C1H;1:02");
    for (int time = 0; time < 2; ++time) { // the same again
        const PasteOverlap overlap = FindOverlap(database.base, sheet, registered);
        EXPECT_TRUE(
            overlap.alike.isEmpty() && overlap.types.isEmpty() && overlap.twice.isEmpty() && overlap.changed.isEmpty());
        EXPECT_TRUE(ImportPasted(database.base, sheet, registered));
    }
    const CSqlTable times = Sheet("Code_coureur;Tps.Manche1\n45678;1:03");
    EXPECT_EQ(FindOverlap(database.base, times, registered).unknown, QStringList("45678")) << "of which boat?";
    EXPECT_TRUE(ImportPasted(database.base, times, registered));
    EXPECT_EQ(Stored(database,
                  "Select Code_categorie, m.Tps_chrono + 0 From Resultat Join Resultat_Manche m Using (Code_evenement, "
                  "Code_coureur) Order By 1"),
        "C1H|62000; K1H|61000");
}

TEST(PasteImport, AnEmptyCellLeavesBibsAndTimes)
{
    Database database;
    database.AddCompetition("SLA");
    for (int bib : {1, 2, 3}) {
        const QString code = QString("TMP100%1").arg(bib);
        database.AddBoat(code, bib, "K1H", {{"Bateau", "B" + QString::number(bib)}});
        database.AddRun(code, 1, {{"Tps_chrono", 60000 + bib}, {"Rang", bib}});
    }
    const CSqlTable sheet =
                        Sheet("Code_coureur;Dossard;Tps.Manche1;Rang Départ.Manche1\n1001;;;\n1002;3;1:10;\n1003;;;9"),
                    &registered = *database.base.GetTable("Resultat");
    EXPECT_EQ(FindOverlap(database.base, sheet, registered).times, 1);
    EXPECT_TRUE(ImportPasted(database.base, sheet, registered));
    EXPECT_EQ(Stored(database,
                  "Select Coalesce(Dossard, 0), m.Tps_chrono + 0, m.Rang From Resultat Join Resultat_Manche m Using "
                  "(Code_evenement, Code_coureur) Order By Code_coureur"),
        "1|60001|1; 3|70000|2; 0|60003|9");
}

// With their bibs two boats get each other's run, unless the sheet corrects their times too.
TEST(PasteImport, ASheetTellsWhoseItsTimesAreWhereBibsWereExchanged)
{
    for (const auto& [first, second, stored] : {std::tuple("1:00", "1:01", "61000|50; 60004|20"),
             {"1:01", "1:00", "61000|50; 60000|20"},
             {"1:05", "1:01", "65000|50; 60004|20"}}) {
        Database database;
        database.AddCompetition("SLA", 1);
        for (const auto& [code, bib, time, penalties] :
            {std::tuple("TMP1001", 1, 60004, "20"), {"TMP1002", 2, 61000, "50"}}) {
            database.AddBoat(code, bib);
            database.AddRun(code, 1, {{"Tps_chrono", time}, {"Penalite", penalties}});
        }
        const QString lines = "Code_coureur;Dossard;Tps.Manche1\n1001;2;%1\n1002;1;%2";
        EXPECT_TRUE(ImportPasted(
            database.base, Sheet(lines.arg(first, second)), *database.base.GetTable("Resultat"), {{1, 1}, {1, 2}}));
        EXPECT_EQ(
            Stored(database, "Select Tps_chrono + 0, Penalite From Resultat_Manche Order By Code_coureur"), stored);
    }
}

TEST(PasteImport, ExchangedBibsAreNotStoredWithoutTheirTimes)
{
    Database database;
    database.AddCompetition("SLA", 1);
    for (int bib : {1, 2}) database.AddBoat("TMP100" + QString::number(bib), bib);
    for (int bib : {1, 2}) database.AddRun("TMP100" + QString::number(bib), 1, {{"Tps_chrono", 60000 + bib}});
    database.driver.Execute("Create Trigger refuse Before Update On Resultat_Manche When New.Tps_chrono = 65000 "
                            "Begin Select Raise(Abort, 'full'); End");
    const CSqlTable sheet = Sheet("Code_coureur;Dossard;Tps.Manche1\n1001;2;1:05\n1002;1;1:01");
    EXPECT_FALSE(ImportPasted(database.base, sheet, *database.base.GetTable("Resultat"), {{1, 1}, {1, 2}}));
    EXPECT_EQ(TakeNotices().size(), 1); // what the database says
    EXPECT_EQ(Stored(database, "Select Dossard From Resultat Order By Code_coureur"), "1; 2");
}

TEST(PasteImport, ACodeFollowsItsPastedLabel)
{
    for (const auto& [column, text, stored] : {std::tuple("Age", "senior", "S|Senior"),
             {"Age", "v", "V|Vétéran"},
             {"Age", "Ancien", "|Ancien"},
             {"Code_age", "s", "S|Senior"},
             {"Categorie", "K1 h", "K1H|Kayak Monoplace Homme"},
             {"Categorie", "Loisir", "Loisir|Loisir"},
             {"Categorie", "Loisir adultes", "|Loisir adultes"}}) {
        Database database;
        database.AddCompetition("SLA");
        EXPECT_TRUE(ImportPasted(
            database.base, Pasted({{"Bateau", "MARTIN"}, {column, text}}), *database.base.GetTable("Resultat")));
        const QString label = QString(column).section('_', -1);
        EXPECT_EQ(Stored(database, "Select Code_" + label + ", " + label + " From Resultat"), stored);
    }
}

TEST(PasteImport, ACategoryThatIsAnAgeCompletesTheTypeOfTheBoat)
{
    enum { ByType, ByTypeAndAge, Others };
    using Cells = std::initializer_list<std::pair<const char*, QString>>;
    const struct {
        int mode;
        Cells cells;
        const char* stored;
    } cases[] = {{ByType, {{"Embarcation", "K1H"}, {"Catégorie", "Senior"}}, "K1H|S|Senior"},
        {ByType, {{"Embarcation", "k1 h"}}, "K1H||"},
        {ByTypeAndAge, {{"Embarcation", "K1H"}}, "||"}, // somebody is asked for it
        {ByTypeAndAge, {{"Catégorie", "SÉNIOR"}, {"Embarcation", "k1 h"}}, "K1HS|S|Senior"},
        {ByTypeAndAge, {{"Code_embarcation", "K1H"}, {"Code_categorie", "veteran"}}, "K1HV|V|Vétéran"},
        {ByTypeAndAge, {{"Embarcation", "K1H"}, {"Age", "27"}, {"Catégorie", "Senior"}}, "K1HS|S|Senior"},
        {ByTypeAndAge, {{"Embarcation", "K1H"}, {"Age", "Senior"}}, "K1HS|S|Senior"},
        {ByTypeAndAge, {{"Embarcation", "K2H"}, {"Catégorie", "Senior"}}, "K2HS|S|Senior"}, // in no list
        {ByTypeAndAge, {{"Embarcation", "Kayak"}, {"Catégorie", "Senior"}}, "Senior||"},
        {ByTypeAndAge, {{"Embarcation", "K1H"}, {"Catégorie", "Loisir"}}, "Loisir||"},
        {ByTypeAndAge, {{"Embarcation", "K1H"}, {"Catégorie", "K1H"}}, "K1H||"},
        {ByTypeAndAge, {{"Embarcation", ""}, {"Catégorie", "Senior"}}, "Senior||"},
        {Others, {{"Embarcation", "K1H"}, {"Catégorie", "Senior"}}, "Senior||"},
        // as this program has it, for a race in which somebody has put all of that age together
        {ByType, {{"Code_embarcation", "K1H"}, {"Code_age", "S"}, {"Code_categorie", "Senior"}}, "Senior|S|Senior"}};
    for (const auto& [mode, cells, stored] : cases) {
        Database database;
        database.AddCompetition("SLA");
        database.base.GetTableRecord("Evenement")->SetLong("Type_categorie_course", mode);
        EXPECT_TRUE(ImportPasted(database.base, Pasted(cells), *database.base.GetTable("Resultat")));
        EXPECT_EQ(Stored(database, "Select Code_categorie, Code_age, Age From Resultat"), stored);
    }
    Database database;
    database.AddCompetition("SLA");
    for (const char* code : {"TMP7", "TMP8"}) database.AddBoat(code, 0, "K1HV"); // pasted without a type
    const CSqlTable withoutType = Pasted({{"Code_coureur", "7"}, {"Catégorie", "Cadet"}}),
                    junior = Pasted({{"Code_coureur", "8"}, {"Embarcation", "K1H"}, {"Catégorie", "Junior"}});
    for (const char* category : {"K1HJ", "INV"}) { // somebody has moved him when the same sheet comes again
        for (const CSqlTable& pasted : {withoutType, junior})
            EXPECT_TRUE(ImportPasted(database.base, pasted, *database.base.GetTable("Resultat")));
        EXPECT_EQ(Stored(database, "Select Code_categorie From Resultat Order By Code_coureur"),
            QString("K1HC; ") + category);
        database.driver.Execute("Update Resultat Set Code_categorie = 'INV' Where Code_coureur = 'TMP8'");
    }
}

TEST(PasteImport, AnAgeCompletesEveryTypeOfTheList)
{
    Database database;
    database.AddCompetition("MER");
    database.driver.Execute(
        "Insert Into Embarcation Values ('SKH', 'Surfski Homme', 1, 'O'), ('SKD', 'Surfski Dame', 1, 'O'), "
        "('K2H', 'Kayak Biplace Homme', 2, 'O')");
    database.base.LoadReferenceTables();
    for (const auto& [title, type, sex, stored] : {std::tuple("Embarcation", "SKH", "", "SKH|SKH|"),
             {"Embarcation", "Surfski Dame", "", "SKD|SKD|"},
             {"Embarcation", "VAH", "", "VAH|VAH|"}, // in no list
             {"Embarcation", "K1", "M", "K1H|K1H|M"},
             {"Embarcation", "K1", "g", "K1H|K1H|M"},
             {"Code_embarcation", "k 1", "d", "K1D|K1D|F"},
             {"Embarcation", "SK", "F", "SKD|SKD|F"},
             {"Embarcation", "K1D", "H", "K1D|K1D|M"},
             {"Code_embarcation", "K2", "H", "K2|K2|M"}, // a crew
             {"Embarcation", "C2", "H", "C2|C2|M"},
             {"Embarcation", "Kayak", "H", "Senior||M"}}) {
        const CSqlTable sheet = Pasted({{"Bateau", "ROUX"}, {title, type}, {"Catégorie", "Senior"}, {"Sexe", sex}});
        EXPECT_TRUE(ImportPasted(database.base, sheet, *database.base.GetTable("Resultat")));
        EXPECT_EQ(Stored(database, "Select Code_categorie, Code_embarcation, Sexe From Resultat"), stored) << type;
        database.driver.Execute("Delete From Resultat");
    }
}

TEST(PasteImport, ATypeWithoutASexTellsBoatsApartAndLeavesAFullerOne)
{
    for (const char* title : {"Embarcation", "Code_embarcation"}) {
        Database database;
        database.AddCompetition("SLA");
        for (const char* types :
            {"190003;ROUX;K1;Loisir\n190003;ROUX;C1D;Loisir", "190003;ROUX;K1;\n190003;ROUX;c1;"}) {
            EXPECT_TRUE(ImportPasted(database.base,
                Sheet(QString("Code_coureur;Bateau;%1;Catégorie\n%2").arg(title, types)),
                *database.base.GetTable("Resultat")));
            EXPECT_EQ(Stored(database, "Select Code_categorie, Code_embarcation From Resultat Order By 2"),
                "Loisir|C1D; Loisir|K1")
                << title << types;
            database.driver.Execute("Update Resultat Set Embarcation = 'C1' Where Code_embarcation = 'C1D'");
        }
    }
}

TEST(PasteImport, AnAgeThatIsInNoListHasNoCode)
{
    Database database;
    database.AddCompetition("SLA");
    const CSqlTable sheet = Pasted({{"Bateau", "ROUX"}, {"Embarcation", "K1H"}, {"Age", "SEH"}});
    EXPECT_TRUE(ImportPasted(database.base, sheet, *database.base.GetTable("Resultat")));
    EXPECT_EQ(Stored(database, "Select Code_embarcation, Age, Code_age From Resultat"), "K1H|SEH|");
}

TEST(PasteImport, OtherCapitalsAndAccentsOfACategoryOrAClubAreNoChange)
{
    Database database;
    database.AddCompetition("SLA");
    const CSqlTable& registered = *database.base.GetTable("Resultat");
    const CSqlTable sheet = Sheet("Bateau;Club;Catégorie\nROUX;Besançon;Vétéran 1\nZOLA;;VETERAN 1\nNOIR;;veteran 1"),
                    again = Sheet("Bateau;Club;Catégorie\nROUX;BESANCON;VETERAN 1\nZOLA;;Vétéran 1\nNOIR;;VÉTÉRAN 1");
    EXPECT_TRUE(ImportPasted(database.base, sheet, registered));
    EXPECT_EQ(Stored(database, "Select Distinct Code_categorie From Resultat"), "Vétéran 1");
    for (const CSqlTable& each : {sheet, again})
        EXPECT_EQ(FindOverlap(database.base, each, registered, {}).ListQuestions(), QStringList());
}

TEST(PasteImport, AgesStayCategoriesBesideATypeWhereNoSexIsTold)
{
    Database database;
    database.AddCompetition("SLA");
    EXPECT_TRUE(ImportPasted(database.base,
        Sheet("Bateau;Embarcation;Catégorie\nROUX;K1;Senior\nZOLA;K1;Cadet\nNOIR;K1H;Cadet\nGRIS;EC1;Senior"),
        *database.base.GetTable("Resultat")));
    EXPECT_EQ(Stored(database, "Select Code_categorie From Resultat Order By 1"), "Cadet; EC1; K1H; Senior");
}

TEST(PasteImport, ANameThatTheRaceKnowsNeedsNoCodeBesideIt)
{
    Database database;
    database.AddCompetition("SLA");
    const CSqlTable& registered = *database.base.GetTable("Resultat");
    for (const char* lines : {"Bateau;Code_categorie;Catégorie\nROUX;LD;Loisir Dames",
             "Bateau;Code_categorie;Catégorie\nVIAL;ld;Randonnée Dames",
             "Bateau;Catégorie\nROUX;Loisir Dames\nZOLA;loisir dames"}) {
        const CSqlTable sheet = Sheet(lines);
        EXPECT_EQ(DescribeMistake(database.base, sheet, registered), "");
        EXPECT_TRUE(ImportPasted(database.base, sheet, registered));
    }
    EXPECT_EQ(Stored(database, "Select Bateau, Code_categorie, Categorie From Resultat Order By 1"),
        "ROUX|LD|Loisir Dames; VIAL|LD|Randonnée Dames; ZOLA|LD|Loisir Dames");
}

TEST(PasteImport, ATypeAndAnAgeLeaveABoatInTheClubsOwnCategory)
{
    for (const auto& [category, stored] :
        {std::pair("Loisir", "Loisir|K1H|S"), {"K1H", "K1HS|K1H|S"}, {"", "K1HS|K1H|S"}}) {
        Database database;
        database.AddCompetition("SLA");
        database.base.GetTableRecord("Evenement")->SetLong("Type_categorie_course", 1);
        database.AddBoat("TMP7", 7, category);
        EXPECT_TRUE(ImportPasted(database.base,
            Pasted({{"Code_coureur", "7"}, {"Embarcation", "K1H"}, {"Age", "Senior"}}),
            *database.base.GetTable("Resultat")));
        EXPECT_EQ(Stored(database, "Select Code_categorie, Code_embarcation, Code_age From Resultat"), stored);
    }
}

TEST(PasteImport, ACategoryMadeOfTheTypeIsCorrectedWithIt)
{
    enum { ByType, ByTypeAndAge };
    for (const auto& [mode, former, category, sheet, stored] :
        {std::tuple(ByType, "K1H", "K1H", "Embarcation\nK1D", "K1D|Kayak Monoplace Dame"),
            {ByType, "K1H", "K1HS", "Embarcation\nK1D", "K1DS|Kayak Monoplace Dame Senior"},
            {ByType, "K1H", "K1H", "Embarcation;Catégorie\nK1D;", "K1D|Kayak Monoplace Dame"},
            {ByType, "K1H", "K1H", "Embarcation;Catégorie\nK1D;K1H", "K1H|Kayak Monoplace Homme"},
            {ByType, "K1H", "Loisir", "Embarcation\nK1D", "Loisir|"},
            {ByType, "C2", "C2M", "Embarcation\nC2M", "C2M|"},
            {ByTypeAndAge, "K2", "K2M", "Age\nSenior", "K2M|"},
            // pasted without a sex before
            {ByType, "K1", "K1", "Embarcation;Sexe\nK1;F", "K1D|Kayak Monoplace Dame"},
            {ByTypeAndAge, "K1", "K1S", "Embarcation;Sexe;Age\nK1;F;Senior", "K1DS|Kayak Monoplace Dame Senior"},
            {ByTypeAndAge, "K1", "K1", "Embarcation;Sexe;Age\nK1;F;Senior", "K1DS|Kayak Monoplace Dame Senior"},
            {ByType, "K1", "K1", "Embarcation;Sexe;Catégorie\nK1;F;K1", "K1|K1"},
            {ByTypeAndAge, "K1H", "K1", "Embarcation;Sexe;Age\nK1;H;Senior", "K1|"}}) { // who was put there
        Database database;
        database.AddCompetition("SLA");
        database.base.GetTableRecord("Evenement")->SetLong("Type_categorie_course", mode);
        database.AddBoat("TMP7", 7, category, {{"Code_embarcation", former}});
        const QString lines = QString("Code_coureur;") + QString(sheet).replace("\n", "\n7;");
        EXPECT_TRUE(ImportPasted(database.base, Sheet(lines), *database.base.GetTable("Resultat")));
        EXPECT_EQ(Stored(database, "Select Code_categorie, Categorie From Resultat"), stored) << former << sheet;
    }
}

TEST(PasteImport, ATypeFollowsTheCategoryThatIsCorrectedAlone)
{
    for (const auto& [former, category, sheet, stored] : {std::tuple("K1H", "K1H", "Catégorie\nK1D", "K1D|K1D"),
             {"K1H", "K1HS", "Code_categorie\nK1DS", "K1DS|K1D"},
             {"K1H", "K1H", "Catégorie;Embarcation\nK1D;K1H", "K1D|K1H"},
             {"K1H", "K1H", "Catégorie\nLoisir", "Loisir|K1H"},
             {"K1H", "Loisir", "Catégorie\nK1D", "K1D|K1H"},
             {"", "K1H", "Catégorie\nK1D", "K1D|"}}) {
        Database database;
        database.AddCompetition("SLA");
        database.AddBoat("TMP7", 7, category, {{"Code_embarcation", former}});
        const QString lines = QString("Code_coureur;") + QString(sheet).replace("\n", "\n7;");
        EXPECT_TRUE(ImportPasted(database.base, Sheet(lines), *database.base.GetTable("Resultat")));
        EXPECT_EQ(Stored(database, "Select Code_categorie, Code_embarcation From Resultat"), stored) << former << sheet;
    }
}

TEST(PasteImport, ACategoryThatIsTooLongForItsCodeIsRefused)
{
    Database database;
    database.AddCompetition("SLA");
    database.AddBoat("A", 1, "Loisir");
    const CSqlTable& registered = *database.base.GetTable("Resultat");
    for (const auto& [sheet, refused] :
        {std::pair("Bateau;Catégorie\nA;Loisir Dames\nB;U18 Garçons\nC;Loisir Dames\nD;", "Loisir Dames, U18 Garçons"),
            {"Bateau;Catégorie\nA;kayak monoplace homme\nB;Loisir\nC;L O I S I R\nD;Vétéran 1", ""},
            {"Bateau;Code_categorie;Catégorie\nA;LD;Loisir Dames", ""}}) {
        const QString mistake = DescribeMistake(database.base, Sheet(sheet), registered);
        EXPECT_EQ(mistake.section('\n', 1, 1), refused) << sheet;
    }
}

TEST(PasteImport, OfACrewEachHasHisOwnFirstName)
{
    for (const auto& [title, last, otherTitle, first, name] :
        {std::tuple("Nom", "DUPONT / DURAND", "Prénom", "Jean/Paul", "DUPONT Jean / DURAND Paul"),
            {"Nom", "DUPONT", "Prénom", "Jean / Paul", "DUPONT Jean / DUPONT Paul"},
            {"Prénom", "Jean / Paul", "Nom", "DUPONT", "Jean DUPONT / Paul DUPONT"},
            {"Nom", "DUPONT / DURAND", "Prénom", "Jean", "DUPONT Jean / DURAND"},
            {"Nom", "DUPONT Jean/DURAND Paul", "Prénom", "", "DUPONT Jean/DURAND Paul"},
            {"Bateau", "DUPONT", "Bateau", "Jean", "DUPONT Jean"}}) {
        Database database;
        database.AddCompetition("SLA");
        EXPECT_TRUE(ImportPasted(
            database.base, Pasted({{title, last}, {otherTitle, first}}), *database.base.GetTable("Resultat")));
        EXPECT_EQ(Stored(database, "Select Bateau From Resultat"), name);
        EXPECT_EQ(
            Stored(database, "Select Count(*) From Resultat_Equipe"), QString::number(QString(name).count('/') + 1));
    }
}

TEST(PasteImport, AsksAboutNewBoatsWithoutAName)
{
    Database database;
    database.AddCompetition("SLA");
    database.AddBoat("TMP7", 7);
    for (const auto& [title, text, unnamed] : {std::tuple("Equipe", "DUPONT / DURAND", "ligne 1"),
             {"Bateau", "DUPONT / DURAND", ""},
             {"Code_coureur", "7", ""}})
        EXPECT_EQ(
            FindOverlap(database.base, Pasted({{title, text}}), *database.base.GetTable("Resultat")).unnamed.join(' '),
            unnamed);
}

TEST(PasteImport, KnowsABoatInTheFirstLineByTheCodesOfTheLists)
{
    Database database;
    database.AddCompetition("SLA");
    database.AddBoat("A", 1, "Club Pau");
    database.Insert("Categorie", {{"Code", "EQUIPE"}, {"Libelle", "Equipes"}});
    database.base.LoadReferenceTables();
    for (const auto& [title, isBoat] : {std::pair("K1DS", true),
             {"K1 D S", true},
             {"k1ds", true},
             {"Club Pau", false}, // only here a category
             {"Equipe", false},   // a column first
             {"K1 Dame", false}})
        EXPECT_EQ(HasBoatForTitles(database.base, Pasted({{title, ""}}), *database.base.GetTable("Resultat")), isBoat)
            << title;
}

TEST(PasteImport, OtherCategoriesKeepTheStartTimes)
{
    Database database;
    database.AddCompetition("SLA", 1);
    database.AddBoat("TMP7", 7, "K1H");
    database.Insert("Epreuve_Manche_Categorie",
        {{"Id", database.base.GetIdEpreuve()},
            {"Code_manche", 1},
            {"Code_critere", "K1H"},
            {"Heure_depart", 36000000}});
    const CSqlTable pasted = Pasted({{"Code_coureur", "7"}, {"Code_categorie", "Loisir"}});
    EXPECT_TRUE(ImportPasted(database.base, pasted, *database.base.GetTable("Resultat")));
    EXPECT_EQ(
        Stored(database, "Select Code_critere, Heure_depart + 0 From Epreuve_Manche_Categorie"), "Loisir|36000000");
}

TEST(PasteImport, AsksOnceAboutTimesThatMayNotBeMeantAsTheyWillBeRead)
{
    for (const auto& [activity, times, doubtful] :
        {std::tuple("DES", "125.31 92,5", "Ligne 1 : « 125.31 », soit 2 min 05,31 s"),
            {"DES", "2:05.31", ""},
            {"MAR", "11204 11520", "Ligne 1 : « 11204 », soit 1 min 12,04 s\nLigne 2 : « 11520 », soit 1 min 15,20 s"},
            {"SLA", "125.31", ""},
            {"DES", "12,35 14,02", "Ligne 1 : « 12,35 », soit 12,35 s\nLigne 2 : « 14,02 », soit 14,02 s"},
            {"SLA", "95,31 55,14 102 88,07 300", "Ligne 2 : « 55,14 », soit 55,14 s"}, // 155,14
            {"DES", // the least likely one comes first
                "125,31 135,40 1080",
                "Ligne 3 : « 1080 », soit 10,80 s\nLigne 1 : « 125,31 », soit 2 min 05,31 s\nLigne 2 : « 135,40 », "
                "soit "
                "2 min 15,40 s"},
            {"SLA", "95,31 88,07 1:35:31 abs", "Ligne 3 : « 1:35:31 », soit 1 h 35 min 31,00 s"}}) {
        Database database;
        database.AddCompetition(activity);
        CSqlTable pasted = Pasted({{"Tps.Manche1", ""}});
        const QStringList texts = QString(times).split(' ');
        pasted.SetNbRows(int(texts.size()));
        for (int row = 0; row < texts.size(); ++row) pasted.SetCellString(row, 0, texts[row]);
        const QString question = DescribeDoubts(database.base, pasted);
        EXPECT_EQ(question.section('\n', 1, -2), doubtful) << activity << times;
    }
    Database database;
    database.AddCompetition("SLA");
    database.AddRun("K1H000012", 1, {{"Tps_chrono", 95310}});
    for (const auto& [run, asks] : {std::pair("Tps.Manche1", true), {"Tps.Manche2", false}})
        EXPECT_EQ(!DescribeDoubts(database.base, Pasted({{run, "55,14"}})).isEmpty(), asks) << run;
}

TEST(PasteImport, AsksAboutCategoriesThatNobodyKnows)
{
    Database database;
    database.AddCompetition("SLA");
    const CSqlTable& registered = *database.base.GetTable("Resultat");
    for (const auto& [category, stored, unknown, isMissing] :
        {std::tuple("K1 H", "K1H|Kayak Monoplace Homme", "", false),
            {"XYZ", "XYZ|", "XYZ", false},
            {"xyz", "XYZ|", "", false},
            {"", "|", "", true}}) {
        const CSqlTable pasted = Pasted({{"Bateau", QString("ROUX ") + category}, {"Code_categorie", category}});
        const PasteOverlap overlap = FindOverlap(database.base, pasted, registered);
        EXPECT_EQ(overlap.categories.join(' '), unknown) << category;
        EXPECT_EQ(overlap.uncategorised.size(), isMissing) << category;
        EXPECT_TRUE(ImportPasted(database.base, pasted, registered));
        EXPECT_EQ(
            Stored(database,
                "Select Code_categorie, Coalesce(Categorie, '') From Resultat Order By Code_coureur Desc Limit 1"),
            stored);
    }
}

TEST(PasteImport, KnowsCategoriesAndBoatsWhateverTheirCapitals)
{
    Database database;
    database.AddCompetition("SLA");
    const CSqlTable& registered = *database.base.GetTable("Resultat");
    for (const char* category : {"k1d", "Loisir", "LOISIR"}) {
        const CSqlTable pasted = Pasted({{"Bateau", "MARTIN Lea"}, {"Code_categorie", category}});
        EXPECT_TRUE(ImportPasted(database.base, pasted, registered));
    }
    EXPECT_EQ(Stored(database, "Select Code_categorie From Resultat Order By Code_coureur"), "K1D; Loisir");
}

TEST(PasteImport, UnderstandsTheTitlesOfASpreadsheet)
{
    Database database;
    database.AddCompetition("SLA");
    const CSqlTable& registered = *database.base.GetTable("Resultat");
    const struct {
        const char *last, *first, *category;
        QString lastName, firstName;
    } cases[] = {{"Nom", "Prénom", "Catégorie", "Dupont", "Léa"},
        {"PRENOM", "NOM", "CATEGORIE", "Lea", "DUPONT"},
        {"Bateau", "Bateau", "categorie", "Dupont", "Léo"}};
    for (const auto& [last, first, category, lastName, firstName] : cases) {
        const CSqlTable pasted =
            Pasted({{last, lastName}, {first, firstName}, {category, "K1H"}, {"TPS.MANCHE1", "1:02"}});
        EXPECT_EQ(DescribeMistake(database.base, pasted, registered), "");
        EXPECT_EQ(FindOverlap(database.base, pasted, registered).unnamed.size(), 0) << last;
        EXPECT_TRUE(ImportPasted(database.base, pasted, registered));
    }
    EXPECT_EQ(Stored(database, "Select Bateau, Code_categorie From Resultat Order By Code_coureur"),
        "Lea DUPONT|K1H; Dupont Léo|K1H");
    EXPECT_EQ(Stored(database, "Select Nom From Resultat_Equipe Order By Code_coureur"), "Lea DUPONT; Dupont Léo");
    const CSqlTable other = Pasted({{"Nom", "Dupont"}, {"Prénom", "Léo"}, {"Catégorie", "C1H"}});
    EXPECT_TRUE(FindOverlap(database.base, other, registered).alike.isEmpty()) << "he starts in two categories";
    const CSqlTable wrong = Pasted({{"Nom", "Dupont"}, {"TPS.MANCHE1", "1h0x"}});
    EXPECT_TRUE(DescribeMistake(database.base, wrong, registered).startsWith("Le temps \"1h0x\" de la ligne n°1"));
    for (const char* title : {"TPS", "RANG"}) // of which run, only the user knows
        EXPECT_NE(DescribeMistake(database.base, Pasted({{title, "1"}}), registered), "") << title;
}

namespace {

/// A station that is about to write, when another one is quicker.
struct SlowerStation : CSqlSqlite {
    std::function<void()> quicker;

    bool Run(const QString& statement) override
    {
        if (statement.startsWith("Begin") && quicker) std::exchange(quicker, {})();
        return CSqlSqlite::Run(statement);
    }
};

}

TEST(PasteImport, TwoStationsAtOnceRegisterTheirBoatsSideBySide)
{
    Database database;
    const int competition = database.AddCompetition();
    auto station = std::make_unique<SlowerStation>();
    ASSERT_TRUE(station->Open(database.path));
    const auto paste = [&](CBase& base, const char* name) {
        CSqlTable pasted;
        pasted.AddColumn({CSqlString(), "Bateau"});
        pasted.SetNbRows(1);
        pasted.SetCellString(0, 0, name);
        EXPECT_TRUE(ImportPasted(base, pasted, *base.GetTable("Resultat")));
    };
    station->quicker = [&] { paste(database.base, "MARTIN"); };
    CSqlDriver driver;
    driver.SetEngine(std::move(station), CSqlDriver::Sqlite);
    CBase other(driver);
    other.ReloadCatalogue();
    ASSERT_TRUE(other.SelectEvenement(competition) && other.InitCurrentEvent());
    paste(other, "ROUX");
    EXPECT_EQ(Stored(database, "Select Code_coureur, Bateau From Resultat Order By 1"), "EXT1|MARTIN; EXT2|ROUX");
}

TEST(MySqlPasteImport, TwoStationsFillAnEmptyRaceAtOnce)
{
    Database database(CSqlDriver::MySql);
    for (int attempt = 0; attempt < 5; ++attempt) {
        const int competition = database.AddCompetition();
        std::barrier bothReady(2);
        const auto paste = [&](const char* club) {
            auto server = std::make_unique<CSqlMySql>();
            EXPECT_TRUE(server->Connect("localhost", database.path, "root", ""));
            CSqlDriver driver(std::move(server), CSqlDriver::MySql);
            CBase base(driver);
            base.ReloadCatalogue();
            EXPECT_TRUE(base.SelectEvenement(competition) && base.InitCurrentEvent());
            CSqlTable pasted;
            pasted.AddColumn({CSqlString(), "Bateau"});
            pasted.SetNbRows(100);
            for (int row = 0; row < pasted.GetNbRows(); ++row)
                pasted.SetCellString(row, 0, club + QString::number(row));
            bothReady.arrive_and_wait();
            EXPECT_TRUE(ImportPasted(base, pasted, *base.GetTable("Resultat")));
        };
        std::thread other(paste, "Pau");
        paste("Metz");
        other.join();
        EXPECT_EQ(database.driver.SelectInt(
                      "Select Count(*) From Resultat Where Code_evenement = " + QString::number(competition)),
            200);
    }
}

// Registration on a common server that is 3 ms away: a pasted list, and a search that nearly everybody fits.
#include "competition/PasteImport.h"
#include "competition/Registration.h"
#include "DistantServer.h"

namespace {

/// A list with these boats, which are new unless one of the same numbers was pasted before.
CSqlTable Pasted(int nbBoats)
{
    CSqlTable pasted;
    for (const char* title : {"Code_coureur", "Bateau", "Code_categorie", "Dossard", "Tps.Manche1"})
        pasted.AddColumn({CSqlString(), title});
    pasted.SetNbRows(nbBoats);
    for (int row = 0; row < nbBoats; ++row)
        for (int c = 0; const QString& text : {QString("K1H%1").arg(row),
                            QString("NOM%1 Paul / NOM%2 Luc").arg(row).arg(row + 1),
                            QString("K1HS"),
                            QString::number(row + 1),
                            QString("1:%1,5").arg(row % 60)})
            pasted.SetCellString(row, c++, text);
    return pasted;
}

Work Paste(Database& database, const CSqlTable& pasted)
{
    const auto paste = [&] {
        Require(ImportPasted(database.base, pasted, *database.base.GetTable("Resultat")), "paste");
    };
    return {paste, [&] {
                for (const char* table : {"Resultat", "Resultat_Manche", "Resultat_Equipe"})
                    database.driver.Execute(QString("Delete From ") + table);
            }};
}

void PasteHere()
{
    Database few, many;
    for (Database* database : {&few, &many}) database->AddCompetition("SLA");
    const CSqlTable shortList = Pasted(500), longList = Pasted(5000);
    Compare("a pasted list, 5,000 boats / 500", Paste(many, longList), Paste(few, shortList), Ratio(12));
}

void FillLists(CSqlDriver& driver)
{
    const QString from = " From seq_1_to_60000";
    driver.Execute("Insert Into Liste_Coureur (Matric, Origine, Nom, Prenom) Select seq, 'Orpa', "
                   "Char(65 + seq % 26, 65 + floor(seq / 26) % 26 using utf8mb4) || 'IN', If(seq % 50, 'Paul', 'Luc')" +
                   from);
    driver.Execute("Insert Into Liste_Bateaux (Numero, Origine) Select 'K1H' || seq, 'SLA'" + from);
    driver.Execute("Insert Into Liste_Bateaux_Coureur (Numero, Matric, Origine, Indice) "
                   "Select 'K1H' || seq, seq, 'SLA', 1" +
                   from);
    driver.Execute("Analyze Table Liste_Coureur, Liste_Bateaux, Liste_Bateaux_Coureur");
}

}

void Measure()
{
    PasteHere();
    const DistantServer server;
    Database database(CSqlDriver::MySql);
    database.AddCompetition("SLA");
    FillLists(database.driver);
    DistantServer::delay = 3;
    const CSqlTable pasted = Pasted(1000);
    Report({"a pasted list, 1,000 boats on a server 3 ms away", Time(Paste(database, pasted))}, AtMost(500));

    const auto search = [&](const char* firstName) {
        BoatSearch wanted;
        wanted.firstName = firstName;
        Require(SearchBoats(database.base, wanted, 500, "K1H30000")->GetNbRows() == 500, "search");
    };
    Report(
        {"a piece of 60,000 licensees whose name begins so, on that server", Time([&] { search("P"); })}, AtMost(100));
    Report({"a piece of them all, on that server", Time([&] { search(""); })}, AtMost(100));
}

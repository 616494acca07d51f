// A federation list of 60,000 licensees, beside the sqlite3 shell importing the same rows into the same table, and the
// export of a slalom of 500 boats.
#include "Bench.h"
#include "core/Folders.h"
#include "exchange/PceFile.h"
#include "Fixture.h"
#include "Licensees.h"
#include <QProcess>

namespace {

QString WriteList(const Database& database, bool asColumns)
{
    const QString path = database.folder.filePath("list.pce");
    return SaveFile(path, Licensees(asColumns)) ? path : QString();
}

void ImportLicensees()
{
    Database ours, other;
    const QString list = WriteList(ours, false);
    const QStringList arguments{"-separator",
        ";",
        other.path,
        "Delete From Liste_Coureur",
        ".import " + WriteList(other, true) + " Liste_Coureur"};
    Compare(
        "import 60,000 licensees / the sqlite3 shell",
        [&] { Require(CPceFile(ours.base).Import(list), "import"); },
        [&] { Require(QProcess::execute("sqlite3", arguments) == 0, "sqlite3"); },
        Ratio(5));
}

void ExportBoats()
{
    Database database;
    database.AddCompetition("SLA", 2, 20);
    const Transaction transaction(database.driver);
    for (int bib = 1; bib <= 500; ++bib) {
        const QString code = QString("K1H%1").arg(bib, 6, 10, QChar('0'));
        database.AddBoat(code, bib, "K1HS", {{"Club", "Eaux vives"}});
        database.Insert("Resultat_Equipe",
            {{"Code_evenement", 1}, {"Code_coureur", code}, {"Numero", 1}, {"Matric", bib}, {"Nom", "MARTIN"}});
        for (int run : {1, 2})
            database.AddRun(
                code, run, {{"Tps_chrono", 90000 + bib * 37 % 20000}, {"Penalite", "00200050000000000000"}});
    }
    const QString path = database.folder.filePath("a.pce");
    Report({"export 500 boats", Time([&] { Require(CPceFile(database.base).Export(path), "export"); })}, AtMost(200));
}

}

void Measure()
{
    ImportLicensees();
    ExportBoats();
}

#pragma once
#include "Bench.h"
#include "core/Folders.h"
#include "data/values/Chrono.h"
#include "Fixture.h"
#include "timing/impulses/Sequence.h"
#include <sqlite3.h>
#include <unistd.h>

inline constexpr int ten = 36'000'000;

/// A race whose boats have their penalties, so that each finish changes the ranking.
struct Slalom : Database {
    explicit Slalom(int nbBoats, CSqlDriver::Code engine = CSqlDriver::Sqlite) : Database(engine)
    {
        AddCompetition("SLA", 2, 20);
        Transaction filling(driver);
        for (int bib = 1; bib <= nbBoats; ++bib) {
            const QString code = QString::number(bib);
            AddBoat(code, bib, "K1H" + QString::number(bib % 20));
            AddRun(code, 1, {{"Penalite", "00200000000000000000"}});
        }
        filling.Commit();
    }
};

/// What no program could do without.
class BareWrites {
public:
    explicit BareWrites(const Database& database) : backup(database.folder.filePath("bare.txt"))
    {
        sqlite3_open(database.path.toUtf8(), &connection);
        Execute("Pragma synchronous = Full; Pragma journal_mode = Persist");
        Require(backup.open(QIODevice::Append | QIODevice::Unbuffered), "bare file");
    }
    ~BareWrites() { sqlite3_close(connection); }

    void Finish(int bib)
    {
        Execute(QString("Insert Into Resultat_Chrono (Code_evenement, Code_manche, Seq) Values (1, 1, %1)").arg(bib));
        Execute(QString("Update Resultat_Manche Set Tps_chrono = %1 "
                        "Where Code_evenement = 1 And Code_coureur = '%1' And Code_manche = 1")
                .arg(bib));
        backup.write("3\tA\t \t10h01:23.456\t7\t2000\t\r\n");
        fdatasync(backup.handle());
    }

private:
    void Execute(const QString& statement)
    {
        Require(sqlite3_exec(connection, statement.toUtf8(), nullptr, nullptr, nullptr) == SQLITE_OK, "bare statement");
    }
    sqlite3* connection = nullptr;
    QFile backup;
};

/// All boats start together, and all but the first few have finished.
inline QString WriteBackup(const Database& race, int nbBoats, int nbLeft)
{
    QString text;
    for (int bib = 1; bib <= nbBoats; ++bib) {
        const auto line = [&](const char* kind, int time) {
            text += QString("1\t%1\t \t%2\t%3\t\r\n").arg(kind, FormatChrono(time, sequenceTimeFormat)).arg(bib);
        };
        line("D", ten);
        if (bib > nbLeft) line("A", ten + 90000 + bib * 7919 % 60000);
    }
    const QString path = race.folder.filePath("import.txt");
    Require(SaveFile(path, text.toLatin1()), "backup file");
    return path;
}

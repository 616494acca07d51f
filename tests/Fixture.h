#pragma once
#include "data/Base.h"
#include <QTemporaryDir>
#include <QVariant>

/// A new competition database with its loaded CBase, which go with the fixture:
///
///     Database database;
///     int competition = database.AddCompetition("SLA", 2);
///     database.AddBoat("K1H000012", 12, "K1HS", {{"Club", "Eaux vives"}});
///     database.AddRun("K1H000012", 1, {{"Tps_chrono", 62450}, {"Penalite", "020"}});
class Database {
public:
    explicit Database(
        CSqlDriver::Code engine = CSqlDriver::Sqlite); // on a server in tests whose name begins with MySql
    ~Database();
    QTemporaryDir folder;
    QString path; // the name of a server's database
    CSqlDriver driver;
    CBase base{driver};

    /// A race with its runs, which become the current ones.
    int AddCompetition(const QString& activity = "SLA", int runs = 2, int gates = 20);

    using Values = std::initializer_list<std::pair<const char*, QVariant>>; // times in milliseconds, dates 2024/05/17
    void AddBoat(const QString& code, int bib, const QString& category = "K1HS", Values values = {});
    void AddRun(const QString& code, int run, Values values);
    int Insert(const QString& table, Values values, Values more = {}); // the number that the row got
};

/// A server that is away for a moment: it refuses one query, without a message, and answers the next.
///
///     const Absence absence(database);
///     absence.AtEachRead(print, [&] { EXPECT_FALSE(print()); });
class Absence {
public:
    explicit Absence(Database& database);

    /// Does it undisturbed, then `disturbed` for each query that this took, which is then refused.
    void AtEachRead(const std::function<void()>& undisturbed, const std::function<void()>& disturbed) const;

private:
    class Server;
    Server* const server;
};

/// The path of a file that is kept with the tests: "exchange/sections.pce".
QString TestFile(const QString& name);

#include "Fixture.h"
#include "data/BaseModel.h"
#include "data/engines/SqlMySql.h"
#include "data/engines/SqlSqlite.h"
#include <gtest/gtest.h>
#include <unistd.h>

Database::Database(CSqlDriver::Code engine) : path(folder.filePath("ondalis.db3"))
{
    if (testing::Test::IsSkipped()) engine = CSqlDriver::Sqlite; // its fixture is made all the same
    if (engine == CSqlDriver::MySql) {
        path = "test" + QString::number(getpid());
        auto server = std::make_unique<CSqlMySql>();
        EXPECT_TRUE(server->Connect("localhost", "mysql", "root", ""));
        EXPECT_TRUE(server->Execute("Create Or Replace Database " + path + "; Use " + path));
        driver.SetEngine(std::move(server), engine);
        EXPECT_GT(BaseModel().Complete(driver), 0);
    } else {
        auto sqlite = std::make_unique<CSqlSqlite>();
        // Nothing here has to survive a power cut, and waiting for the disk took nine tenths of the time.
        EXPECT_TRUE(sqlite->Open(path) && sqlite->Execute("Pragma synchronous = Off"));
        EXPECT_TRUE(sqlite->Execute("Begin;" + BaseModel::Script() + "Commit;"));
        driver.SetEngine(std::move(sqlite), engine);
    }
    base.ReloadCatalogue();
}

Database::~Database()
{
    if (driver.GetCode() == CSqlDriver::MySql) driver.Execute("Drop Database " + path);
}

int Database::AddCompetition(const QString& activity, int runs, int gates)
{
    const int competition = Insert("Evenement", {{"Code_activite", activity}, {"Nom", "Coupe"}});
    const int race =
        Insert("Epreuve", {{"Id_evenement", competition}, {"Nombre_de_manche", runs}, {"Nombre_de_penalite", gates}});
    for (int run = 1; run <= runs; ++run) Insert("Epreuve_Manche", {{"Code_epreuve", race}, {"Code_manche", run}});
    EXPECT_TRUE(base.SelectEvenement(competition));
    base.InitCurrentEvent();
    return competition;
}

void Database::AddBoat(const QString& code, int bib, const QString& category, Values values)
{
    Insert("Resultat",
        {{"Code_evenement", base.GetIdEvenement()},
            {"Code_coureur", code},
            {"Dossard", bib},
            {"Bateau", code},
            {"Code_categorie", category}},
        values);
}

void Database::AddRun(const QString& code, int run, Values values)
{
    Insert("Resultat_Manche",
        {{"Code_evenement", base.GetIdEvenement()}, {"Code_coureur", code}, {"Code_manche", run}},
        values);
}

int Database::Insert(const QString& table, Values values, Values more)
{
    CSqlRecord record = *base.GetTableRecord(table);
    record.SetNull();
    for (const Values& list : {values, more})
        for (const auto& [column, value] : list) record[column]->SetPlainText(value.toString());
    EXPECT_TRUE(driver.GetEngine().Insert(table, record));
    return driver.GetLastInsertId();
}

// ---- A server that is away for a moment

class Absence::Server : public CSqlSqlite {
public:
    int nbReads = 0, refused = 0; // the number of the query, from 1

private:
    std::unique_ptr<Result> Query(const QString& statement) override
    {
        if (!statement.startsWith("Select")) return CSqlSqlite::Query(statement); // a server has no pragmas
        return ++nbReads == refused ? nullptr : CSqlSqlite::Query(statement);
    }
};

Absence::Absence(Database& database) : server(new Server)
{
    server->showErrors = false;
    EXPECT_TRUE(server->Open(database.path) && server->Execute("Pragma synchronous = Off"));
    database.driver.SetEngine(std::unique_ptr<CSqlEngine>(server), CSqlDriver::Sqlite);
}

void Absence::AtEachRead(const std::function<void()>& undisturbed, const std::function<void()>& disturbed) const
{
    undisturbed(); // some things are read only once
    const int before = server->nbReads;
    undisturbed();
    const int count = server->nbReads - before;
    EXPECT_GT(count, 0);
    for (int read = 1; read <= count && !testing::Test::HasFailure(); ++read) {
        SCOPED_TRACE(read);
        server->refused = server->nbReads + read;
        disturbed();
    }
    server->refused = 0;
}

QString TestFile(const QString& name) { return TESTS "/" + name; }

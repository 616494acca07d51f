#pragma once
#include "data/engines/SqlEngine.h"

struct sqlite3;
struct sqlite3_stmt;

/// A database file, or ":memory:". Texts are UTF-8; the declared types int_chrono, int_clt and double_note carry times,
/// ranks and scores. A statement waits while another program holds the file.
class CSqlSqlite : public CSqlEngine {
public:
    CSqlSqlite();
    ~CSqlSqlite() override;
    bool Open(const QString& path) { return Connect({}, path, {}, {}); } // made when missing
    bool Connect(const QString& host, const QString& path, const QString& user, const QString& password) override;
    bool Close() override;
    bool IsOpen() const override { return database != nullptr; }
    QString GetVersion() override;
    int GetLastInsertId() override;
    void LoadCatalogue(CSqlBase& catalogue) override;
    void SetDurableCommits(bool durable) override;
    void SetBriefWaits(bool brief) override;
    bool CopyTo(const QString& path);                   // the whole database, into a file that is not there yet
    void InterruptWhen(std::function<bool()> mustStop); // a long statement asks it, and fails; empty: never

    /// The column that a declared type and, without one, the storage class of a value ask for.
    static CSqlField MakeField(const QString& name, const QString& declaredType, int storageClass = 0);

protected:
    std::unique_ptr<Result> Query(const QString& statement) override;
    bool Run(const QString& statement) override;
    bool RunForeign(const QString& statement) override;
    bool InsertValues(
        const QString& table, const QStringList& columns, const std::vector<const CSqlData*>& values) override;
    QStringList InsertRows(const QString& head, const CSqlTable& table) override;
    const char* ClassName() const override { return "CSqlSqlite"; }
    QString DeclaredType(const CSqlData& value) const override;
    QString DatabaseError() const override;
    bool HasRolledBack() const override;

private:
    struct Finalize {
        void operator()(sqlite3_stmt* statement) const;
    };
    using Statement = std::unique_ptr<sqlite3_stmt, Finalize>;
    class Rows;
    Statement Prepare(const QString& statement);
    bool RunHere(const QString& statement); // on the connection as it is
    void OpenAgainToWrite();
    void MakeCommitsDurable();
    void LoadForeignKeys(CSqlBase& catalogue);
    QString GetPragma(const QString& name);

    sqlite3* database = nullptr;
    std::function<bool()> interrupts;
    bool waitsBriefly = false;
    int nbDurable = 0;
    QString usualCommits; // the statements that undo SetDurableCommits
};

/// A new database with the tables of a catalogue and their rows; null when it cannot be made.
std::unique_ptr<CSqlSqlite> CopyCatalogueToDatabase(const CSqlBase& catalogue, const QString& path);

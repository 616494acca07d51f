#pragma once
#include "data/SqlBase.h"

/// One connection to a database. Every statement passes the dialect rewrite of data/SqlText.h; a failure is kept in
/// GetLastError, told through Notify unless showErrors is off, and answered with false, -1 or null.
class CSqlEngine {
public:
    virtual ~CSqlEngine() = default;

    virtual bool Connect(
        const QString& host, const QString& database, const QString& user, const QString& password) = 0;
    virtual bool Close() = 0;
    virtual bool IsOpen() const = 0;
    virtual QString GetVersion() = 0;
    virtual int GetLastInsertId() = 0;

    bool Execute(const QString& statement, const QString& context = {});
    bool Select(
        const QString& query, CSqlRecord& record, const QString& context = {}); // the first row; false without one

    // ---- Cursors: any number may be open; the record must outlive its cursor

    int OpenCursor(const QString& query, CSqlRecord& record);       // -1 on failure
    int OpenCursorRecord(const QString& query, CSqlRecord& record); // adds a field for each column of the result
    CSqlRecord* Foreach(int cursor);                                // the next row; null at the end
    bool CloseCursor(int cursor);
    int GetCursorCount() const { return int(cursors.size()); }

    // ---- Transactions nest: only the outermost begin and commit reach the database. A rollback inside makes the
    // outermost commit roll back and answer false.

    bool BeginTransaction();
    bool CommitTransaction();
    bool RollbackTransaction();
    int GetTransactionLevel() const { return level; }

    // ---- Rows

    bool Insert(
        const QString& table, const CSqlRecord& record, const QString& context = {}); // null fields are left out
    /// All rows, prepared once; false when one failed. With `replace` a stored row of the same key gives way.
    virtual bool InsertTable(const CSqlTable& table, bool replace = false) = 0;

    // ---- Schema

    virtual void LoadCatalogue(CSqlBase& catalogue) = 0; // every table with its columns and keys, without rows
    virtual QString GetCreateTableText(const CSqlTable& table) const = 0;
    virtual bool SetAutoIncrement(const QString& table, int next) = 0;
    virtual bool EmptyTable(const QString& table) = 0;
    virtual bool FlushTables() { return true; }

    bool showErrors = true;
    const QString& GetLastError() const { return lastError; }

protected:
    /// The rows of a query that is under way.
    class Result {
    public:
        virtual ~Result() = default;
        virtual void AddFields(CSqlRecord& record) = 0;
        enum Answer { Row, End, Failed };
        virtual Answer Next(CSqlRecord& record) = 0; // sets as many fields as both have
    };
    virtual std::unique_ptr<Result> Query(const QString& statement) = 0; // null on failure
    virtual bool Run(const QString& statement) = 0;
    virtual bool InsertValues(
        const QString& table, const QStringList& columns, const std::vector<const CSqlData*>& values) = 0;

    virtual const char* ClassName() const = 0;
    virtual QString DatabaseError() const = 0;                // "Erreur n° 1 : no such table: x"; empty without one
    virtual QString Sentence(const QString& operation) const; // what the user is told of a failed step
    virtual QString Connector() const { return " As "; }      // follows "Create Temporary Table x"
    virtual QString DropTemporary() const { return "Drop Table If Exists "; }
    virtual QString BeginStatement() const { return "Begin"; }
    virtual void ReportError(const QString& message, const QString& operation);
    void CloseCursors() { cursors.clear(); }

private:
    struct Cursor {
        int key;
        CSqlRecord* record;
        std::unique_ptr<Result> result;
    };
    QString Rewritten(const QString& statement);
    int Open(const QString& query, CSqlRecord& record, bool addFields);

    std::vector<Cursor> cursors;
    int lastKey = 0;
    int level = 0;
    bool mustRollBack = false; // an inner part was rolled back
    bool refused = false;      // the transaction could not begin
    QString lastError;
};

#pragma once
#include "data/tables/SqlBase.h"
#include <map>

/// One connection to a database. Every statement passes the dialect rewrite of data/values/SqlText.h; a failure is kept in
/// GetLastError, told through Notify unless showErrors is off (after the transaction in which it happened), and answered
/// with false, -1 or null.
class CSqlEngine {
public:
    virtual ~CSqlEngine() = default;

    virtual bool Connect(
        const QString& host, const QString& database, const QString& user, const QString& password) = 0;
    virtual bool Close() = 0;
    virtual bool IsOpen() const = 0;
    virtual QString GetVersion() = 0;
    virtual int GetLastInsertId() = 0;

    bool Execute(const QString& statement, const QString& context = {}); // several are separated by ";"
    /// What came with a file. It changes rows, but reaches no file and leaves nothing behind that acts later.
    bool ExecuteForeign(const QString& statement);
    bool Select(
        const QString& query, CSqlRecord& record, const QString& context = {}); // the first row; false without one

    // ---- Cursors: any number may be open; the record must outlive its cursor

    int OpenCursor(const QString& query, CSqlRecord& record);       // -1 on failure
    int OpenCursorRecord(const QString& query, CSqlRecord& record); // adds a field for each column of the result
    CSqlRecord* Foreach(int cursor);                                // the next row; null at the end
    bool CloseCursor(int cursor);                                   // false when a row could not be read
    int GetCursorCount() const { return int(cursors.size()); }

    // ---- Transactions nest: only the outermost begin and commit reach the database. A rollback inside makes the
    // outermost commit roll back and answer false. Each begin is followed by one commit or rollback, even if it failed.

    bool BeginTransaction();
    bool CommitTransaction();
    bool RollbackTransaction();
    int GetTransactionLevel() const { return level; }

    // ---- Rows

    bool Insert(
        const QString& table, const CSqlRecord& record, const QString& context = {}); // null fields are left out
    /// All rows at once; false when one failed. With `replace` a stored row of the same key gives way.
    bool InsertTable(const CSqlTable& table, bool replace = false);

    // ---- Schema

    virtual void LoadCatalogue(CSqlBase& catalogue) = 0; // every table with its columns and keys, without rows
    QString GetCreateTableText(const CSqlTable& table) const;

    // Both databases have written what was committed. A server's own flush needs a right that few users have, and waits for
    // every open transaction, as all other computers then do.
    bool FlushTable(const QString& /*name*/) { return true; }
    bool FlushTables() { return true; }

    // ---- For OpenCompetition.h: what other connections to the same server see, until it is taken off or this one is gone

    virtual void SetMark(const QString& /*mark*/, bool /*on*/) {} // nests
    virtual bool IsMarkedElsewhere(const QString& /*mark*/) { return false; }

    // ---- For computers that share a server: its clock is that of all. A file has none, and `now` stays as it is

    virtual bool ReadClock(QDateTime& /*now*/) { return true; } // false on failure

    // ---- For LiveWrites.h

    virtual void SetDurableCommits(bool /*durable*/) {} // nests; a server's commits are so anyway
    virtual void SetBriefWaits(bool brief) = 0;

    bool showErrors = true;
    int GetNbErrors() const { return nbErrors; }
    const QString& GetLastError() const { return lastError; }
    bool WasDeadlock() const { return wasDeadlock; } // the transaction gave way to another one: tried again, it passes

protected:
    /// What the databases write differently.
    struct Dialect {
        const char *begin, *dropTemporary, *numberedKey, *endOfTable;
        bool foreignKeys;
    };
    explicit CSqlEngine(const Dialect& words) : dialect(words) {}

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
    virtual bool RunForeign(const QString& statement) = 0;
    virtual bool InsertValues(
        const QString& table, const QStringList& columns, const std::vector<const CSqlData*>& values) = 0;
    /// Adds every row to a statement that ends with "Values"; answers what the user must know of those that failed.
    virtual QStringList InsertRows(const QString& head, const CSqlTable& table) = 0;
    static QString Refused(const CSqlTable& table, int row, const QString& why);

    virtual const char* ClassName() const = 0;
    virtual QString DeclaredType(const CSqlData& value) const = 0;
    virtual QString DatabaseError() const = 0;                // "Erreur n° 1 : no such table: x"; empty without one
    virtual bool HasRolledBack() const = 0;                   // the database itself ended the transaction
    virtual bool IsDeadlock() const { return false; }         // and that is why
    virtual QString Sentence(const QString& operation) const; // what the user is told of a failed step
    virtual void ReportError(const QString& message, const QString& operation);
    bool Fail(const QString& operation, std::initializer_list<QString> message); // reports it; false
    void CloseCursors() { cursors.clear(); }

private:
    struct Cursor {
        CSqlRecord* record;
        std::unique_ptr<Result> result;
        bool failed = false;
    };
    QString Rewritten(const QString& statement);
    int Open(const QString& query, CSqlRecord& record, bool addFields);
    bool EndTransaction(bool committed);
    void TellErrors();

    const Dialect dialect;
    std::map<int, Cursor> cursors; // by key
    int lastKey = 0;
    int level = 0;
    int nbErrors = 0;
    bool mustRollBack = false; // an inner part was rolled back
    bool blocked = false;      // the transaction could not begin or is lost: nothing may be written outside it
    bool wasDeadlock = false;
    QString lastError, untold;
};

#pragma once
#include "data/engines/SqlEngine.h"

/// Turns rows of tables into statements on the engine that it owns. A row is identified by the table's key columns; a row
/// below 0 means the table's current record.
///
///     Transaction transaction(driver);
///     driver.DeleteRow(table, 3);
///     driver.InsertAllRows(others);
///     if (!transaction.Commit()) return false;
class CSqlDriver {
public:
    enum Code { None, Sqlite, MySql };

    CSqlDriver() = default;
    CSqlDriver(std::unique_ptr<CSqlEngine> engine, Code code) { SetEngine(std::move(engine), code); }
    void SetEngine(std::unique_ptr<CSqlEngine> engine, Code code);
    CSqlEngine& GetEngine() const { return *engine; }
    Code GetCode() const { return code; }
    QString GetName() const { return code == Sqlite ? "SQLite" : code == MySql ? "MySQL" : ""; }

    // ---- The engine's own operations

    bool Execute(const QString& statement, const QString& context = {}) { return engine->Execute(statement, context); }
    bool Select(const QString& query, CSqlRecord& record) { return engine->Select(query, record); }
    int OpenCursor(const QString& query, CSqlRecord& record) { return engine->OpenCursor(query, record); }
    int OpenCursorRecord(const QString& query, CSqlRecord& record) { return engine->OpenCursorRecord(query, record); }
    CSqlRecord* Foreach(int cursor) { return engine->Foreach(cursor); }
    bool CloseCursor(int cursor) { return engine->CloseCursor(cursor); }
    int GetLastInsertId() { return engine->GetLastInsertId(); }
    int GetTransactionLevel() const { return engine->GetTransactionLevel(); }
    bool FlushTable(const QString& name) { return engine->FlushTable(name); }
    bool FlushTables() { return engine->FlushTables(); }

    // ---- Single values

    int SelectInt(const QString& query, int missing = 0);
    QString SelectString(const QString& query, const QString& missing = {});

    // ---- Rows

    bool RowExists(const CSqlTable& table, int row = -1);
    bool InsertRow(const CSqlTable& table, int row = -1); // null columns are left out
    bool UpdateRow(const CSqlTable& table, int row = -1); // every column but the keys
    bool UpdateCell(const CSqlTable& table, int row, const QString& column);
    bool DeleteRow(const CSqlTable& table, int row = -1);
    bool FlushRow(const CSqlTable& table, int row = -1); // updates the row when it exists, else inserts it
    bool InsertAllRows(const CSqlTable& table);          // false when one failed; the others are in
    bool FlushAllRows(const CSqlTable& table);           // the same, in place of rows with their keys

    // ---- Tables

    int LoadTable(
        CSqlTable& table, const QString& query, int most = -1, bool clear = true); // the number of rows; -1 on failure
    int ReloadTable(CSqlTable& table);                            // the whole database table, in key order
    std::unique_ptr<CSqlTable> SelectTable(const QString& query); // null on failure

private:
    std::unique_ptr<CSqlEngine> engine;
    Code code = None;
};

/// What belongs together: everything until Commit, or nothing.
class Transaction {
public:
    explicit Transaction(CSqlDriver& driver) : engine(driver.GetEngine()) { engine.BeginTransaction(); }
    ~Transaction()
    {
        if (open) engine.RollbackTransaction();
    }
    Transaction(const Transaction&) = delete;
    Transaction& operator=(const Transaction&) = delete;
    bool Commit() { return std::exchange(open, false) && engine.CommitTransaction(); }

private:
    CSqlEngine& engine;
    bool open = true; // even when it could not begin: the engine refuses writes until it has ended
};

/// What many queries make together, as a report, a file or a window. One that failed answers as if there were nothing to
/// read, and the next may work again: whoever prints, writes or shows the whole asks at the end.
class Reading {
public:
    explicit Reading(const CSqlDriver& driver) : engine(driver.GetEngine()), before(engine.GetNbErrors()) {}
    bool IsWhole() const { return engine.GetNbErrors() == before; }

private:
    const CSqlEngine& engine;
    const int before;
};

/// The program's own connection, for windows; logic receives a driver as an argument.
extern CSqlDriver* theSqlDriver;

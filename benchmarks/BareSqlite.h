#pragma once
#include "Bench.h"
#include <memory>
#include <sqlite3.h>

/// A database file through the library alone: the baseline of what reads and writes rows.
class BareSqlite {
public:
    explicit BareSqlite(const QString& path) { Require(sqlite3_open(path.toUtf8(), &database) == SQLITE_OK, "open"); }
    ~BareSqlite() { sqlite3_close(database); }
    BareSqlite(const BareSqlite&) = delete;

    void Execute(const QString& statements) const
    {
        Check(sqlite3_exec(database, statements.toUtf8(), nullptr, nullptr, nullptr));
    }

    using Statement = std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_finalize)>;
    Statement Prepare(const QString& text) const
    {
        sqlite3_stmt* statement = nullptr;
        Check(sqlite3_prepare_v2(database, text.toUtf8(), -1, &statement, nullptr));
        return {statement, sqlite3_finalize};
    }

    /// Asks for every value of every row, each in its own type.
    void ReadAll(const QString& query) const
    {
        const Statement rows = Prepare(query);
        while (sqlite3_step(rows.get()) == SQLITE_ROW)
            for (int c = 0; c < sqlite3_column_count(rows.get()); ++c) switch (sqlite3_column_type(rows.get(), c)) {
                case SQLITE_INTEGER: sqlite3_column_int(rows.get(), c); break;
                case SQLITE_FLOAT: sqlite3_column_double(rows.get(), c); break;
                default: sqlite3_column_text(rows.get(), c);
                }
    }

private:
    void Check(int result) const
    {
        if (result != SQLITE_OK) Require(false, sqlite3_errmsg(database));
    }
    sqlite3* database = nullptr;
};

#pragma once
#include "data/engines/SqlDriver.h"

/// One program at a time changes the tables of a server; another waits for it, for a minute at most. A file lets one write
/// at a time anyway.
class UpgradeLock {
public:
    explicit UpgradeLock(CSqlDriver& target);
    ~UpgradeLock();
    Q_DISABLE_COPY(UpgradeLock)

private:
    CSqlDriver& target;
};

/// A new competition database as the program ships it (schema.sql), for a moment in memory. Older databases are brought
/// to its form, whatever release made them, and take reference rows from it.
class BaseModel : public CSqlBase {
public:
    BaseModel();
    static QString Script(); // the statements that make a new SQLite database

    /// The table with the rows that the rest of a query names: "Where Code = 'V1'".
    CSqlTable& Load(const QString& table, const QString& clause = {});

    /// Makes what a database lacks of tables, columns, room for texts and indexes. Its rows stay, and so do columns that
    /// only it knows. Answers the number of changes, -1 when one failed; then a later call goes on from there.
    int Complete(CSqlDriver& target);

private:
    bool Add(CSqlDriver& target, const QString& name, bool withRows);
    int AddIndexes(CSqlDriver& target); // and the triggers of a file
    CSqlDriver driver;
};

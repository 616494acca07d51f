#pragma once
#include "data/documents/IniTable.h"
#include "data/engines/SqlSqlite.h"
#include <QObject>

/// An engine with the tables that describe a program in memory. Its failures are only kept in GetLastError, never shown.
/// The application has one, which nothing fills or connects.
class CSQLiteProgram : public CSqlSqlite {
public:
    CSQLiteProgram();

    CSqlTable sources, blocks, variables, messages;
    std::vector<std::unique_ptr<QObject>> objects;
    CIniTable ini;

protected:
    const char* ClassName() const override { return "CSQLiteProgram"; }
};

class CSQLiteEdition : public CSQLiteProgram {};

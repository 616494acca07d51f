#pragma once
#include "data/engines/SqlSqlite.h"
#include "script/LuaEngine.h"

/// The statement with a literal in place of each "?", and without its comments. A script error when the values are not as
/// many, or when it begins or ends a transaction: the timing writes on the same connection.
QString BindValues(const QString& statement, const LuaRest& values);

/// While one stands, the database shows no failure, which is the script's to handle, and a statement on a file is stopped
/// with the call that runs it.
class ScriptStatements {
public:
    explicit ScriptStatements(CLuaEngine& engine);
    ~ScriptStatements();
    ScriptStatements(const ScriptStatements&) = delete;

    static QString Limited(const QString& statement); // the same for a server
    QString GetReason() const;                        // of the last failure

private:
    CSqlEngine& database;
    CSqlSqlite* const file;
    const bool showedErrors;
};

#include "editions/config/SQLiteProgram.h"

static void AddColumns(CSqlTable& table, const QStringList& texts, const QStringList& numbers)
{
    for (const QString& name : texts) table.AddColumn({CSqlString(), name});
    for (const QString& name : numbers) table.AddColumn({CSqlLong(), name});
}

CSQLiteProgram::CSQLiteProgram()
{
    showErrors = false;
    AddColumns(sources, {"Code_Source"}, {"Row_Source"});
    AddColumns(blocks, {}, {"Row_Start", "Row_End"});
    AddColumns(variables, {"Name", "Value"}, {"Type"});
    AddColumns(messages, {"Msg"}, {"Row_Source", "Level"});
}

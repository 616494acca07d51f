#include "data/engines/SqlEngine.h"
#include "core/Notify.h"
#include "data/values/SqlText.h"
#include <QStringList>

// ---- Failures

void CSqlEngine::ReportError(const QString& message, const QString& operation)
{
    ++nbErrors;
    lastError = QString("%1::%2\n%3\n").arg(ClassName(), operation, message);
    constexpr qsizetype most = 2000; // characters that a message has room for; the first errors tell the cause
    if (showErrors && untold.size() < most) untold += lastError;
    if (level == 0) TellErrors();
}

void CSqlEngine::TellErrors()
{
    if (!untold.isEmpty()) Notify(std::exchange(untold, {}), "ONDALIS", Icon::Error);
}

bool CSqlEngine::Fail(const QString& operation, std::initializer_list<QString> message)
{
    QString text;
    for (const QString& part : message)
        if (!part.isEmpty()) text += part + "\n";
    blocked |= level > 0 && HasRolledBack();
    wasDeadlock = IsDeadlock();
    ReportError(text + DatabaseError(), operation);
    return false;
}

QString CSqlEngine::Sentence(const QString& operation) const
{
    if (operation == "Insert") return "Insert Impossible !";
    if (operation == "OpenCursor") return "Ouverture Impossible du curseur !";
    if (operation == "OpenCursorRecord") return "Erreur Ouverture Curseur !";
    if (operation == "Foreach") return "Erreur Lecture Curseur !";
    return "Execution Impossible de la Requete !";
}

// ---- Statements

// The statement in the engine's own dialect; the temporary tables that it makes again are dropped.
QString CSqlEngine::Rewritten(const QString& statement)
{
    const SqlRewrite rewrite = RewriteSql(statement);
    for (const QString& table : rewrite.temporaryTables) Run(dialect.dropTemporary + table);
    return rewrite.statement;
}

bool CSqlEngine::Execute(const QString& statement, const QString& context)
{
    if (blocked) return false;
    const QString text = Rewritten(statement);
    return Run(text) || Fail("Execute", {context, Sentence("Execute"), text});
}

bool CSqlEngine::ExecuteForeign(const QString& statement)
{
    if (blocked) return false;
    const QString text = Rewritten(statement);
    return RunForeign(text) || Fail("Execute", {Sentence("Execute"), text});
}

bool CSqlEngine::Select(const QString& query, CSqlRecord& record, const QString& context)
{
    record.SetNull();
    const QString text = Rewritten(query);
    const auto result = Query(text);
    const auto answer = result ? result->Next(record) : Result::Failed;
    if (answer == Result::Failed) return Fail("Select", {context, Sentence("Select"), text});
    return answer == Result::Row;
}

// ---- Cursors

int CSqlEngine::Open(const QString& query, CSqlRecord& record, bool addFields)
{
    const QString text = Rewritten(query), operation = addFields ? "OpenCursorRecord" : "OpenCursor";
    auto result = Query(text);
    if (!result) return Fail(operation, {Sentence(operation), text}), -1;
    if (addFields) result->AddFields(record);
    record.SetNull();
    cursors.emplace(++lastKey, Cursor{&record, std::move(result)});
    return lastKey;
}

int CSqlEngine::OpenCursor(const QString& query, CSqlRecord& record) { return Open(query, record, false); }
int CSqlEngine::OpenCursorRecord(const QString& query, CSqlRecord& record) { return Open(query, record, true); }

CSqlRecord* CSqlEngine::Foreach(int key)
{
    const auto at = cursors.find(key);
    if (at == cursors.end()) return nullptr;
    Cursor& cursor = at->second;
    cursor.record->SetNull();
    const auto answer = cursor.result->Next(*cursor.record);
    if (answer == Result::Row) return cursor.record;
    if (answer == Result::Failed) cursor.failed = !Fail("Foreach", {Sentence("Foreach")});
    return nullptr;
}

bool CSqlEngine::CloseCursor(int key)
{
    const auto at = cursors.find(key);
    if (at == cursors.end()) return false;
    const bool failed = at->second.failed;
    cursors.erase(at);
    return !failed;
}

// ---- Transactions

bool CSqlEngine::BeginTransaction()
{
    if (level++ > 0) return !blocked;
    wasDeadlock = false;
    // Without its transaction nothing may be written: a delete would stay without the insert that follows it.
    blocked = !Run(dialect.begin) && !Fail("Execute", {Sentence("Execute"), dialect.begin});
    return !blocked;
}

bool CSqlEngine::CommitTransaction()
{
    if (level == 0) return true;
    if (level > 1) return --level, !mustRollBack && !blocked;
    const bool done = !mustRollBack && !blocked && (Run("Commit") || Fail("Execute", {Sentence("Execute"), "Commit"}));
    EndTransaction(done);
    return done;
}

bool CSqlEngine::RollbackTransaction()
{
    if (level == 0) return true;
    if (level > 1) return --level, mustRollBack = true;
    return EndTransaction(false);
}

// Only now does the user read what failed: until here other programs had to wait, and what came in meanwhile would have
// been rolled back with the rest.
bool CSqlEngine::EndTransaction(bool committed)
{
    const bool done = committed || blocked || Run("Rollback");
    level = 0;
    mustRollBack = blocked = false;
    TellErrors();
    return done;
}

// ---- Rows

bool CSqlEngine::Insert(const QString& table, const CSqlRecord& record, const QString& context)
{
    if (blocked) return false;
    QStringList columns;
    std::vector<const CSqlData*> values;
    for (int i = 0; i < record.GetNbFields(); ++i) {
        const CSqlField& field = *record.GetField(i);
        if (field.IsNull()) continue;
        columns << field.GetName();
        values.push_back(&field.GetData());
    }
    return InsertValues(table, columns, values) ||
           Fail("Insert", {context, Sentence("Insert"), table, "Record", record.ToText("<>")});
}

QString CSqlEngine::Refused(const CSqlTable& table, int row, const QString& why)
{
    return QString("Ligne %1 : %2\n%3").arg(row).arg(table.RowText(row, "|"), why);
}

bool CSqlEngine::InsertTable(const CSqlTable& table, bool replace)
{
    if (table.GetNbRows() == 0) return true;
    QStringList columns;
    for (int c = 0; c < table.GetNbColumns(); ++c) columns << table.GetColumnName(c);
    const QString head = QString("%1 Into %2 (%3) Values ")
                             .arg(replace ? "Replace" : "Insert", SqlName(table.GetName()), SqlNames(columns));
    if (!BeginTransaction()) return CommitTransaction();
    const QStringList refused = InsertRows(head, table);
    if (!refused.isEmpty()) {
        blocked |= HasRolledBack();
        const qsizetype more = refused.size() - 10;
        ReportError(Sentence("Insert") + "\n" + head + "\n" + refused.mid(0, 10).join("\n") +
                        (more > 0 ? QString("\n... + %1").arg(more) : ""),
            "Insert");
    }
    return CommitTransaction() && refused.isEmpty();
}

// ---- Schema

QString CSqlEngine::GetCreateTableText(const CSqlTable& table) const
{
    QStringList lines;
    bool numbered = false;
    for (int c = 0; c < table.GetNbColumns(); ++c) {
        const CSqlField& field = *table.GetColumn(c);
        QString line = SqlName(field.GetName()) + "\t" + DeclaredType(field.GetData());
        if (!(field.GetFlags() & CSqlField::AcceptsNull)) line += " not null";
        if (field.GetFlags() & CSqlField::AutoIncrement) line += dialect.numberedKey;
        if (field.GetFlags() & CSqlField::CurrentTimestamp) line += " default current_timestamp";
        if (field.GetFlags() & CSqlField::CurrentDate) line += " default (current_date)";
        numbered |= (field.GetFlags() & CSqlField::AutoIncrement) != 0;
        lines << line;
    }
    if (dialect.foreignKeys)
        for (const CForeignKey& key : table.foreignKeys)
            lines << QString("Foreign Key (%1) References %2 (%3)")
                         .arg(SqlNames(key.columns), SqlName(key.table), SqlNames(key.referenced));
    if (!numbered && !table.keyColumns.empty())
        lines << "Primary Key (" + SqlNames(table.GetColumnNames(table.keyColumns)) + ")";
    return "Create Table " + SqlName(table.GetName()) + "\n(\n" + lines.join(",\n") + "\n)" + dialect.endOfTable;
}

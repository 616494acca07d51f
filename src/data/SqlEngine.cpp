#include "data/SqlEngine.h"
#include "core/Notify.h"
#include "data/SqlText.h"
#include <algorithm>
#include <QStringList>

static QString Lines(std::initializer_list<QString> parts)
{
    QString text;
    for (const QString& part : parts)
        if (!part.isEmpty()) text += part + "\n";
    return text;
}

void CSqlEngine::ReportError(const QString& message, const QString& operation)
{
    lastError = QString("%1::%2\n%3\n").arg(ClassName(), operation, message);
    if (const QString error = DatabaseError(); !error.isEmpty()) lastError += error + "\n";
    if (showErrors) Notify(lastError, "ONDALIS", Icon::Error);
}

QString CSqlEngine::Sentence(const QString& operation) const
{
    if (operation == "Insert") return "Insert Impossible !";
    if (operation == "OpenCursor") return "Ouverture Impossible du curseur !";
    if (operation == "OpenCursorRecord") return "Erreur Ouverture Curseur !";
    if (operation == "Foreach") return "Erreur Lecture Curseur !";
    return "Execution Impossible de la Requete !";
}

// The statement in the engine's own dialect; the temporary tables that it makes again are dropped.
QString CSqlEngine::Rewritten(const QString& statement)
{
    const SqlRewrite rewrite = RewriteSql(statement, Connector());
    for (const QString& table : rewrite.temporaryTables) Run(DropTemporary() + table);
    return rewrite.statement;
}

bool CSqlEngine::Execute(const QString& statement, const QString& context)
{
    if (refused) return false;
    const QString text = Rewritten(statement);
    if (Run(text)) return true;
    ReportError(Lines({context, Sentence("Execute"), text}), "Execute");
    return false;
}

bool CSqlEngine::Select(const QString& query, CSqlRecord& record, const QString& context)
{
    record.SetNull();
    const QString text = Rewritten(query);
    const auto result = Query(text);
    const auto answer = result ? result->Next(record) : Result::Failed;
    if (answer == Result::Failed) ReportError(Lines({context, Sentence("Select"), text}), "Select");
    return answer == Result::Row;
}

bool CSqlEngine::Insert(const QString& table, const CSqlRecord& record, const QString& context)
{
    if (refused) return false;
    QStringList columns;
    std::vector<const CSqlData*> values;
    for (int i = 0; i < record.GetNbFields(); ++i) {
        const CSqlField& field = *record.GetField(i);
        if (field.IsNull()) continue;
        columns << field.GetName();
        values.push_back(&field.GetData());
    }
    if (InsertValues(table, columns, values)) return true;
    ReportError(Lines({context, Sentence("Insert"), table, "Record", record.ToText("<>")}), "Insert");
    return false;
}

// ---- Cursors

int CSqlEngine::Open(const QString& query, CSqlRecord& record, bool addFields)
{
    const QString text = Rewritten(query);
    auto result = Query(text);
    if (!result) {
        const QString operation = addFields ? "OpenCursorRecord" : "OpenCursor";
        ReportError(Lines({Sentence(operation), text}), operation);
        return -1;
    }
    if (addFields) result->AddFields(record);
    record.SetNull();
    cursors.push_back({++lastKey, &record, std::move(result)});
    return lastKey;
}

int CSqlEngine::OpenCursor(const QString& query, CSqlRecord& record) { return Open(query, record, false); }
int CSqlEngine::OpenCursorRecord(const QString& query, CSqlRecord& record) { return Open(query, record, true); }

CSqlRecord* CSqlEngine::Foreach(int cursor)
{
    const auto at = std::find_if(cursors.begin(), cursors.end(), [&](const Cursor& c) { return c.key == cursor; });
    if (at == cursors.end()) return nullptr;
    at->record->SetNull();
    const auto answer = at->result->Next(*at->record);
    if (answer == Result::Failed) ReportError(Sentence("Foreach"), "Foreach");
    return answer == Result::Row ? at->record : nullptr;
}

bool CSqlEngine::CloseCursor(int cursor)
{
    return std::erase_if(cursors, [&](const Cursor& c) { return c.key == cursor; }) > 0;
}

// ---- Transactions

bool CSqlEngine::BeginTransaction()
{
    if (level++ > 0) return !refused;
    // Without its transaction nothing may be written: a delete would stay without the insert that follows it.
    refused = !Run(BeginStatement());
    if (refused) ReportError(Lines({Sentence("Execute"), BeginStatement()}), "Execute");
    return !refused;
}

bool CSqlEngine::CommitTransaction()
{
    if (level == 0) return true;
    if (--level > 0) return !mustRollBack && !refused;
    const bool began = !std::exchange(refused, false), broken = std::exchange(mustRollBack, false);
    if (!began) return false;
    if (!broken && Run("Commit")) return true;
    if (!broken) ReportError(Lines({Sentence("Execute"), "Commit"}), "Execute");
    Run("Rollback");
    return false;
}

bool CSqlEngine::RollbackTransaction()
{
    if (level == 0) return true;
    if (--level > 0) return mustRollBack = true;
    const bool began = !std::exchange(refused, false);
    mustRollBack = false;
    return began && Run("Rollback");
}

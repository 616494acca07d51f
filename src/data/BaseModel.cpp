#include "data/BaseModel.h"
#include "core/Folders.h"
#include "data/SqlSqlite.h"
#include <climits>
#include <QFile>
#include <QSet>

QString BaseModel::Script()
{
    QFile file(ProgramFolder() + "schema.sql");
    return file.open(QFile::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
}

static CSqlField Retyped(const CSqlField& field, const CSqlData& value)
{
    CSqlField other(value, field.GetName());
    other.SetFlags(field.GetFlags());
    return other;
}

BaseModel::BaseModel()
{
    auto memory = std::make_unique<CSqlSqlite>();
    memory->Open(":memory:");
    memory->Execute(Script());
    driver.SetEngine(std::move(memory), CSqlDriver::Sqlite);
    driver.GetEngine().LoadCatalogue(*this);
    // What reading a catalogue leaves out: the order of the keys, which of them the database numbers, and that a long text
    // is no char, which servers keep short.
    const auto columns = driver.SelectTable(
        "Select t.name, c.name, c.pk, t.sql Like '%autoincrement%', c.type Like 'varchar%' "
        "From sqlite_master t, pragma_table_info(t.name) c Where t.name Not Like 'sqlite%' Order By c.pk");
    for (int row = 0; row < columns->GetNbRows(); ++row) {
        CSqlTable& table = *GetTable(columns->GetCell(row, 0));
        const int column = table.GetColumnIndex(columns->GetCell(row, 1)), key = columns->GetCellInt(row, 2);
        CSqlField& field = *table.GetColumn(column);
        if (key == 1) table.keyColumns.clear();
        if (key > 0) table.keyColumns.push_back(column);
        if (!columns->GetCellInt(row, 3)) field.SetFlags(0, CSqlField::AutoIncrement);
        if (columns->GetCellInt(row, 4)) field = Retyped(field, CSqlVarChar(field->GetSize() - 1));
    }
}

CSqlTable& BaseModel::Load(const QString& table, const QString& clause)
{
    driver.LoadTable(*GetTable(table), "Select * From " + table + " " + clause);
    return *GetTable(table);
}

// ---- Completing an older database

// The characters that a column takes.
static int Room(const CSqlData& value) { return value.GetTypeName() == QString("string") ? INT_MAX : value.GetSize(); }

// Its first columns are those of a new database. A server has no types for times and ranks.
static bool IsAsNew(const CSqlTable& present, const CSqlTable& wanted, bool sameTypes)
{
    if (present.GetName() != wanted.GetName() || present.GetNbColumns() < wanted.GetNbColumns()) return false;
    for (int c = 0; c < wanted.GetNbColumns(); ++c) {
        const CSqlField &has = *present.GetColumn(c), &wants = *wanted.GetColumn(c);
        if (has.GetName() != wants.GetName()) return false;
        if (wants->IsText() ? Room(has.GetData()) < Room(wants.GetData())
                            : sameTypes && has->GetTypeName() != QString(wants->GetTypeName()))
            return false;
    }
    return true;
}

int BaseModel::Complete(CSqlDriver& target, const CSqlBase& present)
{
    QHash<QString, const CSqlTable*> byName; // older releases wrote names in any letter case
    for (const auto& table : present.GetTables()) byName[table->GetName().toLower()] = table.get();

    Transaction transaction(target);
    int changes = 0;
    for (const auto& wanted : GetTables()) {
        const CSqlTable* old = byName.value(wanted->GetName().toLower());
        if (old && IsAsNew(*old, *wanted, target.GetCode() == CSqlDriver::Sqlite)) continue;
        // An older database without versions has not reached this one.
        const bool withRows = wanted->GetName() != "Base_Version" || byName.isEmpty();
        if (!Remake(target, *wanted, old, withRows)) return -1;
        ++changes;
    }
    const int indexes = AddIndexes(target);
    return indexes >= 0 && transaction.Commit() ? changes + indexes : -1;
}

// The table under another name, filled, then put in the place of the old one: a server, which commits each of these
// statements, never shows half of it.
bool BaseModel::Remake(CSqlDriver& target, const CSqlTable& wanted, const CSqlTable* old, bool withRows)
{
    const QString name = wanted.GetName(), made = name + "_upgrade_new", left = name + "_upgrade_old";
    CSqlTable table(made);
    QStringList columns, sources;
    for (int c = 0; c < wanted.GetNbColumns(); ++c) {
        CSqlField field = *wanted.GetColumn(c);
        const CSqlField* source =
            old ? old->GetColumn(old->GetColumnIndex(field.GetName(), Qt::CaseInsensitive)) : nullptr;
        if (source) {
            columns << field.GetName();
            sources << source->GetName();
            if (field->IsText() && Room(source->GetData()) > Room(field.GetData()))
                field = Retyped(field, source->GetData());
        }
        table.AddColumn(std::move(field));
    }
    for (int c = 0; old && c < old->GetNbColumns(); ++c) {
        const CSqlField& own = *old->GetColumn(c);
        if (table.GetColumnIndex(own.GetName(), Qt::CaseInsensitive) >= 0) continue;
        columns << own.GetName();
        sources << own.GetName();
        table.AddColumn(own);
    }
    table.keyColumns = wanted.keyColumns;
    table.foreignKeys = wanted.foreignKeys;

    if (!target.Execute("Drop Table If Exists " + made) ||
        !target.Execute(target.GetEngine().GetCreateTableText(table)))
        return false;
    if (!old) {
        CSqlTable& rows = Load(name);
        rows.SetName(made);
        const bool filled = !withRows || target.InsertAllRows(rows);
        rows.SetName(name);
        return filled && target.Execute("Alter Table " + made + " Rename To " + name);
    }
    if (!target.Execute(QString("Insert Into %1 (%2) Select %3 From %4")
                            .arg(made, columns.join(", "), sources.join(", "), old->GetName())))
        return false;
    if (target.GetCode() == CSqlDriver::MySql)
        return target.Execute(QString("Rename Table %1 To %2, %3 To %4").arg(old->GetName(), left, made, name)) &&
               target.Execute("Drop Table " + left);
    // The numbers of deleted competitions stay used.
    if (target.GetEngine().GetCreateTableText(table).contains("autoincrement"))
        target.Execute("Delete From sqlite_sequence Where name = '" + made + "'; Update sqlite_sequence Set name = '" +
                       made + "' Where name = '" + old->GetName() + "'");
    return target.Execute("Drop Table " + old->GetName()) &&
           target.Execute("Alter Table " + made + " Rename To " + name);
}

int BaseModel::AddIndexes(CSqlDriver& target)
{
    const bool server = target.GetCode() == CSqlDriver::MySql;
    const auto present = target.SelectTable(server ? "Select Distinct index_name From information_schema.statistics "
                                                     "Where table_schema = database()"
                                                   : "Select name From sqlite_master Where type = 'index'");
    const auto wanted =
        driver.SelectTable("Select name, sql From sqlite_master Where type = 'index' And sql Is Not Null");
    if (!present) return -1;
    int added = 0;
    for (int row = 0; row < wanted->GetNbRows(); ++row) {
        if (present->FindRowText(0, wanted->GetCell(row, 0)) >= 0) continue;
        QString statement = wanted->GetCell(row, 1);
        if (server) statement.remove(" Collate Nocase");
        if (!target.Execute(statement)) return -1;
        ++added;
    }
    return added;
}

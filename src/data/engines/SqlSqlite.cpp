#include "data/engines/SqlSqlite.h"
#include "core/Notify.h"
#include "core/Number.h"
#include "core/Text1252.h"
#include "data/values/SqlText.h"
#include <QDateTime>
#include <QFileInfo>
#include <QStringList>
#include <sqlite3.h>

// ---- Functions that the statements use; positions and lengths count characters

namespace {

using Arguments = sqlite3_value**;

QString TextOf(sqlite3_value* value)
{
    return QString::fromUtf8(reinterpret_cast<const char*>(sqlite3_value_text(value)), sqlite3_value_bytes(value));
}

bool IsText(sqlite3_value* value) { return sqlite3_value_type(value) == SQLITE_TEXT; }

std::optional<int> NumberOf(sqlite3_value* value)
{
    switch (sqlite3_value_type(value)) {
    case SQLITE_INTEGER: return sqlite3_value_int(value);
    case SQLITE_FLOAT: return int(sqlite3_value_double(value));
    case SQLITE_TEXT: return LeadingInt(TextOf(value));
    default: return {};
    }
}

void Answer(sqlite3_context* context, const QString& text)
{
    const QByteArray bytes = text.toUtf8();
    sqlite3_result_text(context, bytes.constData(), int(bytes.size()), SQLITE_TRANSIENT);
}

void Instr(sqlite3_context* context, int, Arguments a)
{
    if (IsText(a[0]) && IsText(a[1])) sqlite3_result_int(context, int(TextOf(a[0]).indexOf(TextOf(a[1]))) + 1);
}

void Substring(sqlite3_context* context, int count, Arguments a)
{
    const auto start = count >= 2 && IsText(a[0]) ? NumberOf(a[1]) : std::nullopt;
    if (!start || *start < 0) return;
    const int length = count > 2 ? NumberOf(a[2]).value_or(-1) : -1;
    Answer(context, TextOf(a[0]).mid(std::max(*start, 1) - 1, length));
}

void LeftString(sqlite3_context* context, int, Arguments a)
{
    if (const int n = NumberOf(a[1]).value_or(0); IsText(a[0]) && n > 0) Answer(context, TextOf(a[0]).left(n));
}

void RightString(sqlite3_context* context, int, Arguments a)
{
    if (const int n = NumberOf(a[1]).value_or(0); IsText(a[0]) && n > 0) Answer(context, TextOf(a[0]).right(n));
}

// The part of a date "YYYY/MM/DD" that begins at a position; a number is taken as the part itself.
template <int at, int length> void DatePart(sqlite3_context* context, int, Arguments a)
{
    if (!IsText(a[0])) {
        if (const auto number = NumberOf(a[0])) sqlite3_result_int(context, *number);
        return;
    }
    const QString text = TextOf(a[0]);
    if (at == 0 || text.size() >= at + length) sqlite3_result_int(context, LeadingInt(text.mid(at, length)));
}

void Now(sqlite3_context* context, int, Arguments)
{
    Answer(context, QDateTime::currentDateTime().toString("yyyy/MM/dd hh:mm:ss"));
}

// Texts that an older release stored in Windows-1252; other values stay as they are.
void ToUtf8(sqlite3_context* context, int, Arguments a)
{
    if (!IsText(a[0])) return sqlite3_result_value(context, a[0]);
    const auto* bytes = reinterpret_cast<const char*>(sqlite3_value_text(a[0]));
    Answer(context, From1252(QByteArray(bytes, sqlite3_value_bytes(a[0]))));
}

constexpr struct {
    const char* name;
    int arguments;
    void (*function)(sqlite3_context*, int, Arguments);
} functions[] = {
    {"instr", 2, Instr},
    {"substring", -1, Substring},
    {"leftstring", 2, LeftString},
    {"rightstring", 2, RightString},
    {"year", 1, DatePart<0, 4>},
    {"month", 1, DatePart<5, 2>},
    {"day", 1, DatePart<8, 2>},
    {"now", 0, Now},
    {"from1252", 1, ToUtf8},
};

// ---- Values

void ReadColumn(sqlite3_stmt* statement, int column, CSqlData& value)
{
    const auto text = [&] {
        return QString::fromUtf8(reinterpret_cast<const char*>(sqlite3_column_text(statement, column)),
            sqlite3_column_bytes(statement, column));
    };
    switch (sqlite3_column_type(statement, column)) {
    case SQLITE_NULL: value.SetNull(); break;
    case SQLITE_INTEGER:
        if (value.GetType() == CSqlData::Long) value.SetLong(sqlite3_column_int(statement, column));
        else if (value.GetType() == CSqlData::Double) value.SetDouble(sqlite3_column_double(statement, column));
        else value.SetPlainText(text());
        break;
    case SQLITE_FLOAT:
        if (value.GetType() == CSqlData::Double) value.SetDouble(sqlite3_column_double(statement, column));
        else value.SetPlainText(text());
        break;
    case SQLITE_BLOB:
        if (auto* blob = dynamic_cast<CSqlBlob*>(&value)) {
            const auto* bytes = static_cast<const char*>(sqlite3_column_blob(statement, column));
            blob->SetData(QByteArray(bytes, sqlite3_column_bytes(statement, column)));
            break;
        }
        [[fallthrough]];
    default: value.SetPlainText(text());
    }
}

void Bind(sqlite3_stmt* statement, int parameter, const CSqlData& value)
{
    if (value.IsNull()) {
        sqlite3_bind_null(statement, parameter);
        return;
    }
    switch (value.GetType()) {
    case CSqlData::Long: sqlite3_bind_int(statement, parameter, value.GetLong()); break;
    case CSqlData::Double: sqlite3_bind_double(statement, parameter, value.GetDouble()); break;
    case CSqlData::Blob: {
        const QByteArray& bytes = static_cast<const CSqlBlob&>(value).GetData();
        sqlite3_bind_blob(statement, parameter, bytes.constData(), int(bytes.size()), SQLITE_TRANSIENT);
        break;
    }
    default: {
        const QByteArray text = value.GetPlainText().toUtf8();
        sqlite3_bind_text(statement, parameter, text.constData(), int(text.size()), SQLITE_TRANSIENT);
    }
    }
}

// ---- Statements that came with a file

int Authorize(void*, int action, const char*, const char* function, const char*, const char*)
{
    switch (action) {
    case SQLITE_ATTACH: // and every copy into a file
    case SQLITE_PRAGMA:
    case SQLITE_TRANSACTION: // one left open would stop all storing
    case SQLITE_SAVEPOINT:
    case SQLITE_ALTER_TABLE:
    case SQLITE_DROP_TABLE:
    case SQLITE_CREATE_TRIGGER:
    case SQLITE_CREATE_TEMP_TRIGGER:
    case SQLITE_CREATE_VIEW:
    case SQLITE_CREATE_TEMP_VIEW: return SQLITE_DENY;
    case SQLITE_FUNCTION: return qstricmp(function, "load_extension") == 0 ? SQLITE_DENY : SQLITE_OK;
    default: return SQLITE_OK;
    }
}

// "(?,?,?)"
QString Marks(qsizetype count) { return "(" + QString("?,").repeated(count).chopped(1) + ")"; }

}

void CSqlSqlite::Finalize::operator()(sqlite3_stmt* statement) const { sqlite3_finalize(statement); }

// ---- Connection

// It is the begin that waits for other programs: a read that turned into a write could not.
CSqlSqlite::CSqlSqlite()
    : CSqlEngine({"Begin Immediate", "Drop Table If Exists ", " primary key autoincrement", "", true})
{}

CSqlSqlite::~CSqlSqlite() { CSqlSqlite::Close(); }

bool CSqlSqlite::Connect(const QString&, const QString& path, const QString&, const QString&)
{
    if (database) return Fail("Connect", {"Connexion déjà Ouverte ! "});
    if (path.isEmpty()) return false;
    // One thread uses the connection: without its locks, reading is quicker by a tenth.
    constexpr int mode = SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX;
    // That it is no database shows at the first reading, which waits out what another program writes just now.
    if (sqlite3_open_v2(path.toUtf8(), &database, mode, nullptr) != SQLITE_OK ||
        sqlite3_busy_timeout(database, 2000) != SQLITE_OK || !RunHere("Select count(*) From sqlite_master")) {
        Fail("Open", {"Ouverture de la Base Impossible ! "});
        Close();
        return false;
    }
    SetBriefWaits(waitsBriefly);
    // The names of 60,000 licensees fit: in the usual 2 MB an import would read and write a page again for nearly each.
    RunHere("Pragma cache_size = -16000");
    sqlite3_limit(database, SQLITE_LIMIT_ATTACHED, 0); // no statement of a stranger's file makes or reads another
    for (const auto& f : functions)
        sqlite3_create_function(database, f.name, f.arguments, SQLITE_UTF8, nullptr, f.function, nullptr, nullptr);
    return true;
}

// A connection that found its file protected goes on reading only, also once the file may be written; and one whose file
// was replaced by a copy writes nothing any more.
void CSqlSqlite::OpenAgainToWrite()
{
    if (!database || !HasRolledBack() || GetCursorCount() > 0) return;
    int isReplaced = 0;
    sqlite3_file_control(database, "main", SQLITE_FCNTL_HAS_MOVED, &isReplaced);
    if (!isReplaced && sqlite3_db_readonly(database, "main") != 1) return;
    const QString path = QString::fromUtf8(sqlite3_db_filename(database, "main"));
    if (!QFileInfo(path).isWritable()) return;
    sqlite3* const former = std::exchange(database, nullptr);
    if (Connect({}, path, {}, {})) sqlite3_close_v2(former);
    else database = former;
    if (nbDurable > 0) MakeCommitsDurable();
    if (interrupts) InterruptWhen(interrupts);
}

bool CSqlSqlite::Close()
{
    CloseCursors();
    return sqlite3_close_v2(std::exchange(database, nullptr)) == SQLITE_OK;
}

void CSqlSqlite::SetBriefWaits(bool brief)
{
    waitsBriefly = brief;
    if (database) sqlite3_busy_timeout(database, brief ? 50 : 20000);
}

// What the database calls an attached file is the copy here.
bool CSqlSqlite::CopyTo(const QString& path)
{
    sqlite3_limit(database, SQLITE_LIMIT_ATTACHED, 1);
    const bool done = Execute("Vacuum Into " + SqlText(path));
    sqlite3_limit(database, SQLITE_LIMIT_ATTACHED, 0);
    return done;
}

void CSqlSqlite::InterruptWhen(std::function<bool()> mustStop)
{
    constexpr int stepsBetweenAsks = 1000;
    interrupts = std::move(mustStop);
    const auto ask = [](void* self) -> int { return static_cast<CSqlSqlite*>(self)->interrupts(); };
    if (database) sqlite3_progress_handler(database, interrupts ? stepsBetweenAsks : 0, ask, this);
}

// The usual commit deletes the journal and does not sync that: after a power cut the journal is back and undoes it.
// No write-ahead log, since users copy and share the one file.
void CSqlSqlite::SetDurableCommits(bool durable)
{
    if (durable && nbDurable++ == 0) {
        usualCommits = GetPragma("synchronous") + GetPragma("journal_mode");
        MakeCommitsDurable();
    }
    if (!durable && --nbDurable == 0) Run(usualCommits);
}

void CSqlSqlite::MakeCommitsDurable() { RunHere("Pragma synchronous = Full; Pragma journal_mode = Persist"); }

// As the statement that sets it.
QString CSqlSqlite::GetPragma(const QString& name)
{
    CSqlRecord record;
    const CSqlField& value = record.AddField({CSqlString(), "Value"});
    return Select("Pragma " + name, record) ? QString("Pragma %1 = %2;").arg(name, value.GetString()) : QString();
}

QString CSqlSqlite::GetVersion() { return sqlite3_libversion(); }

int CSqlSqlite::GetLastInsertId() { return int(sqlite3_last_insert_rowid(database)); }

QString CSqlSqlite::DatabaseError() const
{
    const int code = database ? sqlite3_errcode(database) : SQLITE_OK;
    if (code == SQLITE_OK || code == SQLITE_ROW || code == SQLITE_DONE) return {};
    const bool isDamaged = code == SQLITE_CORRUPT || code == SQLITE_NOTADB;
    return QString(isDamaged ? "La base est endommagée (erreur n° %1 : %2)" : "Erreur n° %1 : %2")
        .arg(code)
        .arg(QString::fromUtf8(sqlite3_errmsg(database)));
}

bool CSqlSqlite::HasRolledBack() const { return !database || sqlite3_get_autocommit(database); }

// ---- Statements

CSqlSqlite::Statement CSqlSqlite::Prepare(const QString& statement)
{
    sqlite3_stmt* prepared = nullptr;
    const QByteArray text = statement.toUtf8();
    if (database) sqlite3_prepare_v2(database, text.constData(), int(text.size()), &prepared, nullptr);
    return Statement(prepared);
}

bool CSqlSqlite::RunHere(const QString& statement)
{
    return database && sqlite3_exec(database, statement.toUtf8(), nullptr, nullptr, nullptr) == SQLITE_OK;
}

bool CSqlSqlite::Run(const QString& statement)
{
    OpenAgainToWrite();
    return RunHere(statement);
}

bool CSqlSqlite::RunForeign(const QString& statement)
{
    sqlite3_set_authorizer(database, Authorize, nullptr);
    const bool done = Run(statement);
    sqlite3_set_authorizer(database, nullptr, nullptr);
    return done;
}

class CSqlSqlite::Rows : public CSqlEngine::Result {
public:
    explicit Rows(Statement prepared) : statement(std::move(prepared)) {}

    // Expressions have no declared type: the first row tells what they hold.
    void AddFields(CSqlRecord& record) override
    {
        first = sqlite3_step(statement.get());
        for (int i = 0; i < sqlite3_column_count(statement.get()); ++i)
            record.AddField(MakeField(QString::fromUtf8(sqlite3_column_name(statement.get(), i)),
                QString::fromUtf8(sqlite3_column_decltype(statement.get(), i)),
                first == SQLITE_ROW ? sqlite3_column_type(statement.get(), i) : SQLITE_NULL));
    }

    Answer Next(CSqlRecord& record) override
    {
        if (ended) return End;
        const int code = first ? std::exchange(first, 0) : sqlite3_step(statement.get());
        ended = code != SQLITE_ROW;
        if (ended) return code == SQLITE_DONE ? End : Failed;
        const int count = std::min(sqlite3_column_count(statement.get()), record.GetNbFields());
        for (int i = 0; i < count; ++i) ReadColumn(statement.get(), i, record.GetField(i)->GetData());
        return Row;
    }

private:
    Statement statement;
    int first = 0; // what the first step answered, when it was taken early
    bool ended = false;
};

std::unique_ptr<CSqlEngine::Result> CSqlSqlite::Query(const QString& statement)
{
    Statement prepared = Prepare(statement);
    if (!prepared) return nullptr;
    return std::make_unique<Rows>(std::move(prepared));
}

bool CSqlSqlite::InsertValues(
    const QString& table, const QStringList& columns, const std::vector<const CSqlData*>& values)
{
    const QString rest =
        columns.isEmpty() ? " Default Values" : " (" + SqlNames(columns) + ") Values " + Marks(columns.size());
    const Statement statement = Prepare("Insert Into " + SqlName(table) + rest);
    if (!statement) return false;
    for (size_t i = 0; i < values.size(); ++i) Bind(statement.get(), int(i) + 1, *values[i]);
    return sqlite3_step(statement.get()) == SQLITE_DONE;
}

QStringList CSqlSqlite::InsertRows(const QString& head, const CSqlTable& table)
{
    const Statement statement = Prepare(head + Marks(table.GetNbColumns()));
    if (!statement) return {DatabaseError()};
    QStringList refused;
    for (int row = 0; row < table.GetNbRows() && !HasRolledBack(); ++row) {
        for (int c = 0; c < table.GetNbColumns(); ++c) Bind(statement.get(), c + 1, *table.GetCellData(row, c));
        if (sqlite3_step(statement.get()) != SQLITE_DONE) refused << Refused(table, row, DatabaseError());
        sqlite3_reset(statement.get());
    }
    return refused;
}

// ---- Schema

CSqlField CSqlSqlite::MakeField(const QString& name, const QString& declaredType, int storageClass)
{
    const QString type = declaredType.toLower();
    const auto is = [&](std::initializer_list<const char*> names) {
        return std::any_of(names.begin(), names.end(), [&](const char* n) { return type == QLatin1String(n); });
    };
    if (type.startsWith("char(") || type.startsWith("varchar(") || type.startsWith("long varchar("))
        return {CSqlChar(LeadingInt(type.mid(type.indexOf('(') + 1))), name};
    if (type.startsWith("text")) return {CSqlString(), name};
    if (is({"integer", "int", "smallint"}) || type.startsWith("int(")) return {CSqlLong(), name};
    if (is({"double", "real", "float", "numeric"})) return {CSqlDouble(), name};
    if (is({"date"})) return {CSqlDate(), name};
    if (is({"smalldatetime"})) return {CSqlSmallDatetime(), name};
    if (is({"timestamp", "datetime"})) return {CSqlDatetime(), name};
    if (is({"long binary", "blob"})) return {CSqlBlob(), name};
    if (is({"int_chrono"})) return {CSqlChrono(), name};
    if (is({"int_clt"})) return {CSqlClt(), name};
    if (is({"double_note"})) return {CSqlNote(), name};
    if (is({"period"})) return {CSqlPeriod(), name};
    if (storageClass == SQLITE_INTEGER) return {CSqlLong(), name};
    if (storageClass == SQLITE_FLOAT) return {CSqlDouble(), name};
    if (storageClass == SQLITE_BLOB) return {CSqlBlob(), name};
    return {CSqlString(), name};
}

static QString TextAt(sqlite3_stmt* row, int column)
{
    return QString::fromUtf8(reinterpret_cast<const char*>(sqlite3_column_text(row, column)));
}

void CSqlSqlite::LoadCatalogue(CSqlBase& catalogue)
{
    const Statement columns = Prepare("Select t.name, c.name, c.type, c.\"notnull\", c.dflt_value, c.pk "
                                      "From sqlite_master t, pragma_table_info(t.name) c "
                                      "Where t.type = 'table' And t.name Not Like 'sqlite\\_%' Escape '\\' "
                                      "Order By t.rowid, c.cid");
    std::vector<CSqlTable*> tables;
    while (columns && sqlite3_step(columns.get()) == SQLITE_ROW) {
        const QString table = TextAt(columns.get(), 0), missing = TextAt(columns.get(), 4).toLower();
        if (tables.empty() || tables.back()->GetName() != table)
            tables.push_back(catalogue.AddTable(std::make_unique<CSqlTable>(table)));
        CSqlField field = MakeField(TextAt(columns.get(), 1), TextAt(columns.get(), 2));
        if (!sqlite3_column_int(columns.get(), 3)) field.SetFlags(CSqlField::AcceptsNull);
        if (sqlite3_column_int(columns.get(), 5)) field.SetFlags(CSqlField::Key);
        if (missing == "current_timestamp") field.SetFlags(CSqlField::CurrentTimestamp);
        else if (missing == "current_date") field.SetFlags(CSqlField::CurrentDate);
        else field.defaultText = missing;
        tables.back()->AddColumn(std::move(field));
    }
    for (CSqlTable* table : tables) {
        table->SetKeyColumnsFromFlags();
        if (table->keyColumns.size() != 1) continue;
        if (CSqlField& key = *table->GetColumn(table->keyColumns[0]); key->GetType() == CSqlData::Long)
            key.SetFlags(CSqlField::AutoIncrement);
    }
    LoadForeignKeys(catalogue);
}

void CSqlSqlite::LoadForeignKeys(CSqlBase& catalogue)
{
    const Statement keys = Prepare("Select t.name, k.\"table\", k.\"from\", k.\"to\", k.seq "
                                   "From sqlite_master t, pragma_foreign_key_list(t.name) k "
                                   "Where t.type = 'table' Order By t.rowid, k.id, k.seq");
    while (keys && sqlite3_step(keys.get()) == SQLITE_ROW) {
        auto& foreignKeys = catalogue.GetTable(TextAt(keys.get(), 0))->foreignKeys;
        if (sqlite3_column_int(keys.get(), 4) == 0) foreignKeys.push_back({TextAt(keys.get(), 1), {}, {}});
        foreignKeys.back().columns << TextAt(keys.get(), 2);
        foreignKeys.back().referenced << TextAt(keys.get(), 3);
    }
}

QString CSqlSqlite::DeclaredType(const CSqlData& value) const
{
    const QString name = value.GetTypeName();
    if (name == "char" || name == "varchar") return QString("%1(%2)").arg(name).arg(value.GetSize() - 1);
    if (name == "string") return "text";
    if (name == "long" || name == "short") return "integer";
    if (name == "chrono") return "int_chrono";
    if (name == "clt") return "int_clt";
    if (name == "note") return "double_note";
    return name;
}

std::unique_ptr<CSqlSqlite> CopyCatalogueToDatabase(const CSqlBase& catalogue, const QString& path)
{
    auto engine = std::make_unique<CSqlSqlite>();
    if (!engine->Open(path)) return nullptr;
    for (const auto& table : catalogue.GetTables())
        if (engine->Execute(engine->GetCreateTableText(*table))) engine->InsertTable(*table);
    return engine;
}

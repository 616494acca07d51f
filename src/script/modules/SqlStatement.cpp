#include "script/modules/SqlStatement.h"
#include "data/Base.h"
#include "data/values/SqlText.h"

static QString Literal(const LuaValue& value)
{
    if (const QString* text = value.As<QString>()) return SqlText(*text);
    if (value.IsNil()) return "null";
    const double number = value.As<double>() ? *value.As<double>() : value.ToInt();
    if (value.As<LuaHandle>() || !std::isfinite(number)) throw LuaError("une valeur n'est ni un texte ni un nombre");
    return QString::number(number, 'f', QLocale::FloatingPointShortest);
}

QString BindValues(const QString& statement, const LuaRest& values)
{
    static const QRegularExpression pieces(R"('[^']*'|"[^"]*"|`[^`]*`|--[^\n]*|/\*.*?\*/|\?|[^'"`/?-]+|.)",
        QRegularExpression::DotMatchesEverythingOption),
        transaction(R"((^|;)\s*(begin|start|commit|end\s+transaction|rollback|savepoint|lock)\b|\bautocommit\s*=)",
            QRegularExpression::CaseInsensitiveOption);
    QString bound, unquoted;
    size_t marks = 0;
    for (const QRegularExpressionMatch& found : pieces.globalMatch(statement)) {
        QString piece = found.captured();
        if (piece.startsWith("--") || piece.startsWith("/*")) piece = " ";
        if (!QStringView(u"'\"`").contains(piece[0])) unquoted += piece;
        // Between blanks: "1-?" must not begin a comment.
        bound += piece == "?" && ++marks <= values.size() ? ' ' + Literal(values[marks - 1]) + ' ' : piece;
    }
    if (marks != values.size())
        throw LuaError(QString("la requête attend %1 valeur(s), et non %2").arg(marks).arg(values.size()));
    if (unquoted.contains(transaction)) throw LuaError("un script ne peut ni ouvrir ni fermer une transaction");
    return bound;
}

ScriptStatements::ScriptStatements(CLuaEngine& engine)
    : database(engine.GetBase().driver.GetEngine()),
      file(dynamic_cast<CSqlSqlite*>(&database)),
      showedErrors(std::exchange(database.showErrors, false))
{
    if (file) file->InterruptWhen([&engine] { return engine.machine.MustStop(); });
}

ScriptStatements::~ScriptStatements()
{
    database.showErrors = showedErrors;
    if (file) file->InterruptWhen({});
}

// A comment to all but MariaDB.
QString ScriptStatements::Limited(const QString& statement)
{
    const double seconds = double(CLuaVirtualMachine::timeLimit.count()) / 1000;
    return QString("/*M! Set Statement max_statement_time = %1 For */ ").arg(seconds) + statement;
}

// The database's own words come last.
QString ScriptStatements::GetReason() const { return database.GetLastError().trimmed().section('\n', -1); }

#include "script/modules/SqlCells.h"
#include "core/Number.h"

LuaColumn LuaType<LuaColumn>::Read(lua_State* state, int index)
{
    LuaColumn column;
    const int type = lua_type(state, index);
    if (type == LUA_TNUMBER) column.number = LuaType<int>::Read(state, index);
    else if (size_t size = 0; type == LUA_TSTRING) {
        const char* bytes = lua_tolstring(state, index, &size);
        column.name = QUtf8StringView(bytes, qsizetype(size));
    } else RefuseArgument(state, index, "le nom ou le numéro d'une colonne");
    return column;
}

// A script names its columns again in every row. Lua holds each text once, so its address tells where to look first.
static int ColumnNamed(const CSqlTable& table, QUtf8StringView name)
{
    static struct {
        const CSqlTable* table;
        int column;
    } found[256];
    auto& last = found[quintptr(name.data()) / 16 % std::size(found)];
    const CSqlField* field = last.table == &table ? table.GetColumn(last.column) : nullptr;
    if (!field || field->GetName() != QLatin1String(name.data(), name.size()))
        last = {&table, table.GetColumnIndex(name.toString())};
    return last.column;
}

int LuaColumn::In(const CSqlTable& table) const
{
    const int column = name.isNull() ? number : ColumnNamed(table, name);
    if (table.GetColumn(column)) return column;
    throw LuaError("la table n'a pas de colonne " + (name.isNull() ? QString::number(number) : name.toString()));
}

double NumberOf(const CSqlData* value)
{
    if (!value || value->IsNull()) return 0;
    switch (value->GetType()) {
    case CSqlData::Short:
    case CSqlData::Long: return value->GetLong();
    case CSqlData::Double: return value->GetDouble();
    default: return LeadingDouble(value->Format());
    }
}

void SetCell(CSqlTable& table, int row, int column, const LuaValue& value)
{
    CSqlData* cell = table.GetCellData(row, column);
    if (!cell) throw LuaError("la table n'a pas de ligne " + QString::number(row));
    const bool isText = value.As<QString>();
    const double number = value.As<double>() ? *value.As<double>() : value.ToInt();
    if (value.IsNil() || value.ToText() == "@@NULL") return cell->SetNull();
    if (value.As<LuaHandle>() || cell->GetType() == CSqlData::Blob || !std::isfinite(number))
        throw LuaError("la colonne " + table.GetColumnName(column) + " ne peut pas recevoir cette valeur");
    if (!isText && cell->GetType() == CSqlData::Long) cell->SetLong(value.ToInt());
    else if (!isText && cell->GetType() == CSqlData::Double) cell->SetDouble(number);
    else table.SetCellString(row, column, (isText ? value : LuaValue(number)).ToText());
}

CSqlField NewField(const QString& name, const QString& type)
{
    if (type == "text") return {CSqlString(), name};
    if (type == "int") return {CSqlLong(), name};
    if (type == "double") return {CSqlDouble(), name};
    if (type == "chrono") return {CSqlChrono(), name};
    if (type == "clt") return {CSqlClt(), name};
    if (type == "date") return {CSqlDate(), name};
    throw LuaError("le type " + type + " n'existe pas : text, int, double, chrono, clt ou date");
}

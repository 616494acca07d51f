#include "data/values/SqlRecord.h"
#include <algorithm>
#include <QStringList>

CSqlRecord::CSqlRecord(const CSqlRecord& other)
{
    fields.reserve(other.fields.size());
    for (const auto& field : other.fields) fields.push_back(std::make_unique<CSqlField>(*field));
}

int CSqlRecord::GetFieldIndex(const QString& name, Qt::CaseSensitivity sensitivity) const
{
    for (size_t i = 0; i < fields.size(); ++i)
        if (sensitivity == Qt::CaseSensitive ? fields[i]->GetName() == name
                                             : fields[i]->GetName().compare(name, sensitivity) == 0)
            return int(i);
    return -1;
}

int CSqlRecord::GetNamedIndex(const QString& name) const
{
    const int index = GetFieldIndex(name);
    if (index >= 0) return index;
    QStringList names;
    for (const auto& field : fields) names << field->GetName();
    qWarning("There is no \"%s\" among %s", qPrintable(name), qPrintable(names.join(", ")));
    return index;
}

CSqlField* CSqlRecord::GetField(int index) const
{
    return index >= 0 && index < GetNbFields() ? fields[size_t(index)].get() : nullptr;
}

CSqlField& CSqlRecord::operator[](const QString& name) const
{
    CSqlField* field = GetField(name);
    if (!field) qFatal("There is no field %s", qPrintable(name));
    return *field;
}

CSqlField& CSqlRecord::InsertFieldAt(int position, CSqlField field)
{
    return **fields.insert(fields.begin() + position, std::make_unique<CSqlField>(std::move(field)));
}

void CSqlRecord::RemoveFields(int index, int count)
{
    fields.erase(fields.begin() + index, fields.begin() + index + count);
}

bool CSqlRecord::IsNull(int index) const
{
    if (const CSqlField* field = GetField(index)) return field->IsNull();
    return std::all_of(fields.begin(), fields.end(), [](const auto& field) { return field->IsNull(); });
}

void CSqlRecord::SetNull()
{
    for (const auto& field : fields) field->SetNull();
}

void CSqlRecord::SetNull(const QString& name, bool isNull)
{
    if (CSqlField* field = GetField(GetNamedIndex(name))) field->SetNull(isNull);
}

int CSqlRecord::GetLong(const QString& name) const
{
    const CSqlField* field = GetField(GetNamedIndex(name));
    return field ? field->GetData().GetLong() : 0;
}

double CSqlRecord::GetDouble(const QString& name) const
{
    const CSqlField* field = GetField(GetNamedIndex(name));
    return field ? field->GetData().GetDouble() : 0;
}

QString CSqlRecord::GetString(const QString& name) const
{
    const CSqlField* field = GetField(GetNamedIndex(name));
    return field ? field->GetString() : QString();
}

QString CSqlRecord::GetSqlValue(const QString& name) const
{
    const CSqlField* field = GetField(GetNamedIndex(name));
    return field ? field->GetData().GetSqlValue() : "null";
}

void CSqlRecord::SetLong(const QString& name, int value)
{
    if (CSqlField* field = GetField(GetNamedIndex(name))) field->GetData().SetLong(value);
}

void CSqlRecord::SetDouble(const QString& name, double value)
{
    if (CSqlField* field = GetField(GetNamedIndex(name))) field->GetData().SetDouble(value);
}

void CSqlRecord::SetString(const QString& name, const QString& text)
{
    if (CSqlField* field = GetField(GetNamedIndex(name))) field->SetString(text);
}

void CSqlRecord::CopyValuesTo(CSqlRecord& target) const
{
    for (size_t i = 0; i < std::min(fields.size(), target.fields.size()); ++i)
        fields[i]->GetData().CopyTo(target.fields[i]->GetData());
}

void CSqlRecord::CopyValuesByNameTo(CSqlRecord& target) const
{
    for (const auto& field : fields)
        if (CSqlField* same = target.GetField(field->GetName())) field->GetData().CopyTo(same->GetData());
}

QString CSqlRecord::ToText(const QString& separator) const
{
    QStringList texts;
    for (const auto& field : fields) texts << field->GetString();
    return texts.join(separator);
}

#pragma once
#include "data/values/SqlField.h"
#include <memory>
#include <vector>

/// An ordered set of named fields: the columns of a table together with its current row, one row read from a query, or
/// a row made to be written. Names match exactly. For a field that is not there, a getter answers 0 or an empty text, a
/// setter does nothing, and a test fails.
///
///     record.SetString("Nom", "MARTIN");
///     int bib = record.GetLong("Dossard");
class CSqlRecord {
public:
    CSqlRecord() = default;
    CSqlRecord(const CSqlRecord& other);
    CSqlRecord(CSqlRecord&&) = default;
    CSqlRecord& operator=(CSqlRecord other) { return fields.swap(other.fields), *this; }

    int GetNbFields() const { return int(fields.size()); }
    int GetFieldIndex(const QString& name, Qt::CaseSensitivity sensitivity = Qt::CaseSensitive) const; // -1: none
    int GetNamedIndex(const QString& name) const; // the same where a name that is not there is a mistake
    CSqlField* GetField(int index) const;
    CSqlField* GetField(const QString& name) const { return GetField(GetFieldIndex(name)); }
    CSqlField& operator[](const QString& name) const; // the field must be there

    CSqlField& AddField(CSqlField field) { return InsertFieldAt(GetNbFields(), std::move(field)); }
    CSqlField& InsertFieldAt(int position, CSqlField field);
    void RemoveFields(int index, int count = 1);
    void RemoveAllFields() { fields.clear(); }

    bool IsNull(int index) const; // a field that is not there: whether all are
    bool IsNull(const QString& name) const { return IsNull(GetNamedIndex(name)); }
    void SetNull(); // every field
    void SetNull(const QString& name, bool isNull = true);

    int GetLong(const QString& name) const;
    double GetDouble(const QString& name) const;
    QString GetString(const QString& name) const;
    QString GetSqlValue(const QString& name) const;
    void SetLong(const QString& name, int value);
    void SetDouble(const QString& name, double value);
    void SetString(const QString& name, const QString& text);

    void CopyValuesTo(CSqlRecord& target) const; // by position
    void CopyValuesByNameTo(CSqlRecord& target) const;

    QString ToText(const QString& separator = ";") const;

private:
    std::vector<std::unique_ptr<CSqlField>> fields; // a field keeps its address: windows are bound to it
};

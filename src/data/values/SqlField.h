#pragma once
#include "data/values/SqlData.h"

/// One named column of a record, with its value. Every text that a user sees or types goes through the field's format.
class CSqlField {
public:
    enum Flag {
        Visible = 0x01,
        AutoIncrement = 0x02, // the database assigns these three
        CurrentTimestamp = 0x04,
        CurrentDate = 0x08,
        Key = 0x10,
        AcceptsNull = 0x40,
        Generated = AutoIncrement | CurrentTimestamp | CurrentDate
    };

    CSqlField(const CSqlData& value, QString name, QString format = {}, QString title = {}, int width = -1);

    const QString& GetName() const { return name; }
    const QString& GetTitle() const { return title; }
    const QString& GetFormat() const { return format; }
    int GetFlags() const { return flags; }
    int GetWidth() const { return width >= 0 ? width : value->GetSize(); }
    void SetName(const QString& text) { name = text; }
    void SetTitle(const QString& text) { title = text; }
    void SetFormat(const QString& text) { format = text; }
    int SetFlags(int set, int clear = 0) { return flags = (flags | set) & ~clear; }
    void SetWidth(int characters) { width = characters; }

    CSqlData& GetData() const { return *value; }
    CSqlData* operator->() const { return &*value; }
    bool IsNull() const { return value->IsNull(); }
    void SetNull(bool isNull = true) { value->SetNull(isNull); }
    QString GetString() const { return value->Format(format); }
    void SetString(const QString& text) { value->SetString(text, format); }

    QString defaultText; // as the database declares it

private:
    QString name, title, format;
    int flags = Visible;
    int width;
    CSqlCell value;
};

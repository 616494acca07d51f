#pragma once
#include "core/Clock.h"
#include "data/values/Chrono.h"
#include "data/values/Date.h"
#include <new>
#include <optional>
#include <QByteArray>
#include <QString>
#include <typeinfo>

/// A typed value with a null flag: a cell of a table, a field of a record. It prints and reads itself through a display
/// format, writes an SQL literal, compares with a value of its own class and computes sums and extremes. Asked for what
/// its class cannot do, it says so and carries on without change.
class CSqlData {
public:
    static constexpr size_t room = 40; // what CSqlCell has for the largest class
    enum Type { Char = 1, VarChar, Short, Long, Double, Date, SmallDatetime, Datetime, Period, Blob };

    virtual ~CSqlData() = default;

    bool IsNull() const { return null; }
    virtual void SetNull(bool isNull = true) { null = isNull; }

    virtual Type GetType() const = 0;            // shared by several classes; the name tells them apart
    virtual const char* GetTypeName() const = 0; // "char", "chrono", "clt" ...
    virtual int GetSize() const = 0;             // the display width when a field has none of its own
    virtual void SetSize(int size);
    virtual bool IsText() const { return false; }
    virtual bool IsNumeric() const { return false; }
    virtual bool IsDate() const { return false; }

    virtual QString Format(const QString& format = {}) const = 0; // empty when null
    virtual QString GetSqlValue() const = 0;                      // "null", 12, 'l''eau'
    virtual QString GetPlainText() const = 0;                     // without format, for a value of another class
    virtual void SetPlainText(const QString& text) = 0;

    virtual int GetShort() const;
    virtual int GetLong() const;
    virtual double GetDouble() const;
    virtual void SetShort(int value);
    virtual void SetLong(int value);
    virtual void SetDouble(double value);
    virtual void SetString(const QString& text, const QString& format = {});
    virtual void Concat(const QString& text);

    /// Negative when this value comes first in ascending order. No strict weak order for all classes: never give it
    /// to std::sort.
    virtual int Compare(const CSqlData& other) const;

    /// A number that orders as Compare does among the values of this class, where there is one: thousands of rows are
    /// sorted by such numbers.
    virtual std::optional<qint64> GetSortNumber() const { return {}; }

    /// This value becomes a op b: '*', '+', '-', '/', 'M' the larger, 'm' the smaller. Null operands give null.
    virtual void Compute(char operation, const CSqlData& a, const CSqlData& b);
    virtual void Compute(char operation, const CSqlData& a, int n);
    virtual void Compute(char operation, const CSqlData& a, double x);

    virtual void CopyTo(CSqlData& target) const = 0; // a value of another class takes the plain text
    virtual CSqlData* New(void* place) const = 0;    // a copy in memory of CSqlCell
    virtual CSqlData* Move(void* place) noexcept = 0;

protected:
    CSqlData() = default;
    CSqlData(const CSqlData&) = default;
    CSqlData& operator=(const CSqlData&) = default;

    bool null = true;
};

/// Gives a class its copying, which is the same for all.
template <class Class, class Base = CSqlData> class SqlDataOf : public Base {
public:
    using Base::Base;
    void CopyTo(CSqlData& target) const override
    {
        if (typeid(target) == typeid(*this)) {
            static_cast<Class&>(target) = static_cast<const Class&>(*this);
            return;
        }
        target.SetNull(this->IsNull());
        if (!this->IsNull()) target.SetPlainText(this->GetPlainText());
    }
    CSqlData* New(void* place) const override
    {
        static_assert(sizeof(Class) <= CSqlData::room);
        return new (place) Class(static_cast<const Class&>(*this));
    }
    CSqlData* Move(void* place) noexcept override { return new (place) Class(std::move(static_cast<Class&>(*this))); }
};

// ---- Numbers

class CSqlShort : public SqlDataOf<CSqlShort> {
public:
    Type GetType() const override { return Short; }
    const char* GetTypeName() const override { return "short"; }
    int GetSize() const override { return 2; }
    bool IsNumeric() const override { return true; }
    QString Format(const QString& format = {}) const override;
    QString GetSqlValue() const override;
    QString GetPlainText() const override { return Format(); }
    void SetPlainText(const QString& text) override { SetString(text); }
    int GetShort() const override { return null ? 0 : value; }
    int GetLong() const override { return GetShort(); }
    void SetShort(int number) override;
    void SetString(const QString& text, const QString& format = {}) override;
    int Compare(const CSqlData& other) const override;
    std::optional<qint64> GetSortNumber() const override { return value; }
    void Compute(char operation, const CSqlData& a, const CSqlData& b) override;
    void Compute(char operation, const CSqlData& a, int n) override;
    void Compute(char operation, const CSqlData& a, double x) override;

private:
    qint16 value = 0;
};

class CSqlLong : public SqlDataOf<CSqlLong> {
public:
    CSqlLong() = default;
    explicit CSqlLong(int number) : value(number) { null = false; }
    Type GetType() const override { return Long; }
    const char* GetTypeName() const override { return "long"; }
    int GetSize() const override { return 4; }
    bool IsNumeric() const override { return true; }
    QString Format(const QString& format = {}) const override;
    QString GetSqlValue() const override;
    QString GetPlainText() const override { return null ? QString() : QString::number(value); }
    void SetPlainText(const QString& text) override;
    int GetLong() const override { return null ? 0 : value; }
    void SetLong(int number) override;
    void SetString(const QString& text, const QString& format = {}) override;
    int Compare(const CSqlData& other) const override;
    std::optional<qint64> GetSortNumber() const override { return value; }
    void Compute(char operation, const CSqlData& a, const CSqlData& b) override;
    void Compute(char operation, const CSqlData& a, int n) override;
    void Compute(char operation, const CSqlData& a, double x) override;

protected:
    int value = 0;
};

/// A race time or status (data/values/Chrono.h). 0 is no time, and so null.
class CSqlChrono : public SqlDataOf<CSqlChrono, CSqlLong> {
public:
    CSqlChrono() = default;
    explicit CSqlChrono(int time) { CSqlChrono::SetLong(time); }
    const char* GetTypeName() const override { return "chrono"; }
    void SetNull(bool isNull = true) override;
    QString Format(const QString& format = {}) const override { return FormatChrono(value, format); }
    QString GetSqlValue() const override { return QString::number(value); }
    void SetLong(int time) override;
    void SetString(const QString& text, const QString& format = {}) override;
    void SetLooseText(const QString& text);
    int Compare(const CSqlData& other) const override;
    std::optional<qint64> GetSortNumber() const override;
};

/// A time of day or an interval, of which 0 is a valid one.
class CSqlChronoOk0 : public SqlDataOf<CSqlChronoOk0, CSqlChrono> {
public:
    void SetLong(int time) override;
    void SetString(const QString& text, const QString& format = {}) override;
    int Compare(const CSqlData& other) const override;
    std::optional<qint64> GetSortNumber() const override;
};

/// A rank: 1 is the best, -1 none.
class CSqlClt : public SqlDataOf<CSqlClt, CSqlLong> {
public:
    CSqlClt();
    CSqlClt(const CSqlClt& other); // a copy is never null
    CSqlClt(CSqlClt&&) = default;
    CSqlClt& operator=(const CSqlClt&) = default;
    const char* GetTypeName() const override { return "clt"; }
    void SetNull(bool isNull = true) override;
    int GetLong() const override { return value; }
    QString Format(const QString& format = {}) const override;
    int Compare(const CSqlData& other) const override;
    std::optional<qint64> GetSortNumber() const override;
};

class CSqlDouble : public SqlDataOf<CSqlDouble> {
public:
    Type GetType() const override { return Double; }
    const char* GetTypeName() const override { return "double"; }
    int GetSize() const override { return 8; }
    bool IsNumeric() const override { return true; }
    QString Format(const QString& format = {}) const override;
    QString GetSqlValue() const override;
    QString GetPlainText() const override { return Format("%-lf"); }
    void SetPlainText(const QString& text) override { SetString(text); }
    double GetDouble() const override { return null ? -9999.99 : value; }
    void SetDouble(double number) override;
    void SetString(const QString& text, const QString& format = {}) override;
    int Compare(const CSqlData& other) const override;
    std::optional<qint64> GetSortNumber() const override;
    void Compute(char operation, const CSqlData& a, const CSqlData& b) override;
    void Compute(char operation, const CSqlData& a, int n) override;
    void Compute(char operation, const CSqlData& a, double x) override;

protected:
    double value = 0;
};

/// A judge's score: higher is better, below 0 a status, -900 none.
class CSqlNote : public SqlDataOf<CSqlNote, CSqlDouble> {
public:
    CSqlNote();
    CSqlNote(const CSqlNote& other); // a copy is never null
    CSqlNote(CSqlNote&&) = default;
    CSqlNote& operator=(const CSqlNote&) = default;
    const char* GetTypeName() const override { return "note"; }
    void SetNull(bool isNull = true) override;
    QString Format(const QString& format = {}) const override;
    double GetDouble() const override { return null ? -900.0 : value; }
    void SetString(const QString& text, const QString& format = {}) override;
    int Compare(const CSqlData& other) const override;
    std::optional<qint64> GetSortNumber() const override;
};

// ---- Texts

/// Any length; empty is null.
class CSqlString : public SqlDataOf<CSqlString> {
public:
    Type GetType() const override { return VarChar; }
    const char* GetTypeName() const override { return "string"; }
    int GetSize() const override { return int(value.size()) + 1; }
    bool IsText() const override { return true; }
    QString Format(const QString& format = {}) const override;
    QString GetSqlValue() const override;
    QString GetPlainText() const override { return Format(); }
    void SetPlainText(const QString& text) override { SetString(text); }
    void SetString(const QString& text, const QString& format = {}) override;
    void Concat(const QString& text) override;
    int Compare(const CSqlData& other) const override;
    void Compute(char operation, const CSqlData& a, const CSqlData& b) override;

protected:
    int size = 0; // the most characters; 0: any number
    QString value;
};

/// At most `size` characters; a longer text is cut.
class CSqlChar : public SqlDataOf<CSqlChar, CSqlString> {
public:
    explicit CSqlChar(int size, const QString& text = {});
    CSqlChar(const CSqlChar&) = default;
    CSqlChar(CSqlChar&&) = default;
    CSqlChar& operator=(const CSqlChar& other); // keeps its own size
    Type GetType() const override { return Char; }
    const char* GetTypeName() const override { return "char"; }
    int GetSize() const override { return size + 1; }
    void SetSize(int characters) override;
    void SetString(const QString& text, const QString& format = {}) override;
    void Concat(const QString& text) override { SetString(value + text); }
};

class CSqlVarChar : public SqlDataOf<CSqlVarChar, CSqlChar> {
public:
    using SqlDataOf::SqlDataOf;
    Type GetType() const override { return VarChar; }
    const char* GetTypeName() const override { return "varchar"; }
};

/// Any length; empty is not null.
class CSqlText : public SqlDataOf<CSqlText, CSqlString> {
public:
    Type GetType() const override { return Char; }
    const char* GetTypeName() const override { return "text"; }
    void SetSize(int characters) override;
    void SetString(const QString& text, const QString& format = {}) override;
};

class CSqlBlob : public SqlDataOf<CSqlBlob> {
public:
    Type GetType() const override { return Blob; }
    const char* GetTypeName() const override { return "blob"; }
    int GetSize() const override { return int(value.size()); }
    void SetSize(int count) override { SetData(QByteArray(std::max(count, 0), '\0')); }
    QString Format(const QString& = {}) const override { return {}; }
    QString GetSqlValue() const override { return null ? "null" : ""; }
    QString GetPlainText() const override { return {}; }
    void SetPlainText(const QString&) override {}
    const QByteArray& GetData() const { return value; }
    void SetData(const QByteArray& bytes); // none: null

private:
    QByteArray value;
};

// ---- Dates

class CSqlGenericDate : public CSqlData {
public:
    bool IsDate() const override { return true; }
    QString Format(const QString& format = {}) const override;
    QString GetSqlValue() const override;
    QString GetPlainText() const override;
    void SetPlainText(const QString& text) override { SetString(text, "%4Y"); }
    void SetString(const QString& text, const QString& format = {}) override;
    int Compare(const CSqlData& other) const override;
    std::optional<qint64> GetSortNumber() const override;
    void Compute(char operation, const CSqlData& a, const CSqlData& b) override;

    const DateTime& GetDateTime() const { return value; }
    virtual void SetDateTime(const DateTime& date);
    int GetNbDaysSince1900() const { return DateToDayNumber(value.year, value.month, value.day); }
    int GetDayOfWeek() const { return GetNbDaysSince1900() % 7 + 1; } // 1 is Monday
    void SetDayNumber(int number) { SetDateTime(DayNumberToDate(number)); }
    void AddDays(int count) { SetDayNumber(GetNbDaysSince1900() + count); }
    void SetNow(const Clock& clock = SystemClock);

protected:
    virtual const char* DisplayFormat() const = 0;
    virtual const char* PlainFormat() const = 0;
    DateTime value;
};

class CSqlDate : public SqlDataOf<CSqlDate, CSqlGenericDate> {
public:
    Type GetType() const override { return Date; }
    const char* GetTypeName() const override { return "date"; }
    int GetSize() const override { return 6; }
    void SetDateTime(const DateTime& date) override;

protected:
    const char* DisplayFormat() const override { return "%2D/%2M/%4Y"; }
    const char* PlainFormat() const override { return "%4Y/%2M/%2D"; }
};

class CSqlDatetime : public SqlDataOf<CSqlDatetime, CSqlGenericDate> {
public:
    Type GetType() const override { return Datetime; }
    const char* GetTypeName() const override { return "datetime"; }
    int GetSize() const override { return 16; }

protected:
    const char* DisplayFormat() const override { return "%2D/%2M/%4Y %2h:%2m:%2s.%-f"; }
    const char* PlainFormat() const override { return "%4Y/%2M/%2D %2h:%2m:%2s.%-f"; }
};

class CSqlSmallDatetime : public SqlDataOf<CSqlSmallDatetime, CSqlDatetime> {
public:
    Type GetType() const override { return SmallDatetime; }
    const char* GetTypeName() const override { return "smalldatetime"; }

protected:
    const char* DisplayFormat() const override { return "%2D/%2M/%4Y %2h:%2m"; }
    const char* PlainFormat() const override { return "%4Y/%2M/%2D %2h:%2m"; }
};

/// A duration: days and milliseconds, printed "1:02:03".
class CSqlPeriod : public SqlDataOf<CSqlPeriod> {
public:
    explicit CSqlPeriod(int days = 0, int milliseconds = 0) { SetPeriod(days, milliseconds); }
    CSqlPeriod(const CSqlPeriod& other) : CSqlPeriod(other.days, other.milliseconds) {} // a copy is never null
    CSqlPeriod(CSqlPeriod&&) = default;
    CSqlPeriod& operator=(const CSqlPeriod&) = default;
    Type GetType() const override { return Period; }
    const char* GetTypeName() const override { return "period"; }
    int GetSize() const override { return 8; }
    QString Format(const QString& format = {}) const override;
    QString GetSqlValue() const override { return null ? "null" : Format(); }
    QString GetPlainText() const override;
    void SetPlainText(const QString& text) override;
    void SetString(const QString& text, const QString& format = {}) override;
    int Compare(const CSqlData& other) const override;
    void SetPeriod(int days, int milliseconds);

private:
    int days = 0, milliseconds = 0;
};

/// Holds one value of any class in place, so that a row of a table is one block of memory.
class CSqlCell {
public:
    explicit CSqlCell(const CSqlData& value) { value.New(place); }
    CSqlCell(const CSqlCell& other) { other->New(place); }
    CSqlCell(CSqlCell&& other) noexcept { other->Move(place); }
    CSqlCell& operator=(const CSqlCell& other) { return *this = CSqlCell(other); }
    CSqlCell& operator=(CSqlCell&& other) noexcept;
    ~CSqlCell() { (**this).~CSqlData(); }
    CSqlData& operator*() const { return *std::launder(reinterpret_cast<CSqlData*>(place)); }
    CSqlData* operator->() const { return &**this; }

private:
    alignas(8) mutable std::byte place[CSqlData::room];
};

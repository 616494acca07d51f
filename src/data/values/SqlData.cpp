#include "data/values/SqlData.h"
#include "core/Notify.h"
#include "core/Number.h"
#include "data/values/SqlText.h"
#include "data/values/Status.h"
#include <bit>
#include <cmath>
#include <limits>

// ---- What a class cannot do

static void Refuse(const char* operation) { Notify(QString("CSqlData::%1 Fonction virtuelle pure !").arg(operation)); }

void CSqlData::SetSize(int) { Refuse("SetSize"); }
void CSqlData::SetShort(int) { Refuse("Set"); }
void CSqlData::SetLong(int) { Refuse("Set"); }
void CSqlData::SetDouble(double) { Refuse("Set"); }
void CSqlData::SetString(const QString&, const QString&) { Refuse("Set"); }
void CSqlData::Concat(const QString&) { Refuse("Concat"); }
int CSqlData::GetShort() const { return Refuse("GetShort"), 0; }
int CSqlData::GetLong() const { return Refuse("GetLong"), 0; }
double CSqlData::GetDouble() const { return Refuse("GetDouble"), 0.0; }
void CSqlData::Compute(char, const CSqlData&, const CSqlData&) { SetNull(); }
void CSqlData::Compute(char, const CSqlData&, int) { SetNull(); }
void CSqlData::Compute(char, const CSqlData&, double) { SetNull(); }

// ---- What they share

static constexpr int bothSet = 10; // what the null rule answers when the contents have to tell

int CSqlData::Compare(const CSqlData& other) const
{
    if (null) return other.IsNull() ? 0 : -1;
    return other.IsNull() ? 1 : bothSet;
}

template <class Number> static int Order(Number a, Number b) { return a < b ? -1 : a > b; }

template <class Number> static Number Calculate(char operation, Number a, Number b, bool& valid)
{
    valid = operation != '/' || b != 0;
    switch (valid ? operation : 0) {
    case '*': return a * b;
    case '+': return a + b;
    case '-': return a - b;
    case '/': return a / b;
    case 'M': return std::max(a, b);
    case 'm': return std::min(a, b);
    default: valid = false; return 0;
    }
}

static int Truncated(double x) { return std::abs(x) < 2147483648.0 ? int(x) : std::numeric_limits<int>::min(); }

// ---- CSqlShort

QString CSqlShort::Format(const QString& format) const
{
    if (null) return {};
    return format.isEmpty() ? QString::number(value) : FormatNumber(format, qint64(value));
}

QString CSqlShort::GetSqlValue() const { return null ? "null" : QString::number(value); }

void CSqlShort::SetShort(int number)
{
    value = qint16(number);
    null = false;
}

void CSqlShort::SetString(const QString& text, const QString&)
{
    if (text.isEmpty()) SetNull();
    else SetShort(LeadingInt(text));
}

int CSqlShort::Compare(const CSqlData& other) const
{
    const int rule = CSqlData::Compare(other);
    return rule == bothSet ? Order(int(value), other.GetShort()) : rule;
}

void CSqlShort::Compute(char operation, const CSqlData& a, const CSqlData& b)
{
    if (b.IsNull()) SetNull();
    else Compute(operation, a, b.GetShort());
}

void CSqlShort::Compute(char operation, const CSqlData& a, int n)
{
    bool valid = !a.IsNull();
    if (valid) SetShort(int(Calculate(operation, qint64(a.GetShort()), qint64(n), valid)));
    if (!valid) SetNull();
}

void CSqlShort::Compute(char operation, const CSqlData& a, double x) { Compute(operation, a, Truncated(x)); }

// ---- CSqlLong

QString CSqlLong::Format(const QString& format) const
{
    if (null) return {};
    return format.isEmpty() ? QString::number(value) : FormatNumber(format, qint64(value));
}

QString CSqlLong::GetSqlValue() const { return null ? "null" : QString::number(value); }

void CSqlLong::SetPlainText(const QString& text)
{
    if (text.isEmpty()) SetNull();
    else SetLong(LeadingInt(text));
}

void CSqlLong::SetLong(int number)
{
    value = number;
    null = false;
}

void CSqlLong::SetString(const QString& text, const QString&) { CSqlLong::SetPlainText(text); }

int CSqlLong::Compare(const CSqlData& other) const
{
    const int rule = CSqlData::Compare(other);
    return rule == bothSet ? Order(value, other.GetLong()) : rule;
}

void CSqlLong::Compute(char operation, const CSqlData& a, const CSqlData& b)
{
    if (b.IsNull()) SetNull();
    else Compute(operation, a, b.GetLong());
}

void CSqlLong::Compute(char operation, const CSqlData& a, int n)
{
    bool valid = !a.IsNull();
    const qint64 result = valid ? Calculate(operation, qint64(a.GetLong()), qint64(n), valid) : 0;
    if (valid) CSqlLong::SetLong(Saturated(result));
    else SetNull();
}

void CSqlLong::Compute(char operation, const CSqlData& a, double x) { Compute(operation, a, Truncated(x)); }

// ---- CSqlChrono

void CSqlChrono::SetNull(bool isNull)
{
    null = isNull;
    if (isNull) value = 0;
}

void CSqlChrono::SetLong(int time)
{
    value = time;
    null = time == 0;
}

void CSqlChrono::SetString(const QString& text, const QString& format) { SetLong(ParseChrono(text, format)); }

void CSqlChrono::SetLooseText(const QString& text) { SetLong(ParseLooseChrono(text)); }

int CSqlChrono::Compare(const CSqlData& other) const { return CompareChrono(GetLong(), other.GetLong()); }

// Statuses of the last place are equal to each other but not among themselves: with sub-numbers no number tells that.
static bool HasSortNumber(int chrono) { return GetChronoSubNumber(chrono) == 0 || GetChronoOrder(chrono) < 100; }

std::optional<qint64> CSqlChrono::GetSortNumber() const
{
    if (!HasSortNumber(GetLong())) return {};
    return (qint64(GetChronoOrder(GetLong())) << 32) + GetChronoSubNumber(GetLong());
}

void CSqlChronoOk0::SetLong(int time)
{
    value = time;
    null = false;
}

void CSqlChronoOk0::SetString(const QString& text, const QString& format)
{
    const int time = ParseChrono(text, format);
    if (time) SetLong(time);
    else SetNull();
}

int CSqlChronoOk0::Compare(const CSqlData& other) const { return CompareChronoOk0(GetLong(), other.GetLong()); }

std::optional<qint64> CSqlChronoOk0::GetSortNumber() const
{
    if (GetLong() >= 0) return GetLong();
    if (!HasSortNumber(GetLong())) return {};
    return (qint64(GetChronoOrder(GetLong())) << 32) - GetChronoSubNumber(GetLong());
}

// ---- CSqlClt

CSqlClt::CSqlClt() { CSqlLong::SetLong(-1); }

CSqlClt::CSqlClt(const CSqlClt& other) : SqlDataOf(other) { null = false; }

void CSqlClt::SetNull(bool isNull)
{
    null = isNull;
    if (isNull) value = -1;
}

QString CSqlClt::Format(const QString& format) const { return value < 1 ? QString() : CSqlLong::Format(format); }

int CSqlClt::Compare(const CSqlData& other) const
{
    const int b = other.GetLong();
    if (value < 1 && b < 1) return Order(b, value);
    return value < 1 ? 1 : b < 1 ? -1 : Order(value, b);
}

std::optional<qint64> CSqlClt::GetSortNumber() const { return value < 1 ? (qint64(1) << 32) - value : value; }

// ---- CSqlDouble

QString CSqlDouble::Format(const QString& format) const
{
    return null ? QString() : FormatNumber(format.isEmpty() ? "%-.2lf" : format, value);
}

QString CSqlDouble::GetSqlValue() const { return null ? "null" : FormatNumber("%-lf", value); }

void CSqlDouble::SetDouble(double number)
{
    value = number;
    null = false;
}

void CSqlDouble::SetString(const QString& text, const QString&)
{
    if (text.isEmpty()) SetNull();
    else SetDouble(LeadingDouble(QString(text).replace(',', '.')));
}

int CSqlDouble::Compare(const CSqlData& other) const
{
    const int rule = CSqlData::Compare(other);
    return rule == bothSet ? Order(value, other.GetDouble()) : rule;
}

// The bits of a double, read as an integer, are in the order of the numbers, but for the sign.
static qint64 SortNumber(double value)
{
    const auto bits = std::bit_cast<qint64>(value + 0.0); // and -0 is 0
    return bits < 0 ? std::numeric_limits<qint64>::min() - bits : bits;
}

std::optional<qint64> CSqlDouble::GetSortNumber() const { return SortNumber(value); }

void CSqlDouble::Compute(char operation, const CSqlData& a, const CSqlData& b)
{
    if (b.IsNull()) SetNull();
    else Compute(operation, a, b.GetDouble());
}

void CSqlDouble::Compute(char operation, const CSqlData& a, int n) { Compute(operation, a, double(n)); }

void CSqlDouble::Compute(char operation, const CSqlData& a, double x)
{
    bool valid = !a.IsNull();
    const double result = valid ? Calculate(operation, a.GetDouble(), x, valid) : 0;
    if (valid) SetDouble(result);
    else SetNull();
}

// ---- CSqlNote

static constexpr int noNote = -900;

CSqlNote::CSqlNote() { SetDouble(noNote); }

CSqlNote::CSqlNote(const CSqlNote& other) : SqlDataOf(other) { null = false; }

void CSqlNote::SetNull(bool isNull)
{
    null = isNull;
    if (isNull) value = noNote;
}

QString CSqlNote::Format(const QString& format) const
{
    if (null) return {};
    if (value >= 0) return FormatNumber(format.isEmpty() ? "%-lf" : format, value).replace(',', '.');
    for (const Status& status : statuses)
        if (status.IsOutcome() && std::abs(value - status.value) < 0.1) return status.word;
    return "Nt";
}

void CSqlNote::SetString(const QString& text, const QString& format)
{
    const auto is = [&](const char* word) { return text.compare(QLatin1String(word), Qt::CaseInsensitive) == 0; };
    if (is("Nt")) return SetDouble(noNote);
    for (const Status& status : statuses)
        if (status.IsOutcome() && is(status.word)) return SetDouble(status.value);
    CSqlDouble::SetString(text, format);
}

int CSqlNote::Compare(const CSqlData& other) const
{
    const double a = GetDouble(), b = other.GetDouble();
    if (a >= 0 && b >= 0) return Order(b, a);
    return a >= 0 ? 1 : b >= 0 ? -1 : Order(a, b);
}

std::optional<qint64> CSqlNote::GetSortNumber() const
{
    const qint64 number = SortNumber(GetDouble());
    return number < 0 ? number : std::numeric_limits<qint64>::max() - 1 - number;
}

// ---- Texts

QString CSqlString::Format(const QString& format) const
{
    if (null) return {};
    return format.isEmpty() ? value : FormatText(format, value);
}

QString CSqlString::GetSqlValue() const { return null ? "null" : SqlText(value); }

void CSqlString::SetString(const QString& text, const QString&)
{
    value = text;
    null = text.isEmpty();
}

void CSqlString::Concat(const QString& text)
{
    value += text;
    null = false;
}

int CSqlString::Compare(const CSqlData& other) const
{
    const int rule = CSqlData::Compare(other);
    if (rule != bothSet) return rule;
    return value.compare(other.IsText() ? static_cast<const CSqlString&>(other).value : other.Format());
}

void CSqlString::Compute(char operation, const CSqlData& a, const CSqlData& b)
{
    if (a.IsNull() || b.IsNull() || (operation != 'M' && operation != 'm')) return SetNull();
    const bool second = operation == 'M' ? a.Compare(b) < 0 : a.Compare(b) >= 0;
    SetString((second ? b : a).Format());
}

CSqlChar::CSqlChar(int characters, const QString& text)
{
    size = std::max(characters, 0);
    CSqlChar::SetString(text);
}

CSqlChar& CSqlChar::operator=(const CSqlChar& other)
{
    null = other.null;
    value = other.value.left(size);
    return *this;
}

void CSqlChar::SetSize(int characters)
{
    if (characters < 1) return;
    size = characters;
    SetString({});
}

void CSqlChar::SetString(const QString& text, const QString&)
{
    value = text.size() > size ? text.left(size) : text;
    null = value.isEmpty();
}

void CSqlText::SetSize(int characters)
{
    value.clear();
    null = characters < 1;
}

void CSqlText::SetString(const QString& text, const QString&)
{
    value = text;
    null = false;
}

void CSqlBlob::SetData(const QByteArray& bytes)
{
    value = bytes;
    null = bytes.isEmpty();
}

// ---- Dates

QString CSqlGenericDate::Format(const QString& format) const
{
    return null ? QString() : FormatDate(value, format.isEmpty() ? DisplayFormat() : format);
}

QString CSqlGenericDate::GetSqlValue() const { return null ? "null" : "'" + GetPlainText() + "'"; }

QString CSqlGenericDate::GetPlainText() const { return Format(PlainFormat()); }

void CSqlGenericDate::SetString(const QString& text, const QString& format)
{
    DateTime date;
    if (ParseDate(text, format, date)) SetDateTime(date);
    else SetNull();
}

void CSqlGenericDate::SetDateTime(const DateTime& date)
{
    value = Limited(date);
    null = false;
}

void CSqlDate::SetDateTime(const DateTime& date) { CSqlGenericDate::SetDateTime({date.year, date.month, date.day}); }

int CSqlGenericDate::Compare(const CSqlData& other) const
{
    const int rule = CSqlData::Compare(other);
    const auto* date = dynamic_cast<const CSqlGenericDate*>(&other);
    return rule == bothSet && date ? Order(value, date->value) : rule;
}

std::optional<qint64> CSqlGenericDate::GetSortNumber() const
{
    if (value.millisecond > 999) return {};
    qint64 number = value.year;
    for (int part : {value.month, value.day, value.hour, value.minute, value.second}) number = number * 64 + part;
    return number * 1000 + value.millisecond;
}

void CSqlGenericDate::Compute(char operation, const CSqlData& a, const CSqlData& b)
{
    const auto* first = dynamic_cast<const CSqlGenericDate*>(&a);
    const auto* second = dynamic_cast<const CSqlGenericDate*>(&b);
    if (!first || !second || a.IsNull() || b.IsNull() || (operation != 'M' && operation != 'm')) return SetNull();
    SetDateTime(operation == 'M' ? std::max(first->value, second->value) : std::min(first->value, second->value));
}

void CSqlGenericDate::SetNow(const Clock& clock)
{
    const QDateTime now = clock();
    SetDateTime({now.date().year(),
        now.date().month(),
        now.date().day(),
        now.time().hour(),
        now.time().minute(),
        now.time().second()});
}

// ---- CSqlPeriod

QString CSqlPeriod::Format(const QString& format) const
{
    if (null) return {};
    const int h = milliseconds / 3600000, m = milliseconds / 60000 % 60, s = milliseconds / 1000 % 60,
              f = milliseconds % 1000;
    const struct {
        const char* name;
        QString text;
    } codes[] = {{"%D", Digits(days, 1)},
        {"%-h", Digits(h, 1)},
        {"%2h", Digits(h, 2)},
        {"%2m", Digits(m, 2)},
        {"%2s", Digits(s, 2)},
        {"%3f", Digits(f, 3)},
        {"%-f", Digits(f, 1)}};
    QString out = format.isEmpty() ? "%-h:%2m:%2s" : format;
    for (const auto& code : codes) out.replace(code.name, code.text);
    return out;
}

QString CSqlPeriod::GetPlainText() const { return null ? QString() : QString("%1/%2").arg(days).arg(milliseconds); }

void CSqlPeriod::SetPlainText(const QString& text)
{
    const qsizetype slash = text.indexOf('/');
    if (text.isEmpty()) SetNull();
    else SetPeriod(slash < 0 ? 0 : LeadingInt(text.left(slash)), slash < 0 ? 0 : LeadingInt(text.mid(slash + 1)));
}

// "1:02:03", read from its end; a single digit is hours.
void CSqlPeriod::SetString(const QString& text, const QString&)
{
    if (text.isEmpty()) return SetNull();
    QString rest = text;
    qint64 time = 0;
    for (int unit : {1000, 60000}) {
        if (rest.size() < 2) break;
        time += qint64(LeadingInt(rest.right(2))) * unit;
        rest.chop(3);
    }
    time += qint64(LeadingInt(rest)) * 3600000;
    SetPeriod(0, int(std::min<qint64>(time, std::numeric_limits<int>::max())));
}

int CSqlPeriod::Compare(const CSqlData& other) const
{
    const int rule = CSqlData::Compare(other);
    const auto* period = dynamic_cast<const CSqlPeriod*>(&other);
    if (rule != bothSet || !period) return rule;
    return days != period->days ? Order(days, period->days) : Order(milliseconds, period->milliseconds);
}

void CSqlPeriod::SetPeriod(int wholeDays, int rest)
{
    days = wholeDays;
    milliseconds = rest;
    null = false;
}

CSqlCell& CSqlCell::operator=(CSqlCell&& other) noexcept
{
    if (this == &other) return *this;
    (**this).~CSqlData();
    other->Move(place);
    return *this;
}

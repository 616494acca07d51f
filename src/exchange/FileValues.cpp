#include "exchange/FileValues.h"
#include "core/Number.h"
#include "core/Text.h"
#include "data/values/Status.h"
#include <QRegularExpression>

int ParseRunTime(const QString& text, int unit)
{
    if (IsNumber(text)) return Saturated(qint64(LeadingInt(text)) * unit);
    const bool isWhole = text.contains(':') && !text.contains('.') && !text.contains(',');
    return ParseLooseChrono(isWhole ? text + ".0" : text);
}

int ParseStartTime(const QString& text)
{
    static const QRegularExpression threeNumbers("\\d\\D+\\d+\\D+\\d");
    return ParseChrono(text, text.contains(threeNumbers) ? "[P9000]%2hh%2m:%2s" : "[P10000]%2hh%2m");
}

void SetTime(CSqlRecord& record, const QString& column, int time)
{
    record.SetLong(column, time);
    record.SetNull(column, time == 0);
}

// ---- States

QString GetRunState(int time)
{
    const Status* status = FindStatus(GetChronoClass(time));
    return time > 0 ? "CO" : status && status->IsOutcome() ? status->state : "NT";
}

int ParseRunState(const QString& state)
{
    for (const Status& status : statuses)
        if (status.IsOutcome() && state == status.state) return status.value;
    return ChronoNone;
}

int ParseOldRunState(const QString& state)
{
    const int status = ParseRunState(state);
    return status <= ChronoCapsized ? status - 100 : status; // one more stood before these
}

// ---- Fields

static QString BirthFormat(const QString& text)
{
    static const QRegularExpression separator("[-/.]");
    const bool yearAlone = text.size() == 4;
    return yearAlone || text.indexOf(separator) > 3 ? "%4Y/%2M/%2D" : "%2D/%2M/%4Y";
}

std::unique_ptr<CSqlTable> NewTable(const CSqlBase& base, const QString& name)
{
    auto table = base.GetTable(name)->CopyStructure();
    for (int c = 0; c < table->GetNbColumns(); ++c) table->GetColumn(c)->SetFormat({});
    return table;
}

std::vector<CSqlField*> GetFields(CSqlTable& table, const QString& names)
{
    std::vector<CSqlField*> fields;
    for (const QString& name : names.split(';', Qt::SkipEmptyParts)) fields.push_back(table.GetColumn(name));
    for (int c = 0; names.isEmpty() && c < table.GetNbColumns(); ++c) fields.push_back(table.GetColumn(c));
    return fields;
}

void SetFields(const std::vector<CSqlField*>& fields, const QStringList& texts)
{
    for (size_t i = 0; i < std::min(fields.size(), size_t(texts.size())); ++i) {
        const QString& text = texts[qsizetype(i)];
        if (fields[i]->GetName() == "Naissance") (*fields[i])->SetString(text, BirthFormat(text));
        else fields[i]->SetString(text);
    }
}

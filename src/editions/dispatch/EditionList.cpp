#include "editions/dispatch/EditionList.h"
#include "data/documents/IniDocument.h"

// The values of Key1, Key2 ... up to the first that is missing or "-".
static std::vector<EditionList::Entry> ReadEntries(const CIniDocument& file, const QString& section, const QString& key)
{
    std::vector<EditionList::Entry> entries;
    for (int number = 1;; ++number) {
        const QString value = file.GetString(section, key + QString::number(number), "-");
        if (value == "-") return entries;
        if (const qsizetype bar = value.indexOf('|'); bar >= 0)
            entries.push_back({value.first(bar).trimmed(), value.sliced(bar + 1).trimmed()});
    }
}

EditionList::EditionList(const CIniDocument& file)
{
    for (const auto& [section, label] : ReadEntries(file, "EDITION", "Section"))
        groups.push_back({label, ReadEntries(file, section, "Edition")});
}

QString EditionList::FindCode(const QString& beginning) const
{
    if (beginning.isEmpty()) return {};
    const QString subject = beginning.section('_', 1);
    QString holding;
    for (const Group& group : groups)
        for (const auto& [code, label] : group.editions) {
            if (code.startsWith(beginning)) return code;
            if (holding.isEmpty() && !subject.isEmpty() && code.contains(subject)) holding = code;
        }
    return holding;
}

#include "terminal/FilterChain.h"
#include <QDir>

void FilterChain::Reload()
{
    Unload();
    for (const QFileInfo& found :
        QDir(folder).entryInfoList({"*.flt"}, QDir::Files, QDir::Name | QDir::IgnoreCase | QDir::Reversed)) {
        Entry entry{found.completeBaseName().replace('_', ' '), found.absoluteFilePath(), {}};
        if (!Filter(entry.path, entry.name).IsValid()) continue;
        if (IsTicked(entry.name)) entry.loaded = Load(entry);
        entries.push_back(std::move(entry));
    }
}

std::unique_ptr<Filter> FilterChain::Load(const Entry& entry) const
{
    auto filter = std::make_unique<Filter>(entry.path, entry.name);
    return filter->Start(host, file.Path()) ? std::move(filter) : nullptr;
}

QStringList FilterChain::Names() const
{
    QStringList names;
    for (const Entry& entry : entries) names << entry.name;
    return names;
}

void FilterChain::SaveTicked(const QStringList& names)
{
    Profile::Entries ticks;
    for (const Entry& entry : entries) ticks.append({entry.name, names.contains(entry.name)});
    file.ReplaceSection("Filters", ticks);
}

bool FilterChain::Configure(const QString& name)
{
    const auto entry = std::ranges::find(entries, name, &Entry::name);
    if (entry == entries.end()) return false;
    if (entry->loaded) return entry->loaded->Configure();
    const auto filter = Load(*entry);
    return filter && filter->Configure();
}

QByteArray FilterChain::Receive(QByteArray text) const
{
    for (const Entry& entry : entries)
        if (entry.loaded) text = entry.loaded->Receive(text);
    return text;
}

QByteArray FilterChain::Transmit(QByteArray text) const
{
    for (const Entry& entry : entries)
        if (entry.loaded) text = entry.loaded->Transmit(text);
    return text;
}

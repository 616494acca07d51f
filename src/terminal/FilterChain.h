#pragma once
#include "core/Profile.h"
#include "terminal/Filter.h"
#include <memory>
#include <vector>

/// The filters of a folder, and the way of a text through those that are ticked. The file my_filter.flt is named
/// "my filter".
class FilterChain {
public:
    FilterChain(const QString& folder, Profile& file, FilterHost& host) : folder(folder), file(file), host(host) {}

    void Reload(); // unloads all, looks at the folder again, and loads those that are ticked
    void Unload() { entries.clear(); }

    QStringList Names() const; // in the order in which they filter
    bool IsTicked(const QString& name) const { return file.Number("Filters", name) != 0; }
    void SaveTicked(const QStringList& names);
    bool Configure(const QString& name); // one that is not loaded is loaded for that long; false without an answer

    QByteArray Receive(QByteArray text) const;
    QByteArray Transmit(QByteArray text) const;

private:
    struct Entry {
        QString name, path;
        std::unique_ptr<Filter> loaded;
    };
    std::unique_ptr<Filter> Load(const Entry& entry) const;

    const QString folder;
    Profile& file;
    FilterHost& host;
    std::vector<Entry> entries;
};

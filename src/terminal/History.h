#pragma once
#include "core/Profile.h"
#include <optional>

/// The last fifty lines that were sent, each once. A search goes round them for one that begins with a prefix.
class History {
public:
    enum Step { Newer = -1, Older = 1 };

    void Load(const Profile& file);
    void Save(Profile& file) const;

    void Add(const QString& line);
    std::optional<QString> Complete(const QString& prefix);          // starts at the second newest
    std::optional<QString> Browse(const QString& prefix, Step step); // goes on from the line that was found last

private:
    QStringList lines;   // the newest first
    qsizetype found = 0; // -1 after a search that found nothing
};

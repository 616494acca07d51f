#pragma once
#include <functional>
#include <QString>
class CBase;

/// Whose impulses or modes a file holds. Its name has only the number of a competition, which another database gives to
/// another one. So its first line says more:
///
///     #   Course   Coupe de printemps   17/05/2026
///
/// Older files have no such line, and are taken as they are.
class FileOwner {
public:
    explicit FileOwner(const CBase& competition);
    const QString line;

    /// « Coupe de printemps » du 17/05/2026, when the file is of another competition; else empty.
    QString FindOther(const QString& path) const;

    /// The path, or the first one after it that is free or this competition's: "attente12-2.txt". What is another's stays
    /// as it is, and is told.
    using Tell = std::function<void(const QString& path, const QString& other)>;
    QString FindPath(const QString& path, const Tell& tell) const;
};

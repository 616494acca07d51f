#pragma once
#include <initializer_list>
#include <QString>
#include <QVariant>
#include <utility>

/// The settings file: "[section]", "key=value", names without regard to case. Order, comments and
/// unknown keys made by hand survive a write. Only its owner can read it, unless it holds no secret.
class Profile {
public:
    explicit Profile(QString path, bool isPrivate = true) : path(std::move(path)), isPrivate(isPrivate) {}
    QString Text(const QString& section, const QString& key, const QString& missing = {}) const;
    int Number(const QString& section, const QString& key, int missing = 0) const;
    bool Write(const QString& section, std::initializer_list<std::pair<const char*, QVariant>> values);
    using Entries = QList<std::pair<QString, QVariant>>;
    bool ReplaceSection(const QString& section, const Entries& entries); // without entries the section is removed
    const QString& Path() const { return path; }

private:
    QString path;
    bool isPrivate;
};

Profile& profile(); // the program's own; a test assigns another

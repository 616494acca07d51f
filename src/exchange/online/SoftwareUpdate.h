#pragma once
#include <optional>
#include <QStringList>

/// The steps of an update that need no network. CPceFile::CheckSoftwareUpdate joins them. Folders end with a slash.

struct UpdateOffer {
    QString version;
    QString file;               // of the archive; empty when the reply has no plain file name
    std::optional<qint64> size; // in bytes; 0 when it is no number
};
std::optional<UpdateOffer> ReadUpdateOffer(const QString& reply); // none unless it is a JSON object with a version

bool IsNewerVersion(const QString& offered, const QString& own); // byte by byte: "9" is newer than "11"

inline constexpr const char* updateLibrary = "autoUpdate.so";

/// Moves the named files and folders of an unpacked update into the program folder: all of them, or none. Programs,
/// libraries, and layouts and scripts that differ leave their old version as ".BAK"; a name that ends with
/// "__ONLY_IF_NOT_EXIST__" replaces nothing.
bool ApplyUpdate(const QString& unpacked, const QStringList& names, const QString& programFolder);

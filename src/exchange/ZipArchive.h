#pragma once
#include <optional>
#include <QByteArray>
#include <QList>

/// The files of a zip archive, in their order.
struct ZipEntry {
    QString name;
    QByteArray bytes;
    unsigned mode = 0; // of a Unix file, when the archive that was read has it
};
inline constexpr qsizetype largestArchive = 1 << 29; // in bytes, once unpacked: all of it is held in memory

bool WriteZip(const QString& path, const QList<ZipEntry>& entries); // the old archive stays when that fails
std::optional<QList<ZipEntry>> ReadZip(const QString& path);        // none when it is damaged, or too large

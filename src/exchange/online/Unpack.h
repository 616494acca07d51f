#pragma once
#include "exchange/ZipArchive.h"
#include <QStringList>

/// Whether an archive holds a file, and no name that leaves the folder into which it is unpacked.
bool CanUnpack(const QList<ZipEntry>& entries);

/// Writes the entries below a folder, in place of files of the same name; a link becomes a plain file. Answers their
/// paths from that folder, those of folders ending with a slash. None when a write failed, or when the archive cannot
/// be unpacked: then nothing was written.
std::optional<QStringList> Unpack(const QList<ZipEntry>& entries, const QString& folder);

bool IsExecutable(const QString& path);
bool MakeExecutable(const QString& path);

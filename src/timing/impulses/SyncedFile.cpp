#include "timing/impulses/SyncedFile.h"
#include "core/Folders.h"
#include "core/Text1252.h"
#include <QFileInfo>
#include <unistd.h>

static QByteArray ReadUpToLastEnd(QFile& file)
{
    if (file.isSequential() || !file.seek(0)) return {};
    const QByteArray bytes = file.read(file.size());
    return bytes.left(bytes.lastIndexOf('\n') + 1);
}

static QStringList LinesOf(const QByteArray& bytes)
{
    return From1252(bytes).remove('\r').split('\n', Qt::SkipEmptyParts);
}

// That a file is there, or is gone, is written in its folder.
static void SyncFolderOf(const QFile& file) { SyncToDisk(QFileInfo(file).absolutePath()); }

std::optional<QStringList> ReadWholeLines(const QString& path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? std::optional(LinesOf(ReadUpToLastEnd(file))) : std::nullopt;
}

std::optional<QStringList> SyncedFile::Open(const QString& path)
{
    file.close();
    file.setFileName(path);
    if (!file.open(QIODevice::ReadWrite | QIODevice::Append | QIODevice::Unbuffered)) return {};
    SyncFolderOf(file);
    const QByteArray bytes = ReadUpToLastEnd(file);
    if (bytes.size() < file.size() && file.error() == QFile::NoError) file.resize(bytes.size());
    return LinesOf(bytes);
}

bool SyncedFile::Append(const QStringList& lines)
{
    const qint64 size = file.size();
    const QString start = size == 0 && !firstLine.isEmpty() ? firstLine + "\r\n" : QString();
    const QByteArray bytes = To1252(start + lines.join("\r\n") + "\r\n");
    if (file.write(bytes) == bytes.size() && fdatasync(file.handle()) == 0) return true;
    if (file.size() > size) file.resize(size);
    return false;
}

void SyncedFile::Remove()
{
    if (file.remove()) SyncFolderOf(file);
}

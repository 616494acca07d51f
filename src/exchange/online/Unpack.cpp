#include "exchange/online/Unpack.h"
#include "core/Folders.h"
#include <QDir>
#include <QRegularExpression>
#include <sys/stat.h>

static bool IsFolder(const ZipEntry& entry) { return entry.name.endsWith('/') || entry.name.endsWith('\\'); }

static QString PathOf(const ZipEntry& entry)
{
    return QDir::cleanPath(QString(entry.name).replace('\\', '/')) + (IsFolder(entry) ? "/" : "");
}

static bool LeavesFolder(const ZipEntry& entry)
{
    static const QRegularExpression outside(R"(^(/|[A-Za-z]:|\.\./|\.{0,2}$))");
    return PathOf(entry).contains(outside);
}

bool CanUnpack(const QList<ZipEntry>& entries)
{
    return !std::ranges::all_of(entries, IsFolder) && std::ranges::none_of(entries, LeavesFolder);
}

static bool Write(const ZipEntry& entry, const QString& path)
{
    if (!QDir().mkpath(path.section('/', 0, -2))) return false;
    if (IsFolder(entry)) return true;
    const bool isProgram = !S_ISLNK(entry.mode) && (entry.mode & S_IXUSR);
    return SaveFile(path, entry.bytes) && (!isProgram || MakeExecutable(path));
}

std::optional<QStringList> Unpack(const QList<ZipEntry>& entries, const QString& folder)
{
    if (!CanUnpack(entries)) return {};
    QStringList paths;
    for (const ZipEntry& entry : entries) {
        paths << PathOf(entry);
        if (!Write(entry, folder + '/' + paths.last())) return {};
    }
    return paths;
}

bool IsExecutable(const QString& path) { return QFile::permissions(path).testFlag(QFile::ExeOwner); }

bool MakeExecutable(const QString& path)
{
    return IsExecutable(path) ||
           QFile::setPermissions(path, QFile::permissions(path) | QFile::ExeOwner | QFile::ExeGroup | QFile::ExeOther);
}

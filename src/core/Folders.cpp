#include "core/Folders.h"
#include <QCoreApplication>
#include <QDir>
#include <QFileInfo>
#include <QSaveFile>
#include <QStandardPaths>

QString ProgramFolder() { return QDir::cleanPath(QCoreApplication::applicationDirPath()) + "/"; }

QString HomeFolder()
{
    if (const QString chosen = qEnvironmentVariable("ONDALIS_HOME"); !chosen.isEmpty())
        return QDir::cleanPath(QDir::current().absoluteFilePath(chosen)) + "/";
    if (QFileInfo::exists(ProgramFolder() + "ondalis.ini")) return ProgramFolder();
    return QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + "/ondalis/";
}

QString ExchangeFolder(const QString& name)
{
    const QString folder = QDir::homePath() + "/ONDALIS/" + name + "/";
    QDir().mkpath(folder);
    return folder;
}

// The path below `folder` as the disk spells it, or an empty text.
static QString FindBelow(const QString& folder, const QString& name)
{
    if (QFileInfo::exists(folder + name)) return folder + name;
    QString found = folder;
    for (const QString& part : name.split('/', Qt::SkipEmptyParts)) {
        if (!found.endsWith('/')) found += '/';
        const QStringList entries = QDir(found).entryList(QDir::AllEntries | QDir::Hidden | QDir::System);
        const qsizetype at = entries.indexOf(part) >= 0 ? entries.indexOf(part) : [&] {
            for (qsizetype i = 0; i < entries.size(); ++i)
                if (entries[i].compare(part, Qt::CaseInsensitive) == 0) return i;
            return qsizetype(-1);
        }();
        if (at < 0) return {};
        found += entries[at];
    }
    return found;
}

QString FindFile(const QString& name)
{
    QString path = QString(name).replace('\\', '/');
    if (path.isEmpty()) return {};
    if (path.startsWith("./")) path.remove(0, 2);
    if (path.startsWith('/')) return FindBelow("/", path.mid(1));
    const QString own = FindBelow(HomeFolder(), path);
    return own.isEmpty() ? FindBelow(ProgramFolder(), path) : own;
}

QString StoredName(const QString& path)
{
    for (const QString& folder : {HomeFolder(), ProgramFolder()})
        if (path.size() > folder.size() && path.startsWith(folder))
            return ".\\" + path.mid(folder.size()).replace('/', '\\');
    return path;
}

bool SaveFile(const QString& path, const QByteArray& bytes, bool isPrivate)
{
    QSaveFile file(path);
    if (!file.open(QIODevice::WriteOnly)) return false;
    if (isPrivate && !file.setPermissions(QFile::ReadOwner | QFile::WriteOwner)) return false;
    // A full disk takes a part without an error, and only the flush tells.
    return file.write(bytes) == bytes.size() && file.flush() && file.commit();
}

#include "exchange/online/SoftwareUpdate.h"
#include "exchange/online/Unpack.h"
#include <cstdio>
#include <QJsonDocument>
#include <QJsonObject>
#include <QRegularExpression>
#include <QTemporaryDir>

// ---- The offer

static bool IsPlainFileName(const QString& name)
{
    static const QRegularExpression unfit(R"([/\\\x00-\x1f]|^\.{0,2}$)");
    return !name.contains(unfit);
}

std::optional<UpdateOffer> ReadUpdateOffer(const QString& reply)
{
    const QJsonObject members = QJsonDocument::fromJson(reply.toUtf8()).object();
    if (!members["Version"].isString()) return {};
    UpdateOffer offer{members["Version"].toString(), members["File"].toString(), {}};
    if (!IsPlainFileName(offer.file)) offer.file.clear();
    if (members.contains("Size")) offer.size = qint64(std::clamp(members["Size"].toDouble(), 0.0, 1e18));
    return offer;
}

bool IsNewerVersion(const QString& offered, const QString& own) { return offered.toUtf8() > own.toUtf8(); }

// ---- Its files

namespace {

bool Exists(const QString& path) { return QFileInfo::exists(path) || QFileInfo(path).isSymLink(); }

bool Rename(const QString& from, const QString& to)
{
    return std::rename(QFile::encodeName(from).constData(), QFile::encodeName(to).constData()) == 0;
}

/// Changes to a folder, which are taken back unless they are committed.
class FolderChanges {
public:
    explicit FolderChanges(const QString& folder) : aside(folder + "autoUpdate.XXXXXX") {}
    ~FolderChanges()
    {
        for (; !undo.empty(); undo.pop_back())
            if (!undo.back()()) aside.setAutoRemove(false); // it may hold the only copy of an old file
    }
    void Commit() { undo.clear(); }

    bool MakeFolder(const QString& path)
    {
        if (QFileInfo(path).isDir()) return true;
        if (!MakeFolder(QFileInfo(path).path()) || !QDir().mkdir(path)) return false;
        undo.push_back([path] { return QDir().rmdir(path); });
        return true;
    }

    bool Remove(const QString& path) // a file, when there is one
    {
        return !Exists(path) || (aside.isValid() && Move(path, aside.filePath(QString::number(undo.size()))));
    }

    bool Move(const QString& from, const QString& to) // a file, to a free name
    {
        if (QFileInfo(from).isDir() || !Rename(from, to)) return false;
        undo.push_back([from, to] { return Rename(to, from); });
        return true;
    }

    bool Add(const QString& source, const QString& path) // also from another disk
    {
        const qint64 size = QFileInfo(source).size();
        if (!MakeFolder(QFileInfo(path).path())) return false;
        // QFile::rename would copy too, but without the executable bit.
        if (!Rename(source, path) && !QFile::copy(source, path)) return false;
        undo.push_back([path] { return QFile::remove(path); });
        QFile::remove(source);
        return QFileInfo(path).size() == size; // a disk may be full for the last bytes only
    }

private:
    QTemporaryDir aside; // on the same disk, so that putting a file back needs no room
    std::vector<std::function<bool()>> undo;
};

bool IsProgram(const QString& path)
{
    static const QStringList extensions{"EXE", "DLL", "SO"};
    return extensions.contains(QFileInfo(path).suffix().toUpper()) || IsExecutable(path);
}

QByteArray BytesOf(const QString& path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

// On a stick the user's own layouts and scripts lie among the program's.
bool MayBeOfUser(const QString& path)
{
    static const QStringList extensions{"INI", "LUA", "ARV"};
    return extensions.contains(QFileInfo(path).suffix().toUpper());
}

bool Install(FolderChanges& changes, const QString& source, QString target)
{
    static const QString onlyIfMissing = "__ONLY_IF_NOT_EXIST__";
    if (QFileInfo(source).isDir()) return changes.MakeFolder(QDir::cleanPath(target));
    if (!QFileInfo::exists(source)) return true; // the update library may have taken it
    if (target.endsWith(onlyIfMissing)) {
        target.chop(onlyIfMissing.size());
        if (Exists(target)) return true;
    }
    if (IsExecutable(target) && !MakeExecutable(source)) return false;
    const QString backup = target + ".BAK";
    const bool isKept = IsProgram(source) || (MayBeOfUser(target) && BytesOf(target) != BytesOf(source));
    if (isKept && Exists(target) && !(changes.Remove(backup) && changes.Move(target, backup))) return false;
    return changes.Remove(target) && changes.Add(source, target);
}

bool IsUpdateLibrary(const QString& name)
{
    return QStringList{updateLibrary, "autoUpdate.dll"}.contains(name, Qt::CaseInsensitive);
}

}

bool ApplyUpdate(const QString& unpacked, const QStringList& names, const QString& programFolder)
{
    FolderChanges changes(programFolder);
    for (const QString& name : names)
        if (!IsUpdateLibrary(name) && !Install(changes, unpacked + name, programFolder + name)) return false;
    changes.Commit();
    return true;
}

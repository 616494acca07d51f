#pragma once
#include "Servers.h"
#include <QDirIterator>

/// All that a folder holds, in order: "a/ a/b=bytes program*=bytes link@".
inline QString Tree(const QString& folder)
{
    QStringList found;
    const auto all = QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot;
    for (QDirIterator at(folder, all, QDirIterator::Subdirectories); at.hasNext();) {
        const QFileInfo file = at.nextFileInfo();
        const QString content = (file.permission(QFile::ExeOwner) ? "*=" : "=") + FileBytes(file.filePath());
        found << QDir(folder).relativeFilePath(file.filePath()) + (file.isSymLink()  ? "@"
                                                                      : file.isDir() ? "/"
                                                                                     : content);
    }
    found.sort();
    return found.join(' ');
}

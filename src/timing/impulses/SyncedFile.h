#pragma once
#include <QFile>
#include <QStringList>

/// A file of lines that only grows, and whose lines are on the disk once they were taken. Windows-1252, CR LF.
class SyncedFile {
public:
    QString firstLine; // of a new file

    /// Its lines; it is made when missing. A last line that a crash left without its end is removed.
    std::optional<QStringList> Open(const QString& path);
    bool IsOpen() const { return file.isOpen(); }
    QString GetPath() const { return file.fileName(); }
    bool Append(const QStringList& lines); // all or none
    void Remove();

private:
    QFile file;
};

std::optional<QStringList> ReadWholeLines(const QString& path); // of such a file, which stays as it is

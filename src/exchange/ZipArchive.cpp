#include "exchange/ZipArchive.h"
#include "core/Folders.h"
#include <climits>
#include <memory>
#include <QFile>
#include <QTemporaryDir>
#include <unzip.h>
#include <zip.h>

bool WriteZip(const QString& path, const QList<ZipEntry>& entries)
{
    const QTemporaryDir folder;
    const QString temporary = folder.filePath("archive");
    const zipFile archive = zipOpen64(QFile::encodeName(temporary).constData(), APPEND_STATUS_CREATE);
    if (!archive) return false;
    bool isWhole = true;
    for (const ZipEntry& entry : entries)
        isWhole = isWhole &&
                  zipOpenNewFileInZip(archive,
                      entry.name.toUtf8().constData(),
                      nullptr,
                      nullptr,
                      0,
                      nullptr,
                      0,
                      nullptr,
                      Z_DEFLATED,
                      Z_DEFAULT_COMPRESSION) == ZIP_OK &&
                  zipWriteInFileInZip(archive, entry.bytes.constData(), unsigned(entry.bytes.size())) == ZIP_OK &&
                  zipCloseFileInZip(archive) == ZIP_OK;
    isWhole = zipClose(archive, nullptr) == ZIP_OK && isWhole;
    QFile file(temporary);
    return isWhole && file.open(QIODevice::ReadOnly) && SaveFile(path, file.readAll());
}

std::optional<QList<ZipEntry>> ReadZip(const QString& path)
{
    constexpr unsigned madeOnUnix = 3;
    const std::unique_ptr<void, decltype(&unzClose)> archive(unzOpen64(QFile::encodeName(path).constData()), unzClose);
    if (!archive) return {};
    QList<ZipEntry> entries;
    qsizetype total = 0;
    int found = unzGoToFirstFile(archive.get());
    for (; found == UNZ_OK; found = unzGoToNextFile(archive.get())) {
        char name[PATH_MAX] = "";
        unz_file_info64 info;
        QByteArray bytes, part(1 << 16, 0);
        if (unzGetCurrentFileInfo64(archive.get(), &info, name, sizeof name - 1, nullptr, 0, nullptr, 0) != UNZ_OK ||
            unzOpenCurrentFile(archive.get()) != UNZ_OK)
            return {};
        int size;
        while ((size = unzReadCurrentFile(archive.get(), part.data(), unsigned(part.size()))) > 0) {
            bytes.append(part.constData(), size);
            if ((total += size) > largestArchive) return {};
        }
        if (size < 0 || unzCloseCurrentFile(archive.get()) != UNZ_OK) return {};
        const unsigned mode = info.version >> 8 == madeOnUnix ? unsigned(info.external_fa >> 16) : 0;
        entries.push_back({QString::fromUtf8(name), bytes, mode});
    }
    if (found != UNZ_END_OF_LIST_OF_FILE) return {};
    return entries;
}

#include "exchange/ZipArchive.h"
#include "core/Folders.h"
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
    for (const auto& [name, bytes] : entries)
        isWhole = isWhole &&
                  zipOpenNewFileInZip(archive,
                      name.toUtf8().constData(),
                      nullptr,
                      nullptr,
                      0,
                      nullptr,
                      0,
                      nullptr,
                      Z_DEFLATED,
                      Z_DEFAULT_COMPRESSION) == ZIP_OK &&
                  zipWriteInFileInZip(archive, bytes.constData(), unsigned(bytes.size())) == ZIP_OK &&
                  zipCloseFileInZip(archive) == ZIP_OK;
    isWhole = zipClose(archive, nullptr) == ZIP_OK && isWhole;
    QFile file(temporary);
    return isWhole && file.open(QIODevice::ReadOnly) && SaveFile(path, file.readAll());
}

std::optional<QList<ZipEntry>> ReadZip(const QString& path)
{
    constexpr qsizetype most = 1 << 28; // bytes in an entry: a larger one is no competition
    const std::unique_ptr<void, decltype(&unzClose)> archive(unzOpen64(QFile::encodeName(path).constData()), unzClose);
    if (!archive) return {};
    QList<ZipEntry> entries;
    int found = unzGoToFirstFile(archive.get());
    for (; found == UNZ_OK; found = unzGoToNextFile(archive.get())) {
        char name[256] = "";
        QByteArray bytes, part(1 << 16, 0);
        if (unzGetCurrentFileInfo64(archive.get(), nullptr, name, sizeof name - 1, nullptr, 0, nullptr, 0) != UNZ_OK ||
            unzOpenCurrentFile(archive.get()) != UNZ_OK)
            return {};
        int size;
        while ((size = unzReadCurrentFile(archive.get(), part.data(), unsigned(part.size()))) > 0) {
            bytes.append(part.constData(), size);
            if (bytes.size() > most) return {};
        }
        if (size < 0 || unzCloseCurrentFile(archive.get()) != UNZ_OK) return {};
        entries.push_back({QString::fromUtf8(name), bytes});
    }
    if (found != UNZ_END_OF_LIST_OF_FILE) return {};
    return entries;
}

#pragma once
#include <optional>
#include <QByteArray>
#include <QList>

/// The files of a zip archive, in their order.
struct ZipEntry {
    QString name;
    QByteArray bytes;
};
bool WriteZip(const QString& path, const QList<ZipEntry>& entries); // the old archive stays when that fails
std::optional<QList<ZipEntry>> ReadZip(const QString& path);        // none when it is damaged

#pragma once
#include <memory>
#include <QDateTime>
#include <QImage>

/// A picture as it was read, which all the pages that show it share.
struct PictureFile {
    /// By a path or a stored name; null when it cannot be read. A file that has changed is read again.
    static std::shared_ptr<const PictureFile> Load(const QString& name);
    static bool IsTooLarge(const QString& name); // which may be why

    const QImage& Reduced(QSize pixels) const; // averaged, for a screen; the last one is kept

    QSize size;
    QImage bitmap;   // smaller than that when no printer could show the difference
    QByteArray jpeg; // the file, when a PDF can take it as it is

private:
    std::pair<QDateTime, qint64> version;
    mutable QImage reduced;
};

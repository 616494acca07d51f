#pragma once
#include "core/Folders.h"
#include <gtest/gtest.h>
#include <QImage>
#include <QTemporaryDir>

/// An empty home folder of the program, for as long as it lives.
struct OwnHome {
    OwnHome() { qputenv("ONDALIS_HOME", folder.path().toUtf8()); }
    ~OwnHome() { qunsetenv("ONDALIS_HOME"); }

    void Write(const QString& name, const QByteArray& bytes) const
    {
        EXPECT_TRUE(SaveFile(folder.filePath(name), bytes));
    }
    QString Picture(const QString& name, QSize pixels) const // its path
    {
        QImage image(pixels, QImage::Format_RGB32);
        image.fill(Qt::darkCyan);
        EXPECT_TRUE(image.save(folder.filePath(name)));
        return folder.filePath(name);
    }

    QTemporaryDir folder;
};

// Photographs and logos on their way into a PDF.
#include "Bench.h"
#include "pagelib/tyx.h"
#include <filesystem>
#include <QFile>
#include <QImage>
#include <QRandomGenerator>
#include <QTemporaryDir>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

constexpr int pictureCount = 100;

/// Files that differ by a few bytes behind their picture.
QStringList MakeFiles(const QString& first, const QImage& image, int quality = -1)
{
    Require(image.save(first, nullptr, quality), "making a picture");
    QStringList paths;
    for (int i = 0; i < pictureCount; ++i) {
        QFile copy(first.chopped(4) + QString::number(i) + first.right(4));
        Require(QFile::copy(first, copy.fileName()) && copy.open(QFile::Append), "copying a picture");
        copy.write(QByteArray::number(i));
        paths << copy.fileName();
    }
    return paths;
}

QImage Noise(QSize size)
{
    QImage image(size, QImage::Format_RGB32);
    QRandomGenerator(1).fillRange(reinterpret_cast<quint32*>(image.bits()), image.sizeInBytes() / 4);
    return image;
}

void WriteAlbum(const QStringList& pictures, const QString& path)
{
    const TyxHandle doc = TyxOpenDoc(nullptr, "", 0);
    for (const QString& picture : pictures) {
        TyxPicture(doc, 2, 2, -17, TYX_FREE, qPrintable(picture));
        Require(TyxGetLastError(doc) == 0, "placing a picture");
        TyxPageBreak(doc);
    }
    Require(TyxWriteDoc(doc, qPrintable(path)) && TyxCloseDoc(doc), "writing the PDF");
}

void WriteList(const QString& logo, const QString& path)
{
    const TyxHandle doc = TyxOpenDoc(nullptr, "", 0);
    for (int page = 0; page < 1000; ++page, TyxPageBreak(doc)) {
        if (!logo.isEmpty()) TyxPicture(doc, 16, 0.5, -3, TYX_FREE, qPrintable(logo));
        for (int line = 0; line < 60; ++line) {
            const std::string rank = std::to_string(page * 60 + line + 1);
            TyxPrint(doc, 2, 2 + line * 0.42, (rank + "  DUPONT Camille, Club des Eaux Vives  K1D  1:" + rank).c_str());
        }
    }
    Require(TyxWriteDoc(doc, qPrintable(path)) && TyxCloseDoc(doc), "writing the PDF");
}

/// The peak, in MB, of a process of its own.
double MemoryFor(const QStringList& pictures, const QString& path)
{
    const pid_t child = fork();
    if (child == 0) {
        WriteAlbum(pictures, path);
        _exit(0);
    }
    int status = 0;
    rusage usage{};
    Require(wait4(child, &status, 0, &usage) == child && status == 0, "writing in a process of its own");
    return usage.ru_maxrss / 1024.0;
}

}

void Measure()
{
    const QTemporaryDir folder;
    const QString pdf = folder.filePath("a.pdf"), logo = folder.filePath("logo.png");
    const auto removePdf = [&] { QFile::remove(pdf); };

    const QStringList large = MakeFiles(folder.filePath("large.png"), Noise({40, 30}).scaled(4000, 3000));
    constexpr double decoded = 4000 * 3000 * 3 / 1048576.0;
    Report({"100 PNGs of 12 million pixels as PDF, memory beyond none",
               MemoryFor(large, pdf) - MemoryFor({}, pdf),
               0,
               "MB"},
        AtMost(TyxGetPictureCacheSize() / 1024 + 3 * decoded));

    const QStringList photographs = MakeFiles(folder.filePath("photo.jpg"), Noise({2200, 1600}), 90);
    const auto withEach = [&](auto work) {
        return [&, work] {
            for (const QString& path : photographs) work(path, path + ".copy");
        };
    };
    Compare("100 JPEGs of 3 MB as PDF, beside copying them",
        {[&] { WriteAlbum(photographs, pdf); }, removePdf},
        {withEach([](const QString& path, const QString& copy) {
             std::filesystem::copy_file(path.toStdString(), copy.toStdString());
         }),
            withEach([](const QString&, const QString& copy) { QFile::remove(copy); })},
        Ratio(2));

    Require(Noise({30, 15}).scaled(600, 300).save(logo), "making the logo");
    Compare("1,000 pages of text with a PNG logo, beside none",
        {[&] { WriteList(logo, pdf); }, removePdf},
        {[&] { WriteList({}, pdf); }, removePdf},
        Ratio(1.1));
}

// A long list as a PDF, beside Qt's own writer, and the memory of a document that lives on a file.
#include "Bench.h"
#include "pagelib/tyx.h"
#include <QPainter>
#include <QPdfWriter>
#include <QTemporaryDir>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

constexpr int linesOnAPage = 60;
constexpr double margin = 2, lineHeight = 0.42; // cm

std::string LineOf(int page, int line)
{
    const std::string rank = std::to_string(page * linesOnAPage + line + 1);
    return rank + "  DUPONT Camille, Club des Eaux Vives de Bourg-Saint-Maurice  K1D  1:" + rank + ",45";
}

void WriteList(TyxHandle doc, int pages, const std::string& path)
{
    TyxSetFont(doc, "Arial", 10);
    TyxSetEmbedAllFonts(doc, 1); // as Qt does
    TyxSetSubsetAllFonts(doc, 1);
    for (int page = 0; page < pages; ++page) {
        if (page > 0) TyxPageBreak(doc);
        for (int line = 0; line < linesOnAPage; ++line)
            TyxPrint(doc, margin, margin + line * lineHeight, LineOf(page, line).c_str());
    }
    Require(TyxGetPageCount(doc) == pages && TyxWriteDoc(doc, path.c_str()) && TyxCloseDoc(doc), "writing the PDF");
}

void WriteListWithQt(int pages, const QString& path)
{
    QPdfWriter writer(path);
    writer.setResolution(2540);
    QPainter painter(&writer);
    painter.setFont(QFont("Arial", 10));
    for (int page = 0; page < pages; ++page) {
        if (page > 0) writer.newPage();
        for (int line = 0; line < linesOnAPage; ++line)
            painter.drawText(
                1000 * margin, 1000 * (margin + line * lineHeight), QString::fromStdString(LineOf(page, line)));
    }
}

/// The peak, in MB, of a process of its own.
double MemoryOnAFile(int pages, const std::string& folder)
{
    const pid_t child = fork();
    if (child == 0) {
        const std::string name = folder + '/' + std::to_string(pages);
        WriteList(TyxOpenDocFile(nullptr, (name + ".tyx").c_str(), "", 0), pages, name + ".pdf");
        _exit(0);
    }
    int status = 0;
    rusage usage{};
    Require(wait4(child, &status, 0, &usage) == child && status == 0, "writing from a file");
    return usage.ru_maxrss / 1024.0;
}

}

void Measure()
{
    const QTemporaryDir temporary;
    const std::string folder = temporary.path().toStdString();
    Report({"10,000 pages on a file and as PDF, memory beyond 100 pages",
               MemoryOnAFile(10000, folder) - MemoryOnAFile(100, folder),
               0,
               "MB"},
        AtMost(10));
    Compare(
        "1,000 pages of 60 lines as PDF, beside QPdfWriter",
        [&] { WriteList(TyxOpenDoc(nullptr, "", 0), 1000, folder + "/ours.pdf"); },
        [&] { WriteListWithQt(1000, temporary.filePath("qt.pdf")); },
        Ratio(0.25));
}

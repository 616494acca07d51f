#include "report/output/Printing.h"
#include "core/Folders.h"
#include "core/Notify.h"
#include "report/drawing/PainterCanvas.h"
#include "report/output/Cups.h"
#include "report/ReportDocument.h"
#include <QBuffer>
#include <QPainter>
#include <QPdfWriter>

namespace {

QString JobTitle(const ReportDocument& document)
{
    return document.title.isEmpty() ? "ONDALIS" : "ONDALIS - " + document.title;
}

// Qt's own printing can neither abort a job of CUPS nor tell that it was refused. So the pages are painted in private.
std::optional<QByteArray> PaintPages(const ReportDocument& document, const std::vector<int>& numbers)
{
    const QSizeF size = document.GetPageMillimetres();
    const auto orientation = size.width() > size.height() ? QPageLayout::Landscape : QPageLayout::Portrait;
    QBuffer file;
    file.open(QIODevice::WriteOnly);
    QPdfWriter writer(&file);
    writer.setTitle(JobTitle(document));
    writer.setResolution(dpi);
    writer.setPageLayout({PaperOf(document), orientation, {}});
    QPainter painter;
    if (!painter.begin(&writer)) return {};
    painter.setRenderHint(QPainter::LosslessImageRendering);
    for (const int number : numbers) {
        if (number != numbers.front() && !writer.newPage()) return {};
        PainterCanvas canvas(painter);
        WalkPage(*document.FindPage(number), canvas);
    }
    return painter.end() ? std::optional(file.data()) : std::nullopt;
}

QString MediaName(const QPageSize& paper)
{
    const QSizeF size = paper.size(QPageSize::Millimeter);
    return paper.id() == QPageSize::Custom ? QString("Custom.%1x%2mm").arg(size.width()).arg(size.height())
                                           : paper.key();
}

}

QPageSize PaperOf(const ReportDocument& document)
{
    const QSizeF size = document.GetPageMillimetres();
    return QPageSize(size.width() > size.height() ? size.transposed() : size, QPageSize::Millimeter);
}

QString SubmitDocument(const ReportDocument& document, const PrintJob& job)
{
    QMap<QString, QString> options = job.options;
    const QString pageSet = options.take("page-set"); // the server would count the pages that it gets
    std::vector<int> numbers;
    for (int number = 1; number <= document.GetPageCount(); ++number)
        if ((job.pages.isEmpty() || job.pages.contains(number)) && pageSet != (number % 2 ? "even" : "odd"))
            numbers.push_back(number);
    if (numbers.empty()) return "Aucune page à imprimer !";
    const auto pdf = PaintPages(document, numbers);
    if (!pdf) return "Impression impossible : une page n'a pas pu être dessinée.";
    if (!job.file.isEmpty())
        return SaveFile(job.file, *pdf) ? QString() : "Création du fichier " + job.file + " Impossible ! ";

    if (!options.contains("media") && !options.contains("PageSize")) options["media"] = MediaName(PaperOf(document));
    return SendToPrinter(job.printer, JobTitle(document), *pdf, options);
}

bool PrintDocument(const ReportDocument& document, const PrintJob& job)
{
    const QString failure = SubmitDocument(document, job);
    if (!failure.isEmpty()) Notify(failure, "Erreur", Icon::Error);
    return failure.isEmpty();
}

// Pages of 300 labels, as a result list has them, beside bare Qt and bare libharu.
#include "BareHaru.h"
#include "PrintServer.h"
#include "report/drawing/PageWalk.h"
#include "report/LinePrinter.h"
#include "report/output/DocumentFiles.h"
#include "report/Rdi.h"
#include <malloc.h>
#include <QtGui>

namespace {

QStringList Texts(int pages)
{
    QStringList texts;
    for (int boat = 0; boat < pages * rows; ++boat) {
        const QString number = QString::number(boat + 1);
        texts << number << QString::number(boat * 7 % 999) << "LEFÈVRE Zoé " + number << "CK Val d'Oise " + number
              << "K1HS" << QString("1:%1.%2").arg(10 + boat % 50).arg(10 + boat % 89);
    }
    return texts;
}

void Build(ReportDocument& document, const QStringList& texts)
{
    using enum PositionCode;
    const QString styles[] = {"[N R 'Arial' S 9]", "[N L 'Arial' S 9]"};
    for (int label = 0; label < texts.size(); ++label) {
        if (label && label % labelsOnPage == 0) RdiPageBreak(&document);
        const bool isFirst = label % columns == 0;
        RdiWrite(&document,
            isFirst ? LEFTMARGIN : RIGHT,
            isFirst ? BOTTOM : TOP,
            Sized(300),
            FREE,
            {styles[label % 2], texts[label]});
    }
}

void BareQt(const QStringList& texts, const QString& path)
{
    QPdfWriter writer(path);
    writer.setResolution(dpi);
    QPainter painter(&writer);
    painter.setFont(Arial().Sized(12));
    for (int label = 0; label < texts.size(); ++label) {
        if (label && label % labelsOnPage == 0) writer.newPage();
        painter.drawText(PlaceOf(label), texts[label]);
    }
}

void MeasureWriting(const ReportDocument& document, const QStringList& texts)
{
    const QString path = HomeFolder() + "a.pdf";
    std::vector<QByteArray> encoded;
    for (const QString& text : texts) encoded.push_back(text.toLatin1());
    const auto ours = [&] { Require(WritePdf(document, path), "the PDF"); };
    Compare("20 pages to PDF, beside libharu", ours, [&] { BareHaru(encoded, path); }, Ratio(4));
    Compare("20 pages to PDF, beside QPdfWriter", ours, [&] { BareQt(texts, path); }, Ratio(1));
}

void MeasurePainting(const CDiagramEntityContainer& page, const QStringList& texts)
{
    QImage screen(1366, 1080, QImage::Format_RGB32);
    const auto at = [&](double zoom, std::function<void(QPainter&)> paint) {
        return [=, &screen] {
            QPainter painter(&screen);
            painter.fillRect(screen.rect(), Qt::white);
            painter.scale(zoom, zoom);
            paint(painter);
        };
    };
    const auto ours = [&](QPainter& painter) {
        PaintPage(painter, page, {painter.transform().inverted().mapRect(QRectF(screen.rect())), {}});
    };
    const auto bare = [&](QPainter& painter) {
        painter.setFont(Arial().Sized(12));
        for (int label = 0; label < labelsOnPage; ++label) painter.drawText(PlaceOf(label), texts[label]);
    };
    Compare("paint a page, beside drawText", at(1, ours), at(1, bare), Ratio(2));
    double slowest = 0;
    for (const double zoom : {0.05, 0.5, 1.08, 1.7, 3.0, 5.5, 10.0}) slowest = std::max(slowest, Time(at(zoom, ours)));
    Report({"paint a page at the worst zoom", slowest}, AtMost(16));
    double zoom = 0.5; // no letter is drawn yet at such a size
    Report({"paint a page at a new zoom", Time([&] {
                at(zoom += 0.0137, ours)();
                if (zoom > 2) zoom -= 1.5;
            })},
        AtMost(16));
}

void MeasureMemory()
{
    const size_t before = mallinfo2().uordblks + mallinfo2().hblkhd;
    ReportDocument document;
    Build(document, Texts(500));
    Report({"hold 500 pages", double(mallinfo2().uordblks + mallinfo2().hblkhd - before) / 1e6, 0, "MB"}, AtMost(100));
}

void MeasurePrintLine()
{
    PrintServer server;
    LinePrinter printer;
    server.Freeze(true);
    double longest = 0;
    for (int line = 0; line < 20; ++line) {
        QElapsedTimer timer;
        timer.start();
        printer.Print("Sequence", "3) D 10h00:01.234 Dos.7 Seq.3");
        longest = std::max(longest, double(timer.nsecsElapsed()) / 1e6);
    }
    server.Freeze(false);
    Report({"a print line holds the window, printer frozen", longest}, AtMost(10));
}

}

void Measure()
{
    const QStringList texts = Texts(20);
    const QFontMetrics metrics(Arial().Sized(12));
    std::optional<ReportDocument> document;
    Compare(
        "build 20 pages, beside QFontMetrics",
        {[&] { Build(*document, texts); }, [&] { document.emplace(); }},
        [&] {
            for (const QString& text : texts) metrics.horizontalAdvance(text);
        },
        Ratio(2));
    MeasureWriting(*document, texts);
    MeasurePainting(document->GetPage(1), texts);
    MeasureMemory();
    MeasurePrintLine();
}

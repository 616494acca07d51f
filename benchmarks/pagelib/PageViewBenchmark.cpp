// The preview of a full table in a large window, beside the painter drawing the same shapes and texts.
#include "Bench.h"
#include "pagelib/tyx.h"
#include <ctime>
#include <QApplication>
#include <QFile>
#include <QPainter>
#include <QTimer>
#include <QWidget>

namespace {

constexpr int rows = 60, columns = 10;
constexpr double cellWidth = 1.9, cellHeight = 0.45; // centimetres
constexpr QSize screen(1920, 1080);

template <class Place> void ForEachCell(Place place)
{
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column)
            place(1 + column * cellWidth, 1 + row * cellHeight, QByteArray::number(100 + row * 7.31 + column, 'f', 2));
}

TyxHandle Tables(int pages)
{
    TyxHandle doc = TyxOpenDoc(nullptr, "", 0);
    TyxSetFont(doc, "Arial", 9);
    TyxSetAutoBreak(doc, TYX_BREAK_NO_LIMITS);
    for (int page = 0; page < pages; ++page) {
        if (page) TyxPageBreak(doc);
        ForEachCell(
            [&](double x, double y, const QByteArray& text) { TyxWriteBox(doc, x, y, -cellWidth, -cellHeight, text); });
    }
    return doc;
}

void Show(TyxHandle doc)
{
    Require(TyxPreviewDocSP(doc, 0, 0, screen.width(), screen.height(), TYX_SHOW_NORMAL) == 0, "showing");
}

class PlainTable : public QWidget {
public:
    double scale = 1;

    PlainTable() { setAttribute(Qt::WA_OpaquePaintEvent); }

    void paintEvent(QPaintEvent*) override
    {
        const double cm = scale * logicalDpiX() / 2.54;
        QPainter painter(this);
        painter.fillRect(rect(), Qt::white);
        painter.setRenderHint(QPainter::Antialiasing);
        QFont font("Arial");
        font.setPointSizeF(9 * scale);
        painter.setFont(font);
        painter.setPen(QPen(Qt::black, qRound(0.03 * cm)));
        ForEachCell([&](double x, double y, const QByteArray& text) {
            const QRectF cell(x * cm, y * cm, cellWidth * cm, cellHeight * cm);
            if (!cell.intersects(rect())) return;
            painter.drawRect(cell);
            painter.drawText(cell.bottomLeft() + QPointF(0.05, -0.1) * cm, text);
        });
    }
};

double ResidentMegabytes()
{
    QFile status("/proc/self/statm");
    Require(status.open(QIODevice::ReadOnly), "reading the memory in use");
    return status.readAll().split(' ').value(1).toDouble() * 4096 / 1e6;
}

void MeasureRepaints(TyxHandle doc)
{
    QWidget& page = *static_cast<QWidget*>(TyxGetWindowHandle(doc))->focusProxy();
    PlainTable plain;
    plain.resize(page.size());
    plain.show();
    for (const auto& [mode, name] :
        {std::pair(TYX_SCALE_FULL_PAGE, "whole page"), {TYX_SCALE_PAGE_WIDTH, "page width"}}) {
        TyxSetScaleMode(doc, mode);
        TyxDispatchAllMessages(doc);
        plain.scale = TyxGetScale(doc);
        Compare(
            QString("repaint 600 framed cells, ") + name,
            [&] { page.repaint(); },
            [&] { plain.repaint(); },
            Ratio(1.5));
        Report({QString("refresh as the host asks, ") + name, Time([&] { TyxRefreshDoc(doc); })}, AtMost(16));
    }
}

void MeasureScrolling(TyxHandle doc)
{
    const auto memoryAfterScrolling = [&](double scale) {
        TyxSetScale(doc, scale);
        int step = 0;
        const auto scroll = [&] {
            TyxSendKey(doc, ++step % 2 ? TYX_ACTION_SCREEN_UP : TYX_ACTION_SCREEN_DOWN);
            TyxDispatchAllMessages(doc);
        };
        TyxSetPreviewPosition(doc, 3, 3); // among the cells
        Report({QString("scroll by a screen at scale %1").arg(scale), Time(scroll)}, AtMost(16));
        return ResidentMegabytes();
    };
    const double atScale1 = memoryAfterScrolling(1);
    Report({"memory at scale 32, beside scale 1", memoryAfterScrolling(32), atScale1, "MB"}, Ratio(1.01));
}

void MeasureIdling()
{
    const auto idle = [] {
        QEventLoop loop;
        QTimer::singleShot(1000, &loop, &QEventLoop::quit);
        loop.exec();
    };
    idle(); // in which what is left to do gets done
    const std::clock_t before = std::clock();
    idle();
    Report({"processor time of an idle second", 1000.0 * double(std::clock() - before) / CLOCKS_PER_SEC}, AtMost(1));
}

Work ShowingTheLastPageOf(TyxHandle doc)
{
    return {[=] {
                Show(doc);
                TyxSendKey(doc, TYX_ACTION_LAST_PAGE);
                TyxDispatchAllMessages(doc);
            },
        [=] {
            TyxEnableAutoDelete(doc, 0);
            delete static_cast<QWidget*>(TyxGetWindowHandle(doc)); // so that it is made anew
            TyxGotoVisualPage(doc, 1);
        }};
}

}

void Measure()
{
    TyxHandle one = Tables(1);
    Show(one);
    MeasureRepaints(one);
    MeasureScrolling(one);
    MeasureIdling();

    TyxSetScaleMode(one, TYX_SCALE_PAGE_WIDTH);
    TyxHandle thousand = Tables(1000);
    Compare("show 1,000 pages and go to the last, beside one page",
        ShowingTheLastPageOf(thousand),
        ShowingTheLastPageOf(one),
        Ratio(2));
    TyxCloseDoc(one);
    TyxCloseDoc(thousand);
}

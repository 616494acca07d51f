#include "Bench.h"
#include "terminal/LogFormatter.h"
#include "terminal/windows/LogPane.h"
#include <ctime>
#include <malloc.h>
#include <QtWidgets>

// What a poll does at ten times 230400 baud: it formats, appends and paints a fifth of a second's bytes.

static constexpr int bytesOfAPoll = 230400 / 5;

static double Megabytes() { return double(mallinfo2().uordblks + mallinfo2().hblkhd) / 1e6; }

// In the processor's time: the slowest of hundreds would otherwise only tell what else the machine did.
static double SlowestPoll(LogPane& log, const QByteArray& bytes, int polls)
{
    LogFormatter formatter;
    double slowest = 0;
    for (int poll = 0; poll < polls; ++poll) {
        const std::clock_t start = std::clock();
        log.Append({{formatter.Format(bytes), LogRun::Received}});
        QCoreApplication::processEvents();
        slowest = std::max(slowest, 1000.0 * double(std::clock() - start) / CLOCKS_PER_SEC);
    }
    return slowest;
}

static void MeasureStream(const QString& name, const QByteArray& frame, LogPane::LineWrapMode wrap)
{
    const QByteArray bytes = frame.repeated(bytesOfAPoll / frame.size());
    LogPane log;
    log.setLineWrapMode(wrap);
    log.resize(720, 400);
    log.show();
    log.Append({{"the fonts are loaded\n", LogRun::Info}});
    QCoreApplication::processEvents();

    const int pollsToFill = log.mostCharacters / bytesOfAPoll * 11 / 10;
    Report({"slowest poll while the log fills, " + name, SlowestPoll(log, bytes, pollsToFill)}, AtMost(50));
    Report({"slowest poll with a full log, " + name, SlowestPoll(log, bytes, pollsToFill)}, AtMost(50));
    const double before = Megabytes();
    SlowestPoll(log, bytes, pollsToFill);
    Report({"memory, beside that of a filling before, " + name, Megabytes(), before, "MB"}, Ratio(1.1));
}

void Measure()
{
    MeasureStream("lines", "I000701 10:00:00.000 0*34\r\n", LogPane::NoWrap);
    MeasureStream("no line end", "I000701 10:00:00.000 0*34 ", LogPane::NoWrap);
    MeasureStream("no line end, wrapped", "I000701 10:00:00.000 0*34 ", LogPane::WidgetWidth);
}

#include "report/LinePrinter.h"
#include "report/output/Printing.h"
#include "report/Rdi.h"

static QString PrintLine(const QString& title, const QString& text)
{
    using enum PositionCode;
    ReportDocument document;
    document.title = title;
    RdiWrite(&document, LEFTMARGIN, BOTTOM, FREE, FREE, {{}, text});
    return SubmitDocument(document, {});
}

LinePrinter::LinePrinter(QObject* parent) : QObject(parent)
{
    worker.setMaxThreadCount(1);
    worker.setExpiryTimeout(-1); // it keeps its fonts
}

LinePrinter::~LinePrinter()
{
    if (!worker.waitForDone(5000)) worker.clear();
}

void LinePrinter::Print(const QString& title, const QString& text)
{
    worker.start([=, this] {
        const QString failure = PrintLine(title, text);
        const bool wasFailing = std::exchange(isFailing, !failure.isEmpty());
        if (isFailing && !wasFailing) Q_EMIT Failed(failure);
    });
}

#include "terminal/windows/LogOutput.h"
#include "core/Folders.h"
#include "terminal/windows/Appearance.h"
#include <QPrintDialog>
#include <QPrinter>
#include <QtWidgets>

// ---- Files

static bool MayWrite(QWidget& parent, const QString& path)
{
    if (!QFileInfo::exists(path)) return true;
    QMessageBox question(QMessageBox::Warning,
        productName,
        QFileInfo(path).fileName() + " already exists.\nDo you want to replace it?",
        QMessageBox::Yes | QMessageBox::No,
        &parent);
    question.setTextFormat(Qt::PlainText);
    question.setDefaultButton(QMessageBox::No);
    return question.exec() == QMessageBox::Yes;
}

void SaveLog(LogPane& log, Profile& settings)
{
    enum FileType { Plain = 1, Rich = 2 };
    const QString plain = "Plain text file (*.txt)", rich = "Rich Text file (*.rtf)";
    QFileDialog dialog(&log);
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    dialog.setOption(QFileDialog::DontConfirmOverwrite); // it does not know the final name
    dialog.setNameFilters({plain, rich});
    dialog.selectNameFilter(settings.Number("Settings", "SaveFileType") == Rich ? rich : plain);

    while (dialog.exec() == QDialog::Accepted) {
        const bool isRich = dialog.selectedNameFilter() == rich;
        const QString path = EnsureExtension(dialog.selectedFiles().value(0), isRich ? ".rtf" : ".txt");
        if (!MayWrite(log, path)) continue;
        settings.Write("Settings", {{"SaveFileType", isRich ? Rich : Plain}});
        const LogText text = log.Text(log.ChosenScope());
        if (!SaveFile(
                path, isRich ? ToRtfFile(text, log.fontInfo().family(), log.font().pointSize()) : ToTextFile(text)))
            QMessageBox::warning(&log, productName, "Saving the file failed!");
        return;
    }
}

// ---- Paper

namespace {

// Sets lines one below the other, and turns the page.
class Pages {
public:
    Pages(QPrinter& printer, const QFont& font) : printer(printer), font(font, &printer)
    {
        area = printer.paperRect(QPrinter::DevicePixel);
        const double inch = printer.resolution();
        if (area.width() > 4 * inch) area.adjust(inch, 0, -inch, 0);
        if (area.height() > 4 * inch) area.adjust(0, inch, 0, -inch);
        y = area.top();
        isGood = painter.begin(&printer);
    }

    void Add(const QString& text, const QColor& colour)
    {
        QTextCharFormat format;
        format.setForeground(colour);
        colours.append({int(line.size()), int(text.size()), format});
        line += text;
    }

    void EndLine()
    {
        QTextLayout layout(std::exchange(line, {}), font, &printer);
        layout.setFormats(std::exchange(colours, {}));
        QTextOption option;
        option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
        layout.setTextOption(option);
        layout.beginLayout();
        for (QTextLine row; (row = layout.createLine()).isValid();) row.setLineWidth(area.width());
        layout.endLayout();
        for (int i = 0; i < layout.lineCount() && isGood; ++i) Draw(layout.lineAt(i));
    }

    bool End()
    {
        if (!line.isEmpty()) EndLine();
        if (!isGood) printer.abort();
        return painter.isActive() && painter.end() && isGood && printer.printerState() != QPrinter::Error;
    }

private:
    void Draw(const QTextLine& row)
    {
        if (y + row.height() > area.bottom()) {
            isGood = printer.newPage();
            y = area.top();
        }
        row.draw(&painter, {area.left(), y});
        y += row.height();
    }

    QPrinter& printer;
    const QFont font;
    QPainter painter;
    QRectF area;
    double y;
    bool isGood;
    QString line;
    QList<QTextLayout::FormatRange> colours;
};

}

bool PrintText(const LogText& text, const QFont& font, QPrinter& printer)
{
    printer.setDocName("Kestrin document");
    printer.setFullPage(true);
    Pages pages(printer, font);
    for (const LogRun& run : text) {
        bool isFirst = true;
        for (const QStringView part : qTokenize(run.text, u'\n')) {
            if (!std::exchange(isFirst, false)) pages.EndLine();
            pages.Add(part.toString(), QRgb(run.colour));
        }
    }
    return pages.End();
}

void PrintLog(LogPane& log)
{
    QPrinter printer(QPrinter::HighResolution);
    QPrintDialog dialog(&printer, &log);
    dialog.setOption(QPrintDialog::PrintPageRange, false);
    dialog.setOption(QPrintDialog::PrintSelection, log.textCursor().hasSelection());
    if (dialog.exec() != QDialog::Accepted) return;
    const auto scope = printer.printRange() == QPrinter::Selection ? LogPane::Scope::Selection : LogPane::Scope::All;
    if (!PrintText(log.Text(scope, LogPane::Pieces::Apart), log.font(), printer))
        QMessageBox::warning(&log, productName, "Printing failed!");
}

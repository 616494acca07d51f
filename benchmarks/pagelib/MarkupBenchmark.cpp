// 1,000 pages of 60 texts as HTML, beside Qt's stream, and as OpenDocument, beside the deflating of its parts.
#include "LongList.h"
#include <QProcess>
#include <QTemporaryDir>

namespace {

QByteArray OutputOf(const QString& program, const QStringList& arguments)
{
    QProcess process;
    process.start(program, arguments);
    Require(process.waitForFinished() && process.exitCode() == 0, "a tool");
    return process.readAllStandardOutput();
}

void Write(TyxHandle doc, const QString& path) { Require(TyxWriteDoc(doc, qPrintable(path)), "writing"); }

void MeasureHtml(TyxHandle list, const QString& path)
{
    Write(MakeList(1), path);
    OutputOf("sed", {"-i", "s/&nbsp;/\u00A0/g", path}); // Qt reads no grammar
    const std::vector<Event> page = EventsOfPage(path, "div");
    const auto remove = [&] { QFile::remove(path); };
    Compare("write 1,000 pages as HTML, beside QXmlStreamWriter",
        {[&] { Write(list, path); }, remove},
        {[&] { WriteWithQt(path, page); }, remove},
        Ratio(1));
}

void MeasureOdt(const QString& work, TyxHandle list, const QString& path)
{
    Write(list, path);
    const QByteArray parts = OutputOf("unzip", {"-p", path});
    Compare(
        work,
        {[&] { Write(list, path); }, [&] { QFile::remove(path); }},
        [&] { Require(!qCompress(parts, 9).isEmpty(), "deflating"); },
        Ratio(2));
}

}

void Measure()
{
    const QTemporaryDir folder;
    const TyxHandle list = MakeList(pageCount);
    MeasureHtml(list, folder.filePath("a.html"));
    MeasureOdt("as OpenDocument, beside deflating its parts", list, folder.filePath("a.odt"));
    MeasureOdt("the same with 10,000 styles", MakeList(pageCount, 10000), folder.filePath("a.odt"));
}

// 1,000 pages of 60 texts as XML: parsed beside xmllint, read and written beside Qt's streams.
#include "LongList.h"
#include "pagelib/export/xml/CompactXML.h"
#include <filesystem>
#include <fstream>
#include <QTemporaryDir>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

/// In a process of its own; answers its peak in MB.
double RunApart(const std::function<bool()>& work)
{
    const pid_t child = fork();
    if (child == 0) _exit(!work());
    int status = 0;
    rusage usage{};
    Require(wait4(child, &status, 0, &usage) == child && status == 0, "a process");
    return usage.ru_maxrss / 1024.0;
}

void MeasureParsing(const std::string& path)
{
    const auto ours = [&] {
        return RunApart([&] {
            std::string text(std::filesystem::file_size(path), '\0');
            std::ifstream(path).read(text.data(), std::ssize(text));
            return tyx::CCompactXMLDocument().Parse(std::move(text)) == tyx::XmlError::None;
        });
    };
    const auto xmllint = [&] {
        return RunApart([&] { return execlp("xmllint", "xmllint", "--noout", path.c_str(), nullptr) == 0; });
    };
    Compare("parse 1,000 pages of XML, beside xmllint", ours, xmllint, Ratio(1));
    Report({"the same, memory", ours(), xmllint(), "MB"}, Ratio(1));
}

}

void Measure()
{
    const QTemporaryDir folder;
    const QString file = folder.filePath("list.xml"), other = folder.filePath("other.xml");
    const std::string path = file.toStdString(), otherPath = other.toStdString();
    RunApart(
        [&] { return TyxWriteDoc(MakeList(pageCount), path.c_str()) && TyxWriteDoc(MakeList(1), otherPath.c_str()); });
    MeasureParsing(path);

    TyxHandle doc = nullptr;
    Compare(
        "read them, beside a bare pass of QXmlStreamReader",
        {[&] { Require(TyxReadDoc(doc, path.c_str()), "reading"); },
            [&] {
                TyxCloseDoc(doc);
                doc = TyxOpenDoc(nullptr, "", 0);
            }},
        [&] { PassWithQt(file); },
        Ratio(3));

    const std::vector<Event> page = EventsOfPage(other, "Page");
    const auto remove = [&] { QFile::remove(other); };
    Compare("write them, beside QXmlStreamWriter",
        {[&] { Require(TyxWriteDoc(doc, otherPath.c_str()), "writing"); }, remove},
        {[&] { WriteWithQt(other, page); }, remove},
        Ratio(1));
    TyxCloseDoc(doc);
}

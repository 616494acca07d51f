// 1,000 pages of 60 texts as XML: parsed beside xmllint, read and written beside Qt's streams.
#include "Bench.h"
#include "pagelib/export/xml/CompactXML.h"
#include "pagelib/tyx.h"
#include <filesystem>
#include <fstream>
#include <QFile>
#include <QTemporaryDir>
#include <QXmlStreamReader>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

constexpr int pageCount = 1000;

TyxHandle MakeList(int pages)
{
    const TyxHandle doc = TyxOpenDoc(nullptr, "", 0);
    for (int line = 0; line < 60 * pages; ++line) {
        if (line > 0 && line % 60 == 0) TyxPageBreak(doc);
        TyxPrint(doc, 2, 2 + line % 60 * 0.42, (std::to_string(line + 1) + "  DUPONT C\xE9line  K1D  1:32,45").c_str());
    }
    return doc;
}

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

void PassWithQt(const QString& path, const std::function<void(QXmlStreamReader&)>& use = {})
{
    QFile file(path);
    Require(file.open(QIODevice::ReadOnly), "opening");
    QXmlStreamReader reader(&file);
    while (!reader.atEnd())
        if (reader.readNext(); use) use(reader);
    Require(!reader.hasError(), "reading with Qt");
}

/// A start tag, a text, or else an end tag. Qt is given its numbers as texts.
struct Event {
    QString name, text;
    QXmlStreamAttributes attributes;
};

std::vector<Event> EventsOfPage(const QString& path)
{
    std::vector<Event> events;
    PassWithQt(path, [&](QXmlStreamReader& in) {
        if (in.isStartElement()) events.push_back({in.name().toString(), {}, in.attributes()});
        else if (in.isEndElement()) events.emplace_back();
        else if (in.isCharacters() && !in.isWhitespace()) events.push_back({{}, in.text().toString(), {}});
    });
    return {std::ranges::find(events, "Page", &Event::name), events.end() - 2};
}

void WriteWithQt(const QString& path, const std::vector<Event>& page)
{
    QFile file(path);
    Require(file.open(QIODevice::WriteOnly), "creating");
    QXmlStreamWriter out(&file);
    out.writeStartElement("DOC");
    for (int number = 0; number < pageCount; ++number)
        for (const Event& event : page)
            if (!event.name.isEmpty()) {
                out.writeStartElement(event.name);
                out.writeAttributes(event.attributes);
            } else if (!event.text.isEmpty()) out.writeCharacters(event.text);
            else out.writeEndElement();
    out.writeEndDocument();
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

    const std::vector<Event> page = EventsOfPage(other);
    const auto remove = [&] { QFile::remove(other); };
    Compare("write them, beside QXmlStreamWriter",
        {[&] { Require(TyxWriteDoc(doc, otherPath.c_str()), "writing"); }, remove},
        {[&] { WriteWithQt(other, page); }, remove},
        Ratio(1));
    TyxCloseDoc(doc);
}

#pragma once
// A list of 1,000 pages of 60 texts, and what Qt's streams do with the same elements.
#include "Bench.h"
#include "pagelib/tyx.h"
#include <QFile>
#include <QXmlStreamReader>

constexpr int pageCount = 1000;

inline TyxHandle MakeList(int pages, int colors = 1)
{
    const TyxHandle doc = TyxOpenDoc(nullptr, "", 0);
    for (int line = 0; line < 60 * pages; ++line) {
        if (line > 0 && line % 60 == 0) TyxPageBreak(doc);
        TyxSetTextColor(doc, line % colors);
        TyxPrint(doc, 2, 2 + line % 60 * 0.42, (std::to_string(line + 1) + "  DUPONT C\xE9line  K1D  1:32,45").c_str());
    }
    return doc;
}

inline void PassWithQt(const QString& path, const std::function<void(QXmlStreamReader&)>& use = {})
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

inline std::vector<Event> EventsOfPage(const QString& path, const char* pageElement)
{
    std::vector<Event> events;
    PassWithQt(path, [&](QXmlStreamReader& in) {
        if (in.isStartElement()) events.push_back({in.name().toString(), {}, in.attributes()});
        else if (in.isEndElement()) events.emplace_back();
        else if (in.isCharacters() && !in.isWhitespace()) events.push_back({{}, in.text().toString(), {}});
    });
    return {std::ranges::find(events, pageElement, &Event::name), events.end() - 2};
}

inline void WriteWithQt(const QString& path, const std::vector<Event>& page)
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

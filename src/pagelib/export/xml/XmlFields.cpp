#include "pagelib/export/xml/XmlFields.h"
#include <cmath>

namespace tyx {

using namespace xmlform;

constexpr std::pair<std::string_view, int Rect::*> edges[] = {
    {"Bottom", &Rect::bottom}, {"Left", &Rect::left}, {"Right", &Rect::right}, {"Top", &Rect::top}};

void XmlFieldWriter::Edges(std::string_view prefix, const Rect& rect) const
{
    for (const auto& [name, edge] : edges) Attribute(std::string(prefix).append(name), Length{rect.*edge});
}

bool XmlFieldReader::Edges(std::string_view prefix, Rect& rect) const
{
    Rect read;
    for (const auto& [name, edge] : edges)
        if (!Attribute(std::string(prefix).append(name), Length{read.*edge})) return false;
    rect = read;
    return true;
}

int XmlFieldReader::CountIn(std::string_view list) const
{
    int count = 0;
    ForEachIn(list, [&](const XmlFieldReader&) { ++count; });
    return count;
}

bool XmlFieldReader::Parse(std::string_view text, double& value)
{
    const auto number = ParseXmlDouble(text);
    value = number.value_or(value);
    return number.has_value();
}

bool XmlFieldReader::Parse(std::string_view text, std::string& value)
{
    value = text;
    return true;
}

bool XmlFieldReader::Parse(std::string_view text, Length<int> field) const
{
    const auto number = ParseXmlDouble(text);
    if (number) field.value = Truncated(std::round(*number * source.unitFactor));
    return number.has_value();
}

bool XmlFieldReader::Parse(std::string_view text, int& value)
{
    const auto number = ParseXmlInteger(text);
    if (number) value = Saturated(*number);
    return number.has_value();
}

bool XmlFieldReader::Parse(std::string_view text, Utf8<std::string> field)
{
    field.value = Utf8ToCharset(text, field.charset);
    return true;
}

}

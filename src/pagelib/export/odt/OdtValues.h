#pragma once
#include "pagelib/base/Geometry.h"
#include "pagelib/export/xml/CompactXML.h"
#include "pagelib/export/xml/XmlValues.h"

/// Elements and values as OpenDocument writes them.
namespace tyx {

using OdtNode = CCompactXMLNode;
using OdtAttributes = std::initializer_list<std::pair<std::string_view, std::string_view>>;

inline OdtNode& Set(OdtNode& element, OdtAttributes attributes)
{
    for (const auto& [name, value] : attributes) element.SetAttribute(name, value);
    return element;
}

inline OdtNode& Add(OdtNode& parent, std::string_view name, OdtAttributes attributes = {})
{
    return Set(parent.AppendElement(name), attributes);
}

/// Without a line feed behind it, which in a paragraph would be a blank.
inline OdtNode& AddInline(OdtNode& parent, std::string_view name, OdtAttributes attributes = {})
{
    return Set(parent.AppendElement(name, false), attributes);
}

inline void LinkPicture(OdtNode& element, std::string_view reference)
{
    Set(element,
        {{"xlink:href", reference}, {"xlink:type", "simple"}, {"xlink:show", "embed"}, {"xlink:actuate", "onLoad"}});
}

inline std::string Centimetres(int length, int decimals = 3)
{
    return std::string(XmlNumber(double(length) / unitsPerCentimetre, decimals)) + "cm";
}

inline std::string Numbered(std::string_view name, unsigned number)
{
    return std::string(name).append(XmlNumber(number));
}

}

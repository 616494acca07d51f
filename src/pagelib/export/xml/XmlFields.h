#pragma once
#include "pagelib/core/DocData.h"
#include "pagelib/export/xml/CompactXML.h"
#include "pagelib/export/xml/XmlValues.h"
#include <span>

/// One list of fields serves to write an element and to read it:
///
///     template <class Io> void Transfer(const Io& io, Subject<Io, Pen>& pen)
///     {
///         io.Child("PenSize", Length{pen.size});
///         io.Child("PenStyle", pen.style);
///     }
namespace tyx {

class XmlPictureReader;
class XmlPictureWriter;

template <class Io, class T> using Subject = std::conditional_t<Io::reads, T, const T>;
template <class T>
concept XmlInteger = std::is_integral_v<T> || std::is_enum_v<T>;

// ---- The forms of a field. Integers, doubles and texts that stay as they are need none
namespace xmlform {

template <class T> struct Length { // in the file's unit
    T& value;
};
template <class T> struct Hex {
    T& value;
};
template <class T> struct Unsigned { // 32 bits, written without their sign
    T& value;
};
template <class T> struct Word { // the same for 16
    T& value;
};
template <class T> struct Utf8 {
    T& value;
    int charset = defaultCharset;
};
template <class T> struct Keyword {
    T& value;
    std::span<const std::string_view> names; // by value; empty where there is none
    int ofUnknownName;
};

}

constexpr std::string_view unknownKeyword = "Unkown"; // as all files spell it

/// Fills one element.
struct XmlFieldWriter {
    static constexpr bool reads = false;

    void Attribute(std::string_view name, const auto& field) const { element.SetAttribute(name, TextOf(field)); }
    void Child(std::string_view name, const auto& field) const
    {
        element.AppendElement(name).AppendText(TextOf(field));
    }
    void Element(std::string_view name, auto transfer) const { transfer(Append(name)); }
    XmlFieldWriter Append(std::string_view name) const { return On(element.AppendElement(name)); }
    XmlFieldWriter On(CCompactXMLNode& other) const { return {other, document, pictures}; }

    void AttributeIfSet(std::string_view name, const std::string& text) const
    {
        if (!text.empty()) Attribute(name, text);
    }
    void ChildIfSet(std::string_view name, const auto& field) const
    {
        if (!TextOf(field).empty()) Child(name, field);
    }
    void Edges(std::string_view prefix, const Rect& rect) const; // attributes: the prefix and "Left", "Top"...

    CCompactXMLNode& element;
    const DocData& document;
    const XmlPictureWriter& pictures;

private:
    static XmlNumber TextOf(double value) { return XmlNumber(value); }
    static XmlNumber TextOf(XmlInteger auto value) { return XmlNumber(std::int64_t(value)); }
    static std::string_view TextOf(std::string_view text) { return text; }
    template <class T> XmlNumber TextOf(xmlform::Length<T> field) const
    {
        return TextOf(document.ToExternal(field.value));
    }
    template <class T> static XmlNumber TextOf(xmlform::Hex<T> field) { return XmlNumber::Hex(field.value); }
    template <class T> static XmlNumber TextOf(xmlform::Unsigned<T> field)
    {
        return TextOf(std::uint32_t(field.value));
    }
    template <class T> static XmlNumber TextOf(xmlform::Word<T> field) { return TextOf(std::uint16_t(field.value)); }
    template <class T> static std::string TextOf(xmlform::Utf8<T> field)
    {
        return CharsetToUtf8(field.value, field.charset);
    }
    template <class T> static std::string_view TextOf(xmlform::Keyword<T> field)
    {
        const auto index = std::size_t(field.value);
        return index < field.names.size() && !field.names[index].empty() ? field.names[index] : unknownKeyword;
    }
};

/// What the elements of one file share while it is read.
struct XmlSource {
    DocData& document; // its drawing state gives what an object leaves out
    XmlPictureReader& pictures;
    std::string fileName;
    std::int64_t chartCellsLeft; // empty cells take no room in a file, yet it must not ask for any number of them
    double unitFactor = unitsPerCentimetre;
    bool isImpossible = false;
};

/// Reads one element. A field that is missing or not valid keeps its value, and the answer is false.
struct XmlFieldReader {
    static constexpr bool reads = true;

    bool Attribute(std::string_view name, auto&& field) const
    {
        const CCompactXMLNode* attribute = element.GetAttributeNode(name);
        return attribute && Parse(attribute->GetValue(), field);
    }
    bool Child(std::string_view name, auto&& field) const
    {
        const CCompactXMLNode* child = element.FindChild(name);
        return child && Parse(child->GetText(), field);
    }
    void Element(std::string_view name, auto transfer) const
    {
        if (const CCompactXMLNode* child = element.FindChild(name)) transfer(On(*child));
    }
    void ForEachElement(auto read) const
    {
        for (const CCompactXMLNode* child = element.FirstChild(); child; child = child->NextSibling())
            if (child->GetKind() == CCompactXMLNode::Kind::Element) read(On(*child));
    }
    void ForEachIn(std::string_view list, auto read) const
    {
        Element(list, [&](const XmlFieldReader& entries) { entries.ForEachElement(read); });
    }
    int CountIn(std::string_view list) const;
    XmlFieldReader On(const CCompactXMLNode& other) const { return {other, source}; }

    void AttributeIfSet(std::string_view name, std::string& text) const { Attribute(name, text); }
    void ChildIfSet(std::string_view name, auto&& field) const { Child(name, field); }
    bool Edges(std::string_view prefix, Rect& rect) const; // all four, or none

    const CCompactXMLNode& element;
    XmlSource& source;

private:
    static bool Parse(std::string_view text, double& value);
    static bool Parse(std::string_view text, std::string& value);
    static bool Parse(std::string_view text, int& value); // held to its range
    template <XmlInteger T> static bool Parse(std::string_view text, T& value) { return ParseBits<T>(text, value); }
    bool Parse(std::string_view text, xmlform::Length<int> field) const;
    static bool Parse(std::string_view text, xmlform::Hex<Color> field) { return Parse(text, field.value); }
    static bool Parse(std::string_view text, xmlform::Unsigned<int> field) { return ParseBits<int>(text, field.value); }
    static bool Parse(std::string_view text, xmlform::Word<int> field)
    {
        return ParseBits<std::int16_t>(text, field.value);
    }
    static bool Parse(std::string_view text, xmlform::Utf8<std::string> field);
    template <class T> static bool Parse(std::string_view text, xmlform::Keyword<T> field)
    {
        const auto name = text.empty() ? field.names.end() : std::ranges::find(field.names, text);
        field.value = T(name == field.names.end() ? field.ofUnknownName : name - field.names.begin());
        return true;
    }
    template <class Bits> static bool ParseBits(std::string_view text, auto& value)
    {
        const auto number = ParseXmlInteger(text);
        if (number) value = Bits(*number);
        return number.has_value();
    }
};

}

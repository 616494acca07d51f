#include "pagelib/export/xml/CompactXML.h"
#include <algorithm>

namespace tyx {

namespace {

std::string_view ReferenceFor(char byte, bool inAttribute)
{
    switch (byte) {
    case '\r': return "&#xd;"; // or it would be read as a line feed
    case '"': return inAttribute ? "&#x22;" : "";
    case '%': return "&#x25;";
    case '&': return "&#x26;";
    case '<': return "&#x3c;";
    case '>': return "&#x3e;";
    default: return {};
    }
}

void AppendEscaped(std::string& xml, std::string_view text, bool inAttribute)
{
    std::size_t copied = 0;
    for (std::size_t at = 0; at < text.size(); ++at) {
        const std::string_view reference = ReferenceFor(text[at], inAttribute);
        if (reference.empty()) continue;
        xml.append(text, copied, at - copied).append(reference);
        copied = at + 1;
    }
    xml.append(text, copied);
}

}

CCompactXMLNode& CCompactXMLNode::AppendElement(std::string_view elementName, bool withLineBreak)
{
    CCompactXMLNode& element = Append(Kind::Element, Kept(elementName), {});
    element.lineBreak = withLineBreak;
    return element;
}

CCompactXMLNode& CCompactXMLNode::FindOrAppendElement(std::string_view elementName)
{
    CCompactXMLNode* found = FindFrom(firstChild, elementName);
    return found ? *found : AppendElement(elementName);
}

CCompactXMLNode& CCompactXMLNode::SetAttribute(std::string_view attributeName, std::string_view text)
{
    CCompactXMLNode** place = &firstAttribute;
    while (*place && (*place)->name < attributeName) place = &(*place)->next;
    if (!*place || (*place)->name != attributeName) {
        CCompactXMLNode& attribute = Create(Kind::Attribute, Kept(attributeName), {});
        attribute.next = *place;
        *place = &attribute;
    }
    (*place)->value = Kept(text);
    return *this;
}

void CCompactXMLNode::AppendDeclaration() { Append(Kind::Instruction, "xml", R"(version="1.0"  encoding="utf-8")"); }

std::string CCompactXMLNode::Serialize() const
{
    std::string xml;
    SerializeTo(xml);
    return xml;
}

std::string_view CCompactXMLNode::GetText() const
{
    const bool hasTextChild = firstChild && (firstChild->kind == Kind::Text || firstChild->kind == Kind::CData);
    return value.empty() && hasTextChild ? firstChild->value : value;
}

const CCompactXMLNode* CCompactXMLNode::GetAttributeNode(std::string_view wanted) const
{
    const CCompactXMLNode* attribute = firstAttribute;
    while (attribute && attribute->name != wanted) attribute = attribute->next;
    return attribute;
}

const CCompactXMLNode* CCompactXMLNode::FindChild(std::string_view wanted) const
{
    return FindFrom(firstChild, wanted);
}

const CCompactXMLNode* CCompactXMLNode::FindNext() const { return FindFrom(next, name); }

const CCompactXMLNode* CCompactXMLNode::FindElement(std::string_view wanted) const
{
    if (kind == Kind::Element && name == wanted) return this;
    for (const CCompactXMLNode* child = firstChild; child; child = child->next)
        if (const CCompactXMLNode* found = child->FindElement(wanted)) return found;
    return nullptr;
}

CCompactXMLNode* CCompactXMLNode::FindFrom(CCompactXMLNode* node, std::string_view wanted)
{
    while (node && (node->name != wanted || node->kind != Kind::Element)) node = node->next;
    return node;
}

std::string_view CCompactXMLNode::Kept(std::string_view text)
{
    if (text.empty()) return {};
    char* copy = static_cast<char*>(memory->allocate(text.size(), 1));
    return {copy, text.copy(copy, text.size())};
}

CCompactXMLNode& CCompactXMLNode::Create(Kind newKind, std::string_view newName, std::string_view newValue)
{
    void* place = memory->allocate(sizeof(CCompactXMLNode), alignof(CCompactXMLNode));
    return *new (place) CCompactXMLNode(*memory, newKind, newName, newValue);
}

CCompactXMLNode& CCompactXMLNode::Append(Kind newKind, std::string_view newName, std::string_view newValue)
{
    CCompactXMLNode& child = Create(newKind, newName, newValue);
    (lastChild ? lastChild->next : firstChild) = &child;
    lastChild = &child;
    return child;
}

void CCompactXMLNode::SerializeTo(std::string& xml) const
{
    switch (kind) {
    case Kind::Element: SerializeElementTo(xml); break;
    case Kind::Attribute:
        AppendEscaped(xml.append(" ").append(name).append("=\""), value, true);
        xml += '"';
        break;
    case Kind::Text: AppendEscaped(xml, value, false); break;
    case Kind::CData: xml.append("<![CDATA[").append(value).append("]]>\n"); break;
    case Kind::Instruction: xml.append("<?").append(name).append(" ").append(value).append("?>\n"); break;
    case Kind::Comment: xml.append("<!-- ").append(value).append(" -->\n"); break;
    case Kind::Document: SerializeChildrenTo(xml); break;
    case Kind::DocumentType: xml.append("<!DOCTYPE ").append(name).append(">\n"); break;
    }
}

void CCompactXMLNode::SerializeElementTo(std::string& xml) const
{
    (xml += '<') += name;
    for (const CCompactXMLNode* attribute = firstAttribute; attribute; attribute = attribute->next)
        attribute->SerializeTo(xml);
    if (firstChild || !value.empty()) {
        AppendEscaped(xml += '>', value, false);
        SerializeChildrenTo(xml);
        ((xml += '<') += '/') += name;
    } else {
        xml += '/';
    }
    xml += '>';
    if (lineBreak) xml += '\n';
}

void CCompactXMLNode::SerializeChildrenTo(std::string& xml) const
{
    for (const CCompactXMLNode* child = firstChild; child; child = child->next) child->SerializeTo(xml);
}

}

#pragma once
#include <memory_resource>
#include <string>
#include <string_view>

/// The library's XML tree. It works on bytes, whatever encoding a declaration names.
///
///     CCompactXMLDocument tree;
///     tree.AppendElement("a").SetAttribute("Zeta", "1").SetAttribute("Alpha", "2").AppendText("x<y");
///     tree.Serialize(); // <a Alpha="2" Zeta="1">x&#x3c;y</a> and a line feed
namespace tyx {

/// A node belongs to its document and lives as long, at the same address. What it is given is copied, and not checked.
class CCompactXMLNode {
public:
    enum class Kind : char { Element, Attribute, Text, CData, Instruction, Comment, Document, DocumentType };
    CCompactXMLNode(const CCompactXMLNode&) = delete;

    CCompactXMLNode& AppendElement(std::string_view name, bool lineBreak = true); // a line feed follows its end
    CCompactXMLNode& FindOrAppendElement(std::string_view name);
    CCompactXMLNode& SetAttribute(std::string_view name, std::string_view value); // answers this element
    void AppendText(std::string_view text) { Append(Kind::Text, {}, Kept(text)); }
    void AppendCData(std::string_view text) { Append(Kind::CData, {}, Kept(text)); } // without "]]>"
    void AppendComment(std::string_view text) { Append(Kind::Comment, {}, Kept(text)); }
    void AppendDeclaration(); // version 1.0, utf-8

    std::string Serialize() const; // attributes in the byte order of their names; no indentation

    Kind GetKind() const { return kind; }
    std::string_view GetName() const { return name; }
    std::string_view GetValue() const { return value; }
    std::string_view GetText() const; // the text or CDATA section that an element begins with

    const CCompactXMLNode* FirstChild() const { return firstChild; }
    const CCompactXMLNode* NextSibling() const { return next; }
    const CCompactXMLNode* GetAttributeNode(std::string_view name) const;
    const CCompactXMLNode* FindChild(std::string_view name) const;   // the first element of that name
    const CCompactXMLNode* FindNext() const;                         // the next of this one's name among its siblings
    const CCompactXMLNode* FindElement(std::string_view name) const; // at any depth, this one included

protected:
    CCompactXMLNode(std::pmr::memory_resource& memory, Kind kind, std::string_view name, std::string_view value)
        : name(name), value(value), memory(&memory), kind(kind)
    {}

private:
    friend class CompactXMLParser;

    std::string_view Kept(std::string_view text);
    CCompactXMLNode& Create(Kind kind, std::string_view name, std::string_view value);
    CCompactXMLNode& Append(Kind kind, std::string_view name, std::string_view value);
    static CCompactXMLNode* FindFrom(CCompactXMLNode* first, std::string_view name);
    void SerializeTo(std::string& xml) const;
    void SerializeElementTo(std::string& xml) const;
    void SerializeChildrenTo(std::string& xml) const;

    std::string_view name, value; // a parsed element holds the text that it begins with, which halves the nodes
    CCompactXMLNode *next = nullptr, *firstChild = nullptr, *lastChild = nullptr, *firstAttribute = nullptr;
    std::pmr::memory_resource* memory;
    Kind kind;
    bool lineBreak = true;
};

enum class XmlError {
    None = 0,
    MisplacedDocumentType = 3,
    InvalidCharacter = 5,
    UnknownEntity = 8,
    OpenComment = 4096,
    OpenInstruction = 4097,
    OpenStartTag = 4098,
    WrongEndTag = 4100,
    OpenEndTag = 4101,
    OpenElement = 4102,
    SecondRoot = 4103,
    NoQuote = 4104,
    OpenQuote = 4105,
    BadAttributes = 4106,
    OpenCData = 4107,
    CutDocumentType = 4108,
    OpenSubset = 4109,
    OpenDocumentType = 4110,
    OpenReference = 4111,
    BadReference = 4112,
    TooDeep = 4113, // more than 256 elements within each other
};

class CCompactXMLDocument : private std::pmr::monotonic_buffer_resource, public CCompactXMLNode {
public:
    CCompactXMLDocument() : CCompactXMLNode(*this, Kind::Document, {}, {}) {}

    /// Once, into an empty document, which stays empty after an error. The text ends at its first zero byte.
    /// Text of blanks alone is dropped; a character reference stands for one byte.
    XmlError Parse(std::string text);

private:
    std::string source; // parsed nodes point into it
};

}

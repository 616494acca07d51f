#include "pagelib/base/Ascii.h"
#include "pagelib/export/xml/CompactXML.h"
#include <charconv>
#include <utility>
#include <vector>

namespace tyx {

namespace {

constexpr std::size_t maxDepth = 256;

constexpr bool IsBlank(char c) { return c == ' ' || c == '\n' || c == '\t' || c == '\r'; }

constexpr bool IsNameStart(char c)
{
    const unsigned char byte = c;
    return IsLetter(c) || c == '_' || c == ':' || (byte >= 0xC0 && byte != 0xD7 && byte != 0xF7);
}

constexpr bool IsNameCharacter(char c) { return IsNameStart(c) || IsDigit(c) || c == '.' || c == '-' || c == '\xB7'; }

bool IsName(std::string_view name)
{
    return !name.empty() && IsNameStart(name[0]) && std::ranges::all_of(name, IsNameCharacter);
}

/// What stands between "&" and ";".
XmlError ReadReference(std::string_view name, char& byte)
{
    static constexpr std::pair<std::string_view, char> entities[] = {
        {"lt", '<'}, {"gt", '>'}, {"amp", '&'}, {"quot", '"'}, {"apos", '\''}};
    if (!name.starts_with('#')) {
        const auto entity = std::ranges::find(entities, name, &std::pair<std::string_view, char>::first);
        if (entity == std::end(entities)) return XmlError::UnknownEntity;
        byte = entity->second;
        return XmlError::None;
    }
    const bool isHex = name.starts_with("#x");
    unsigned code = 0; // stays so when the digits are too many
    const auto [end, error] = std::from_chars(name.begin() + 1 + isHex, name.end(), code, isHex ? 16 : 10);
    if (error == std::errc::invalid_argument || end != name.end()) return XmlError::BadReference;
    byte = char(code);
    return code <= 0xFF && (code >= ' ' || IsBlank(byte)) ? XmlError::None : XmlError::InvalidCharacter;
}

}

/// Texts are decoded where they stand, as they can only shrink. The zero byte behind the source ends every loop.
/// Each step answers false after an error.
class CompactXMLParser {
public:
    CompactXMLParser(CCompactXMLNode& document, char* source) : at(source), open{&document} {}

    XmlError Parse()
    {
        while (*at && (Take("<") ? ReadMarkup() : ReadCharacters())) {}
        if (error == XmlError::None && open.size() > 1) error = XmlError::OpenElement;
        if (error != XmlError::None) open[0]->firstChild = open[0]->lastChild = nullptr;
        return error;
    }

private:
    using Kind = CCompactXMLNode::Kind;
    struct Span {
        char *begin, *end;
        operator std::string_view() const { return {begin, end}; }
    };

    bool Fail(XmlError code)
    {
        error = code;
        return false;
    }

    bool Take(std::string_view word)
    {
        for (std::size_t i = 0; i < word.size(); ++i)
            if (at[i] != word[i]) return false;
        at += word.size();
        return true;
    }

    Span TakeWhile(auto belongs)
    {
        char* const begin = at;
        while (*at && belongs(*at)) ++at;
        return {begin, at};
    }

    void SkipBlanks()
    {
        while (IsBlank(*at)) ++at;
    }

    /// The mark is passed too.
    bool TakeUpTo(std::string_view mark, Span& text, XmlError whenMissing)
    {
        for (text.begin = text.end = at; !Take(mark); text.end = ++at)
            if (!*at) return Fail(whenMissing);
        return true;
    }

    bool TakeName(std::string_view& name)
    {
        if (!IsNameStart(*at)) return Fail(XmlError::InvalidCharacter);
        name = TakeWhile([](char c) { return IsNameCharacter(c); });
        return true;
    }

    bool TakeQuoted(Span& text)
    {
        if (Take("\"")) return TakeUpTo("\"", text, XmlError::OpenQuote);
        return Take("'") ? TakeUpTo("'", text, XmlError::OpenQuote) : Fail(XmlError::NoQuote);
    }

    /// Every line end becomes a line feed.
    bool Decode(Span& text, bool withReferences)
    {
        char* out = text.begin;
        for (char* in = text.begin; in != text.end; ++in, ++out) {
            *out = *in;
            if (*in == '\r') {
                *out = '\n';
                if (in + 1 != text.end && in[1] == '\n') ++in;
            } else if (*in == '&' && withReferences) {
                char* const end = std::find(in, text.end, ';');
                error = end == text.end ? XmlError::OpenReference : ReadReference({in + 1, end}, *out);
                if (error != XmlError::None) return false;
                in = end;
            }
        }
        text.end = out;
        return true;
    }

    bool ReadCharacters()
    {
        char* const begin = at;
        SkipBlanks();
        if (!*at || *at == '<') return true;
        if (open.size() == 1) return Fail(XmlError::InvalidCharacter);
        Span text{begin, TakeWhile([](char c) { return c != '<'; }).end};
        if (!Decode(text, true)) return false;
        CCompactXMLNode& element = *open.back();
        if (!element.firstChild && element.value.empty()) element.value = text;
        else element.Append(Kind::Text, {}, text);
        return true;
    }

    bool ReadMarkup()
    {
        if (IsNameStart(*at)) return ReadStartTag();
        if (Take("/")) return ReadEndTag();
        if (Take("![CDATA[")) return ReadSection(Kind::CData, {}, "]]>", XmlError::OpenCData);
        if (Take("!--"))
            return ReadSection(Kind::Comment, {}, "--", XmlError::OpenComment) &&
                   (Take(">") || Fail(XmlError::InvalidCharacter));

        const std::string_view word = TakeWhile([](char c) { return !IsBlank(c); });
        SkipBlanks();
        if (word.starts_with('?'))
            return ReadSection(Kind::Instruction, word.substr(1), "?>", XmlError::OpenInstruction);
        if (word == "!DOCTYPE") return ReadDocumentType();
        return word.starts_with('!') || Fail(XmlError::InvalidCharacter);
    }

    bool ReadSection(Kind kind, std::string_view name, std::string_view endMark, XmlError whenOpen)
    {
        Span text;
        if (!TakeUpTo(endMark, text, whenOpen) || !Decode(text, false)) return false;
        open.back()->Append(kind, name, text);
        return true;
    }

    bool ReadStartTag()
    {
        std::string_view name;
        if (!TakeName(name)) return false;
        if (open.size() > maxDepth) return Fail(XmlError::TooDeep);
        if (open.size() == 1 && std::exchange(hasRoot, true)) return Fail(XmlError::SecondRoot);
        CCompactXMLNode& element = open.back()->Append(Kind::Element, name, {});

        attributes.clear();
        std::string_view word;
        for (;;) {
            SkipBlanks();
            word = TakeWhile([](char c) { return c != '=' && c != '>' && !IsBlank(c); });
            if (!Take("=")) break;
            if (!ReadAttribute(element, word)) return false;
        }
        if (IsBlank(*at) || (!word.empty() && word != "/")) return Fail(XmlError::BadAttributes);
        if (!Take(">")) return Fail(XmlError::OpenStartTag);
        LinkAttributes(element);
        if (word.empty()) open.push_back(&element);
        return true;
    }

    bool ReadAttribute(CCompactXMLNode& element, std::string_view name)
    {
        Span value;
        if (!TakeQuoted(value) || !Decode(value, true)) return false;
        if (!IsName(name)) return Fail(XmlError::InvalidCharacter);
        attributes.push_back(&element.Create(Kind::Attribute, name, value));
        return true;
    }

    /// Of two with one name, the later holds. Setting them one by one would take quadratic time.
    void LinkAttributes(CCompactXMLNode& element)
    {
        std::ranges::sort(
            attributes, {}, [](CCompactXMLNode* node) { return std::pair(node->name, node->name.data()); });
        CCompactXMLNode*& first = element.firstAttribute;
        for (; !attributes.empty(); attributes.pop_back())
            if (!first || first->name != attributes.back()->name)
                attributes.back()->next = std::exchange(first, attributes.back());
    }

    bool ReadEndTag()
    {
        std::string_view name;
        if (!TakeName(name)) return false;
        if (name != open.back()->name) return Fail(XmlError::WrongEndTag);
        SkipBlanks();
        if (!Take(">")) return Fail(XmlError::OpenEndTag);
        open.pop_back();
        return true;
    }

    /// Only its name is kept.
    bool ReadDocumentType()
    {
        std::string_view name;
        if (!TakeName(name)) return false;
        SkipBlanks();
        if (!*at) return Fail(XmlError::CutDocumentType);
        if (hasRoot || std::exchange(hasDocumentType, true)) return Fail(XmlError::MisplacedDocumentType);
        open.back()->Append(Kind::DocumentType, name, {});

        Span dropped;
        for (int literals = Take("PUBLIC") ? 2 : Take("SYSTEM"); literals > 0; --literals) {
            SkipBlanks();
            if (!TakeQuoted(dropped)) return false;
        }
        SkipBlanks();
        if (Take("[") && !TakeUpTo("]", dropped, XmlError::OpenSubset)) return false;
        SkipBlanks();
        return Take(">") || Fail(XmlError::OpenDocumentType);
    }

    char* at;
    std::vector<CCompactXMLNode*> open; // the document, then the elements that have not ended yet
    std::vector<CCompactXMLNode*> attributes;
    bool hasRoot = false, hasDocumentType = false;
    XmlError error = XmlError::None;
};

XmlError CCompactXMLDocument::Parse(std::string text)
{
    source = std::move(text);
    return CompactXMLParser(*this, source.data()).Parse();
}

}

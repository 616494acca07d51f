#include "data/documents/XmlTree.h"
#include "core/Folders.h"
#include "core/Text1252.h"
#include <algorithm>
#include <QFile>
#include <QStringConverter>

// ---- Characters

static constexpr struct {
    char16_t character;
    const char* name;
} entities[] = {{u'&', "amp"}, {u'<', "lt"}, {u'>', "gt"}, {u'"', "quot"}, {u'\'', "apos"}};

// The character that a reference such as "&lt;" or "&#xE9;" at the beginning of the text means; empty when there is none.
static QString Referenced(QStringView text)
{
    const qsizetype end = text.left(12).indexOf(u';');
    if (end < 0) return {};
    const QStringView name = text.mid(1, end - 1);
    if (!name.startsWith(u'#')) {
        for (const auto& entity : entities)
            if (name == QLatin1String(entity.name)) return QChar(entity.character);
        return {};
    }
    const bool isHex = name.mid(1).startsWith(u'x', Qt::CaseInsensitive);
    bool valid = false;
    const char32_t code = name.mid(isHex ? 2 : 1).toUInt(&valid, isHex ? 16 : 10);
    return valid && code && code <= 0x10FFFF && !QChar::isSurrogate(code) ? QString::fromUcs4(&code, 1) : QString();
}

QString XmlDecode(const QString& text)
{
    QString out;
    for (qsizetype at = 0; at < text.size(); ++at) {
        const QString character = text[at] == '&' ? Referenced(QStringView(text).mid(at)) : QString();
        out += character.isEmpty() ? QString(text[at]) : character;
        if (!character.isEmpty()) at = text.indexOf(';', at);
    }
    return out;
}

QString XmlEncode(const QString& text)
{
    QString out;
    for (qsizetype at = 0; at < text.size(); ++at) {
        const auto* entity = std::find_if(
            std::begin(entities), std::end(entities), [&](const auto& e) { return text[at] == QChar(e.character); });
        const auto rest = QStringView(text).mid(at);
        if (entity == std::end(entities) || (rest.startsWith(u"&#") && !Referenced(rest).isEmpty())) out += text[at];
        else out += QString("&%1;").arg(entity->name);
    }
    return out;
}

static bool IsSpace(QChar c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; }

static QString Trimmed(QStringView text) // a no-break space stays
{
    while (!text.isEmpty() && IsSpace(text.front())) text = text.mid(1);
    while (!text.isEmpty() && IsSpace(text.back())) text.chop(1);
    return text.toString();
}

// ---- Elements

CXmlElement::CXmlElement(const QString& tag)
{
    const auto end =
        std::find_if(tag.begin(), tag.end(), [](QChar c) { return IsSpace(c) || c == '"' || c == '/' || c == '>'; });
    name = XmlEncode(QString(tag.begin(), end - tag.begin()).remove('<'));
    for (qsizetype at = end - tag.begin(), equals; (equals = tag.indexOf('=', at)) >= 0;) {
        const QString variable = Trimmed(QStringView(tag).mid(at, equals - at));
        do ++equals;
        while (equals < tag.size() && IsSpace(tag[equals]));
        if (equals == tag.size() || (tag[equals] != '"' && tag[equals] != '\'')) return;
        at = tag.indexOf(tag[equals], equals + 1) + 1;
        if (!at) return;
        variables.push_back({variable, tag.mid(equals + 1, at - equals - 2).replace('"', "&quot;")});
    }
}

CXmlElement* CXmlElement::AddChild(std::unique_ptr<CXmlElement> child)
{
    child->parent = this;
    return children.emplace_back(std::move(child)).get();
}

void CXmlElement::AddVariable(const QString& variable, const QString& value)
{
    variables.push_back({XmlEncode(variable), XmlEncode(value)});
}

void CXmlElement::AddContent(const QString& text, int position)
{
    texts.push_back({Text::Content, XmlEncode(text), position});
}

void CXmlElement::AddStored(Text::Kind kind, const QString& text)
{
    texts.push_back({kind, text, int(children.size())});
}

int CXmlElement::FindChild(const CXmlElement* child) const
{
    const auto at = std::find_if(children.begin(), children.end(), [&](const auto& c) { return c.get() == child; });
    return at == children.end() ? -1 : int(at - children.begin());
}

void CXmlElement::RemoveTexts(Text::Kind kind)
{
    std::erase_if(texts, [&](const Text& text) { return text.kind == kind; });
}

// ---- Reading

static constexpr const char* standard = "<?xml version=\"1.0\" encoding=\"%1\" standalone=\"yes\" ?>";
static constexpr size_t deepest = 1000; // elements in each other

CXmlTree::Status CXmlTree::LoadFile(const QString& path)
{
    QFile file(path);
    Load(file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray());
    if (status == Loaded) fileName = path;
    return status;
}

CXmlTree::Status CXmlTree::Load(const QByteArray& document)
{
    status = Loaded;
    fileName.clear();
    declaration = QString(standard).arg("UTF-8");
    before.clear();
    after.clear();
    root.reset();

    const bool isUtf16 = document.startsWith("\xFF\xFE");
    const QString text = isUtf16 ? QString(QStringDecoder(QStringDecoder::Utf16LE)(document)) : From1252(document);
    qsizetype start = 0;
    if (!text.isEmpty()) {
        start = Trimmed(text).startsWith("<?xml") ? text.indexOf("?>") + 2 : 0;
        if (start > 1) declaration = Trimmed(QStringView(text).left(start));
        else status = Completed;
    }
    if (text.indexOf('<', start) >= 0) Parse(QStringView(text).mid(start));
    else {
        if (!text.isEmpty()) status = Completed;
        root = std::make_unique<CXmlElement>("root");
    }
    return status;
}

// Where the markup at the beginning of the text ends, or -1.
static qsizetype EndOfMarkup(QStringView text)
{
    for (const auto& [begin, end] : {std::pair{u"<!--", u"-->"}, {u"<![CDATA[", u"]]>"}, {u"<?", u"?>"}})
        if (const QStringView opening(begin), closing(end); text.startsWith(opening)) {
            const qsizetype at = text.indexOf(closing, opening.size());
            return at < 0 ? -1 : at + closing.size();
        }
    QChar quote;
    int brackets = 0; // of a document type
    for (qsizetype at = 1; at < text.size(); ++at) {
        const QChar c = text[at];
        if (!quote.isNull()) quote = c == quote ? QChar() : quote;
        else if (c == '"' || c == '\'') quote = c;
        else if (c == '[') ++brackets;
        else if (c == ']') --brackets;
        else if (c == '>' && brackets <= 0) return at + 1;
    }
    return -1;
}

void CXmlTree::Parse(QStringView text)
{
    using Text = CXmlElement::Text;
    std::vector<std::unique_ptr<CXmlElement>>
        open; // from the outermost inwards; an element joins its parent at its end
    while (!text.isEmpty()) {
        const qsizetype begin = text.indexOf('<');
        const QString content = Trimmed(begin < 0 ? text : text.left(begin));
        if (!open.empty() && !content.isEmpty()) open.back()->AddStored(Text::Content, content);
        if (begin < 0) break;

        text = text.mid(begin);
        const qsizetype end = EndOfMarkup(text);
        if (end < 0 || open.size() > deepest) {
            status = Truncated;
            return;
        }
        const QString markup = text.left(end).toString();
        text = text.mid(end);

        if (markup.startsWith("</")) {
            if (open.empty()) continue;
            std::unique_ptr<CXmlElement> element = std::move(open.back());
            open.pop_back();
            if (open.empty()) root = std::move(element);
            else open.back()->AddChild(std::move(element));
        } else if (markup.startsWith("<?") || markup.startsWith("<!")) {
            const bool isComment = markup.startsWith("<!--"), isCData = markup.startsWith("<![CDATA[");
            if (!open.empty())
                open.back()->AddStored(isComment ? Text::Comment
                                       : isCData ? Text::CData
                                                 : Text::Instruction,
                    isComment ? markup.mid(4, markup.size() - 7)
                    : isCData ? markup.mid(9, markup.size() - 12)
                              : markup);
            else if (!isCData) (root ? after : before) << markup;
        } else {
            auto element = std::make_unique<CXmlElement>(markup);
            if (!markup.endsWith("/>")) open.push_back(std::move(element));
            else if (!open.empty()) open.back()->AddChild(std::move(element));
            else if (!root) root = std::move(element);
        }
    }
    if (!open.empty()) status = Truncated;
}

// ---- Writing

static QString Written(const CXmlElement::Text& text)
{
    switch (text.kind) {
    case CXmlElement::Text::Comment: return "<!--" + text.text + "-->\r\n";
    case CXmlElement::Text::CData: return "<![CDATA[" + text.text + "]]>\r\n";
    default: return text.text;
    }
}

static void Write(QString& out, const CXmlElement& element, const QString& lineEnd)
{
    using Text = CXmlElement::Text;
    out += "\n<" + element.GetName();
    for (const auto& variable : element.GetVariables()) out += " " + variable.name + "=\"" + variable.value + "\"";
    const auto& children = element.GetChildren();
    if (children.empty() && element.GetTexts().empty()) {
        out += "/>" + lineEnd;
        return;
    }
    out += ">" + lineEnd;
    std::vector<Text> texts = element.GetTexts(); // by their place, comments first
    std::stable_sort(texts.begin(), texts.end(), [](const Text& a, const Text& b) {
        return std::pair(a.position, a.kind != Text::Comment) < std::pair(b.position, b.kind != Text::Comment);
    });
    auto text = texts.begin();
    for (size_t child = 0; child < children.size(); ++child) {
        for (; text != texts.end() && text->position <= int(child); ++text) out += Written(*text);
        Write(out, *children[child], lineEnd);
    }
    for (; text != texts.end(); ++text) out += Written(*text);
    out += "</" + element.GetName() + ">";
}

QString CXmlTree::Written(const QString& start, const QString& lineEnd) const
{
    if (!root) return {};
    QString out = start + "\r\n";
    for (const QString& markup : before) out += markup + "\r\n";
    Write(out, *root, lineEnd);
    for (const QString& markup : after) out += markup + "\r\n";
    return out;
}

QString CXmlTree::ToText() const { return Written(declaration, "\r\n"); }

bool CXmlTree::Save(const QString& path, Encoding encoding) const
{
    const bool isUtf16 = encoding == Encoding::Utf16;
    const QString text = Written(QString(standard).arg(isUtf16 ? "UTF-16" : "UTF-8"), isUtf16 ? "\r\n" : "");
    const QString& target = path.isEmpty() ? fileName : path;
    if (text.isEmpty() || target.isEmpty()) return false;
    const QByteArray bytes =
        isUtf16 ? "\xFF\xFE" + QByteArray(QStringEncoder(QStringEncoder::Utf16LE)(text)) : text.toUtf8();
    return SaveFile(target, bytes);
}

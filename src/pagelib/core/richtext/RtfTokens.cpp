#include "pagelib/core/richtext/RtfTokens.h"

namespace tyx {

namespace {

using enum RtfCode;

enum class Operand { Unknown, None, Byte, Word, Number, Measure, Name, Stops, Run };

constexpr int oldUnit = 423; // a six-hundredth of an inch

Operand OperandOf(RtfCode code)
{
    if (code >= FirstIndent && code <= LineSpacing) return Operand::Measure;
    if ((code >= Keep && code <= NoKeepNext) || (code >= AlignLeft && code <= Centre)) return Operand::None;
    switch (code) {
    case ParagraphEnd:
    case PageBreak:
    case LineBreak:
    case Subscript:
    case NormalPosition:
    case Superscript:
    case SelectFont:
    case Continued:
    case End: return Operand::None;
    case Bold:
    case Italic:
    case Strike:
    case Underline: return Operand::Byte;
    case FontSize:
    case Charset: return Operand::Word;
    case Tab:
    case TextColor:
    case Background: return Operand::Number;
    case DefaultTab: return Operand::Measure;
    case FontName: return Operand::Name;
    case TabStops: return Operand::Stops;
    case Text: return Operand::Run;
    default: return Operand::Unknown;
    }
}

int NumberOf(std::string_view bytes)
{
    std::int32_t number = 0;
    bytes.copy(reinterpret_cast<char*>(&number), sizeof number);
    return number;
}

// An entry is a position and a byte for the stop's kind, which nothing uses.
int StopSize(bool isOld) { return isOld ? 3 : 5; }

std::vector<int> StopsOf(std::string_view entries, bool isOld)
{
    RtfParaFormat format;
    for (; !entries.empty(); entries.remove_prefix(StopSize(isOld)))
        format.AddTab(NumberOf(entries.substr(0, StopSize(isOld) - 1)) * (isOld ? oldUnit : 1));
    return format.tabs;
}

std::string EntriesOf(const std::vector<int>& stops)
{
    std::string entries;
    for (const std::int32_t& stop : stops) entries.append(reinterpret_cast<const char*>(&stop), sizeof stop) += '\0';
    return entries;
}

}

// ---- Reading

std::string_view RtfTokenWalker::Take(std::int64_t count)
{
    isDamaged |= count < 0 || count > std::ssize(rest);
    if (isDamaged) return {};
    const std::string_view taken = rest.substr(0, count);
    rest.remove_prefix(count);
    return taken;
}

int RtfTokenWalker::TakeNumber(int size) { return NumberOf(Take(size)); }

RtfToken RtfTokenWalker::Next()
{
    const std::string_view before = rest;
    RtfToken token{RtfCode(TakeNumber(2))};
    switch (OperandOf(token.code)) {
    case Operand::Unknown: isDamaged = true; break;
    case Operand::None: break;
    case Operand::Byte: token.value = TakeNumber(1); break;
    case Operand::Word: token.value = TakeNumber(2); break;
    case Operand::Number: token.value = TakeNumber(4); break;
    case Operand::Measure: token.value = isOld ? std::int16_t(TakeNumber(2)) * oldUnit : TakeNumber(4); break;
    case Operand::Stops: token.bytes = Take(std::int64_t(TakeNumber(isOld ? 2 : 4)) * StopSize(isOld)); break;
    case Operand::Name:
        token.bytes = Take(TakeNumber(2));
        token.bytes = token.bytes.substr(0, token.bytes.find('\0'));
        break;
    case Operand::Run: token.bytes = Take(std::int64_t(rest.find('\0'))); Take(1);
    }
    if (!isDamaged && token) return token;
    rest = before; // the end comes again
    return {};
}

bool ApplyFormatCode(const RtfToken& token, RtfFormat& format)
{
    auto& [character, paragraph] = format;
    const RtfCode code = token.code;
    switch (code) {
    case Text:
    case Tab:
    case ParagraphEnd:
    case LineBreak:
    case PageBreak:
    case Continued:
    case End: return false;
    case Subscript:
    case NormalPosition:
    case Superscript: character.position = code; break;
    case FontName: character.fontName = token.bytes; break;
    case FontSize: character.size = std::max(token.value, 1); break;
    case Charset: character.charset = token.value; break;
    case TextColor: character.textColor = token.value; break;
    case Background: character.background = token.value; break;
    case TabStops: paragraph.tabs = StopsOf(token.bytes, false); break;
    case DefaultTab: paragraph.defaultTab = token.value; break;
    default:
        if (code >= AlignLeft && code <= Centre) paragraph.alignment = code;
        for (const RtfAttribute& attribute : rtfAttributes)
            if (code == attribute.code) character.*attribute.member = std::uint8_t(token.value);
        for (const RtfMeasure& measure : rtfMeasures)
            if (code == measure.code) paragraph.*measure.member = token.value;
        for (const RtfSwitch& flag : rtfSwitches)
            if (code == flag.on || code == flag.off) paragraph.*flag.member = code == flag.on;
    }
    return true;
}

std::optional<std::string> CheckStoredTokens(std::string_view stored, bool isOld)
{
    RtfTokenWriter present;
    RtfTokenWalker walker(stored, isOld);
    while (const RtfToken token = walker.Next()) {
        if (isOld && token.code == TabStops) present.Put({TabStops, 0, EntriesOf(StopsOf(token.bytes, true))});
        else present.Put(token);
    }
    if (walker.IsDamaged()) return {};
    present.Put({End});
    return std::move(present.bytes);
}

// ---- Writing

void RtfTokenWriter::PutNumber(int value, int size) { bytes.append(reinterpret_cast<const char*>(&value), size); }

void RtfTokenWriter::Put(const RtfToken& token)
{
    PutNumber(int(token.code), 2);
    switch (OperandOf(token.code)) {
    case Operand::Unknown:
    case Operand::None: break;
    case Operand::Byte: PutNumber(token.value, 1); break;
    case Operand::Word: PutNumber(token.value, 2); break;
    case Operand::Number:
    case Operand::Measure: PutNumber(token.value, 4); break;
    case Operand::Stops:
        PutNumber(int(token.bytes.size()) / StopSize(false), 4);
        bytes += token.bytes;
        break;
    case Operand::Name: {
        const std::string_view name = token.bytes.substr(0, UINT16_MAX - 1);
        PutNumber(int(name.size()) + 1, 2);
        bytes.append(name) += '\0';
        break;
    }
    case Operand::Run: bytes.append(token.bytes) += '\0';
    }
}

void RtfTokenWriter::PutParagraphFormat(const RtfParaFormat& format)
{
    const RtfParaFormat& last = written.paragraph;
    if (format.alignment != last.alignment) Put({format.alignment});
    for (const auto& [code, member, word] : rtfMeasures)
        if (format.*member != last.*member) Put({code, format.*member});
    for (const auto& [on, off, member, word] : rtfSwitches)
        if (format.*member != last.*member) Put({format.*member ? on : off});
    if (format.defaultTab != last.defaultTab) Put({DefaultTab, format.defaultTab});
    if (format.tabs != last.tabs || format.leftIndent != last.leftIndent) {
        RtfParaFormat stops{.tabs = format.tabs};
        if (format.leftIndent != 0) stops.AddTab(format.leftIndent); // for the text behind a hanging bullet
        Put({TabStops, 0, EntriesOf(stops.tabs)});
    }
    written.paragraph = format;
}

void RtfTokenWriter::PutCharFormat(const RtfCharFormat& format)
{
    const RtfCharFormat& last = written.character;
    const std::size_t start = bytes.size();
    if (format.fontName != last.fontName) Put({FontName, 0, format.fontName});
    if (format.charset != last.charset) Put({Charset, format.charset});
    if (format.GetSize() != last.size) Put({FontSize, format.GetSize()});
    for (const auto& [code, member, word] : rtfAttributes)
        if (format.*member != last.*member) Put({code, format.*member});
    if (format.position != last.position) Put({format.position});
    if (bytes.size() > start) Put({SelectFont});
    if (format.textColor != last.textColor) Put({TextColor, int(format.textColor)});
    if (format.background != last.background) Put({Background, int(format.background)});
    written.character = format;
    written.character.size = format.GetSize();
}

}

#include "plugins/TextFrames.h"
#include "plugins/Answers.h"
#include <dlfcn.h>

namespace {

decltype(&driver::SetInfoTrame) setInfoTrame = nullptr;
decltype(&driver::SetTrameExe) setTrameExe = nullptr;

std::optional<int> NumberOf(std::string_view digits)
{
    int number = 0;
    for (const char digit : digits) {
        if (digit < '0' || digit > '9') return {};
        number = number * 10 + (digit - '0');
    }
    return number;
}

// "hh:mm:ss.mmm"
std::optional<int> TimeOf(std::string_view text)
{
    if (text[2] != ':' || text[5] != ':' || text[8] != '.') return {};
    const auto hours = NumberOf(text.substr(0, 2)), minutes = NumberOf(text.substr(3, 2));
    const auto seconds = NumberOf(text.substr(6, 2)), milliseconds = NumberOf(text.substr(9));
    if (!hours || !minutes || !seconds || !milliseconds || *minutes > 59 || *seconds > 59) return {};
    return ((*hours * 60 + *minutes) * 60 + *seconds) * 1000 + *milliseconds;
}

std::string ChecksumOf(std::string_view bytes)
{
    constexpr char hexadecimal[] = "0123456789ABCDEF";
    unsigned char sum = 0;
    for (const unsigned char byte : bytes) sum += byte;
    return {'*', hexadecimal[sum / 16], hexadecimal[sum % 16]};
}

bool ReadField(FrameField::Meaning meaning, std::string_view text, std::string_view before, FrameValues& values)
{
    const auto keep = [](int& value, std::optional<int> read) {
        value = read.value_or(0);
        return read.has_value();
    };
    switch (meaning) {
    case FrameField::Kind: values.kind = text; return true;
    case FrameField::Bib: values.bib = text == "0000" ? -1 : NumberOf(text); return true;
    case FrameField::Channel: return keep(values.channel, NumberOf(text));
    case FrameField::Time: return keep(values.time, TimeOf(text));
    case FrameField::Digit: return keep(values.digit, NumberOf(text));
    case FrameField::Blank: return text == " ";
    case FrameField::Checksum: return text == ChecksumOf(before);
    }
    return false;
}

std::optional<TimingRecord> RecordOf(const FrameFormat& format, std::string_view frame)
{
    FrameValues values;
    std::size_t at = 0;
    for (const auto& [meaning, width] : format.layout) {
        if (at + width > frame.size()) return {};
        if (!ReadField(meaning, frame.substr(at, width), frame.substr(0, at), values)) return {};
        at += width;
    }
    return format.recordOf(values);
}

void Deliver(const FrameFormat& format, const std::string& frame, TimingHost* host)
{
    if (!setInfoTrame || !setTrameExe) return;
    const auto good = RecordOf(format, frame);
    if (const auto& record = good ? good : format.whenBad) setInfoTrame(&*record, host);
    setTrameExe(&frame, good.has_value(), host);
}

}

int BindProgram()
{
    setInfoTrame = reinterpret_cast<decltype(setInfoTrame)>(dlsym(RTLD_DEFAULT, "SetInfoTrame"));
    setTrameExe = reinterpret_cast<decltype(setTrameExe)>(dlsym(RTLD_DEFAULT, "SetTrameExe"));
    return setInfoTrame && setTrameExe;
}

int ReadFrames(const FrameFormat& format, std::string_view received, char* carry, TimingHost* host)
{
    std::size_t length = 0;
    for (const FrameField& field : format.layout) length += field.width;

    int count = 0;
    std::string line = carry;
    for (const char byte : received) {
        if (byte == '\r' && !line.empty()) {
            Deliver(format, line, host);
            line.clear();
            ++count;
        } else if (byte != '\r' && byte != '\n' && byte != '\0') {
            if (line.size() == length) line.erase(0, 1); // noise in front of a frame does no harm
            line += byte;
        }
    }
    Answer(carry, line);
    return count;
}

// The radio timing receiver. Each of its frames is acknowledged or rejected.
#include "plugins/Answers.h"
#include "plugins/TextFrames.h"

namespace {

using enum FrameField::Meaning;

// I000701 10:00:00.000 0*34
constexpr FrameField layout[] = {
    {Kind, 1}, {Bib, 4}, {Channel, 2}, {Blank, 1}, {Time, 12}, {Blank, 1}, {Digit, 1}, {Checksum, 3}};

std::optional<TimingRecord> ImpulseOf(const FrameValues& frame)
{
    constexpr char channels[] = {TimingCode::Start, TimingCode::Finish, TimingCode::Inter1};
    if (!frame.bib) return {};
    if (frame.channel < 1 || frame.channel > std::ssize(channels)) return TimingRecord{.code = TimingCode::Empty};
    return TimingRecord{*frame.bib, -1, channels[frame.channel - 1], frame.time, frame.digit};
}

std::optional<TimingRecord> RecordOf(const FrameValues& frame)
{
    if (frame.kind == "I") return ImpulseOf(frame);
    if (frame.kind == "T" && frame.channel <= 9)
        return TimingRecord{-1, 2, TimingCode::Status, frame.channel, frame.digit};
    if (frame.channel != 0) return {};
    if (frame.kind == "H") return TimingRecord{.code = TimingCode::DeviceHour, .time = frame.time};
    if (frame.kind == "S") return TimingRecord{.code = TimingCode::ClockSet, .time = frame.time};
    if (frame.kind == "E") return TimingRecord{.run = 1, .code = TimingCode::Empty};
    return {};
}

constexpr FrameFormat format{layout, RecordOf, TimingRecord{.code = TimingCode::Rejected}};

// "hh:mm:ss"
std::string HourText(int milliseconds)
{
    constexpr int day = 24 * 3600;
    const int seconds = (milliseconds / 1000 % day + day) % day;
    const auto two = [](int number) { return std::string{char('0' + number / 10), char('0' + number % 10)}; };
    return two(seconds / 3600) + ':' + two(seconds / 60 % 60) + ':' + two(seconds % 60);
}

}

// The timing window knows the receiver by this brand and this model.
int driver::GetMarque(char* brand) { return Answer(brand, "Rendax Systemes SA"); }
int driver::GetModele(char* model) { return Answer(model, "IMHP870"); }
int driver::GetCode(char* code) { return Answer(code, "DATASPRINT"); }
int driver::GetCodex(char* codex) { return Answer(codex, "Rendax"); }
double driver::GetVersionDll() { return 2.17; }
int driver::GetMode() { return 0; }
int driver::GetModeFct() { return 2; }

int driver::GetConfig(char* rates, char* dataBits, char* parities, char* stopBits, char* flows)
{
    Answer(rates, "2400");
    Answer(dataBits, "8");
    return AnswerPlainLine(parities, stopBits, flows);
}

int driver::InitDll(const char*) { return BindProgram(); }

int driver::SetTrameDll(std::string& received, char* carry, TimingHost* host)
{
    return ReadFrames(format, received, carry, host);
}

std::int16_t driver::GetTrameReponseOK(char* answer) { return Answer(answer, "\x06"); }
std::int16_t driver::GetTrameReponseKO(char* answer) { return Answer(answer, "\x15"); }

int driver::GetSendData(const TimingRecord* record, char* command)
{
    const bool setsClock = record->code == 'S';
    return Answer(command, std::string{'\x1B', record->code} + (setsClock ? HourText(record->time) : "") + '\r');
}

// The printing chronometer. It is never answered.
#include "plugins/Answers.h"
#include "plugins/TextFrames.h"

namespace {

using enum FrameField::Meaning;

// TN 0007 01 10:00:00.000*7D
constexpr FrameField layout[] = {
    {Kind, 2}, {Blank, 1}, {Bib, 4}, {Blank, 1}, {Channel, 2}, {Blank, 1}, {Time, 12}, {Checksum, 3}};

char CodeOf(int channel)
{
    constexpr char channels[] = {TimingCode::Start, TimingCode::Start, TimingCode::Inter1, TimingCode::Inter2};
    return channel < std::ssize(channels) ? channels[channel] : TimingCode::Finish;
}

std::optional<TimingRecord> RecordOf(const FrameValues& frame)
{
    if (!frame.bib) return {};
    if (frame.kind == "TN") return TimingRecord{*frame.bib, -1, CodeOf(frame.channel), frame.time};
    if (frame.kind == "RR" && frame.channel == 0) return TimingRecord{*frame.bib, -1, TimingCode::BibTime, frame.time};
    return {};
}

constexpr FrameFormat format{layout, RecordOf, std::nullopt};

}

int driver::GetMarque(char* brand) { return Answer(brand, "Quorva"); }
int driver::GetModele(char* model) { return Answer(model, "Chrono imprimant"); }
int driver::GetCode(char* code) { return Answer(code, "QUORVA"); }
int driver::GetCodex(char* codex) { return Answer(codex, "Quorva"); }
double driver::GetVersionDll() { return 1.00; }
int driver::GetModeFct() { return 3; }

int driver::GetConfig(char* rates, char* dataBits, char* parities, char* stopBits, char* flows)
{
    Answer(rates, "9600|2400|38400|57600");
    Answer(dataBits, "8");
    return AnswerPlainLine(parities, stopBits, flows);
}

int driver::InitDll(const char*) { return BindProgram(); }

int driver::SetTrameDll(std::string& received, char* carry, TimingHost* host)
{
    return ReadFrames(format, received, carry, host);
}

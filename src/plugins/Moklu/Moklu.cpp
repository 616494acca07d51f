// The display board of 20 lines of 64 characters, as a line driver and as a matrix driver.
#include "plugins/Answers.h"
#include <algorithm>
#include <span>

namespace {

constexpr int nbLines = 20, nbColumns = 64;

bool Exists(const SerialLink* link, int line) { return link && line >= 1 && line <= nbLines; }

// Each board keeps its lines in its link. One that was never written holds zeros.
std::span<char> Cells(SerialLink& link, int line)
{
    link.memory.resize(nbLines * nbColumns);
    return std::span(link.memory).subspan((line - 1) * nbColumns, nbColumns);
}

bool WasWritten(SerialLink& link, int line) { return Cells(link, line).front() != '\0'; }

void Blank(SerialLink& link, int line) { std::ranges::fill(Cells(link, line), ' '); }

bool Place(SerialLink* link, int line, int column, std::string_view text)
{
    if (!Exists(link, line)) return false;
    if (!WasWritten(*link, line)) Blank(*link, line);
    const std::span<char> room = Cells(*link, line).subspan(std::clamp(column, 1, nbColumns + 1) - 1);
    const auto shown = [](unsigned char byte) { return char(byte < ' ' ? ' ' : byte); }; // ESC and ETX frame a line
    std::ranges::transform(text.substr(0, room.size()), room.begin(), shown);
    return true;
}

std::string FrameOf(SerialLink& link, int line)
{
    const std::span<char> cells = Cells(link, line);
    const std::string parts[] = {
        "\x1B",
        {char('@' + line)},
        "S00",
        WasWritten(link, line) ? std::string(cells.begin(), cells.end()) : std::string(nbColumns, ' '),
        "\x03",
    };
    std::string frame;
    for (const std::string& part : parts) frame += part;
    unsigned sum = 0;
    for (const unsigned char byte : frame) sum += byte;
    return frame + char(sum % 128);
}

// False when the link refuses.
bool Send(SerialLink* link, int line) { return !Exists(link, line) || link->Write(FrameOf(*link, line)); }

template <class Do> void ForEachLine(SerialLink* link, int first, int last, Do act)
{
    for (int line = std::max(first, 1); line <= std::max(last, 1) && Exists(link, line); ++line) act(line);
}

}

int driver::GetMarque(char* brand) { return Answer(brand, "Moklu"); }
int driver::GetModele(char* model) { return Answer(model, "Tableau 20 x 64"); }
int driver::GetCode(char* code) { return Answer(code, "MTAB"); }
double driver::GetVersionDll() { return 3.02; }
int driver::InitDll(const char*) { return 1; }

int driver::GetConfig(char* rates, char* dataBits, char* parities, char* stopBits, char* flows)
{
    Answer(rates, "19200|9600|1200|2400|4800");
    Answer(dataBits, "8|7");
    return AnswerPlainLine(parities, stopBits, flows);
}

// ---- As a line driver

std::int16_t driver::PreAffiche(SerialLink* link, std::string text, int line, int column)
{
    return Place(link, line, column, text) ? 0 : -1;
}

std::int16_t driver::Affiche(SerialLink* link, int line)
{
    if (line != -1) return Send(link, line) ? 0 : -1;
    bool isSent = true;
    ForEachLine(link, 1, nbLines, [&](int each) { isSent &= !WasWritten(*link, each) || Send(link, each); });
    return isSent ? 0 : -1;
}

std::int16_t driver::Efface(SerialLink* link, int line)
{
    if (Exists(link, line)) Blank(*link, line);
    return Send(link, line) ? 0 : -1;
}

// ---- As a matrix driver

void driver::SetMatrix(int, int, int) {}

void driver::SetText(SerialLink* link, int line, int column, const char* text)
{
    Place(link, std::max(line, 1), column, text);
}

void driver::Refresh(SerialLink* link, int first, int last)
{
    ForEachLine(link, first, last, [&](int line) { Send(link, line); });
}

void driver::Clear(SerialLink* link, int first, int last)
{
    ForEachLine(link, first, last, [&](int line) { Blank(*link, line); });
}

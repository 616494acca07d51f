#pragma once
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

/// All that the program and its device drivers share. A driver is a shared library, in Chrono/ or Tableau/, that defines
/// some of the functions below; the program finds them by name and calls them on the thread of its windows.
/// Texts are Windows-1252. A `char*` is a buffer of driverBufferSize bytes that the program owns and has zeroed.

constexpr std::size_t driverBufferSize = 1024;

/// The channel letters: what a TimingRecord tells.
namespace TimingCode {
constexpr char Start = 'H';
constexpr char Finish = 'F';
constexpr char Inter1 = 'N';
constexpr char Inter2 = 'M';
constexpr char Status = 'S';     // of a radio receiver; `time` is its signal level
constexpr char DeviceHour = 'W'; // what the device's clock shows
constexpr char ClockSet = 'K';   // the device's clock was set to `time`
constexpr char Empty = 'X';      // nothing but a frame to acknowledge
constexpr char Rejected = 'Z';   // a bad frame
constexpr char BibTime = 'A';
constexpr char BibTimeOfRun = 'C';
constexpr char ShownTime = 'T'; // for the board and the other computers only
constexpr char Penalty = 'P';   // `time` is its value, -2 cancels it; `extra` is the gate

// Long distance only
constexpr char BibEventD = 'D', BibEventE = 'E';
constexpr char BibInter = 'I';
constexpr std::string_view Operations = "*+-/"; // the time of a bib; with `extra` 1 or 2, `text` names the boat
}

/// One event of a timing device. Its receiver copies what it keeps.
struct TimingRecord {
    std::int32_t bib = -1;
    std::int32_t run = -1;
    char code = ' ';
    std::int32_t time = 0; // milliseconds, since midnight for a time of day
    std::int32_t extra = -1;
    const std::string* text = nullptr; // lives as long as the call

    bool operator==(const TimingRecord&) const = default;
};
static_assert(offsetof(TimingRecord, code) == 8 && offsetof(TimingRecord, extra) == 16);

class TimingHost; // the timing window on whose behalf a driver is called; it only hands it back

/// The way to a display board.
class SerialLink {
public:
    virtual ~SerialLink() = default;
    virtual bool Write(std::string_view bytes) = 0; // never waits; false when the bytes are refused

    std::string memory; // the driver's: what it keeps about this board between two calls
};

#pragma GCC visibility push(default)
namespace driver {
extern "C" {

// ---- What the program exports. InitDll finds them with dlsym(RTLD_DEFAULT, name).

std::int16_t SetInfoTrame(const TimingRecord* record, TimingHost* host);
std::int16_t SetTrameExe(const std::string* frame, std::int32_t accepted, TimingHost* host); // for the log
bool SendData(const char* text, TimingHost* host);                                           // on-line timing only

// ---- Every driver

int GetMarque(char* brand);
int GetModele(char* model);
int GetCode(char* code);
int GetConfig(char* rates, char* dataBits, char* parities, char* stopBits, char* flows); // "9600|2400", default first
double GetVersionDll();
int InitDll(const char* program); // optional for a board
void SetConfig(void* parent);     // optional: a settings window of its own, over this QWidget

// ---- Timing devices. The carry is a buffer in which a driver keeps an incomplete frame until the next call.

int GetCodex(char* codex);
int SetTrameDll(std::string& received, char* carry, TimingHost* host);

// Optional
int GetMode();     // 999: what is received goes to SetTrameDllBinary
int GetModeFct();  // 1, as without it: slalom and long distance; 2: on-line timing; 3: all
int GetProtocol(); // 1: the program opens the serial port
int SetTrameDllBinary(const char* bytes, int count, char* carry, int* carryLength, TimingHost* host);
void StartChrono(TimingHost* host);
void EndChrono();

// Optional; they answer 1 when they wrote something for the device
std::int16_t GetTrameReponseOK(char* answer);
std::int16_t GetTrameReponseKO(char* answer);
int GetSendData(const TimingRecord* record, char* command); // its `code` is the letter of a command, no TimingCode

// Optional: a start list for the device
void GetTrameDebutLstCompetitor(char* frame);
void GetTrameLstCompetitor(const std::string& bib, const std::string& name, const std::string& more, char* frame);
void GetTrameFinLstCompetitor(char* frame);

// ---- Display boards. Lines and columns count from 1.

void SetPathApp(const std::string& programFolder); // optional

// Line drivers answer 0, or -1 when they refuse
std::int16_t PreAffiche(SerialLink* link, std::string text, int line, int column); // places, and sends nothing
std::int16_t Affiche(SerialLink* link, int line);                                  // -1: every line that was written
std::int16_t Efface(SerialLink* link, int line);

// Matrix drivers
void SetMatrix(int lines, int columns, int option);
void SetText(SerialLink* link, int line, int column, const char* text);
void Refresh(SerialLink* link, int first, int last); // the only one that sends
void Clear(SerialLink* link, int first, int last);
void SetSocket(int transport, const char* address, int port); // optional; transport 0 is TCP
void SpecialCommands(const std::string& command);             // optional
}
}
#pragma GCC visibility pop

// A timing driver that is whatever its test says in the environment: Trial/Trial.so. Trial/Incomplete.so lacks GetCodex.
#include "plugins/Answers.h"
#include <cstdlib>
#include <cstring>
#include <dlfcn.h>

#define PROGRAM(name) reinterpret_cast<decltype(&driver::name)>(dlsym(RTLD_DEFAULT, #name))

static const char* Said(const char* name, const char* otherwise)
{
    const char* value = std::getenv(name);
    return value ? value : otherwise;
}

int driver::GetMarque(char* brand) { return Answer(brand, Said("TRIAL_BRAND", "Essai")); }
int driver::GetModele(char* model) { return Answer(model, Said("TRIAL_MODEL", "Mod\xE8le")); }
int driver::GetCode(char* code) { return Answer(code, Said("TRIAL_CODE", "TRIAL")); }
double driver::GetVersionDll() { return 0.5; }
int driver::InitDll(const char*) { return 1; }

int driver::GetConfig(char* rates, char* dataBits, char* parities, char* stopBits, char* flows)
{
    Answer(rates, "4800||9600");
    Answer(dataBits, "8");
    return AnswerPlainLine(parities, stopBits, flows);
}

// It sends the device back what it got, where the window lets it.
int driver::SetTrameDll(std::string& received, char*, TimingHost* host)
{
    PROGRAM(SendData)(received.c_str(), host);
    return PROGRAM(SetTrameExe)(&received, 1, host);
}

#ifndef WITHOUT_CODEX
static void Count(const char* name) { setenv(name, std::to_string(std::atoi(Said(name, "0")) + 1).c_str(), 1); }

int driver::GetCodex(char* codex) { return Answer(codex, "Essai"); }
int driver::GetMode() { return std::atoi(Said("TRIAL_MODE", "0")); }
int driver::GetModeFct() { return std::getenv("TRIAL_NO_TIME_BASE") ? 1 : 3; }
int driver::GetProtocol() { return std::atoi(Said("TRIAL_PROTOCOL", "1")); }
void driver::SetConfig(void*) { Count("TRIAL_CONFIGURED"); }
void driver::StartChrono(TimingHost*) { Count("TRIAL_STARTED"); }
void driver::EndChrono() { Count("TRIAL_ENDED"); }

// Each byte is a bib.
int driver::SetTrameDllBinary(const char* bytes, int count, char*, int*, TimingHost* host)
{
    for (int i = 0; i < count; ++i) {
        const TimingRecord record{.bib = bytes[i], .code = TimingCode::Finish};
        PROGRAM(SetInfoTrame)(&record, host);
    }
    return count;
}

int driver::GetSendData(const TimingRecord* record, char* command)
{
    command[std::strlen(command)] = record->code;
    return 1;
}
#endif

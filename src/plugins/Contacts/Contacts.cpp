// Contacts on the modem lines of a serial port. They send no frames: on-line timing watches the lines itself.
#include "plugins/Answers.h"

int driver::GetMarque(char* brand) { return Answer(brand, "Contacts"); }
int driver::GetModele(char* model) { return Answer(model, "Port s\xE9rie"); }
int driver::GetCode(char* code) { return Answer(code, "QUIB_CHRONO"); }
int driver::GetCodex(char* codex) { return Answer(codex, "Contacts"); }
double driver::GetVersionDll() { return 1.00; }
int driver::GetModeFct() { return 2; }

int driver::GetConfig(char* rates, char* dataBits, char* parities, char* stopBits, char* flows)
{
    Answer(rates, "9600");
    Answer(dataBits, "8");
    return AnswerPlainLine(parities, stopBits, flows);
}

int driver::InitDll(const char*) { return 1; }
int driver::SetTrameDll(std::string&, char*, TimingHost*) { return 0; }

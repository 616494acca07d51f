// The driver of a board that is reached over a network, and notes its calls in $TRIAL_CALLS: Trial/NetworkBoard.so.
#include "plugins/Answers.h"
#include <cstdlib>

static void Note(const std::string& call, std::initializer_list<int> numbers = {})
{
    const char* before = std::getenv("TRIAL_CALLS");
    std::string calls = (before ? before : "") + call;
    for (const int number : numbers) calls.append(" ").append(std::to_string(number));
    setenv("TRIAL_CALLS", (calls + ";").c_str(), 1);
}

int driver::GetMarque(char* brand) { return Answer(brand, "Moklu"); } // like the shipped one
int driver::GetModele(char* model) { return Answer(model, "Essai"); }
int driver::GetCode(char* code) { return Answer(code, "TRIAL"); }
int driver::GetConfig(char* rates, char*, char*, char*, char*) { return Answer(rates, "4800"); }
double driver::GetVersionDll() { return 0.5; }
int driver::InitDll(const char*) { return Note("InitDll"), 1; }
void driver::SetPathApp(const std::string& folder) { Note(folder.ends_with('/') ? "SetPathApp" : "?"); }
void driver::SetConfig(void*) { Note("SetConfig"); }

std::int16_t driver::PreAffiche(SerialLink*, std::string text, int, int) { return Note(text), 0; }
std::int16_t driver::Affiche(SerialLink* link, int line) { return Note("Affiche", {line, link->Write("x")}), 0; }
std::int16_t driver::Efface(SerialLink*, int) { return 0; }

void driver::SetMatrix(int lines, int columns, int option) { Note("SetMatrix", {lines, columns, option}); }
void driver::SetText(SerialLink*, int line, int column, const char* text) { Note(text, {line, column}); }
void driver::Refresh(SerialLink*, int first, int last) { Note("Refresh", {first, last}); }
void driver::Clear(SerialLink*, int first, int last) { Note("Clear", {first, last}); }
void driver::SetSocket(int transport, const char* address, int port) { Note(address, {transport, port}); }
void driver::SpecialCommands(const std::string& command) { Note(command); }

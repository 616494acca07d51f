// Stands in for a handheld's conduit library: Trial/Conduit.so. The letter of a text is its fifth character from the end.
#include "plugins/Answers.h"

int driver::GetSendData(const TimingRecord* record, char* command)
{
    std::string text;
    for (int value : {record->bib, record->run, record->time, record->extra}) text += std::to_string(value) + ',';
    return Answer(command, (text + record->code + ",00\x03").c_str());
}

// With TrialDriver.cpp, a timing device that takes a start list: Trial/StartList.so. Trial/EndlessList.so cannot close one.
#include "plugins/Answers.h"
#include <cstring>

void driver::GetTrameDebutLstCompetitor(char* frame) { Answer(frame, "<"); }

// A name of "*" fills the whole buffer, and does not end it.
void driver::GetTrameLstCompetitor(
    const std::string& bib, const std::string& name, const std::string& more, char* frame)
{
    if (name == "*") std::memset(frame, '*', 4096);
    else Answer(frame, (bib + ',' + name + more + ';').c_str());
}

#ifndef WITHOUT_CLOSING
void driver::GetTrameFinLstCompetitor(char* frame) { Answer(frame, ">"); }
#endif

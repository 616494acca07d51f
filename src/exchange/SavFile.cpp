#include "exchange/SavFile.h"

ProgressLog& CSavFile::Log(const QString& title)
{
    if (!log) log = OpenProgressLog(title);
    return *log;
}

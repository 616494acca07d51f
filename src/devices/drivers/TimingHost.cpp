#include "devices/drivers/TimingHost.h"
#include "core/Text1252.h"
#include <set>

static std::set<const TimingHost*> living;

TimingHost::TimingHost() { living.insert(this); }

TimingHost::~TimingHost() { living.erase(this); }

std::int16_t driver::SetInfoTrame(const TimingRecord* record, TimingHost* host)
{
    if (record && living.contains(host)) host->OnRecord(*record);
    return -1;
}

std::int16_t driver::SetTrameExe(const std::string* frame, std::int32_t accepted, TimingHost* host)
{
    if (frame && living.contains(host))
        host->OnLogLine((accepted == 1 ? "* " : "  ") + From1252(QByteArray::fromStdString(*frame)));
    return 0;
}

bool driver::SendData(const char* text, TimingHost* host)
{
    return text && living.contains(host) && host->OnSendData(text);
}

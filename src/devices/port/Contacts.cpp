#include "devices/port/Contacts.h"
#include "plugins/Driver.h"

std::string FiredChannels(
    ContactWiring wiring, const ModemLines& atRest, const ModemLines& before, const ModemLines& now)
{
    using namespace TimingCode;
    static constexpr char channels[2][4] = {{Start, Finish, Inter1, Inter2}, {Inter1, Inter2, Start, Finish}};
    std::string fired;
    for (const ModemLineName line : {Cts, Dsr, Dcd, Ring}) {
        const bool isFiring = (now[line].isOn == atRest[line].isOn) == wiring.firesOnReturn;
        // A pulse may be over already. Of RING, a built-in port counts only the end.
        const unsigned countsOfAPulse = line == Ring && now[line].isOn == before[line].isOn ? 1 : 2;
        const bool hasPulsed = now[line].changes - before[line].changes >= countsOfAPulse;
        if (hasPulsed || (isFiring && now[line] != before[line])) fired += channels[wiring.isSecondBox][line];
    }
    return fired;
}

#pragma once
#include "data/tables/SqlTable.h"
#include "devices/drivers/DllChrono.h"
#include "devices/port/PortChrono.h"
struct TimingPort;

/// Sends a start list to a timing device that keeps one, in the frames of its driver. The user is told whatever fails.
class StartListSender {
public:
    bool Open(const TimingPort& timing); // false without a device that takes one, or without its port

    /// The bibs and names, in the order of the rows; then the port is closed and the user told. Events go on meanwhile,
    /// but for the user's own.
    void Send(const CSqlTable& boats);

private:
    bool Write(const QByteArray& frame);

    CPortChrono port;
    std::optional<CDllChrono> device;
    decltype(driver::GetTrameDebutLstCompetitor)* opening = nullptr;
    decltype(driver::GetTrameLstCompetitor)* ofBoat = nullptr;
    decltype(driver::GetTrameFinLstCompetitor)* closing = nullptr;
};

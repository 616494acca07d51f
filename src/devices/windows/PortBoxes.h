#pragma once
#include "devices/drivers/DriverLibrary.h"
#include "ui/Window.h"

/// The six lists in which a dialog asks for a port, which may be typed too, and for its line.
struct PortBoxes {
    PortBoxes();
    Item Rows(); // with their captions
    void Offer(const LineChoices& choices);
    void ListPorts(const QString& taken); // those of this computer, but for the one of another device

    QComboBox port, rate, dataBits, stopBits, parity, flow;
};

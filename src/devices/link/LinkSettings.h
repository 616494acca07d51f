#pragma once
#include "devices/link/InfoTrameTCPIP.h"

/// How this computer takes part in the link between the computers of an event.
struct LinkSettings {
    QString server; // on the server's own computer, the loopback address
    int port = 0;
    QString ownName; // frames that carry it are dropped
    QString nameInFrames;
    FrameForm form = FrameForm::Plain;

    bool operator==(const LinkSettings&) const = default;
};

LinkSettings ReadLinkSettings(int defaultPort); // from the section Socket
FrameForm ReadFrameForm();

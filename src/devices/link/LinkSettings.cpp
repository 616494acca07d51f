#include "devices/link/LinkSettings.h"
#include "core/Profile.h"

FrameForm ReadFrameForm()
{
    return profile().Number("Socket", "Compatible", 1) == 2 ? FrameForm::Extended : FrameForm::Plain;
}

LinkSettings ReadLinkSettings(int defaultPort)
{
    const QString named = profile().Text("Socket", "NomSrv");
    const bool isHere = profile().Number("Socket", "Serveur") != 0 || named.isEmpty();
    // The two default names differ on purpose: two stations without a name would drop each other's frames.
    return {isHere ? "127.0.0.1" : named,
        profile().Number("Socket", "Port", defaultPort),
        profile().Text("Socket", "NomClt", "Client"),
        profile().Text("Socket", "NomClt", "Client1"),
        ReadFrameForm()};
}

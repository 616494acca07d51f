#include "data/OrpaDoc.h"
#include "core/Profile.h"

void COrpaDoc::LoadPortSettings()
{
    const TimingPort missing;
    const auto text = [](const char* key, const QString& missing) { return profile().Text("PORT1", key, missing); };
    timing = {profile().Number("PORT1", "UseChrono", missing.useChrono),
        text("Dll", missing.dll),
        text("Port", missing.port),
        text("Vitesse", missing.vitesse),
        text("Bits", missing.bits),
        text("Stop", missing.stop),
        text("Parite", missing.parite),
        text("Flux", missing.flux)};
}

bool COrpaDoc::SavePortSettings() const
{
    return profile().Write("PORT1",
        {{"UseChrono", timing.useChrono},
            {"Dll", timing.dll},
            {"Port", timing.port},
            {"Vitesse", timing.vitesse},
            {"Bits", timing.bits},
            {"Stop", timing.stop},
            {"Parite", timing.parite},
            {"Flux", timing.flux}});
}

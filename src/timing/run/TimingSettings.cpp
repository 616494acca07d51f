#include "timing/run/TimingSettings.h"
#include "core/Folders.h"
#include "core/Profile.h"

TimingSettings TimingSettings::FromProfile()
{
    const auto flag = [](const char* section, const char* key, int missing = 0) {
        return (profile().Number(section, key, missing) & 1) != 0;
    };
    return {.light = Light(std::min(profile().Number("CHRONO_ONLINE", "FEU") & 0xff, int(Light::WithBib))),
        .beeps = flag("CHRONO_ONLINE", "BEEP_IMPULSION"),
        .usesDeviceBibs = profile().Number("PORT1", "CHRONO_DOSSARD") != 0,
        .interIsFinish = profile().Number("CHRONO_ONLINE", "InterArrivee") == 1,
        .skiCross = flag("CHRONO_ONLINE", "SKICROSS"),
        .showsRunningTime = flag("CHRONO_ONLINE", "TEMPS_TOURNANT"),
        .runningTimeInSeconds = flag("CHRONO_ONLINE", "TEMPS_TOURNANT_SEC", 1),
        .addsFirstRun = flag("CHRONO_ONLINE", "CUMUL_TEMPS_TOURNANT"),
        .isClient = flag("Socket", "Client"),
        .takesPeerImpulses = flag("Socket", "LectureImpulsionBaseTemps"),
        .printsLines = flag("PORT1", "PRINTER_ONLINE"),
        .keepsBackup = flag("PORT1", "PRINTER_SOS"),
        .backupFolder = BackupFolder(),
        .waitingFolder = TemporaryFolder()};
}

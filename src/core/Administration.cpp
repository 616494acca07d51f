#include "core/Administration.h"
#include "core/Profile.h"

bool IsAdministrationCode(const QString& code)
{
    return code == profile().Text("Administration", "CodeAdministrateur", "JQ");
}

bool IsAdministrator() { return IsAdministrationCode(profile().Text("Administration", "Code", "-")); }

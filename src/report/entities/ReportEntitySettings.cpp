#include "report/entities/ReportEntitySettings.h"

CReportEntitySettings& EntitySettings()
{
    thread_local CReportEntitySettings settings;
    return settings;
}

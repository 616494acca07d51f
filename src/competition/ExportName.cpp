#include "competition/ExportName.h"
#include "core/Text.h"

QString ExportName(const CSqlRecord& competition)
{
    const CSqlField* date = competition.GetField("Date_debut");
    const QString day = date ? date->GetData().Format("%4Y%2M%2D_") : QString();
    const QString name = competition.GetString("Nom"); // it may have several lines
    return day + MakeValidFileName((name.isEmpty() ? competition.GetString("Numero") : name).simplified());
}

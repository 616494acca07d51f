#include "data/ExportName.h"
#include "core/Text.h"

QString ExportName(const CBase& base)
{
    if (base.GetIdEvenement() < 0) return {};
    const CSqlRecord& competition = *base.GetTableRecord("Evenement");
    const CSqlField* date = competition.GetField("Date_debut");
    const QString day = date ? date->GetData().Format("%4Y%2M%2D_") : QString();
    const QString name = competition.GetString("Nom"); // it may have several lines
    const int roundsBefore = base.driver.SelectInt(
        QString("Select Max(Code_qualif) From Resultat_Qualif Where Code_evenement = %1").arg(base.GetIdEvenement()));
    const QString round = roundsBefore < 1    ? ""
                          : roundsBefore == 1 ? " - Finale"
                                              : QString(" - Finale %1").arg(roundsBefore);
    return day + MakeValidFileName((name.isEmpty() ? competition.GetString("Numero") : name).simplified()) + round;
}

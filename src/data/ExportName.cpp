#include "data/ExportName.h"
#include "core/Text.h"
#include <QRegularExpression>

int GetNbRoundsBefore(const CBase& final)
{
    return final.driver.SelectInt(
        QString("Select Max(Code_qualif) From Resultat_Qualif Where Code_evenement = %1").arg(final.GetIdEvenement()));
}

static QString FinalName(const QString& name, int roundsBefore)
{
    static const QRegularExpression ofRoundBefore(" - Finale( \\d+)?$");
    if (roundsBefore < 1) return name;
    return QString(name).remove(ofRoundBefore) +
           (roundsBefore == 1 ? " - Finale" : QString(" - Finale %1").arg(roundsBefore));
}

static QString StoredName(const CBase& base) { return base.GetTableRecord("Evenement")->GetString("Nom"); }

QString FinalName(const CBase& base) { return FinalName(StoredName(base), GetNbRoundsBefore(base)); }

QString CompetitionName(const QString& name, int roundsBefore)
{
    return name.contains("final", Qt::CaseInsensitive) ? name : FinalName(name, roundsBefore);
}

QString CompetitionName(const CBase& base) { return CompetitionName(StoredName(base), GetNbRoundsBefore(base)); }

QString ExportName(const CBase& base)
{
    if (base.GetIdEvenement() < 0) return {};
    const CSqlRecord& competition = *base.GetTableRecord("Evenement");
    const CSqlField* date = competition.GetField("Date_debut");
    const QString day = date ? date->GetData().Format("%4Y%2M%2D_") : QString();
    const QString name = CompetitionName(base); // it may have several lines
    return day + MakeValidFileName((name.isEmpty() ? competition.GetString("Numero") : name).simplified());
}

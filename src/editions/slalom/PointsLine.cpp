#include "editions/slalom/PointsLine.h"
#include "results/Points.h"

QString RacePointsLine(const CSqlTableChrono& results)
{
    const int method = results.GetColumn("@POINT_COURSE") ? GetCalcMethod(results) : -1;
    if (method != 1 && method != 2) return {};

    const auto& [baseTime, classTimes, coefficient] = results.points;
    const QString ranked = "Bateaux Classés = " + QString::number(CountRowsWithTime(results)),
                  type = results.base->GetTableRecord("Evenement")->GetString("Code_type_competition");
    if (method == 1)
        return ranked + " , Code Compétition = " + type +
               " , Temps de base inter-catégorie = " + FormatPointsValue(baseTime) +
               " , Coefficient correcteur = " + FormatPointsValue(coefficient);
    return ranked + ", Compétition = " + type + ", TBK1H = " + FormatPointsValue(classTimes[CSqlTableChrono::K1H]) +
           ", TBC1 = " + FormatPointsValue(classTimes[CSqlTableChrono::C1]) +
           ", TBC2 = " + FormatPointsValue(classTimes[CSqlTableChrono::C2]) +
           ", TBK1D = " + FormatPointsValue(classTimes[CSqlTableChrono::K1D]) +
           ", Coeff. Correcteur = " + FormatPointsValue(coefficient);
}

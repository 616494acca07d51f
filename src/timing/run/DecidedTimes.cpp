#include "timing/run/DecidedTimes.h"

std::optional<QHash<QString, int>> ReadDecidedTimes(CSqlDriver& driver, int competition, int run)
{
    const auto stored = driver.SelectTable(
        QString("Select Code_coureur, Tps_chrono From Resultat_Manche Where Code_evenement = %1 And Code_manche = %2 "
                "And Modif_manuel Is Not Null And Tps_chrono <> 0")
            .arg(competition)
            .arg(run));
    if (!stored) return {};
    QHash<QString, int> times;
    for (int row = 0; row < stored->GetNbRows(); ++row)
        times.insert(stored->GetCell(row, 0), stored->GetCellInt(row, 1));
    return times;
}

#pragma once
#include "FullRace.h"
#include "timing/freestyle/JudgingSettings.h"

/// A freestyle that was ridden to its end by the boats of a full race: two runs a phase, of which the best counts, and one
/// in the final. Some boats tie, and some are absent from the first phase.
class FullFreestyle : public FullRace {
public:
    explicit FullFreestyle(const QList<int>& phases, int nbBoats = 80) : FullRace({"FRE", 0, 0, nbBoats})
    {
        driver.Execute("Update Type Set Methode_calcul = 2, A = 100 Where Code_type = 'N3' And Code_activite = 'FRE'");
        JudgingSettings settings;
        for (LevelRule rule : ProposeRules(base, settings)) {
            if (!phases.contains(rule.level)) continue;
            rule.qualified = 5 * std::max(int(phases.size() - phases.indexOf(rule.level)) - 1, 1);
            settings.rules.push_back(rule);
        }
        EXPECT_TRUE(SaveJudgingSettings(base, settings));
        for (int phase : phases) Ride(phase);
    }

    /// Of each phase, the runs of the boats that had a place in it, by bib; none for a boat that was absent.
    std::map<int, std::map<int, std::vector<double>>> scores;

private:
    void Ride(int phase)
    {
        base.currentRun = phase;
        CSqlTableChrono starters;
        starters.Load(base);
        Transaction transaction(driver);
        for (int row = 0; row < starters.GetNbRows(); ++row) {
            const int bib = starters.GetCellInt(row, "Dossard");
            std::vector<double>& runs = scores[phase][bib];
            for (int run = 1; run <= (phase == finalLevel ? 1 : 2) && (phase != firstLevel || bib % 13); ++run) {
                runs.push_back((bib - (bib % 10 == 2)) * (37 + 11 * run + phase) % 499 * 2.25);
                Insert("Resultat_Manche_Run",
                    {{"Code_evenement", 1},
                        {"Code_coureur", QString("B%1").arg(bib)},
                        {"Code_manche", phase},
                        {"Code_run", run},
                        {"Total_freestyle", runs.back()}});
            }
            driver.Execute(QString("Update Resultat_Manche Set %1 = %2 Where Code_coureur = 'B%3' And Code_manche = %4")
                    .arg(runs.empty() ? "Tps_chrono" : "Total_freestyle")
                    .arg(runs.empty() ? double(ChronoAbsent) : std::ranges::max(runs))
                    .arg(bib)
                    .arg(phase));
        }
        transaction.Commit();
    }
};

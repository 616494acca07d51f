#pragma once
#include "Fixture.h"
#include "Notices.h"
#include "results/SqlTableChrono.h"

/// A race of one competition in a new database:
///
///     Race race("SLA", "Nombre_de_manche = 2, Nombre_de_penalite = 3");
///     race.Add(12, "K1H", {{95310, "020"}, {ChronoAbsent}});
///     CSqlTableChrono results = race.Load();
class Race {
public:
    explicit Race(const QString& activity = "SLA", const QString& settings = {}) : base(database.driver)
    {
        Execute("Insert Into Evenement (Id, Code_activite) Values (1, '" + activity + "')");
        Execute("Insert Into Epreuve (Id, Id_evenement, Nombre_de_penalite) Values (1, 1, 0)");
        if (!settings.isEmpty()) Execute("Update Epreuve Set " + settings);
        base.ReloadCatalogue();
        EXPECT_TRUE(base.SelectEvenement(1));
    }

    struct Run {
        int raw;
        QString penalties = {};
    };
    void Add(int bib, const QString& category, const std::vector<Run>& runs = {})
    {
        Execute(QString("Insert Into Resultat (Code_evenement, Code_coureur, Dossard, Bateau, Code_categorie) "
                        "Values (1, 'B%1', %1, 'Boat %1', '%2')")
                    .arg(bib)
                    .arg(category));
        for (size_t i = 0; i < runs.size(); ++i)
            Execute(QString("Insert Into Resultat_Manche (Code_evenement, Code_coureur, Code_manche, Tps_chrono, "
                            "Penalite) Values (1, 'B%1', %2, %3, '%4')")
                        .arg(bib)
                        .arg(i + 1)
                        .arg(runs[i].raw)
                        .arg(runs[i].penalties));
    }

    CSqlTableChrono Load()
    {
        CSqlTableChrono results;
        results.Load(base);
        return results;
    }

    void Execute(const QString& statement) { ASSERT_TRUE(database.driver.Execute(statement)); }

    Database database;
    CBase base;
};

/// A column from top to bottom, as it reads: "1 2 2 4".
inline QString Column(const CSqlTable& table, const QString& column)
{
    QStringList cells;
    for (int row = 0; row < table.GetNbRows(); ++row) cells << table.GetCell(row, column);
    return cells.join(' ');
}

#pragma once
#include "Fixture.h"
#include "Notices.h"
#include "results/SqlTableChrono.h"

/// A race in a few words; the code of boat 12 is B12:
///
///     Race race("SLA", "Nombre_de_manche = 2, Nombre_de_penalite = 3");
///     race.Add(12, "K1H", {{95310, "020"}, {ChronoAbsent}});
///     CSqlTableChrono results = race.Load();
class Race : public Database {
public:
    explicit Race(const QString& activity = "SLA", const QString& settings = "Nombre_de_penalite = 0")
    {
        AddCompetition(activity);
        Execute("Update Epreuve Set " + settings);
    }

    struct Run {
        int raw;
        QString penalties = {};
    };
    void Add(int bib, const QString& category, const std::vector<Run>& runs = {})
    {
        const QString code = "B" + QString::number(bib);
        AddBoat(code, bib, category);
        for (size_t i = 0; i < runs.size(); ++i)
            AddRun(code, int(i) + 1, {{"Tps_chrono", runs[i].raw}, {"Penalite", runs[i].penalties}});
    }

    CSqlTableChrono Load()
    {
        CSqlTableChrono results;
        results.Load(base);
        return results;
    }

    void Execute(const QString& statement) { ASSERT_TRUE(driver.Execute(statement)); }
};

/// A column from top to bottom, as it reads: "1 2 2 4".
inline QString Column(const CSqlTable& table, const QString& column)
{
    QStringList cells;
    for (int row = 0; row < table.GetNbRows(); ++row) cells << table.GetCell(row, column);
    return cells.join(' ');
}

#pragma once
#include "competition/FinalRace.h"
#include "competition/Stored.h"
#include <gtest/gtest.h>

/// Five boats of two categories that have done two runs, of which a final can be made.
struct QualifyingRace : Database {
    using Database::Database;
    QString Stored(const QString& query) { return ::Stored(*this, query); }
    int Add(const char* total)
    {
        const int competition = AddCompetition("SLA", 2, 0);
        driver.Execute(QString("Update Epreuve Set Calcul_Total = '%1'").arg(total));
        // the first run, the second one, the bib
        for (const auto& [boat, first, second, bib, category] : {std::tuple("A", 60000, 70000, 3, "K1H"),
                 {"B", 62000, 61000, 4, "K1H"},
                 {"C", 61000, 90000, 5, "K1H"},
                 {"D", -500, -500, 6, "K1H"},
                 {"E", 80000, 80000, 1, "C1D"}}) {
            AddBoat(boat, bib, category);
            for (const auto& [run, time] : {std::pair(1, first), {2, second}})
                AddRun(boat, run, {{"Tps_chrono", time}, {"Tps", time}});
            Insert("Resultat_Equipe", {{"Code_evenement", competition}, {"Code_coureur", boat}, {"Numero", 1}});
            Insert("Resultat_Inter",
                {{"Code_evenement", competition}, {"Code_coureur", boat}, {"Code_manche", 1}, {"Code_inter", 1}});
        }
        return competition;
    }
    void Qualify(const char* counts) // "C1D 0, K1H 2"
    {
        LoadQualifiedCounts(base, toFinal);
        CSqlTable& table = *base.GetTable("Epreuve_Manche_Categorie_Qualifie");
        for (const QString& one : QString(counts).split(", "))
            table.SetCellInt(table.FindRowText(table.GetColumnIndex("Code_categorie"), one.section(' ', 0, 0)),
                "Nombre_qualifie",
                one.section(' ', 1).toInt());
        EXPECT_TRUE(SaveQualifiedCounts(base, toFinal));
    }
};

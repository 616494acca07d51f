#include "competition/Deletion.h"
#include "data/values/SqlText.h"
#include "results/BoatUpdates.h"
#include "results/TimedBibs.h"
#include <algorithm>

// The column by which the rows of a table belong to a competition; empty for a table that has none.
static QString CompetitionKey(const CSqlTable& table)
{
    for (const char* key : {"Code_evenement", "Id_evenement"})
        if (table.GetColumn(key)) return key;
    return {};
}

// The same for a race.
static QString RaceKey(const CSqlTable& table)
{
    if (table.GetName() == "Epreuve_Manche_Categorie") return "Id";
    return table.GetColumn("Code_epreuve") ? "Code_epreuve" : "";
}

static bool BelongsToBoats(const CSqlTable& table)
{
    return table.GetColumn("Code_evenement") && table.GetColumn("Code_coureur") &&
           table.GetName().startsWith("Resultat");
}

bool DeleteCompetition(CBase& base, int competition)
{
    const QString id = QString::number(competition);
    const QString races = "(Select Id From Epreuve Where Id_evenement = " + id + ")";
    Transaction transaction(base.driver);
    for (const auto& table : base.GetTables()) {
        const QString key = CompetitionKey(*table), raceKey = RaceKey(*table);
        if (table->GetName() == "Epreuve" || (key.isEmpty() && raceKey.isEmpty())) continue;
        const QString rows = key.isEmpty() ? raceKey + " In " + races : key + " = " + id;
        if (!base.driver.Execute("Delete From " + SqlName(table->GetName()) + " Where " + rows)) return false;
    }
    return base.driver.Execute("Delete From Epreuve Where Id_evenement = " + id) &&
           base.driver.Execute("Delete From Evenement Where Id = " + id) && transaction.Commit();
}

bool DeleteCompetitions(CBase& base, const std::vector<int>& competitions)
{
    Transaction transaction(base.driver);
    return std::ranges::all_of(competitions, [&](int competition) { return DeleteCompetition(base, competition); }) &&
           transaction.Commit();
}

// The rounds before a final: its last ranking also names the boats that are not in it.
static bool IsEarlierRound(const CSqlTable& table) { return table.GetName().endsWith("_Qualif"); }

static QString OfBoats(int competition, const QStringList& codes)
{
    QStringList list;
    for (const QString& code : codes) list << SqlText(code);
    return QString(" Where Code_evenement = %1 And Code_coureur In (").arg(competition) + list.join(",") + ")";
}

int CountTimed(CBase& base, int competition, const QStringList& codes, int run)
{
    const QString ofRun = run ? " And Code_manche = " + QString::number(run) : QString();
    return base.driver.SelectInt("Select Count(Distinct Code_coureur) From Resultat_Manche" +
                                 OfBoats(competition, codes) + " And Coalesce(Tps_chrono, 0) <> 0" + ofRun);
}

bool DeleteBoats(CBase& base, int competition, const QStringList& codes)
{
    if (codes.isEmpty()) return true;
    return ChangeBibs(base.driver, competition, [&] { // one that has shared its bib has it alone now
        return std::ranges::all_of(base.GetTables(), [&](const auto& table) {
            return !BelongsToBoats(*table) || IsEarlierRound(*table) ||
                   base.driver.Execute("Delete From " + SqlName(table->GetName()) + OfBoats(competition, codes));
        });
    });
}

bool RenameBoat(CBase& base, int competition, const QString& code, const QString& newCode)
{
    Transaction transaction(base.driver);
    for (const auto& table : base.GetTables())
        if (BelongsToBoats(*table) && !base.RenameCoureur(table->GetName(), competition, code, newCode)) return false;
    return transaction.Commit();
}

bool RenameBoats(CBase& base, int competition, const QMap<QString, QString>& codes)
{
    const QString ofCompetition = " Where Code_evenement = " + QString::number(competition), meanwhile = "~";
    Transaction transaction(base.driver);
    for (const auto& table : base.GetTables())
        for (const bool isFree : {false, true}) { // by now, even where another boat had it
            if (!BelongsToBoats(*table)) continue;
            BoatUpdates updates(base.driver, SqlName(table->GetName()), ofCompetition, {"Code_coureur"});
            for (const auto& [code, newCode] : codes.asKeyValueRange())
                if (!updates.Set(isFree ? meanwhile + code : code, {SqlText(isFree ? newCode : meanwhile + code)}))
                    return false;
            if (!updates.Finish()) return false;
        }
    return transaction.Commit();
}

bool DeleteRunResults(CBase& base, int competition)
{
    Transaction transaction(base.driver);
    for (const char* table : {"Resultat_Manche",
             "Resultat_Manche_Dit",
             "Resultat_Inter",
             "Resultat_Chrono",
             "Resultat_Chrono_Prise",
             "Resultat_Chrono_Saisie",
             "Resultat_Dossard",
             "Depart_Chrono",
             "Resultat_Manche_Run",
             "Resultat_manche_run_juges",
             "Resultat_manche_run_figure",
             "Resultat_Notation"})
        if (!base.driver.Execute(QString("Delete From %1 Where Code_evenement = %2").arg(table).arg(competition)))
            return false;
    return transaction.Commit();
}

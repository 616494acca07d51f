#include "competition/ChallengeRounds.h"
#include "competition/ChallengeBoats.h"
#include "data/values/SqlText.h"
#include "results/FreestyleHeats.h"
#include "results/KeyedRow.h"
#include "results/Progress.h"
#include "results/SaveResults.h"

// The condition that round a can be of this competition. A final may have the name and the date of its qualification.
static QString IsLike(const QString& competition)
{
    return QString(" a.Nom = %1.Nom And Coalesce(a.Nombre_de_manche, 0) = "
                   "(Select Coalesce(Max(Nombre_de_manche), 0) From Epreuve Where Id_evenement = %1.Id) ")
        .arg(competition);
}

void LoadRounds(CBase& base, int challenge, CSqlTable& rounds)
{
    base.driver.LoadTable(rounds,
        QString("Select * From Epreuve Where Id_evenement = %1 And Id > %2 Order By Date_epreuve, Id")
            .arg(challenge)
            .arg(base.GetFirstEpreuveId(challenge)));
    // An older version gave none; and after a backup was read elsewhere, another competition may have that number.
    const auto known = base.driver.SelectTable(
        QString("Select a.Id From Epreuve a, Evenement b Where a.Id_evenement = %1 And b.Id = a.Code_origine And")
            .arg(challenge) +
        IsLike("b"));
    for (int row = 0; row < rounds.GetNbRows(); ++row)
        if (!known || known->FindRowText(0, rounds.GetCell(row, "Id")) < 0) rounds.SetCellNull(row, "Code_origine");
}

// A round whose race has another number here, or is not here at all, is known by its name and its date.
bool HasRound(CBase& base, int challenge, int competition)
{
    return base.driver.SelectInt(QString("Select Count(*) From Epreuve a, Evenement b Where a.Id_evenement = %1 And "
                                         "b.Id = %2 And (a.Code_origine = '%2' Or (a.Date_epreuve = b.Date_debut And "
                                         "Not Exists (Select * From Evenement c Where c.Id = a.Code_origine And %3))) "
                                         "And %4")
            .arg(challenge)
            .arg(competition)
            .arg(IsLike("c"), IsLike("b")));
}

// Two races of one day may share their name, but not most of their times.
static bool HasSameTimes(CBase& base, const QString& competition, int other)
{
    const QString timed =
        "Select Count(*) From Resultat_Manche a Where Tps_chrono > 0 And Code_evenement = " + QString::number(other);
    const int nbSame = base.driver.SelectInt(
        timed + " And Exists (Select * From Resultat_Manche b Where b.Code_evenement = " + competition +
        " And b.Code_coureur = a.Code_coureur And b.Code_manche = a.Code_manche "
        "And b.Tps_chrono = a.Tps_chrono)");
    return 2 * nbSame > base.driver.SelectInt(timed);
}

QString FindCopiedRound(CBase& base, int challenge, int competition)
{
    const auto alike = base.driver.SelectTable(
        QString("Select b.Id From Epreuve a, Evenement b, Evenement c Where a.Id_evenement = %1 And b.Id = "
                "a.Code_origine And c.Id = %2 And b.Id <> c.Id And b.Nom = c.Nom And b.Date_debut = c.Date_debut And")
            .arg(challenge)
            .arg(competition) +
        IsLike("b"));
    for (int row = 0; alike && row < alike->GetNbRows(); ++row)
        if (HasSameTimes(base, alike->GetCell(row, 0), competition)) return alike->GetCell(row, 0);
    return {};
}

static QString GetSetting(CBase& base, int challenge, const QString& column)
{
    return base.driver.SelectString(
        QString("Select %1 From Epreuve Where Id = %2").arg(column).arg(base.GetFirstEpreuveId(challenge)));
}

bool AddRound(const CSqlTableChrono& results, int run, int challenge, const QString& comment)
{
    CBase& base = *results.base;
    CSqlTableChrono ranked = results;
    if (ranked.IsFreestyle() && run < 1) RankFreestyleOverall(ranked);
    const CSqlRecord& competition = *base.GetTableRecord("Evenement");
    CSqlTable round(*base.GetTable("Epreuve"));
    CSqlRecord& record = round.GetRecord();
    record.SetNull("Id");
    record.SetLong("Id_evenement", challenge);
    record.SetString("Nom", competition.GetString("Nom"));
    if (!competition.IsNull("Date_debut")) competition["Date_debut"]->CopyTo(record["Date_epreuve"].GetData());
    record.SetString("Code_origine", QString::number(base.GetIdEvenement()));
    record.SetString("Remarque", comment);
    Transaction transaction(base.driver);
    if (!base.driver.InsertRow(round)) return false;
    const int added = base.driver.GetLastInsertId();
    const bool givesPoints = GetSetting(base, challenge, "Reserve2") != "CMB";
    const auto codes = FindInChallenge(ranked, challenge);
    return codes && CopyResultsToChallenge(ranked, run, added, challenge, *codes, givesPoints) &&
           JoinSameBoats(base, challenge) && transaction.Commit();
}

QString DescribeEmptyRound(CBase& base, int challenge)
{
    static constexpr struct {
        const char *counts, *why;
    } sums[] = {{"PtsClt <> 0", "Elle n'a pas encore de classement, ou la grille du challenge n'a pas de points."},
        {"Tps > 0", "Elle n'a pas encore de temps."},
        {"Pts > -9999",
            "Une course ordinaire n'enregistre pas de points : choisissez « Addition des Temps » dans les paramètres "
            "(F3) pour additionner ses temps."}};
    const bool isCombined = GetSetting(base, challenge, "Reserve2") == "CMB",
               addsPoints = GetSetting(base, challenge, "Dossard_couleur_freestyle") == "1";
    const auto& [counts, why] = sums[isCombined + (isCombined && addsPoints)];
    const int nbCounted = base.driver.SelectInt(
        QString("Select Count(*) From Resultat_Manche Where Code_evenement = %1 And Code_manche = "
                "(Select Max(Id) From Epreuve Where Id_evenement = %1) And %2")
            .arg(challenge)
            .arg(counts));
    if (nbCounted > 0) return {};
    const bool lacksPenalties =
        base.nbGates > 0 &&
        base.driver.SelectInt("Select Count(*) * (Max(Trim(Coalesce(Penalite, ''))) = '') From Resultat_Manche "
                              "Where Tps_chrono > 0 And Code_evenement = " +
                              QString::number(base.GetIdEvenement())) > 0;
    return QString("Cette épreuve ne rapporte rien à personne.\n") +
           (lacksPenalties ? "Ses temps ne comptent pas encore : il leur manque les pénalités, même nulles."
                           : why + AdviseOnMissingRun(base)) +
           "\nEnsuite, supprimez-la (F8) et ajoutez-la de nouveau.";
}

static QSet<QString> GetBoats(CBase& base, int challenge, int round)
{
    const auto found = base.driver.SelectTable(
        QString("Select Code_coureur From Resultat_Manche Where Code_evenement = %1 And Code_manche = %2")
            .arg(challenge)
            .arg(round));
    QSet<QString> boats;
    for (int row = 0; found && row < found->GetNbRows(); ++row) boats << found->GetCell(row, 0);
    return boats;
}

// As they stand in the competition of which the round was made.
static void ReadRegistrations(
    CBase& base, int challenge, int round, const QSet<QString>& boats, KeyedRows& registrations)
{
    const int competition = base.driver.SelectInt(
        QString("Select b.Id From Epreuve a, Evenement b Where a.Id = %1 And "
                "(b.Id = a.Code_origine Or b.Date_debut = a.Date_epreuve) And %2 Order By b.Id = a.Code_origine Desc")
            .arg(round)
            .arg(IsLike("b")));
    const QString from = "Select * From Resultat Where Code_evenement = ";
    const auto registered = base.driver.SelectTable(from + QString::number(competition)),
               known = base.driver.SelectTable(
                   from + QString::number(challenge) + " And Code_coureur In (" + SqlTexts(boats.values()) + ")");
    if (!registered || !known) return;
    const std::vector<int> rows = FindInRace(*known, *registered);
    for (size_t boat = 0; boat < rows.size(); ++boat) {
        if (rows[boat] < 0) continue;
        QStringList values;
        for (const char* column : registrationColumns)
            values << registered->GetCellData(rows[boat], registered->GetColumnIndex(column))->GetSqlValue();
        registrations.Set(known->GetCell(int(boat), "Code_coureur"), values);
    }
}

// The boats for which this round was the latest are again what the one before it tells.
static bool TakeBackBoats(CBase& base, int challenge, int round)
{
    CSqlTable rounds(*base.GetTable("Epreuve"));
    LoadRounds(base, challenge, rounds);
    const auto idOf = [&](int row) { return rounds.GetCellInt(row, "Id"); };
    QSet<QString> boats = GetBoats(base, challenge, round);
    int row = rounds.GetNbRows();
    while (--row >= 0 && idOf(row) != round) boats -= GetBoats(base, challenge, idOf(row));
    KeyedRows registrations("Resultat", challenge, {registrationColumns.begin(), registrationColumns.end()});
    while (--row >= 0 && !boats.isEmpty()) {
        const QSet<QString> known = GetBoats(base, challenge, idOf(row)) & boats;
        if (!known.isEmpty()) ReadRegistrations(base, challenge, idOf(row), known, registrations);
        boats -= known;
    }
    return registrations.Write(base.driver);
}

bool RemoveRound(CBase& base, int challenge, int round)
{
    Transaction transaction(base.driver);
    return TakeBackBoats(base, challenge, round) &&
           base.driver.Execute(QString("Delete From Resultat_Manche Where Code_evenement = %1 And Code_manche = %2")
                   .arg(challenge)
                   .arg(round)) &&
           base.driver.Execute(
               QString("Delete From Epreuve Where Id = %1 And Id_evenement = %2").arg(round).arg(challenge)) &&
           transaction.Commit();
}

QString DescribeMissingPlaces(CBase& base, int challenge)
{
    const auto settings = base.driver.SelectTable(
        QString("Select Reserve1, Reserve2 From Epreuve Where Id = %1").arg(base.GetFirstEpreuveId(challenge)));
    const QString grid = settings ? settings->GetCell(0, 0) : QString();
    const bool isCombined = settings && settings->GetCell(0, 1) == "CMB"; // which needs none
    if (isCombined || grid.isEmpty() || base.LoadPlaceValeur(challenge)->GetNbRows() > 0) return {};
    return "La grille de points " + grid + " n'a pas de places : tous les bateaux auraient 0 point !";
}

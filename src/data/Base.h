#pragma once
#include "data/engines/SqlDriver.h"
#include <functional>
#include <QMap>

/// The competition database: its catalogue, with the reference tables loaded and the tables of the current competition and
/// race as far as they were asked for. The current competition is the current record of the table Evenement, the current
/// race that of Epreuve.
class CBase : public CSqlBase {
public:
    explicit CBase(CSqlDriver& driver) : driver(driver) {}
    CBase(const CBase& other) = default; // a private copy with its rows, on the same connection

    CSqlDriver& driver;
    int nbRuns = 2;
    int currentRun = 1;   // Code_manche: names of columns such as Tps1 end with it
    int currentInter = 0; // the point along the course that is timed, from 1; 0 or -1: none
    int nbGates = 20;
    int nbBoats = 1;             // boats of a team
    int currentFreestyleRun = 0; // within a heat level
    QString phaseLabel;          // of the heat level that was chosen, for the titles of reports

    static constexpr const char* currentSeason = "2009"; // Code_saison of what is made here

    // ---- Set-up

    void ReloadCatalogue(); // the tables that the database has now, with the reference rows; nothing else stays loaded
    void LoadReferenceTables();
    using Importer = std::function<bool(const QString& path)>;
    void CheckDatabaseVersion(const Importer& import); // brings an older database to the present version, or says so
    int GetBaseVersion();                              // -1 when it cannot be read
    static bool IsUpgradeFile(const QString& path);    // shipped for that: its statements are the program's own

    // ---- The current competition and race

    bool SelectEvenement(int competition);
    int LoadEpreuves(int competition = -1); // its races, the first becoming the current one, with runs and officials
    bool InitCurrentEvent();    // the same, with the numbers of runs, gates and boats; false: a part could not be read
    int GetIdEvenement() const; // -1: none
    int GetIdEpreuve() const;
    QString GetCodeActivite() const; // "SLA", "DES", "MER", "FRE"
    QString GetCodeEntite() const;
    QString GetIdDiscipline() const;
    int GetFirstEpreuveId(int competition); // 0: none
    int LoadRunCategories(int race, int run);
    int LoadEventTable(const QString& table, int competition = -1, const QString& clause = {});
    int LoadEventRaceTable(const QString& table, int competition, int race);
    int GetPresentationHeureReel(int competition);

    // ---- Copies

    int DuplicateEvenement(int competition, bool withResults); // the new competition; -1 when nothing was copied
    bool CopyResults(int source, int target);

    /// Copies the rows of one table that fulfil a condition to another or the same: the columns that both have, some of
    /// them with a new value.
    bool CopyRows(
        const QString& source, const QString& target, const QString& condition, const QMap<QString, int>& set);

    // ---- Labels and lists

    QString GetCategorieLibelle(const QString& code) const { return LabelOf("Categorie", code); }
    QString GetEmbarcationLibelle(const QString& code) const { return LabelOf("Embarcation", code); }
    QString GetAgeLibelle(const QString& code) const { return LabelOf("Age", code); }
    QString GetPagaieLabel(const QString& code);
    bool SelectType(const QString& activity, const QString& level, const QString& type);
    int LoadClubsOfComite(CSqlTable& clubs, const QString& committee);
    int LoadComitesOfRegion(CSqlTable& committees, const QString& region);
    static QString FormatCategoryLabelByMode(int mode, const QString& boat, const QString& age);
    QString FormatCategoryLabel(const QString& boat, const QString& age) const;

    // ---- People and boats

    bool SelectCoureur(int licence);
    bool SelectBateau(const QString& number, const QString& origin);
    int LoadBateauCoureurs(const QString& number, const QString& origin);
    bool SelectJuge(int licence, const QString& origin);
    bool SelectResultat(int competition, const QString& boat);
    int LoadResultatEquipe(int competition, const QString& boat);
    bool DeleteCoureurRows(const QString& table, int competition, const QString& boat);
    bool RenameCoureur(const QString& table, int competition, const QString& boat, const QString& newCode);
    int GetMaxExtNumber(int competition = -1); // of the boats registered by hand: EXT12

    QString GetOfficialName(const QString& function) const
    {
        return Lookup("Evenement_Intervenant", "Code_fonction", function, "Identite");
    }
    QString GetChiefJudgeName() const { return GetOfficialName("JUGEA"); }
    QString GetCourseDesignerName() const { return GetOfficialName("TRACEUR"); }
    QString GetOrganiserName() const { return GetOfficialName("ORGA"); }
    QString GetResponsableName() const { return GetOfficialName("RESP"); }
    QString GetTechnicalDelegateName() const { return GetOfficialName("DT"); }

    // ---- Parameters of a competition, in the loaded table Evenement_Parametre

    QString GetParam(const QString& code, const QString& missing = {}) const;
    int GetParamInt(const QString& code, int missing = 0) const;
    bool SetParam(const QString& code, const QString& value);
    bool SetParamInt(const QString& code, int value) { return SetParam(code, QString::number(value)); }
    bool SaveParametres(int competition, int race);

    // ---- Freestyle: heat levels are 32, 16, 8, 4, 2 and 1, the final

    int GetFreestyleTypeResultat(const QString& category, int level) const;
    int GetNextFreestyleLevel(const QString& category, int level) const;
    int GetFreestyleNbQualifies(const QString& category, int level) const;
    int GetFreestyleLevelRuns(const QString& category, int level) const;
    int GetFreestyleBoatsPerPool(const QString& category, int level) const;
    int GetFreestyleNbRuns(int level); // over all categories
    bool HasFreestyleResults(const QString& category, int level);

    // ---- Times, points and handicap

    static QString GetDeviationInter(const CSqlTable& ranked, int bib, int split, int time); // "+1.05" to the best
    static QString GetDeviationTime(const CSqlTable& ranked, int bib, int run, int time);    // run 0: the total
    static int ComputeHandicapBase(CSqlTable& table, int& best);
    CSqlTable* LoadPlaceValeur(int competition); // its grid: that of the current season, else of the latest

private:
    bool CopyRounds(int source, int target);
    bool UpgradeDatabase(const Importer& import);
    int LoadRows(const QString& table, const QString& clause);
    bool SelectRecord(const QString& table, const QString& clause);
    QString Lookup(const QString& table, const QString& key, const QString& value, const QString& column) const;
    QString LabelOf(const QString& table, const QString& code) const { return Lookup(table, "Code", code, "Libelle"); }
    int FreestyleValue(const QString& category, int level, const QString& column) const;
};

/// The program's own database, for windows; logic receives one as an argument.
extern CBase* theBase;

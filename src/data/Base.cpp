#include "data/Base.h"
#include "core/Number.h"
#include "data/Rounds.h"
#include "data/values/SqlText.h"

CBase* theBase = nullptr;

// ---- Set-up

void CBase::ReloadCatalogue()
{
    RemoveAllTables();
    driver.GetEngine().LoadCatalogue(*this);
    LoadReferenceTables();
}

void CBase::LoadReferenceTables()
{
    enum { Wide = 1, Titled = 2, Loaded = 4 };
    static const struct {
        const char* name;
        int setUp;
    } references[] = {
        {"Activite", Wide | Loaded},
        {"Entite", Wide | Loaded},
        {"Saison", Wide | Loaded},
        {"Embarcation", Wide | Titled | Loaded},
        {"Age", Titled | Loaded},
        {"Categorie", Wide | Loaded},
        {"Club", Wide | Titled},
        {"Nation", Titled | Loaded},
        {"Comite_reg", Wide | Titled | Loaded},
        {"Comite_dep", Wide | Titled | Loaded},
        {"Division", Wide | Titled | Loaded},
        {"Fonction", Wide | Titled},
        {"Niveau", Titled | Loaded},
        {"Type", Titled},
        {"Type_course", Titled},
        {"Grille_Point_Place", Wide | Titled},
        {"Liste_Bateaux_Validite", Loaded},
    };
    for (const auto& reference : references) {
        CSqlTable* table = GetTable(reference.name);
        if (!table) continue;
        if (reference.setUp & Wide) table->SetColumnWidth("Libelle", 20);
        if (reference.setUp & Titled) table->SetColumnTitle("Libelle", "Libellé");
        if (reference.setUp & Loaded) driver.ReloadTable(*table);
    }
    LoadRows("Fonction", "Order By Ordre");
    if (CSqlTable* types = GetTable("Type")) types->SetColumnTitle("Code_type", "Code");

    static const struct {
        const char *table, *column, *format;
    } formats[] = {
        {"Epreuve_Manche_Categorie", "Heure_depart", "[P59000]%ok0%2hh%2m"},
        {"Epreuve_Manche_Categorie", "Duree_inter_depart", "[P1000]%ok0%2mm%2s"},
        {"Depart_Chrono", "Heure", "[P10]%2hh%2mm%2ss%2f"},
        {"Resultat_Chrono", "Heure", "[P10]%2hh%2mm%2ss%2f"},
    };
    for (const auto& f : formats)
        if (CSqlTable* table = GetTable(f.table)) table->SetColumnFormat(f.column, f.format);
}

// ---- Small helpers

int CBase::LoadRows(const QString& table, const QString& clause)
{
    CSqlTable* loaded = GetTable(table);
    return loaded ? driver.LoadTable(*loaded, "Select * From " + table + " " + clause) : -1;
}

bool CBase::SelectRecord(const QString& table, const QString& clause)
{
    CSqlRecord* record = GetTableRecord(table);
    return record && driver.Select("Select * From " + table + " " + clause, *record);
}

QString CBase::Lookup(const QString& table, const QString& key, const QString& value, const QString& column) const
{
    const CSqlTable* rows = GetTable(table);
    const int row = rows ? rows->FindRowText(rows->GetColumnIndex(key), value) : -1;
    return row < 0 ? QString() : rows->GetCell(row, column);
}

static QString Equals(const char* column, int value) { return QString(" %1 = %2 ").arg(column).arg(value); }
static QString Equals(const char* column, const QString& value)
{
    return " " + QString(column) + " = " + SqlText(value) + " ";
}

// ---- The current competition and race

bool CBase::SelectEvenement(int competition)
{
    if (competition != GetIdEvenement()) currentRun = 1; // it was that of another race
    return SelectRecord("Evenement", "Where" + Equals("Id", competition));
}

int CBase::LoadEpreuves(int competition)
{
    if (competition == -1) competition = GetIdEvenement();
    CSqlTable* races = GetTable("Epreuve");
    if (!races) return 0;
    LoadRows("Epreuve", "Where" + Equals("Id_evenement", competition) + "Order By Id");
    if (races->GetNbRows() == 0) {
        races->GetRecord().SetNull();
        for (const char* name :
            {"Epreuve_Manche", "Epreuve_Manche_Categorie", "Epreuve_Freestyle", "Epreuve_Freestyle_Categorie"}) {
            if (CSqlTable* table = GetTable(name)) {
                table->GetRecord().SetNull();
                table->RemoveAllRows();
            }
        }
    } else {
        races->CopyRowToRecord(0);
        const int race = GetIdEpreuve();
        LoadRows("Epreuve_Manche", "Where" + Equals("Code_epreuve", race) + "Order By Code_manche");
        LoadRows("Epreuve_Manche_Categorie", "Where" + Equals("Id", race));
        if (GetCodeActivite() == "FRE") {
            if (LoadRows("Epreuve_Freestyle", "Where" + Equals("Id_evenement", competition)) > 0)
                GetTable("Epreuve_Freestyle")->CopyRowToRecord(0);
            LoadRows("Epreuve_Freestyle_Categorie", "Where" + Equals("Id_evenement", competition));
        }
        LoadRows("Epreuve_Manche_Categorie_Qualifie", "Where" + Equals("Code_epreuve", race));
    }
    LoadRows("Evenement_Intervenant", "Where" + Equals("Code_evenement", competition) + "Order By Numero");
    return races->GetNbRows();
}

bool CBase::InitCurrentEvent()
{
    const Reading reading(driver);
    LoadEpreuves();
    const CSqlTable* races = GetTable("Epreuve");
    const auto value = [&](const char* column, int missing) {
        return races && !races->IsCellNull(0, column) ? races->GetCellInt(0, column) : missing;
    };
    nbRuns = value("Nombre_de_manche", 2);
    nbGates = GetCodeActivite() == "SLA" ? value("Nombre_de_penalite", 20) : 0;
    nbBoats = value("Nombre_de_bateau", 1);
    return reading.IsWhole();
}

static int IdOf(const CSqlRecord* record) { return record && !record->IsNull("Id") ? record->GetLong("Id") : -1; }

static QString TextOf(const CSqlRecord* record, const char* column)
{
    return record ? record->GetString(column) : QString();
}

int CBase::GetIdEvenement() const { return IdOf(GetTableRecord("Evenement")); }
int CBase::GetIdEpreuve() const { return IdOf(GetTableRecord("Epreuve")); }
QString CBase::GetCodeActivite() const { return TextOf(GetTableRecord("Evenement"), "Code_activite"); }
QString CBase::GetCodeEntite() const { return TextOf(GetTableRecord("Evenement"), "Code_entite"); }

QString CBase::GetIdDiscipline() const
{
    const CSqlTable* races = GetTable("Epreuve");
    if (races && races->GetNbRows() > 0) return races->GetCell(0, "Id_discipline");
    return TextOf(GetTableRecord("Epreuve"), "Id_discipline");
}

int CBase::GetFirstEpreuveId(int competition)
{
    return driver.SelectInt("Select Min(Id) From Epreuve Where" + Equals("Id_evenement", competition));
}

int CBase::LoadRunCategories(int race, int run)
{
    return LoadRows("Epreuve_Manche_Categorie",
        "Where" + Equals("Id", race) + "And" + Equals("Code_manche", run) + "Order By Heure_depart");
}

int CBase::LoadEventTable(const QString& table, int competition, const QString& clause)
{
    if (competition == -1) competition = GetIdEvenement();
    return LoadRows(table, "Where" + Equals("Code_evenement", competition) + clause);
}

int CBase::LoadEventRaceTable(const QString& table, int competition, int race)
{
    const CSqlTable* loaded = GetTable(table);
    if (!loaded) return -1;
    QString clause = "Where" + Equals("Code_evenement", competition);
    if (race > 0) clause += "And" + Equals("Code_epreuve", race);
    for (const char* order : {"Code_manche", "Ordre"})
        if (loaded->GetColumn(order)) return LoadRows(table, clause + "Order By " + order);
    return LoadRows(table, clause);
}

int CBase::GetPresentationHeureReel(int competition)
{
    return driver.SelectInt(
        "Select Presentation_heure_reel From Epreuve Where" + Equals("Id", GetFirstEpreuveId(competition)));
}

// ---- Copies

bool CBase::CopyRows(
    const QString& source, const QString& target, const QString& condition, const QMap<QString, int>& set)
{
    const CSqlTable *from = GetTable(source), *to = GetTable(target);
    if (!from || !to) return false;
    QStringList columns, values;
    for (int c = 0; c < to->GetNbColumns(); ++c) {
        const QString column = to->GetColumnName(c);
        if (!set.contains(column) && !from->GetColumn(column)) continue;
        columns << SqlName(column);
        values << (set.contains(column) ? QString::number(set[column]) : columns.last());
    }
    return driver.Execute(QString("Insert Into %1 (%2) Select %3 From %4 Where %5")
            .arg(target, columns.join(", "), values.join(", "), source, condition));
}

// A race becomes one by rounds at its first start, and the rounds may have made it longer.
static void ForgetRounds(CSqlRecord& race, int nbGivenRuns)
{
    if (race.GetString("Id_discipline") != knockOutDiscipline) return;
    race.SetNull("Id_discipline");
    if (nbGivenRuns > 0) race.SetLong("Nombre_de_manche", nbGivenRuns);
}

int CBase::DuplicateEvenement(int competition, bool withResults)
{
    if (!GetTable("Evenement") || !GetTable("Epreuve")) return -1;
    CSqlRecord copy = *GetTableRecord("Evenement"), race = *GetTableRecord("Epreuve");
    const auto insert = [&](const char* table, CSqlRecord& record) {
        record.SetNull("Id");
        return driver.GetEngine().Insert(table, record) ? driver.GetLastInsertId() : -1;
    };

    Transaction transaction(driver);
    if (!driver.Select("Select * From Evenement Where" + Equals("Id", competition), copy)) return -1;
    const int target = insert("Evenement", copy);
    if (target < 0) return -1;
    for (const auto& [table, key] : {std::pair("Evenement_Intervenant", "Code_evenement"),
             {"Epreuve_Freestyle", "Id_evenement"},
             {"Epreuve_Freestyle_Categorie", "Id_evenement"}})
        if (!CopyRows(table, table, Equals(key, competition), {{key, target}})) return -1;

    if (const int first = GetFirstEpreuveId(competition)) {
        if (!driver.Select("Select * From Epreuve Where" + Equals("Id", first), race)) return -1;
        race.SetLong("Id_evenement", target);
        if (!withResults)
            ForgetRounds(
                race, driver.SelectInt("Select Count(*) From Epreuve_Manche Where" + Equals("Code_epreuve", first)));
        const int newRace = insert("Epreuve", race);
        if (newRace < 0) return -1;
        for (const auto& [table, key] : {std::pair("Epreuve_Manche", "Code_epreuve"),
                 {"Epreuve_Manche_Categorie", "Id"},
                 {"Epreuve_Manche_Categorie_Qualifie", "Code_epreuve"}})
            if (!CopyRows(table, table, Equals(key, first), {{key, newRace}})) return -1;
    }
    if (withResults && !CopyResults(competition, target)) return -1;
    const bool isChallenge = copy.GetString("Code_activite") == "CHA-CMB";
    if (withResults && isChallenge && !CopyRounds(competition, target)) return -1;
    if (!transaction.Commit()) return -1;
    SelectEvenement(target);
    LoadEpreuves(target);
    return target;
}

// The rounds of a challenge are its further races, whose Id its results name where others have a run.
bool CBase::CopyRounds(int source, int target)
{
    const auto rounds = driver.SelectTable("Select * From Epreuve Where" + Equals("Id_evenement", source) + "And Id >" +
                                           QString::number(GetFirstEpreuveId(source)) + " Order By Id");
    for (int row = 0; rounds && row < rounds->GetNbRows(); ++row) {
        rounds->CopyRowToRecord(row);
        CSqlRecord& round = rounds->GetRecord();
        const int old = round.GetLong("Id");
        round.SetNull("Id");
        round.SetLong("Id_evenement", target);
        if (!driver.GetEngine().Insert("Epreuve", round) ||
            !driver.Execute("Update Resultat_Manche Set" + Equals("Code_manche", driver.GetLastInsertId()) + "Where" +
                            Equals("Code_evenement", target) + "And" + Equals("Code_manche", old)))
            return false;
    }
    return rounds != nullptr;
}

bool CBase::CopyResults(int source, int target)
{
    Transaction transaction(driver);
    for (const char* table : {"Resultat",
             "Resultat_Manche",
             "Resultat_Manche_Dit",
             "Resultat_Qualif",
             "Resultat_Manche_Qualif",
             "Resultat_Equipe",
             "Resultat_Inter",
             "Resultat_Chrono",
             "Resultat_Chrono_Prise",
             "Resultat_Chrono_Saisie",
             "Resultat_Dossard",
             "Resultat_Manche_Run",
             "Resultat_manche_run_juges",
             "Resultat_manche_run_figure",
             "Resultat_Notation"})
        if (!CopyRows(table, table, Equals("Code_evenement", source), {{"Code_evenement", target}})) return false;
    return transaction.Commit();
}

// ---- Labels and lists

QString CBase::GetPagaieLabel(const QString& code)
{
    CSqlTable* levels = GetTable("Pagaie");
    if (!levels) return {};
    if (levels->GetNbRows() == 0) driver.ReloadTable(*levels);
    const int row = levels->FindRowText(levels->GetColumnIndex("Code"), code);
    if (row < 0 || levels->GetCellInt(row, "Valeur") < 1) return {};
    QString label = levels->GetCell(row, "Libelle").remove("Pagaie ");
    while (label.startsWith(' ')) label.remove(0, 1);
    return label;
}

bool CBase::SelectType(const QString& activity, const QString& level, const QString& type)
{
    return SelectRecord("Type",
        "Where" + Equals("Code_activite", activity) + "And" + Equals("Code_niveau", level) + "And" +
            Equals("Code_type", type));
}

int CBase::LoadClubsOfComite(CSqlTable& clubs, const QString& committee)
{
    return driver.LoadTable(
        clubs, "Select * From Club Where" + Equals("Code_comite_dep", committee) + "Order By Libelle");
}

int CBase::LoadComitesOfRegion(CSqlTable& committees, const QString& region)
{
    return driver.LoadTable(
        committees, "Select * From Comite_dep Where" + Equals("Code_comite_reg", region) + "Order By Libelle");
}

QString CBase::FormatCategoryLabelByMode(int mode, const QString& boat, const QString& age)
{
    return mode == 2 ? QString() : mode == 1 ? boat + age : boat;
}

QString CBase::FormatCategoryLabel(const QString& boat, const QString& age) const
{
    const CSqlRecord* competition = GetTableRecord("Evenement");
    return FormatCategoryLabelByMode(competition ? competition->GetLong("Type_categorie_course") : 0, boat, age);
}

// ---- People and boats

static QString BoatClause(int competition, const QString& boat)
{
    return "Where" + Equals("Code_evenement", competition) + "And" + Equals("Code_coureur", boat);
}

bool CBase::SelectCoureur(int licence) { return SelectRecord("Liste_Coureur", "Where" + Equals("Matric", licence)); }

bool CBase::SelectBateau(const QString& number, const QString& origin)
{
    return SelectRecord("Liste_Bateaux", "Where" + Equals("Numero", number) + "And" + Equals("Origine", origin));
}

int CBase::LoadBateauCoureurs(const QString& number, const QString& origin)
{
    CSqlTable* people = GetTable("Liste_Coureur");
    if (!people) return -1;
    return driver.LoadTable(*people,
        "Select a.* From Liste_Coureur a, Liste_Bateaux_Coureur b Where a.Matric = b.Matric And" +
            Equals("b.Numero", number) + "And" + Equals("b.Origine", origin) + "Order By b.Indice");
}

bool CBase::SelectJuge(int licence, const QString& origin)
{
    return SelectRecord("Liste_Juge", "Where" + Equals("Matric", licence) + "And" + Equals("Origine", origin));
}

bool CBase::SelectResultat(int competition, const QString& boat)
{
    return SelectRecord("Resultat", BoatClause(competition, boat));
}

int CBase::LoadResultatEquipe(int competition, const QString& boat)
{
    return LoadRows("Resultat_Equipe", BoatClause(competition, boat) + "Order By length(Numero), Numero");
}

bool CBase::DeleteCoureurRows(const QString& table, int competition, const QString& boat)
{
    return GetTable(table) && driver.Execute("Delete From " + table + " " + BoatClause(competition, boat));
}

bool CBase::RenameCoureur(const QString& table, int competition, const QString& boat, const QString& newCode)
{
    return GetTable(table) && driver.Execute("Update " + SqlName(table) + " Set" + Equals("Code_coureur", newCode) +
                                             BoatClause(competition, boat));
}

// Also of boats that are gone and left results, as those that a final did not take: the next one must not get them.
int CBase::GetMaxExtNumber(int competition)
{
    if (competition == -1) competition = GetIdEvenement();
    const QString external = "Where" + Equals("Code_evenement", competition) + "And Code_coureur Like 'EXT%'";
    return driver.SelectInt(
        "Select Max(Cast(substr(Code_coureur, 4) As signed)) From (Select Code_coureur From Resultat " + external +
        " Union Select Code_coureur From Resultat_Manche " + external +
        " Union Select Code_coureur From Resultat_Qualif " + external + ") boats");
}

// ---- Parameters

QString CBase::GetParam(const QString& code, const QString& missing) const
{
    const CSqlTable* parameters = GetTable("Evenement_Parametre");
    const int row = parameters ? parameters->FindRowText(parameters->GetColumnIndex("Code_param"), code) : -1;
    return row < 0 ? missing : parameters->GetCell(row, "Valeur");
}

int CBase::GetParamInt(const QString& code, int missing) const
{
    return LeadingInt(GetParam(code, QString::number(missing)));
}

bool CBase::SetParam(const QString& code, const QString& value)
{
    CSqlTable* parameters = GetTable("Evenement_Parametre");
    if (!parameters) return false;
    const int row = parameters->FindRowText(parameters->GetColumnIndex("Code_param"), code);
    if (row >= 0) return parameters->SetCellString(row, "Valeur", value);
    parameters->GetRecord().SetString("Code_param", code);
    parameters->GetRecord().SetString("Valeur", value);
    parameters->AddRow();
    return true;
}

bool CBase::SaveParametres(int competition, int race)
{
    CSqlTable* parameters = GetTable("Evenement_Parametre");
    if (!parameters) return false;
    Transaction transaction(driver);
    for (int row = 0; row < parameters->GetNbRows(); ++row) {
        parameters->SetCellInt(row, "Code_evenement", competition);
        parameters->SetCellInt(row, "Code_epreuve", race);
        parameters->SetCellInt(row, "Ordre", row + 1);
        if (!driver.FlushRow(*parameters, row)) return false;
    }
    return transaction.Commit();
}

// ---- Freestyle

int CBase::FreestyleValue(const QString& category, int level, const QString& column) const
{
    const CSqlTable* levels = GetTable("Epreuve_Freestyle_Categorie");
    for (int row = 0; levels && row < levels->GetNbRows(); ++row)
        if (levels->GetCellInt(row, "Code_manche") == level && levels->GetCell(row, "Code_categorie") == category)
            return levels->GetCellInt(row, column);
    return 0;
}

int CBase::GetFreestyleTypeResultat(const QString& category, int level) const
{
    return FreestyleValue(category, level, "Type_resultat");
}

int CBase::GetNextFreestyleLevel(const QString& category, int level) const
{
    const CSqlTable* levels = GetTable("Epreuve_Freestyle_Categorie");
    int next = 0;
    for (int row = 0; levels && row < levels->GetNbRows(); ++row) {
        const int found = levels->GetCellInt(row, "Code_manche");
        if (found > level && (next == 0 || found < next) && levels->GetCell(row, "Code_categorie") == category)
            next = found;
    }
    return next;
}

int CBase::GetFreestyleNbQualifies(const QString& category, int level) const
{
    return FreestyleValue(category, level, "Nb_qualifies");
}

// The final takes the boats that the level before it qualifies, and lets them go out one by one where it is run so.
int CBase::GetFreestyleLevelRuns(const QString& category, int level) const
{
    if (level != 1) return FreestyleValue(category, level, "Nb_runs");
    if (GetFreestyleTypeResultat(category, 1) != 1) return 1;
    return GetFreestyleNbQualifies(category, GetNextFreestyleLevel(category, 1)) - 1;
}

int CBase::GetFreestyleBoatsPerPool(const QString& category, int level) const
{
    if (level != 1) return FreestyleValue(category, level, "Bateau_par_poule");
    return GetFreestyleNbQualifies(category, GetNextFreestyleLevel(category, 1));
}

int CBase::GetFreestyleNbRuns(int level)
{
    const auto select = [&](const char* value, int at, const char* condition = "") {
        return driver.SelectInt(QString("Select %1 From Epreuve_Freestyle_Categorie Where").arg(value) +
                                    Equals("Id_evenement", GetIdEvenement()) + "And" + Equals("Code_manche", at) +
                                    condition,
            -1);
    };
    if (level != 1) return select("Max(Nb_runs)", level);
    if (select("Count(*)", 1, "And Type_resultat != 0") < 1) return 1;
    int qualified = select("Max(Nb_qualifies)", 2);
    if (qualified < 0) qualified = select("Max(Nb_qualifies)", 32);
    return std::max(qualified - 1, 0);
}

// The total of a final may be typed without any run, and a file may have runs without notes.
bool CBase::HasFreestyleResults(const QString& category, int level)
{
    const auto has = [&](const QString& value, const QString& table) {
        return driver.SelectInt("Select Count(*) From Resultat r, " + table + " m Where" +
                                Equals("m.Code_evenement", GetIdEvenement()) +
                                "And r.Code_evenement = m.Code_evenement And r.Code_coureur = m.Code_coureur And" +
                                Equals("m.Code_manche", level) + "And" + Equals("r.Code_categorie", category) +
                                "And m." + value + " Is Not Null") > 0;
    };
    return has("Total_run_juge", "Resultat_manche_run_juges") || has("Total_freestyle", "Resultat_Manche_Run") ||
           (level == 1 && has("Total_freestyle", "Resultat_Manche"));
}

// ---- Times, points and handicap

// The gap to the best time of a column; the leader's is that to the second.
static QString Deviation(const CSqlTable& ranked, int bib, int column, int time)
{
    const int reference = ranked.GetNbRows() > 0 && ranked.GetCellInt(0, "Dossard") == bib ? 1 : 0;
    const int best = ranked.GetCellInt(reference, column);
    if (time <= 0 || best <= 0) return {};
    const int gap = std::abs(time - best);
    return (time < best ? "-" : "+") + QString::number(gap / 1000) + "." + Digits(gap % 1000 / 10, 2);
}

QString CBase::GetDeviationInter(const CSqlTable& ranked, int bib, int split, int time)
{
    int column = split == 1 ? ranked.GetColumnIndex("Tps_inter") : -1;
    if (column < 0) column = ranked.GetColumnIndex(QString("Tps_inter%1").arg(split));
    return Deviation(ranked, bib, column, time);
}

QString CBase::GetDeviationTime(const CSqlTable& ranked, int bib, int run, int time)
{
    return Deviation(ranked, bib, ranked.GetColumnIndex(run < 1 ? "Tps" : QString("Tps%1").arg(run)), time);
}

int CBase::ComputeHandicapBase(CSqlTable& table, int& best)
{
    const int tps = table.GetColumnIndex("Tps"), handicap = table.GetColumnIndex("Handicap"),
              base = table.GetColumnIndex("Base");
    int least = 0;
    best = -1;
    for (int row = 0; row < table.GetNbRows(); ++row) {
        const int time = table.GetCellInt(row, tps);
        const double divisor = table.GetCellDouble(row, handicap) + 100;
        int value = 0;
        if (time > 0 && !table.IsCellNull(row, handicap) && divisor > 0) value = int(time * 100.0 / divisor);
        table.SetCellInt(row, base, value);
        if (value > 0 && (least == 0 || value < least)) {
            least = value;
            best = row;
        }
    }
    return least;
}

CSqlTable* CBase::LoadPlaceValeur(int competition)
{
    CSqlTable* points = GetTable("Place_Valeur");
    if (!points) return nullptr;
    // A race names only the code of its grid, which an older database may hold several times.
    driver.LoadTable(*points,
        "Select a.* From Place_Valeur a, Epreuve b Where" + Equals("b.Id", GetFirstEpreuveId(competition)) +
            "And a.Code_grille = b.Reserve1 Order By a.Code_saison = " + SqlText(currentSeason) +
            " Desc, a.Code_saison Desc, a.Code_activite, a.Code_entite, a.Place");
    const auto grids = points->GroupBy(points->ParseColumnList("Code_saison,Code_activite,Code_entite"));
    if (grids.size() > 1) points->SetNbRows(grids[1].first);
    return points;
}

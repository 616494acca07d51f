#include "core/Number.h"
#include "core/Profile.h"
#include "core/Text.h"
#include "exchange/FileValues.h"
#include "exchange/Sections.h"
#include <QRegularExpression>
#include <QSet>

// ---- Lists that fill one table

namespace {

struct List {
    const char* table;
    const char* columns;           // what the fields are; none: the columns of the table, in their order
    int least;                     // a line with fewer fields is rejected; 0: any will do
    const char* rejected;          // what the user is told then
    const char* progress;          // "%2" is the file
    const char* deletions;         // what makes room for the list; "%1" is its origin
    const char* removal = nullptr; // the first line of progress of a long list, which counts its own lines
};

constexpr List judges{"Liste_Juge",
    "Matric;Nom;Prenom;Flag_regional;Flag_inter_regional;Flag_national;Flag_international",
    7,
    "Ligne [Juge] incorrecte à la ligne %-d",
    "Lecture Fichier Juges (%1) : %2",
    "Delete From Liste_Juge Where Origine = '%1'",
    "Suppression des Juges (%1) ..."};
constexpr List licensees{"Liste_Coureur",
    "Matric;Nom;Prenom;Sexe;Naissance;Club;Numero_club;Comite_dept;Numero_comite_dept;Comite_reg;Numero_comite_reg;"
    "Etat;"
    "Pagaie_EVI;Pagaie_MER;Pagaie_ECA;Etat_certificat_APS;Etat_certificat_CK",
    11,
    "Licenciés incorrects à la ligne %-d",
    "Lecture Fichier Licenciés %2",
    // Whom only a boat names stays, without a licence.
    "Delete From Liste_Coureur Where Matric Not In (Select Matric From Liste_Bateaux_Coureur Where Matric Is Not Null);"
    "Update Liste_Coureur Set Origine = (Select Min(b.Origine) From Liste_Bateaux_Coureur b Where b.Matric = "
    "Liste_Coureur.Matric), Etat = Null, Pagaie_EVI = Null, Pagaie_MER = Null, Pagaie_ECA = Null, "
    "Date_certificat_CK = Null, Date_certificat_APS = Null, Etat_certificat_CK = Null, Etat_certificat_APS = Null;"
    "Delete From Club;Delete From Comite_dep;Delete From Comite_reg",
    "Suppression des licenciés, des clubs, des comités ..."};
constexpr List coefficients{"Calcul_Coefficient",
    "Code_activite;Code_embarcation;CI;Mode_calcul",
    4,
    "Coefficients inter-catégorie incorrects à la ligne %-d",
    "Mise à jour des coefficients inter-catégorie...",
    "Delete From Calcul_Coefficient"};
constexpr List raceCodes{"Type",
    "Code_activite;Code_niveau;Code_type;Libelle;Methode_calcul;X;Z;Y;W;TB;T;V;A",
    13,
    "Code épreuve incorrect à la ligne %-d",
    "Mise à jour des codes épreuve ...",
    "Delete From Type"};
constexpr List freestyleSettings{"Freestyle_Parametre",
    "Fluidite_1;Fluidite_2;Fluidite_3;Fluidite_4;Fluidite_5;EntryMove_1;EntryMove_2;EntryMove_3;EntryMove_4;"
    "EntryMove_5;EntryMove_6",
    11,
    "PB paramètre Freestyle %-d",
    "Mise à jour des paramètres pour le Freestyle...",
    "Delete From Freestyle_Parametre"};
constexpr List freestyleFigures{"Freestyle_Figures",
    "",
    3,
    "PB figures Freestyle %-d",
    "Mise à jour des figures pour le Freestyle...",
    "Delete From Freestyle_Figures_Bonus;Delete From Freestyle_Figures"};
constexpr List freestyleBonus{"Freestyle_Bonus",
    "",
    3,
    "PB bonus Freestyle %-d",
    "Mise à jour des bonus pour le Freestyle...",
    "Delete From Freestyle_Figures_Bonus;Delete From Freestyle_Bonus"};
constexpr List freestyleFiguresBonus{"Freestyle_Figures_Bonus",
    "",
    2,
    "PB figures/bonus Freestyle %-d",
    "Mise à jour des figures/bonus pour le Freestyle...",
    "Delete From Freestyle_Figures_Bonus"};

bool ExecuteAll(CBase& base, const QString& statements)
{
    for (const QString& statement : statements.split(';', Qt::SkipEmptyParts))
        if (!base.driver.Execute(statement)) return false;
    return true;
}

// How many rows are written at once.
int GetBlock()
{
    const int block = profile().Number("Import", "Bloc", 100);
    return block < 1 ? 100 : block;
}

QString Filled(const char* text, const PceImport& file, const QString& origin)
{
    return QString(text).replace("%1", origin).replace("%2", file.fileName);
}

void CountLines(PceImport& file, const QString& progress, int count)
{
    file.SayInstead(progress + " Ligne " + QString::number(count));
}

bool HasKey(const CSqlTable& table)
{
    return std::none_of(
        table.keyColumns.begin(), table.keyColumns.end(), [&](int key) { return table.GetColumn(key)->IsNull(); });
}

// Takes the place of the rows that the deletions name, as soon as there is a valid line; nullopt when that failed, else
// the number of rows. It belongs into a transaction.
std::optional<int> ReadList(PceImport& file, const List& list, const QString& origin = {})
{
    const CSqlTable* stored = file.base.GetTable(list.table);
    if (!stored) return {};
    const auto rows = stored->CopyStructure();
    const auto fields = GetFields(*rows, list.columns);
    CSqlField* const originField = rows->GetColumn("Origine");
    const int block = GetBlock();
    const QString progress = Filled(list.progress, file, origin);
    int count = 0, line = 1;
    const auto tell = [&] { list.removal ? CountLines(file, progress, line) : file.Count(); };
    if (!progress.isEmpty()) file.Say(list.removal ? Filled(list.removal, file, origin) : progress);
    const auto write = [&] {
        if (rows->GetNbRows() == 0) return true;
        if (count == 0 && !ExecuteAll(file.base, QString(list.deletions).replace("%1", origin))) return false;
        count += rows->GetNbRows();
        const bool isWritten = file.base.driver.FlushAllRows(*rows);
        rows->RemoveAllRows();
        return isWritten;
    };
    for (; file.lines.ReadRow(); ++line) {
        const QStringList texts = file.Fields();
        rows->GetRecord().SetNull();
        SetFields(fields, texts);
        if (originField && !origin.isEmpty()) originField->SetString(origin);
        if (texts.size() < list.least || (list.least && !HasKey(*rows))) {
            file.Reject(list.rejected);
            continue;
        }
        rows->AddRow();
        if (rows->GetNbRows() < block) continue;
        if (!write()) return {};
        tell();
    }
    tell();
    return write() ? std::optional(count) : std::nullopt;
}

bool ReplaceList(PceImport& file, const List& list, const QString& origin = {})
{
    Transaction transaction(file.base.driver);
    return ReadList(file, list, origin) && transaction.Commit();
}

// ---- What follows from the lists of boats and licensees

// The clubs or committees that the licensees name.
struct Bodies {
    const char *progress, *table, *code, *label, *parentColumn, *parent;
};
constexpr Bodies clubs{
    "Mise à jour de la liste des clubs ", "Club", "Numero_club", "Club", "Code_comite_dep", "Numero_comite_dept"};
constexpr Bodies regions{
    "Mise à jour de la liste des comités régionaux ", "Comite_reg", "Numero_comite_reg", "Comite_reg", "", ""};
constexpr Bodies departments{"Mise à jour de la liste des comités départementaux ",
    "Comite_dep",
    "Numero_comite_dept",
    "Comite_dept",
    "Code_comite_reg",
    "Numero_comite_reg"};

bool Rebuild(PceImport& file, const Bodies& bodies)
{
    const auto& [progress, table, code, label, parentColumn, parent] = bodies;
    file.Say(progress);
    const bool hasParent = *parent;
    const QString named = QString("From Liste_Coureur Where %1 Is Not Null And %2 Is Not Null").arg(code, label);
    return ExecuteAll(file.base,
        QString("Delete From %1 Where Code In (Select %2 %3);"
                "Insert Into %1 (Code, Libelle, Officiel, Reserve%4) "
                "Select %2, Min(%5), 'O', ''%6 %3 Group By %2")
            .arg(table,
                code,
                named,
                hasParent ? QString(", ") + parentColumn : QString(),
                label,
                hasParent ? QString(", Min(%1)").arg(parent) : QString()));
}

bool RebuildCommittees(PceImport& file) { return Rebuild(file, regions) && Rebuild(file, departments); }

bool RebuildDivisions(PceImport& file)
{
    file.Say("Mise à jour de la liste des divisions ");
    return ExecuteAll(file.base,
        "Delete From Division Where Code In (Select Division From Liste_Bateaux);"
        "Insert Into Division (Code, Libelle, Officiel, Reserve) Select Distinct Division, Division, 'O', ' ' "
        "From Liste_Bateaux Where Division Is Not Null");
}

bool Normalise(PceImport& file)
{
    static constexpr struct {
        const char *table, *column, *longText, *shortText;
    } texts[] = {
        {"Liste_Coureur", "Club", "CANOE KAYAK", "CK"},
        {"Liste_Bateaux", "Club", "CANOE KAYAK", "CK"},
        {"Club", "Libelle", "CANOE KAYAK", "CK"},
        {"Liste_Coureur", "Comite_dept", "COMITE DEPARTEMENTAL", "C.D."},
        {"Liste_Bateaux", "Comite_dept", "COMITE DEPARTEMENTAL", "C.D."},
        {"Comite_dep", "Libelle", "COMITE DEPARTEMENTAL", "C.D."},
        {"Liste_Coureur", "Comite_reg", "COMITE REGIONAL", "C.R."},
        {"Liste_Bateaux", "Comite_reg", "COMITE REGIONAL", "C.R."},
        {"Comite_reg", "Libelle", "COMITE REGIONAL", "C.R."},
    };
    QMap<QString, QStringList> changes, needs; // of a table: one pass through a long list changes all
    changes["Liste_Coureur"] << "Sexe = Case Sexe When 'H' Then 'M' When 'D' Then 'F' Else Sexe End";
    needs["Liste_Coureur"] << "Sexe In ('H', 'D')";
    for (const auto& [table, column, longText, shortText] : texts) {
        changes[table] << QString("%1 = replace(%1, '%2', '%3')").arg(column, longText, shortText);
        needs[table] << QString("%1 Like '%%2%'").arg(column, longText);
    }
    QString statements;
    for (const auto& [table, ofTable] : changes.asKeyValueRange())
        statements += "Update " + table + " Set " + ofTable.join(", ") + " Where " + needs[table].join(" Or ") + ";";
    return ExecuteAll(file.base, statements);
}

}

bool ReadJudges(PceImport& file, const QString& origin)
{
    if (!ReplaceList(file, judges, origin)) return false;
    file.Say("Traitement de la liste des Juges (" + origin + ") ");
    return true;
}

bool ReadCoefficients(PceImport& file) { return ReplaceList(file, coefficients); }
bool ReadRaceCodes(PceImport& file) { return ReplaceList(file, raceCodes); }
bool ReadFreestyleSettings(PceImport& file) { return ReplaceList(file, freestyleSettings); }
bool ReadFreestyleFigures(PceImport& file) { return ReplaceList(file, freestyleFigures); }
bool ReadFreestyleBonus(PceImport& file) { return ReplaceList(file, freestyleBonus); }
bool ReadFreestyleFiguresBonus(PceImport& file) { return ReplaceList(file, freestyleFiguresBonus); }

bool ReadLicensees(PceImport& file)
{
    Transaction transaction(file.base.driver);
    const auto count = ReadList(file, licensees, "ONDALI");
    return count && (*count == 0 || (Rebuild(file, clubs) && RebuildCommittees(file) && Normalise(file))) &&
           transaction.Commit();
}

// ---- Boats: each line is a boat with its crew, which goes to three tables

namespace {

class BoatList {
public:
    // What is replaced are the boats and people with these origins.
    BoatList(CBase& base, const QString& origin, const QString& replaced)
        : driver(base.driver),
          boats(NewTable(base, "Liste_Bateaux")),
          crews(NewTable(base, "Liste_Bateaux_Coureur")),
          people(NewTable(base, "Liste_Coureur")),
          storedPeople(*people->CopyStructure()),
          origin(origin)
    {
        const auto others = driver.SelectTable("Select Matric From Liste_Coureur Where Not " + replaced);
        for (int row = 0; others && row < others->GetNbRows(); ++row) knownPeople.insert(others->GetCellInt(row, 0));
        driver.LoadTable(storedPeople, "Select * From Liste_Coureur Where " + replaced);
        for (int row = 0, licence = people->GetColumnIndex("Matric"); row < storedPeople.GetNbRows(); ++row)
            storedRows[storedPeople.GetCellInt(row, licence)] = row;
    }

    static constexpr qsizetype boatFields = 11, memberFields = 5;

    // A boat without a complete member is left out.
    void Add(const QStringList& texts)
    {
        const qsizetype members = (texts.size() - boatFields) / memberFields;
        const QString line = texts.join(';');
        if (members == 0 || knownLines.contains(line)) return; // else its crew would be in it twice
        knownLines.insert(line);
        const QStringList boat = texts.mid(0, boatFields);
        if (const QString whole = boat.join(';'); !knownBoats.contains(whole)) {
            knownBoats.insert(whole);
            AddRow(*boats, boatColumns, boat);
        }
        for (qsizetype m = 0; m < members; ++m) {
            const QStringList member = texts.mid(boatFields + m * memberFields, memberFields);
            const int licence = LeadingInt(member[0]);
            AddRow(*crews, crewColumns, {boat[0], QString::number(licence), QString::number(m + 1)});
            if (knownPeople.contains(licence)) continue;
            knownPeople.insert(licence);
            AddRow(*people, personColumns, member + boat.mid(4, 6), storedRows.value(licence, -1));
        }
    }

    bool IsEmpty() const { return boats->GetNbRows() == 0; }
    bool Insert(PceImport& file)
    {
        file.Say("Etape 1/2");
        if (!driver.InsertAllRows(*boats)) return false;
        for (const char* line :
            {"Traitement des bateaux terminés", "Traitement de la liste des licenciés ", "Etape 1/4"})
            file.Say(line);
        file.SayInstead("Etape 3/4"); // the people were told apart while they were read
        if (!driver.FlushAllRows(*people)) return false;
        file.SayInstead("Etape 4/4");
        if (!driver.InsertAllRows(*crews)) return false;
        file.Say("Traitement des licenciés terminés");
        return true;
    }

private:
    using Columns = std::vector<CSqlField*>;

    // The file says nothing of licences, certificates and levels: whoever was known keeps them, and his origin.
    void AddRow(CSqlTable& table, const Columns& columns, const QStringList& texts, int storedRow = -1)
    {
        table.GetRecord().SetNull();
        columns.back()->SetString(origin);
        if (storedRow >= 0) storedPeople.CopyRowToRecord(storedRow, table.GetRecord());
        SetFields(columns, texts);
        table.AddRow();
    }

    CSqlDriver& driver;
    std::unique_ptr<CSqlTable> boats, crews, people;
    CSqlTable storedPeople;
    QHash<int, int> storedRows; // by licence
    const Columns
        boatColumns = GetFields(*boats,
            "Numero;Code_embarcation;Code_age;Division;Club;Numero_club;Comite_dept;Numero_comite_dept;Comite_reg;"
            "Numero_comite_reg;Classement;Origine"),
        crewColumns = GetFields(*crews, "Numero;Matric;Indice;Origine"),
        personColumns = GetFields(*people,
            "Matric;Nom;Prenom;Sexe;Naissance;Club;Numero_club;Comite_dept;Numero_comite_dept;Comite_reg;"
            "Numero_comite_reg;Origine");
    QString origin;
    QSet<QString> knownLines, knownBoats;
    QSet<int> knownPeople; // who is in the list of licensees keeps what it says
};

}

bool ReadBoats(PceImport& file, const QString& origin)
{
    CSqlDriver& driver = file.base.driver;
    const QString replaced = QString("Origine In ('%1'%2)").arg(origin, origin == "SLA" ? ", 'ONDALI'" : "");
    const QString progress = "Lecture Fichier Bateaux " + file.fileName;
    file.Say("Suppression des bateaux ");
    Transaction transaction(driver);
    BoatList list(file.base, origin, replaced);
    const int block = GetBlock();
    int line = 1;
    for (; file.lines.ReadRow(); ++line) {
        const QStringList texts = file.Fields();
        if (texts.size() < BoatList::boatFields || texts[0].isEmpty()) file.Reject("Bateaux incorrecte à la ligne %-d");
        else list.Add(texts);
        if (line % block == 0) CountLines(file, progress, line);
    }
    CountLines(file, progress, line);
    if (list.IsEmpty()) return true;

    file.Say("Traitement de la liste des bateaux ");
    for (const char* table : {"Liste_Bateaux_Coureur", "Liste_Bateaux"})
        if (!driver.Execute(QString("Delete From %1 Where %2").arg(table, replaced))) return false;
    // Nothing but the former list named them: who has a licence has a state.
    const QString forget =
        "Delete From Liste_Coureur Where Origine = '" + origin +
        "' And Etat Is Null And Matric Not In (Select Matric From Liste_Bateaux_Coureur Where Matric "
        "Is Not Null)";
    if (!list.Insert(file) || !driver.Execute(forget) || !Rebuild(file, clubs) || !RebuildDivisions(file) ||
        !RebuildCommittees(file))
        return false;
    file.Say("Enregistrement");
    return Normalise(file) && transaction.Commit();
}

// ---- Others

bool ReadValidity(PceImport& file)
{
    CSqlTable* validity = file.base.GetTable("Liste_Bateaux_Validite");
    if (!validity || !file.lines.ReadLine()) return true;
    const auto rows = validity->CopyStructure();
    rows->SetColumnFormat("Date_validite", "%4Y/%2M/%2D");
    rows->SetNbRows(1);
    rows->SetCell(0, "Date_validite", file.lines.Line());
    if (!IsNumber(file.lines.Line().left(4))) {
        file.Reject("Date de valeur incorrecte à la ligne %-d");
        return true;
    }
    Transaction transaction(file.base.driver);
    if (!file.base.driver.Execute("Delete From Liste_Bateaux_Validite") || !file.base.driver.InsertAllRows(*rows) ||
        !transaction.Commit())
        return false;
    file.base.driver.ReloadTable(*validity);
    return true;
}

// What the federation keeps, as opposed to the organiser's competitions and the state of the database.
static bool IsReferenceTable(const QString& name)
{
    static const QRegularExpression names(
        "^(Liste_.*|Freestyle_.*|Comite_.*|Activite|Entite|Saison|Origine|Niveau|Nation|Club|Division|Age|Embarcation|"
        "Categorie|Pagaie|Fonction|Type|Type_course|Calcul_Coefficient|Grille_Point_Place|Place_Valeur)$");
    return name.contains(names);
}

bool ReadTableRows(PceImport& file)
{
    const QByteArray name = file.lines.ReadRow() ? file.lines.Line().toUtf8() : QByteArray();
    if (!file.base.GetTable(name)) {
        file.Reject("*** Attention Table " + name + " ignorée ***");
        return false;
    }
    if (!file.isTrusted && !IsReferenceTable(name)) {
        while (file.lines.ReadRow()) file.hasSkipped = true;
        return true;
    }
    Transaction transaction(file.base.driver);
    return ReadList(file, {name, "", 0, "", "", ""}) && transaction.Commit();
}

bool NeedsTrust(const QString& text)
{
    LineReader lines;
    lines.SetText(text);
    while (lines.ReadHeader()) {
        const bool isSql = lines.Section().compare("sql", Qt::CaseInsensitive) == 0,
                   isCsv = lines.Section().compare("csv", Qt::CaseInsensitive) == 0;
        if (lines.ReadRow() && (isSql || (isCsv && !IsReferenceTable(lines.Line())))) return true;
        while (lines.ReadRow()) {}
    }
    return false;
}

#include "core/Number.h"
#include "core/Text.h"
#include "core/Version.h"
#include "data/values/SqlText.h"
#include "exchange/FileValues.h"
#include "exchange/SavFile.h"
#include "exchange/Sections.h"
#include "results/HeatLevels.h"
#include "results/KnockOut.h"
#include "results/StartOrder.h"
#include <span>

namespace {

// ---- The competition at work: what is set here becomes current once it is stored

class Competition {
public:
    explicit Competition(CBase& base) : base(base) {}

    CBase& base;
    const std::unique_ptr<CSqlTable> events = NewTable(base, "Evenement"), races = NewTable(base, "Epreuve"),
                                     freestyles = NewTable(base, "Epreuve_Freestyle");
    CSqlRecord &event = events->GetRecord(), &race = races->GetRecord(), &freestyle = freestyles->GetRecord();

    QString Activity() const { return event.GetString("Code_activite"); }
    bool IsSlalom() const { return Activity() == "SLA"; }
    bool IsFreestyle() const { return Activity() == "FRE"; }

    void Clear()
    {
        for (CSqlRecord* record : {&event, &race, &freestyle}) record->SetNull();
        event.SetLong("Type_penalite", 0);
        race.SetLong("Nombre_de_manche", 2);
        race.SetLong("Nombre_de_penalite", 20);
    }

    bool Insert()
    {
        if (!InsertOne(*events)) return false;
        race.SetLong("Id_evenement", event.GetLong("Id"));
        race.SetString("Sexe", "-");
        race.SetString("Nom", "-");
        race.SetString("Date_epreuve", event.IsNull("Date_debut") ? "01/01/1980" : event["Date_debut"]->Format());
        freestyle.SetLong("Id_evenement", event.GetLong("Id"));
        return InsertOne(*races) && (!IsFreestyle() || InsertOne(*freestyles));
    }

    bool Update()
    {
        return base.driver.UpdateRow(*events) && base.driver.UpdateRow(*races) &&
               (!IsFreestyle() || base.driver.UpdateRow(*freestyles));
    }

    void MakeCurrent()
    {
        for (const CSqlTable* table : {events.get(), races.get(), freestyles.get()})
            table->GetRecord().CopyValuesTo(*base.GetTableRecord(table->GetName()));
        base.nbRuns = race.GetLong("Nombre_de_manche");
    }

private:
    bool InsertOne(CSqlTable& table)
    {
        if (!base.driver.InsertRow(table)) return false;
        table.GetRecord().SetLong("Id", base.driver.GetLastInsertId());
        return true;
    }
};

// ---- Codes; the first one stands for everything else

struct Code {
    const char* text;
    int value;
};
constexpr Code categoryKinds[] = {{"EMB", 0}, {"EMB_AGE", 1}, {"AUTRE", 2}};
constexpr Code penaltyKinds[] = {{"GO", 0}, {"PP", 1}};
constexpr Code startLists[] = {{"ID", 0}, {"IN", 1}, {"AU", 2}};

int ValueOf(std::span<const Code> codes, const QString& text)
{
    const auto at = std::find_if(codes.begin(), codes.end(), [&](const Code& code) { return text == code.text; });
    return at == codes.end() ? codes[0].value : at->value;
}

QString TextOf(std::span<const Code> codes, int value)
{
    const auto at = std::find_if(codes.begin(), codes.end(), [&](const Code& code) { return value == code.value; });
    return at == codes.end() ? codes[0].text : at->text;
}

constexpr struct {
    const char *code, *format;
} precisions[] = {{"CSEC", "[P10]%s.%2f"}, {"MSEC", "[P10]%s.%2f"}, {"DSEC", "[P100]%s.%1f"}, {"SEC", "[P1000]%s"}};

QString PrecisionOf(const QString& format)
{
    if (format.contains("%1f")) return "DSEC";
    return format.isEmpty() || format.contains("%2f") ? "CSEC" : "SEC";
}

// The number of runs, gates or boats; a larger one is a mistake in the file.
int Held(const QString& text, int least = 0) { return std::clamp(LeadingInt(text), least, 99); }

// ---- Columns that belong together on one line

QStringList Names(const char* names) { return QString(names).split(' '); }

QStringList Numbered(const QString& name, int count)
{
    QStringList columns;
    for (int i = 1; i <= count; ++i) columns << name + QString::number(i);
    return columns;
}

const QStringList bibColours = Numbered("Dossard_couleur_", 5);
const QStringList bonus = Names(
    "Bonus_Organisateur Libelle_Bonus_Organisateur Bonus_Spectacle Libelle_Bonus_Spectacle Nombre_Figures_Retenues");
constexpr int mostJudges = 10;

void SetColumns(CSqlRecord& record, const QStringList& columns, const QString& line)
{
    const QStringList texts = SplitToArray(line, ';');
    for (qsizetype i = 0; i < std::min(columns.size(), texts.size()); ++i) record.SetString(columns[i], texts[i]);
}

QStringList GetColumns(const CSqlRecord& record, const QStringList& columns)
{
    QStringList texts;
    for (const QString& column : columns) texts << record.GetString(column);
    return texts;
}

// ---- Runs

/// The runs of a race with the start times of its categories.
struct Runs {
    explicit Runs(CBase& base) : base(base) {}

    // Four lines a run, five for freestyle. An empty line is no value; the next header ends the runs.
    void Read(LineReader& lines, int count, bool isFreestyle)
    {
        for (int run = 1; run <= count; ++run) {
            CSqlRecord& record = runs->GetRecord();
            int code = run;
            if (isFreestyle && lines.ReadLine() && LeadingInt(lines.Line())) code = LeadingInt(lines.Line());
            if (!lines.ReadLine() || lines.Line().isEmpty()) return;
            record.SetNull();
            record.SetLong("Code_manche", code);
            record.SetLong("type_liste_depart", ValueOf(startLists, lines.Line()));
            if (lines.ReadLine()) SetTime(record, "Heure_depart", ParseStartTime(lines.Line()));
            if (lines.ReadLine()) record["Duree_inter_depart"]->SetString(lines.Line(), "[P9000]%2m:%2s");
            runs->AddRow();
            if (lines.ReadLine()) ReadCategories(lines.Fields(), code);
        }
    }

    bool Insert(int race)
    {
        for (int row = 0; row < runs->GetNbRows(); ++row) runs->SetCellInt(row, "Code_epreuve", race);
        for (int row = 0; row < categories->GetNbRows(); ++row) categories->SetCellInt(row, "Id", race);
        return base.driver.InsertAllRows(*runs) && base.driver.InsertAllRows(*categories);
    }

private:
    void ReadCategories(const QStringList& fields, int run)
    {
        for (qsizetype i = 0; i + 2 < fields.size(); i += 3) {
            const int row = categories->GetNbRows();
            categories->SetNbRows(row + 1);
            categories->SetCell(row, "Code_critere", fields[i]);
            categories->SetCellInt(row, "Code_manche", run);
            categories->SetCell(row, "Heure_depart", fields[i + 1]);
            categories->SetCell(row, "Duree_inter_depart", fields[i + 2]);
            // An older database has these too.
            for (const auto& [column, value] : {std::pair("Inscrit", 0), {"Heure fin", -1}, {"Dossard", 1}})
                categories->SetCellInt(row, categories->GetColumnIndex(column), value);
        }
    }

    CBase& base;
    const std::unique_ptr<CSqlTable> runs = NewTable(base, "Epreuve_Manche"),
                                     categories = base.GetTable("Epreuve_Manche_Categorie")->CopyStructure();
};

void WriteRuns(LineWriter& lines, const CBase& base, bool isFreestyle)
{
    const CSqlTable &runs = *base.GetTable("Epreuve_Manche"), &categories = *base.GetTable("Epreuve_Manche_Categorie");
    // Freestyle has a run for each level that is held, others have them all.
    for (int row = 0; row < (isFreestyle ? runs.GetNbRows() : base.nbRuns); ++row) {
        const int code = row < runs.GetNbRows() ? runs.GetCellInt(row, "Code_manche") : row + 1;
        const auto own = categories.Select("Code_manche = " + QString::number(code));
        int first = 0; // to start
        for (int i = 1; i < own->GetNbRows(); ++i)
            if (own->GetCellInt(i, "Heure_depart") < own->GetCellInt(first, "Heure_depart")) first = i;
        const auto time = [&](const char* column, const char* format) {
            const int ofRun = runs.GetCellInt(row, column);
            return FormatChrono(ofRun ? ofRun : own->GetCellInt(first, column), format);
        };
        if (isFreestyle) lines.WriteValue(QString::number(code));
        lines.WriteValue(TextOf(startLists, runs.GetCellInt(row, "type_liste_depart")));
        lines.WriteValue(time("Heure_depart", "[P9000]%2hh%2m"));
        lines.WriteValue(time("Duree_inter_depart", "[P9000]%2m:%2s"));
        QStringList texts;
        for (int i = 0; i < own->GetNbRows(); ++i)
            for (const char* column : {"Code_critere", "Heure_depart", "Duree_inter_depart"})
                texts << own->GetCell(i, column);
        lines.WriteRow(texts);
    }
}

// ---- Heat levels of freestyle, a line each: the categories with their number of runs, boats a heat and so on

void ReadLevels(LineReader& lines, CSqlTable& categories, int competition)
{
    CSqlRecord& record = categories.GetRecord();
    for (const auto& [code, name, label] : heatLevels) {
        const qsizetype size = code == finalLevel ? 2 : 5;
        const QStringList fields = lines.ReadLine() ? lines.Fields() : QStringList();
        for (qsizetype i = 0; i + size <= fields.size(); i += size) {
            record.SetNull();
            record.SetLong("Id_evenement", competition);
            record.SetLong("Code_manche", code);
            record.SetString("Code", name);
            record.SetString("Libelle", label);
            record.SetString("Code_categorie", fields[i]);
            record.SetString("Nb_runs", fields[i + 1]);
            if (code != finalLevel) {
                record.SetString("Bateau_par_poule", fields[i + 2]);
                record.SetString("Nb_qualifies", fields[i + 3]);
            }
            record.SetLong("Type_resultat", fields[i + size - 1] == "1M" ? 0 : 1);
            categories.AddRow();
        }
    }
}

void WriteLevels(LineWriter& lines, const CBase& base)
{
    for (const auto& [code, name, label] : heatLevels) {
        const auto own = base.GetTable("Epreuve_Freestyle_Categorie")->Select("Code_manche = " + QString::number(code));
        QStringList texts;
        for (int row = 0; row < own->GetNbRows(); ++row) {
            texts << own->GetCell(row, "Code_categorie");
            for (const char* column : {"Nb_runs", "Bateau_par_poule", "Nb_qualifies"})
                if (code != finalLevel) texts << own->GetCell(row, column);
            texts << (own->GetCellInt(row, "Type_resultat") == 0 ? "1M" : code == finalLevel ? "MS" : "2M");
        }
        lines.WriteRow(texts);
    }
}

// ---- The header

const QStringList firstLines = Names("Code_activite Numero Nom Date_debut Date_fin Ville Riviere Departement Comite "
                                     "Code_niveau Code_type_competition");
const QStringList oldLines = Names(
    "Activite Numero Nom Date_debut Date_fin Ville Riviere Departement Comite Niveau Type_competition Organisateur "
    "Traceurs Juge_arbitre Responsable Delegue_technique");

void SetLabels(Competition& c, const QString& raceType)
{
    const auto value = [&](const char* column) { return SqlText(c.event.GetString(column)); };
    const QString activity = value("Code_activite");
    const auto set = [&](const char* column, const QString& query) {
        c.event.SetString(column, c.base.driver.SelectString("Select " + query));
    };
    set("Activite", "Code From Activite Where Code = " + activity);
    set("Niveau", "Libelle From Niveau Where Code = " + value("Code_niveau"));
    set("Type_competition",
        "Libelle From Type Where Code_activite = " + activity + " And Code_niveau = " + value("Code_niveau") +
            " And Code_type = " + value("Code_type_competition"));
    set("Type_course",
        "Libelle From Type_course Where Code_activite = " + activity + " And Code = " + SqlText(raceType));
}

bool StoreNew(PceImport& file, Competition& c, Runs* runs = nullptr)
{
    if (!file.Begin([&] { return c.Insert() && (!runs || runs->Insert(c.race.GetLong("Id"))); })) return false;
    c.MakeCurrent();
    file.created = c.event.GetLong("Id");
    file.registered.clear();
    return true;
}

}

bool ReadHeader(PceImport& file)
{
    Competition c(file.base);
    c.Clear();
    for (const QString& column : firstLines) c.event.SetString(column, file.ReadValue());
    c.event.SetString("Code_activite", c.Activity().toUpper());
    const QString raceType = file.ReadValue();
    c.event.SetString("Organisateur", file.ReadValue());
    if (c.IsSlalom()) {
        c.event.SetString("Traceurs", file.ReadValue());
        c.race.SetString("Calcul_Total", "M"); // the best run
    }
    c.event.SetString("Juge_arbitre", file.ReadValue());
    if (c.IsFreestyle()) {
        const int judges = std::clamp(LeadingInt(file.ReadValue()), 0, mostJudges);
        for (const char* column : {"Nb_juges_variete", "Nb_juges_technique"}) c.freestyle.SetLong(column, judges);
        SetColumns(c.freestyle, Numbered("Juge_variete_", judges), file.ReadValue());
        SetColumns(c.freestyle, Numbered("Juge_technique_", judges), file.ReadValue());
    }
    c.event.SetString("Responsable", file.ReadValue());
    c.event.SetString("Delegue_technique", file.ReadValue());
    if (!file.IsComplete()) return false;
    SetLabels(c, raceType);
    return StoreNew(file, c);
}

void WriteHeader(LineWriter& lines, CBase& base)
{
    const Competition c(base);
    // An older competition names its officials only in its own row.
    const auto official = [&](const char* function, const char* column) {
        const QString name = base.GetOfficialName(function);
        lines.WriteValue(name.isEmpty() ? c.event.GetString(column) : name);
    };
    lines.WriteHeader("version");
    lines.WriteValue("ONDALIS " + ProgramVersion());
    lines.WriteHeader("en-tete");
    for (const QString& column : firstLines) lines.WriteValue(c.event.GetString(column));
    lines.WriteValue(
        base.driver.SelectString("Select Code From Type_course Where Code_activite = " + SqlText(c.Activity()) +
                                 " And Libelle = " + SqlText(c.event.GetString("Type_course"))));
    official("ORGA", "Organisateur");
    if (c.IsSlalom()) official("TRACEUR", "Traceurs");
    official("JUGEA", "Juge_arbitre");
    if (c.IsFreestyle()) {
        const int judges = std::clamp(c.freestyle.GetLong("Nb_juges_variete"), 0, mostJudges);
        lines.WriteValue(QString::number(judges));
        lines.WriteRow(GetColumns(c.freestyle, Numbered("Juge_variete_", judges)));
        lines.WriteRow(GetColumns(c.freestyle, Numbered("Juge_technique_", judges)));
    }
    official("RESP", "Responsable");
    official("DT", "Delegue_technique");
}

bool ReadOldHeader(PceImport& file)
{
    Competition c(file.base);
    c.Clear();
    c.event.SetString("Code_activite", "SLA");
    for (const QString& column : oldLines) c.event.SetString(column, file.ReadValue());
    c.event.SetLong("Type_penalite", ValueOf(penaltyKinds, file.ReadValue()));
    c.race.SetLong("Nombre_de_penalite", Held(file.ReadValue()));
    c.race.SetLong("Nombre_de_manche", Held(file.ReadValue(), 1));
    c.event.SetString("Remarque", file.ReadValue());
    if (!file.IsComplete()) return false;
    Runs runs(file.base);
    runs.Read(file.lines, c.race.GetLong("Nombre_de_manche"), false);
    return StoreNew(file, c, &runs);
}

// ---- Settings, runs and heat levels

namespace {

void ReadRaceSettings(PceImport& file, Competition& c)
{
    c.event.SetLong("Type_categorie_course", ValueOf(categoryKinds, file.ReadValue()));
    if (c.IsSlalom()) {
        c.event.SetLong("Type_penalite", ValueOf(penaltyKinds, file.ReadValue()));
        c.race.SetLong("Nombre_de_penalite", Held(file.ReadValue()));
    } else {
        c.race.SetLong("Presentation_heure_reel", Held(file.ReadValue()));
        const QString code = file.ReadValue();
        for (const auto& precision : precisions)
            if (code == precision.code) c.race.SetString("Format_precision", precision.format);
    }
    c.race.SetLong("Nombre_de_manche", Held(file.ReadValue(), 1));
    c.race.SetLong("Nombre_de_bateau", Held(file.ReadValue(), 1));
}

void WriteRaceSettings(LineWriter& lines, const Competition& c)
{
    const auto write = [&](int number) { lines.WriteValue(QString::number(number)); };
    lines.WriteValue(TextOf(categoryKinds, c.event.GetLong("Type_categorie_course")));
    if (c.IsSlalom()) {
        lines.WriteValue(TextOf(penaltyKinds, c.event.GetLong("Type_penalite")));
        write(c.base.nbGates);
    } else {
        write(c.race.GetLong("Presentation_heure_reel"));
        lines.WriteValue(PrecisionOf(c.race.GetString("Format_precision")));
    }
    write(c.base.nbRuns);
    write(std::max(c.base.nbBoats, 1));
}

constexpr const char* colourFlag = "Dossard_couleur_freestyle";

void ReadFreestyle(PceImport& file, Competition& c, CSqlTable& judges)
{
    c.race.SetString(colourFlag, file.ReadValue());
    const QString colours = file.ReadValue(), points = file.ReadValue();
    if (c.race.GetLong(colourFlag) == 1) SetColumns(c.freestyle, bibColours, colours);
    if (points.count(';') >= bonus.size() - 1) SetColumns(c.freestyle, bonus, points);
    const QStringList names = SplitToArray(file.ReadValue(), ';').mid(0, 99);
    judges.SetNbRows(int(names.size()));
    for (int row = 0; row < judges.GetNbRows(); ++row) {
        judges.SetCellInt(row, "Code_evenement", c.event.GetLong("Id"));
        judges.SetCellInt(row, "Indice", row);
        judges.SetCellString(row, "Nom", names[row]);
    }
}

void WriteFreestyle(LineWriter& lines, const Competition& c)
{
    const bool isColoured = c.race.GetLong(colourFlag) == 1;
    lines.WriteValue(c.race.GetString(colourFlag));
    lines.WriteRow(isColoured ? GetColumns(c.freestyle, bibColours) : QStringList(bibColours.size(), QString()));
    lines.WriteRow(GetColumns(c.freestyle, bonus));
    const auto judges = c.base.driver.SelectTable("Select Nom From Epreuve_Juges Where Code_evenement = " +
                                                  QString::number(c.base.GetIdEvenement()) + " Order By Indice");
    QStringList names;
    for (int row = 0; judges && row < judges->GetNbRows(); ++row) names << judges->GetCell(row, 0);
    lines.WriteRow(names);
}

}

bool ReadSettings(PceImport& file)
{
    if (!file.HasCompetition()) return false;
    CBase& base = file.base;
    Competition c(base);
    const auto judges = NewTable(base, "Epreuve_Juges"), categories = NewTable(base, "Epreuve_Freestyle_Categorie");
    if (c.IsFreestyle()) ReadFreestyle(file, c, *judges);
    else ReadRaceSettings(file, c);
    c.event.SetString("Remarque", file.ReadValue());
    if (!file.IsComplete()) return false;

    int nbRuns = c.race.GetLong("Nombre_de_manche");
    if (c.IsFreestyle()) { // it does not say: they take five lines each, before those of the levels
        nbRuns = std::clamp((file.lines.CountLines() - int(std::size(heatLevels))) / 5, 0, 99);
        c.race.SetLong("Nombre_de_manche", std::max(nbRuns, 1));
    }
    Runs runs(base);
    runs.Read(file.lines, nbRuns, c.IsFreestyle());
    if (c.IsFreestyle()) ReadLevels(file.lines, *categories, c.event.GetLong("Id"));

    Transaction transaction(base.driver);
    if (!c.Update() || !runs.Insert(c.race.GetLong("Id")) || !base.driver.InsertAllRows(*judges) ||
        !base.driver.InsertAllRows(*categories) || !transaction.Commit())
        return false;
    c.MakeCurrent();
    return true;
}

void WriteSettings(LineWriter& lines, CBase& base)
{
    const Competition c(base);
    lines.WriteHeader("logiciel");
    if (c.IsFreestyle()) WriteFreestyle(lines, c);
    else WriteRaceSettings(lines, c);
    lines.WriteValue(c.event.GetString("Remarque"));
    WriteRuns(lines, base, c.IsFreestyle());
    if (c.IsFreestyle()) WriteLevels(lines, base);
}

bool RestoreStartSeconds(CBase& base)
{
    const auto restore = [&](const char* table, const char* race, const char* boats) {
        return base.driver.Execute(
            QString("Update %1 Set Heure_depart = coalesce((Select Case When Min(m.Heure_depart) - %1.Heure_depart "
                    "Between 0 And 59999 Then Min(m.Heure_depart) End From Resultat_Manche m, Resultat r "
                    "Where m.Code_evenement = %4 And m.Code_manche = %1.Code_manche And m.Heure_depart > 0 "
                    "And r.Code_evenement = %4 And r.Code_coureur = m.Code_coureur %3), Heure_depart) Where %2 = %5")
                .arg(table, race, boats)
                .arg(base.GetIdEvenement())
                .arg(base.GetIdEpreuve()));
    };
    return restore("Epreuve_Manche", "Code_epreuve", "") &&
           restore("Epreuve_Manche_Categorie", "Id", "And r.Code_categorie = Code_critere");
}

// ---- What the others have no field for

namespace {

// The order within a category is that of its boats here.
bool ReverseFinal(CBase& base)
{
    const QString ofRace = QString(" Where Code_evenement = %1").arg(base.GetIdEvenement());
    return base.driver.Execute(QString("Update Evenement Set Type_depart = %1 Where Id = %2")
                   .arg(reversedStart)
                   .arg(base.GetIdEvenement())) &&
           base.driver.Execute("Update Resultat Set OrdreEdition = 1000000 - (Select Rang From Resultat_Manche m" +
                               ofRace + " And m.Code_manche = 1 And m.Code_coureur = Resultat.Code_coureur)" + ofRace);
}

// The place of a boat in the draw of a freestyle, and how its tie was broken.
bool StoreHeat(CBase& base, const QStringList& fields)
{
    const auto number = [&](int field) {
        return fields.value(field).isEmpty() ? "Null" : QString::number(LeadingInt(fields[field]));
    };
    return base.driver.Execute(
        QString("Update Resultat_Manche Set Rang = %1, Clt_chrono = %2 Where Code_evenement = %3 "
                "And Code_manche = %4 And Code_coureur = ")
            .arg(number(2), number(4))
            .arg(base.GetIdEvenement())
            .arg(LeadingInt(fields.value(1))) +
        SqlText(fields.value(3)));
}

bool StoreQualified(CBase& base, const QStringList& fields)
{
    return base.driver.Execute(
        QString("Replace Into Epreuve_Manche_Categorie_Qualifie (Code_epreuve, Code_manche, Nombre_qualifie, "
                "Code_categorie) Values (%1, %2, %3, ")
            .arg(base.GetIdEpreuve())
            .arg(LeadingInt(fields.value(1)))
            .arg(LeadingInt(fields.value(2))) +
        SqlText(fields.value(3)) + ")");
}

// Tables without a section, whose rows stand here as in a backup: the rounds before a final, split times, and the notes of
// a freestyle, which the others round.
constexpr const char* wholeTables[] = {
    "Resultat_Qualif", "Resultat_Manche_Qualif", "Resultat_Inter", "Resultat_Notation"};

bool StoreWholeRow(CBase& base, const QStringList& fields)
{
    const auto* const name = std::ranges::find(wholeTables, fields.value(1));
    if (name == std::end(wholeTables)) return true;
    const auto table = NewTable(base, *name);
    if (!ReadBackupRow(fields.value(2), table->GetRecord())) return true;
    table->GetRecord().SetLong("Code_evenement", base.GetIdEvenement());
    return base.driver.FlushRow(*table);
}

bool StoreDetail(CBase& base, const QStringList& fields)
{
    const QString kind = fields.value(0), value = SqlText(fields.value(1)), more = SqlText(fields.value(3)),
                  run = QString(" = %1 And Code_manche = %2").arg(base.GetIdEpreuve()).arg(LeadingInt(fields.value(1))),
                  start = QString("Set Heure_depart = %1").arg(LeadingInt(fields.value(2)));
    if (kind == "total")
        return base.driver.Execute(
            "Update Epreuve Set Calcul_Total = " + value + " Where Id = " + QString::number(base.GetIdEpreuve()));
    if (kind == "finale") return ReverseFinal(base);
    if (kind == "tours") return MarkKnockOut(base, true);
    if (kind == "poule") return StoreHeat(base, fields);
    if (kind == "qualifies") return StoreQualified(base, fields);
    if (kind == "ligne") return StoreWholeRow(base, fields);
    if (kind == "manche")
        return base.driver.Execute(
            "Update Epreuve_Manche " + start + ", Combler_dossard = Nullif(" + more + ", '') Where Code_epreuve" + run);
    if (kind == "categorie")
        return base.driver.Execute(
            "Update Epreuve_Manche_Categorie " + start + " Where Id" + run + " And Code_critere = " + more);
    return true;
}

}

bool ReadDetails(PceImport& file)
{
    if (!file.HasCompetition()) return false;
    Transaction transaction(file.base.driver);
    while (file.lines.ReadRow())
        if (!StoreDetail(file.base, file.Fields())) return false;
    return transaction.Commit() && file.base.LoadEpreuves() > 0;
}

void WriteDetails(LineWriter& lines, CBase& base)
{
    lines.WriteHeader("complement");
    lines.WriteRow({"total", base.GetTableRecord("Epreuve")->GetString("Calcul_Total") == "M" ? "M" : "S"});
    if (HasReversedStart(base)) lines.WriteRow({"finale"});
    if (IsKnockOut(base)) lines.WriteRow({"tours"});
    for (const auto& [kind, name, number, text] :
        {std::tuple("manche", "Epreuve_Manche", "Heure_depart", "Combler_dossard"),
            {"categorie", "Epreuve_Manche_Categorie", "Heure_depart", "Code_critere"},
            {"qualifies", "Epreuve_Manche_Categorie_Qualifie", "Nombre_qualifie", "Code_categorie"}}) {
        const CSqlTable& table = *base.GetTable(name);
        for (int row = 0; row < table.GetNbRows(); ++row)
            lines.WriteRow({kind,
                table.GetCell(row, "Code_manche"),
                QString::number(table.GetCellInt(row, number)),
                table.GetCell(row, text)});
    }
    for (const char* name : wholeTables) {
        base.LoadEventTable(name);
        CSqlTable& table = *base.GetTable(name);
        for (int row = 0; row < table.GetNbRows(); ++row) {
            table.CopyRowToRecord(row);
            table.GetRecord().SetNull("Code_evenement"); // it has another number elsewhere
            lines.WriteRow({"ligne", name, BackupRow(table.GetRecord())});
        }
    }
    if (base.GetCodeActivite() != "FRE") return;
    const auto heats = base.driver.SelectTable(
        "Select 'poule', Code_manche, Rang, Code_coureur, Clt_chrono From Resultat_Manche Where Code_evenement = " +
        QString::number(base.GetIdEvenement()) + " Order By Code_manche Desc, Rang, Code_coureur");
    for (int row = 0; heats && row < heats->GetNbRows(); ++row) {
        QStringList texts;
        for (int column = 0; column < heats->GetNbColumns(); ++column) texts << heats->GetCell(row, column);
        lines.WriteRow(texts);
    }
}

// ---- Officials

static constexpr const char* officialColumns[] = {"Matric", "Identite", "Code_fonction", "Fonction"};

bool ReadOfficials(PceImport& file)
{
    if (!file.HasCompetition()) return false;
    file.hasOfficials = true;
    const auto rows = NewTable(file.base, "Evenement_Intervenant");
    CSqlRecord& record = rows->GetRecord();
    for (int number = 1; file.lines.ReadLine() && !file.lines.Line().isEmpty(); ++number) {
        const QStringList fields = file.Fields();
        if (fields.size() < 4) {
            file.Reject("Officiel incorrect à la ligne %-d");
            continue;
        }
        record.SetNull();
        record.SetLong("Code_evenement", file.base.GetIdEvenement());
        record.SetLong("Numero", number);
        for (int i = 0; i < 4; ++i) record.SetString(officialColumns[i], fields[i]);
        rows->AddRow();
    }
    Transaction transaction(file.base.driver);
    return file.base.driver.InsertAllRows(*rows) && transaction.Commit();
}

void WriteOfficials(LineWriter& lines, CBase& base)
{
    const CSqlTable& rows = *base.GetTable("Evenement_Intervenant");
    lines.WriteHeader("officiels");
    for (int row = 0; row < rows.GetNbRows(); ++row) {
        QStringList texts;
        for (const char* column : officialColumns) texts << rows.GetCell(row, column);
        lines.WriteRow(texts, false);
    }
}

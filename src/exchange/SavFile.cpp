#include "exchange/SavFile.h"
#include "core/Folders.h"
#include "core/Notify.h"
#include "core/Number.h"
#include "core/Text.h"
#include "core/Text1252.h"
#include "data/BaseModel.h"
#include "data/values/SqlText.h"
#include "exchange/LineReader.h"
#include "exchange/ZipArchive.h"
#include <span>

static const QString marker = "\\{ORPA-SAV-v1}\\";

// ---- The tables of a competition

namespace {

/// How the rows of a table belong to the competition: by its Id, or by that of a race.
struct Member {
    QString table, competition, race;
    const char* progress = nullptr; // said before it is saved
};

// These stand in every backup, in this order. Runs and run categories are those of the first race.
const Member known[] = {{"Evenement", "Id", "", "Sauvegarde des Paramètres de courses ..."},
    {"Epreuve", "Id_evenement", ""},
    {"Epreuve_Manche", "", "Code_epreuve"},
    {"Epreuve_Manche_Categorie", "", "Id"},
    {"Evenement_Intervenant", "Code_evenement", ""},
    {"Resultat", "Code_evenement", "", "Sauvegarde des Concurrents ..."},
    {"Resultat_Adresse", "Code_evenement", ""},
    {"Resultat_Equipe", "Code_evenement", ""},
    {"Resultat_Manche", "Code_evenement", "", "Sauvegarde des Temps ..."},
    {"Resultat_Qualif", "Code_evenement", ""},
    {"Resultat_Manche_Qualif", "Code_evenement", ""},
    {"Resultat_Inter", "Code_evenement", ""},
    {"Resultat_Chrono", "Code_evenement", ""},
    {"Depart_Chrono", "Code_evenement", ""},
    {"Resultat_Notation", "Code_evenement", ""}};

// The others are found by their keys. Older programs skip them: to them "+Epreuve_Juges" is no table.
QList<Member> OthersOf(const CBase& base)
{
    QList<Member> others;
    for (const auto& table : base.GetTables()) {
        const auto isKnown = [&](const Member& member) { return member.table == table->GetName(); };
        if (std::any_of(std::begin(known), std::end(known), isKnown)) continue;
        Member member{table->GetName(), {}, {}};
        for (int key : table->keyColumns) {
            const QString column = table->GetColumnName(key);
            if (column.endsWith("_evenement", Qt::CaseInsensitive)) member.competition = column;
            if (column.compare("Code_epreuve", Qt::CaseInsensitive) == 0) member.race = column;
        }
        if (!member.competition.isEmpty() || !member.race.isEmpty()) others << member;
    }
    return others;
}

// As a new database has it: an older one may keep columns behind these that no other computer knows.
std::unique_ptr<CSqlTable> NewRows(const CBase& base, const QString& table)
{
    static const QHash<QString, int> widths = [] {
        QHash<QString, int> found;
        const BaseModel model;
        for (const auto& known : model.GetTables()) found[known->GetName()] = known->GetNbColumns();
        return found;
    }();
    auto rows = base.GetTable(table)->CopyStructure();
    const int width = widths.value(table, rows->GetNbColumns());
    rows->RemoveColumns(width, rows->GetNbColumns() - width);
    return rows;
}

// The points grid of a challenge, which is not its own: where its places and its name stand, and under which code.
constexpr std::pair<const char*, const char*> gridTables[] = {
    {"Place_Valeur", "Code_grille"}, {"Grille_Point_Place", "Code"}};
constexpr qsizetype longestCode = 10;

const char* const boatTypes = "Embarcation"; // those that boats wear and the federation does not know

}

// ---- Writing

QString BackupRow(const CSqlRecord& record)
{
    QString line;
    for (int i = 0; i < record.GetNbFields(); ++i) {
        QString text = record.GetField(i)->IsNull() ? QString() : record.GetField(i)->GetData().GetPlainText();
        line += text.replace('|', '\x08').replace('\n', '\x14').replace('\r', '\x15') + '|';
    }
    return line;
}

QString BackupOf(CBase& base, int competition, ProgressLog* log)
{
    const QString id = QString::number(competition);
    const QString races = "Select Id From Epreuve Where Id_evenement = " + id;
    const Reading reading(base.driver);
    QString text = marker + "\r\n";
    const auto write = [&](const Member& member, const QString& name, const QString& condition) {
        if (log && member.progress) log->AddLine(member.progress);
        if (!base.GetTable(member.table)) return true;
        const auto rows = NewRows(base, member.table);
        const int count = base.driver.LoadTable(
            *rows, "Select * From " + SqlName(member.table) + " Where " + condition + " " + rows->OrderClause());
        if (count <= 0) return count == 0;
        text += QString("\\{%1}\\%2\r\n").arg(name).arg(count);
        for (int row = 0; row < count; ++row) {
            rows->CopyRowToRecord(row);
            text += BackupRow(rows->GetRecord()) + "\r\n";
        }
        return true;
    };
    for (const Member& member : known)
        if (!write(member,
                member.table,
                member.race.isEmpty()
                    ? SqlName(member.competition) + " = " + id
                    : SqlName(member.race) + " = " + QString::number(base.GetFirstEpreuveId(competition))))
            return {};
    for (const Member& member : OthersOf(base))
        if (!write(member,
                "+" + member.table,
                member.competition.isEmpty() ? SqlName(member.race) + " In (" + races + ")"
                                             : SqlName(member.competition) + " = " + id))
            return {};
    const CSqlTable& grid = *base.LoadPlaceValeur(competition);
    for (const auto& [table, code] : gridTables) {
        QString condition = QString(code) + " = " + SqlText(grid.GetCell(0, "Code_grille"));
        for (const char* key : {"Code_activite", "Code_entite", "Code_saison"})
            condition += QString(" And ") + key + " = " + SqlText(grid.GetCell(0, key));
        if (grid.GetNbRows() > 0 && !write({table, {}, {}}, QString("+") + table, condition)) return {};
    }
    const QString ownTypes = "Coalesce(Officiel, 'N') <> 'O' And Code In (Select Code_embarcation From Resultat Where "
                             "Code_evenement = " +
                             id + ")";
    write({boatTypes, {}, {}}, QString("+") + boatTypes, ownTypes);
    return reading.IsWhole() ? text : QString();
}

// ---- Reading

bool IsBackup(const QString& text)
{
    for (qsizetype at = -1; (at = text.indexOf(marker, at + 1)) >= 0;) {
        const qsizetype end = at + marker.size();
        const bool begins = at == 0 || text[at - 1] == '\n',
                   ends = end == text.size() || QString("\r\n").contains(text[end]);
        if (begins && ends) return true;
    }
    return false;
}

bool ReadBackupRow(const QString& line, CSqlRecord& record)
{
    const QStringList texts = SplitToArray(line, '|');
    record.SetNull();
    for (int i = 0; i < std::min(int(texts.size()), record.GetNbFields()); ++i) {
        if (texts[i].isEmpty()) continue;
        QString text = texts[i];
        record.GetField(i)->GetData().SetPlainText(
            text.replace('\x14', '\n').replace('\x15', '\r').replace('\x08', '|'));
    }
    return !record.IsNull(-1);
}

namespace {

/// What a backup holds, on its way to a new competition.
class Backup {
public:
    Backup(CBase& base, ProgressLog& log, bool verbose)
        : base(base), driver(base.driver), log(log), verbose(verbose), others(OthersOf(base))
    {}

    bool Read(const QString& text)
    {
        lines.SetText(text, false);
        Say({"Importation en cours ...", " "});
        while (Next() && lines.Line() != marker) {}
        while (Next()) {
            if (lines.IsCut()) return false; // in a header
            if (verbose) log.SetLastLine("  Ligne = " + QString::number(lines.Number()));
            const QString& line = lines.Line();
            const qsizetype start = line.indexOf("\\{") + 2, end = line.indexOf("}\\", start);
            if (start < 2 || end < 0) continue;
            if (!ReadTable(line.mid(start, end - start), LeadingInt(line.mid(end + 2)))) return false;
        }
        return Find("Evenement") != nullptr;
    }

    int Store() // the new competition, or -1
    {
        Say({"", "Enregistrement des paramètres de la course ..."});
        CSqlTable& events = *Find("Evenement");
        Transaction transaction(driver);
        events.SetCellNull(0, "Id");
        events.SetCellNull(0, "Code_evt_qualif"); // another competition has that number here
        if (!StoreReferences() || !StoreBoatTypes() || !driver.InsertRow(events, 0)) return -1;
        competition = driver.GetLastInsertId();
        isChallenge = events.GetCell(0, "Code_activite").startsWith("CHA");
        if (!StoreRaces()) return -1;
        for (const Member& member : std::span(known).subspan(2)) {
            if (member.table == "Resultat") Say({"Enregistrement des concurrents et des temps ..."});
            if (!StoreRows(member, member.table)) return -1;
        }
        for (const Member& member : others)
            if (!StoreRows(member, "+" + member.table)) return -1;
        return StoreGrid() && transaction.Commit() ? competition : -1;
    }

private:
    void Say(const QStringList& texts)
    {
        if (!verbose) return;
        for (const QString& text : texts) log.AddLine(text);
    }

    bool Next()
    {
        while (lines.ReadValue())
            if (!lines.Line().isEmpty()) return true;
        return false;
    }

    CSqlTable* Find(const QString& name) const
    {
        const auto at = tables.find(name);
        return at == tables.end() ? nullptr : at->second.get();
    }

    bool ReadTable(const QString& name, int count)
    {
        const QString table = name.startsWith('+') ? name.mid(1) : name;
        const auto isMember = [&](const Member& member) { return table == member.table && base.GetTable(table); };
        const auto isOfGrid = [&](const auto& grid) { return table == grid.first; };
        const bool isKnown = name == table ? std::ranges::any_of(known, isMember)
                                           : std::ranges::any_of(others, isMember) ||
                                                 std::ranges::any_of(gridTables, isOfGrid) || table == boatTypes;
        if (!isKnown) {
            log.AddLine("*** Attention Table " + name + " ignorée ***");
            log.AddLine(" "); // for what counts on the last line
            return true;      // its rows are no headers
        }
        auto rows = NewRows(base, table);
        for (int row = 0; row < count; ++row) {
            if (!Next() || lines.Line().startsWith("\\{")) return false;
            if (!ReadBackupRow(lines.Line(), rows->GetRecord())) return false;
            if (lines.IsCut() && lines.Line().count('|') < rows->GetNbColumns()) return false;
            rows->AddRow();
        }
        if (rows->GetNbRows()) tables[name] = std::move(rows);
        return true;
    }

    // The activity, the season and so on, where this database does not have them.
    bool StoreReferences()
    {
        for (const char* name : {"Activite", "Entite", "Saison", "Origine"}) {
            const QString code = Find("Evenement")->GetCell(0, "Code_" + QString(name).toLower());
            if (code.isEmpty() || !base.GetTable(name)) continue;
            const auto reference = base.GetTable(name)->CopyStructure();
            reference->GetRecord().SetNull();
            for (const char* column : {"Code", "Libelle"}) reference->GetRecord().SetString(column, code);
            if (!driver.RowExists(*reference) && !driver.InsertRow(*reference)) return false;
        }
        return true;
    }

    bool StoreBoatTypes()
    {
        const CSqlTable* types = Find(QString("+") + boatTypes);
        for (int row = 0; types && row < types->GetNbRows(); ++row)
            if (!driver.RowExists(*types, row) && !driver.InsertRow(*types, row)) return false;
        return true;
    }

    bool StoreRaces()
    {
        CSqlTable* rows = Find("Epreuve");
        for (int row = 0; rows && row < rows->GetNbRows(); ++row) {
            const int old = rows->GetCellInt(row, "Id");
            rows->SetCellInt(row, "Id_evenement", competition);
            rows->SetCellNull(row, "Id");
            if (!driver.InsertRow(*rows, row)) return false;
            races[old] = driver.GetLastInsertId();
            if (row == 0) firstRace = races[old];
            else if (isChallenge) rounds[old] = races[old];
        }
        return true;
    }

    bool StoreRows(const Member& member, const QString& name)
    {
        CSqlTable* rows = Find(name);
        if (!rows) return true;
        const int event = rows->GetColumnIndex(member.competition), race = rows->GetColumnIndex(member.race),
                  run = rows->GetColumnIndex("Code_manche");
        const bool isOfFirstRace = name == member.table;
        for (int row = 0; row < rows->GetNbRows(); ++row) {
            rows->SetCellInt(row, event, competition);
            // 0 and the like mean no race, where there is a competition as well.
            const int old = rows->GetCellInt(row, race), other = event < 0 ? firstRace : old;
            rows->SetCellInt(row, race, isOfFirstRace ? firstRace : races.value(old, other));
            if (const int round = rows->GetCellInt(row, run); event >= 0 && rounds.contains(round))
                rows->SetCellInt(row, run, rounds[round]);
            for (const int key : rows->keyColumns) // an empty code is one: that of boats without a category
                if (CSqlData& code = *rows->GetCellData(row, key); code.IsText() && code.IsNull()) {
                    code.SetString({});
                    code.SetNull(false);
                }
        }
        return driver.InsertAllRows(*rows);
    }

    // Another grid may have its code here. Then that of the challenge comes under a new one: points once given stay true.
    bool StoreGrid()
    {
        const CSqlTable* places = Find("+Place_Valeur");
        if (!places) return true;
        const auto pointsOf = [](const CSqlTable& grid) {
            std::map<int, int> points;
            for (int row = 0; row < grid.GetNbRows(); ++row)
                points[grid.GetCellInt(row, "Place")] = grid.GetCellInt(row, "Point");
            return points;
        };
        if (pointsOf(*base.LoadPlaceValeur(competition)) == pointsOf(*places)) return true;

        const QString old = places->GetCell(0, "Code_grille");
        QString code = old;
        const auto isTaken = [&](const auto& grid) {
            return driver.SelectInt(
                       QString("Select Count(*) From %1 Where %2 = ").arg(grid.first, grid.second) + SqlText(code)) > 0;
        };
        for (int i = 2; std::ranges::any_of(gridTables, isTaken); ++i) {
            const QString number = QString("-%1").arg(i);
            code = old.left(longestCode - number.size()) + number;
        }
        for (const auto& [table, column] : gridTables) {
            CSqlTable* rows = Find(QString("+") + table);
            for (int row = 0; rows && row < rows->GetNbRows(); ++row) rows->SetCellString(row, column, code);
            if (rows && !driver.InsertAllRows(*rows)) return false;
        }
        return driver.Execute(
            "Update Epreuve Set Reserve1 = " + SqlText(code) + " Where Id = " + QString::number(firstRace));
    }

    CBase& base;
    CSqlDriver& driver;
    ProgressLog& log;
    const bool verbose;
    const QList<Member> others;
    LineReader lines;
    std::map<QString, std::unique_ptr<CSqlTable>> tables; // by the name in the file
    int competition = -1, firstRace = -1;
    QHash<int, int> races;  // what became of each Id
    QHash<int, int> rounds; // those of a challenge, which its results name where others have a run
    bool isChallenge = false;
};

}

// ---- Files

ProgressLog& CSavFile::Log(const QString& title)
{
    if (!log) log = OpenProgressLog(title);
    return *log;
}

bool CSavFile::SaveCompetition(const QString& path)
{
    if (base.GetIdEvenement() < 0) {
        Notify("Aucune Course Sélectionnée ! ", "Attention", Icon::Warning);
        return false;
    }
    const QString backup = BackupOf(base, base.GetIdEvenement(), &Log("Sauvegarde Course (Format Sav) ..."));
    if (backup.isEmpty() || !SaveFile(path, To1252OrUtf8(backup))) {
        log->stays = false;
        Notify("Le fichier d'Exportation ne peut pas être créé ! ", "Attention", Icon::Error);
        return false;
    }
    log->AddLine(" ");
    log->AddLine("Exportation du fichier " + path + " Effectuée !");
    log->AddLine("Sauvegarde Effectuée ...", ProgressLog::Success);
    return true;
}

bool CSavFile::SaveCompetitions(const std::vector<int>& competitions, const QString& archive)
{
    Log("Sauvegarde Multiple (Format Sav) ...").AddLine("Traitement en cours ...");
    log->AddLine("Evénement Exportés = 0");
    QList<ZipEntry> entries;
    bool isWhole = true;
    for (int competition : competitions) {
        const QString backup = BackupOf(base, competition);
        isWhole = isWhole && !backup.isEmpty();
        entries.push_back({QString("tmp%1.sav").arg(competition), To1252OrUtf8(backup)});
        log->SetLastLine(QString("Evénement Exportés = %1").arg(entries.size()));
    }
    if (!isWhole || !WriteZip(archive, entries)) {
        log->AddLine("Le fichier d'Exportation ne peut pas être créé ! ", ProgressLog::Failure);
        return false;
    }
    log->AddLine("");
    log->AddLine("Sauvegarde Effectuée ...", ProgressLog::Success);
    log->AddLine("");
    log->AddLine("Création du Fichier " + archive + " Effectuée ...");
    return true;
}

void CSavFile::LogInterruption()
{
    log->AddLine("*** Attention Problème Importation ***", ProgressLog::Failure);
    log->AddLine("Traitement interrompu ! ", ProgressLog::Failure);
    log->AddLine(" "); // an archive goes on counting on the last line
}

bool CSavFile::ImportBackup(const QString& text, bool verbose)
{
    Backup backup(base, Log("Importation en cours ..."), verbose);
    const int competition = backup.Read(text) ? backup.Store() : -1;
    if (competition < 0) {
        LogInterruption();
        return false;
    }
    base.SelectEvenement(competition);
    base.InitCurrentEvent();
    if (onCompetition) onCompetition(*base.GetTableRecord("Evenement"));
    if (!verbose) return true;
    log->AddLine("");
    log->AddLine("Traitement Importation Achevée ...", ProgressLog::Success);
    return true;
}

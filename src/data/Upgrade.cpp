// Brings the database of an older release to the present version: its tables take the form of a new database, then one
// step after the other changes its rows.
#include "core/Folders.h"
#include "core/Notify.h"
#include "data/Base.h"
#include "data/BaseModel.h"
#include "data/engines/LiveWrites.h"
#include <algorithm>
#include <QCryptographicHash>
#include <QFileInfo>

namespace {

struct Step {
    int version;
    QString reference = {}; // "Age Where ...": rows that become those of a new database
    QStringList statements = {};
    QString file = {}; // a shipped exchange file
};

const QString competitionTypes = "Code_activite In ('SLA', 'DES', 'FRE', 'MER')";

const Step steps[] = {
    {2,
        {},
        {"Update Type Set V = -35 Where Code_activite = 'SLA' And Code_niveau = 'NAT' And Code_type Like 'FN3%'",
            "Update Type Set V = -20 Where Code_activite = 'SLA' And Code_niveau = 'NAT' And Code_type Like 'SN3%'"}},
    {3},
    {4},
    {5}, // the competition types: see SaveTypes
    {6,
        "Type Where Code_type = 'MCHPF'",
        {"Delete From Type Where Code_activite = 'SLA' And Code_niveau = 'NAT' And Code_type = 'SELN1'"}},
    {7, {}, {"Update Type Set Methode_calcul = 1 Where Code_activite = 'SLA' And Code_type = 'MCHPF'"}},
    {8},
    {9,
        "Embarcation Where Code In ('C1D', 'C2D')",
        {"Insert Into Categorie (Code, Libelle, Officiel) Select Code, Libelle, 'O' From Embarcation "
         "Where Code In ('C1D', 'C2D') And Code Not In (Select Code From Categorie)",
            "Insert Into Categorie (Code, Libelle, Officiel) "
            "Select e.Code || a.Code, substring(e.Libelle || ' ' || a.Libelle, 1, 30), 'O' From Embarcation e, Age a "
            "Where e.Code In ('C1D', 'C2D') And a.Officiel = 'O' And e.Code || a.Code Not In (Select Code From "
            "Categorie)"}},
    {10,
        "Fonction",
        {"Insert Into Evenement_Intervenant (Code_evenement, Numero, Identite, Code_fonction, Fonction) "
         "Select e.Id, e.Id + f.Ordre, Case f.Code When 'ORGA' Then Organisateur When 'TRACEUR' Then Traceurs "
         "When 'JUGEA' Then Juge_arbitre When 'RESP' Then Responsable Else Delegue_technique End, f.Code, f.Libelle "
         "From Evenement e, Fonction f Where f.Code In ('ORGA', 'TRACEUR', 'JUGEA', 'RESP', 'DT') "
         "And e.Id Not In (Select Code_evenement From Evenement_Intervenant)"}},
    {11, "Age Where Code In ('V1', 'V2', 'V3')"},
    {12, {}, {}, "Import151207.pce"},
    {13,
        {},
        {"Update Type Set Methode_calcul = 1 "
         "Where Code_activite = 'MER' And Code_niveau = 'REG' And Code_type = 'CHPRE'"}},
    {14, {}, {"Update Type Set Methode_calcul = 2 Where Code_activite = 'DES' And Methode_calcul = 1"}},
    {17, {}, {}, "Import170209.pce"},
    {18},
    {19,
        "Type Where Code_activite = 'DES' And Code_niveau = 'NAT' And Code_type In ('SELN2', 'FN3')",
        {"Update Type Set V = -20 Where Code_activite = 'DES' And Code_niveau = 'NAT' "
         "And Code_type In ('CHFC', 'CHPFC', 'CHPFJ', 'CHPFS', 'CHPFV', 'SELN1')",
            "Update Type Set V = 30 Where Code_activite = 'DES' And Code_niveau = 'REG' "
            "And Code_type In ('CHPRE', 'DREGC', 'DREGS')"}},
    {20},
    {21},
    {22},
    {23, {}, {}, "fonction.pce"},
    {24,
        {},
        {"Update Type Set V = 0 Where Code_activite = 'SLA' And (Code_type Like 'SN3%' Or Code_type Like 'FN3%')"}},
};

// The types of a new database, and no others, for the activities that the federation rules. A type that was there keeps
// its rules for points.
bool SaveTypes(CBase& base, BaseModel& model)
{
    CSqlTable &types = model.Load("Type", "Where " + competitionTypes), &stored = *base.GetTable("Type");
    const CSqlRecord& wanted = types.GetRecord();
    bool done = base.driver.Execute("Update Type Set Actif = 'N' Where " + competitionTypes);
    for (int row = 0; done && row < types.GetNbRows(); ++row) {
        types.CopyRowToRecord(row);
        const bool known = base.SelectType(
            wanted.GetString("Code_activite"), wanted.GetString("Code_niveau"), wanted.GetString("Code_type"));
        if (!known) wanted.CopyValuesByNameTo(stored.GetRecord());
        for (const char* column : {"Libelle", "Methode_calcul", "Actif"})
            stored.GetRecord().SetString(column, wanted.GetString(column));
        done = base.driver.FlushRow(stored);
    }
    return done && base.driver.Execute("Delete From Type Where Actif = 'N' And " + competitionTypes);
}

bool SaveReference(CSqlDriver& driver, BaseModel& model, const QString& reference)
{
    const CSqlTable& rows = model.Load(reference.section(' ', 0, 0), reference.section(' ', 1));
    for (int row = 0; row < rows.GetNbRows(); ++row)
        if (!driver.FlushRow(rows, row)) return false;
    return true;
}

// All of a step with its version, or nothing.
bool Run(const Step& step, CBase& base, BaseModel& model, const CBase::Importer& import)
{
    CSqlDriver& driver = base.driver;
    Transaction transaction(driver);
    if (base.GetBaseVersion() >= step.version) return true; // another program was quicker
    if (step.version == 5 && !SaveTypes(base, model)) return false;
    if (!step.reference.isEmpty() && !SaveReference(driver, model, step.reference)) return false;
    for (const QString& statement : step.statements)
        if (!driver.Execute(statement)) return false;
    if (!step.file.isEmpty() && !import(ProgramFolder() + step.file)) return false;
    return driver.Execute(
               QString("Insert Into Base_Version (Version, Libelle) Values (%1, 'Version %1')").arg(step.version)) &&
           transaction.Commit();
}

}

int CBase::GetBaseVersion()
{
    if (!GetTable("Base_Version")) return GetTable("Evenement") ? 1 : -1;
    CSqlRecord record;
    const CSqlField& version = record.AddField({CSqlLong(), "Max"});
    return driver.Select("Select Max(Version) From Base_Version", record) ? version->GetLong() : -1;
}

bool CBase::IsUpgradeFile(const QString& path)
{
    const QString file = QFileInfo(path).canonicalFilePath();
    return !file.isEmpty() && std::ranges::any_of(steps, [&](const Step& step) {
        return !step.file.isEmpty() && file == QFileInfo(ProgramFolder() + step.file).canonicalFilePath();
    });
}

// Stands in a file that is complete, as long as neither the shipped schema nor the file's own changes.
static int Seal(CSqlDriver& driver)
{
    const QString schemas = BaseModel::Script() + QString::number(driver.SelectInt("Pragma schema_version"));
    return QCryptographicHash::hash(schemas.toUtf8(), QCryptographicHash::Md5).first(3).toHex().toInt(nullptr, 16);
}

bool CBase::UpgradeDatabase(const Importer& import)
{
    const int version = GetBaseVersion();
    if (version < 0) return false;
    const bool isFile = driver.GetCode() == CSqlDriver::Sqlite, isOld = version < std::end(steps)[-1].version;
    if (isFile && !isOld && driver.SelectInt("Pragma application_id") == Seal(driver)) return true;
    BaseModel model;
    const int changes = model.Complete(driver);
    if (changes != 0 || isOld) ReloadCatalogue();
    bool done = changes >= 0;
    for (const Step& step : steps)
        if (done && step.version > version) done = Run(step, *this, model, import);
    if (isOld) ReloadCatalogue();
    if (!done || !isFile) return done;
    const BriefWaits quiet(driver); // it saves time at the next start, and a protected file does without
    driver.Execute(QString("Pragma application_id = %1").arg(Seal(driver)));
    return true;
}

void CBase::CheckDatabaseVersion(const Importer& import)
{
    const auto upgrade = [&] {
        const UpgradeLock alone(driver);
        return UpgradeDatabase(import);
    };
    if (!upgrade())
        Notify("Attention la mise à jour de la base de données n'a pas été correctement réalisée !!!",
            "ONDALIS",
            Icon::Warning);
}

#include "results/SqlTableChrono.h"
#include "results/BoardTimeFormat.h"
#include "results/BoatCategories.h"
#include "results/FinalRun.h"
#include "results/FreestyleHeats.h"
#include "results/KnockOut.h"
#include "results/Penalties.h"
#include "results/Ranks.h"
#include "results/StartOrder.h"
#include "results/TimedBibs.h"
#include <QDateTime>
#include <set>

// ---- Load

void CSqlTableChrono::Read(CBase& race)
{
    base = &race;
    race.InitCurrentEvent();
    ReadRace();
    AddColumns();
    SetColumnTitles();
    LoadRows();
    nbEntrants = GetNbRows();
    if (isKnockOut) ReadStartsOfRounds(*this);
    if (hasFinal) ReadStarters(*this);
    CheckBibs();
    for (int run = 1; run <= nbRuns; ++run) ParsePenalties(*this, run);
}

void CSqlTableChrono::Load(CBase& race)
{
    Read(race);
    // The start order follows from the heats. Who only looks at a draw that stands writes nothing, and waits for nobody.
    if (IsFreestyle() && !ManageFreestyleHeats(*this, Random(quint32(QDateTime::currentMSecsSinceEpoch())))) {
        Transaction drawing(race.driver);
        TakeFreestyleTurn(race);
        Load(race);
        drawing.Commit();
        return;
    }
    ManageStartRanks(*this);
    ComputeRankings(*this);
    ComputeBestRun(*this);
    KeepQualified();
    SetColumnFormats();
}

bool CSqlTableChrono::LoadEveryBoat(CBase& race)
{
    const Reading reading(race.driver);
    Read(race);
    BuildCategoryList(*this);
    ComputeRankings(*this);
    ComputeBestRun(*this);
    if (!IsFreestyle()) ManageAllStartRanks(*this);
    SetColumnFormats();
    OrderBy("Rang1,Dossard");
    return reading.IsWhole();
}

void CSqlTableChrono::ReadRace()
{
    activity = base->GetCodeActivite();
    nbRuns = base->nbRuns;
    nbGates = base->nbGates;
    nbBoats = base->nbBoats;
    isKnockOut = IsKnockOut(*base);
    hasFinal = HasFinal(*base);
    lastRunCounts = LastRunCounts(*base);
    bestRunCounts = BestRunCounts(*base);
    timeFormat = MakeTimeFormat();
}

bool CSqlTableChrono::IsFinal() const { return IsSlalom() && IsTypeFinale(*base); }

bool CSqlTableChrono::HasColouredBibs() const
{
    return IsFreestyle() && base->GetTableRecord("Epreuve")->GetLong("Dossard_couleur_freestyle") == 1;
}

// ---- Columns

void CSqlTableChrono::AddColumns()
{
    RemoveAllRows();
    GetRecord().RemoveAllFields();
    AddRunColumns("Resultat", {});
    *GetColumn("Dossard") = {CSqlBib(), "Dossard"};
    if (IsFreestyle()) {
        for (int level : freestyleLevels) {
            for (int run = 1, count = base->GetFreestyleNbRuns(level); run <= count; ++run)
                AddRunColumns("Resultat_Manche_Run", QString("%1_%2").arg(level).arg(run));
            AddRunColumns("Resultat_Manche", QString::number(level));
        }
    } else {
        for (int run = 1; run <= nbRuns; ++run) AddRunColumns("Resultat_Manche", QString::number(run));
    }
    AddPenaltyColumns(*this);
    AddColumn({CSqlLong(), "Ordre"});
    if (hasFinal) AddFinalColumns(*this);
    if (isKnockOut) AddRoundColumns(*this);
    AddBestRunColumns(*this); // before there are rows, which would all have to grow
}

void CSqlTableChrono::AddRunColumns(const QString& table, const QString& suffix)
{
    const CSqlRecord& stored = *base->GetTableRecord(table);
    for (int c = 0; c < stored.GetNbFields(); ++c) {
        CSqlField field = *stored.GetField(c);
        field.SetName(field.GetName() + suffix);
        field.SetTitle(field.GetTitle() + suffix);
        field.SetNull();
        AddColumn(std::move(field));
    }
}

int CSqlTableChrono::GetRunColumn(const QString& column, int run) const
{
    return GetColumnIndex(run < 1 ? column : column + QString::number(run));
}

void CSqlTableChrono::SetColumnTitles()
{
    static constexpr struct {
        const char *column, *title;
        int width = 0;
    } titles[] = {{"Code_coureur", "Numéro", 4},
        {"Bateau", "Bateau", 12},
        {"Dossard", "Dossard"},
        {"Club", "Club", 10},
        {"Comite_dept", "Comité Dept."},
        {"Comite_reg", "Comité Reg."},
        {"Equipe", "Equipe"},
        {"Division", "Division"},
        {"Code_categorie", "Code Catégorie", 5},
        {"Categorie", "Catégorie", 5},
        {"Code_embarcation", "Code Embarcation", 5},
        {"Embarcation", "Embarcation", 5},
        {"Code_age", "Code Age", 5},
        {"Age", "Age", 5},
        {"Tps", "Tps Total"},
        {"Clt", "Clt Total"},
        {"Cltc", "Clt/Cat Total"},
        {"Pts", "Point Course"},
        {"Point", "Point Inscription"}};
    for (const auto& [column, title, width] : titles) {
        SetColumnTitle(column, title);
        if (width) SetColumnWidth(column, width);
    }
    for (int c = 0; c < GetNbColumns(); ++c) // they have room for far more than can be shown
        if (GetColumnName(c).startsWith("Penalite")) GetColumn(c)->SetWidth(90);
}

void CSqlTableChrono::SetColumnFormats()
{
    for (int c = 0; c < GetNbColumns(); ++c)
        if (CSqlField& field = *GetColumn(c); qstrcmp(field->GetTypeName(), "chrono") == 0) field.SetFormat(timeFormat);

    const QString timeColumnFormat = GetTimeColumnFormat();
    const auto formatRun = [&](const QString& run, const QString& startFormat) {
        SetColumnFormat("Tps" + run, timeColumnFormat);
        SetColumnFormat("Heure_depart" + run, startFormat);
        SetColumnFormat("Heure_depart_reel" + run, "[P10]%vide0%2hh%2m:%2s:%2f");
        SetColumnFormat("Heure_arrivee_reel" + run, "[P10]%vide0%2hh%2m:%2s:%2f");
    };
    if (IsFreestyle())
        for (int level : freestyleLevels) formatRun(QString::number(level), "[P9000]%2hh%2m:%2s");
    else
        for (int run = 1; run <= nbRuns; ++run) formatRun(QString::number(run), "[P9000]%ok0%2hh%2m:%2s");
    SetColumnFormat("Tps", timeColumnFormat);
    SetColumnFormat("@BEST_TIME", timeColumnFormat);
}

QString CSqlTableChrono::GetTimeColumnFormat() const { return BoardTimeFormat(); }

static QString LongDistanceFormat(const CBase& race)
{
    QString format = race.GetTableRecord("Epreuve")->GetString("Format_precision");
    if (format.isEmpty()) format = "[P10]%s.%2f"; // hundredths, as the settings of such a race show it
    if (const qsizetype at = format.indexOf("%s"); at >= 0) format.replace(at, 2, "%-1h%-1m%2s");
    return format;
}

QString CSqlTableChronoLD::MakeTimeFormat() const { return LongDistanceFormat(*base); }

QString GetRunTimeFormat(const CBase& race)
{
    return race.GetCodeActivite() == "SLA" ? BoardTimeFormat() : LongDistanceFormat(race);
}

// ---- Rows

void CSqlTableChrono::LoadRows()
{
    const QString ofRace = "Where Code_evenement = " + QString::number(base->GetIdEvenement());
    base->driver.LoadTable(*this, "Select * From Resultat " + ofRace + " Order By Code_coureur");
    CompleteBoats(*base, *this);

    CSqlTable& runs = *base->GetTable("Resultat_Manche");
    base->driver.LoadTable(runs, "Select * From Resultat_Manche " + ofRace + " Order By Code_coureur, Code_manche");
    CopyRunRows(runs);
    const auto lost = base->driver.SelectTable(
        "Select Code_coureur From Resultat_Dossard " + ofRace + QString(" And Dossard > %1").arg(aboveAllBibs));
    withLostBibs.clear();
    for (int row = 0; lost && row < lost->GetNbRows(); ++row) withLostBibs << lost->GetCell(row, 0);
    if (!IsSlalom()) CutTimes(); // whose precision nobody chooses
    if (!IsFreestyle()) return;
    CSqlTable& levelRuns = *base->GetTable("Resultat_Manche_Run");
    base->driver.LoadTable(levelRuns,
        "Select * From Resultat_Manche_Run " + ofRace +
            " And Code_run > 0 Order By Code_coureur, Code_manche, Code_run");
    CopyRunRows(levelRuns, "Code_run");
}

// Some may be older than the precision of the race: who is shown with the same time has the same place.
void CSqlTableChrono::CutTimes()
{
    const int step = std::max(GetFormatPrecision(timeFormat), 1);
    for (int run = 1; run <= nbRuns; ++run)
        for (int row = 0, column = GetRunColumn("Tps_chrono", run); row < GetNbRows(); ++row)
            if (const int time = GetCellInt(row, column); time > 0 && time % step > 0)
                SetCellInt(row, column, time - time % step);
}

// Each stored row goes to the columns of its run in the row of its boat; runs beyond those of the race have none.
void CSqlTableChrono::CopyRunRows(const CSqlTable& stored, const QString& runOfLevel)
{
    const QHash<QString, int> rows = GetRowsByCode();
    const int code = stored.GetColumnIndex("Code_coureur"), run = stored.GetColumnIndex("Code_manche"),
              part = stored.GetColumnIndex(runOfLevel);
    QHash<std::pair<int, int>, int> firstColumns;
    for (int r = 0; r < stored.GetNbRows(); ++r) {
        const std::pair key(stored.GetCellInt(r, run), stored.GetCellInt(r, part));
        if (!firstColumns.contains(key)) {
            const QString suffix = QString::number(key.first) + (part < 0 ? "" : QString("_%1").arg(key.second));
            firstColumns[key] = GetColumnIndex(stored.GetColumnName(0) + suffix);
        }
        const int row = rows.value(stored.GetCell(r, code), -1), first = firstColumns[key];
        if (row < 0 || first < 0) continue;
        for (int c = 0; c < stored.GetNbColumns(); ++c) stored.GetCellData(r, c)->CopyTo(*GetCellData(row, first + c));
    }
}

int CSqlTableChrono::FindRowByBib(int bib) const
{
    const int column = GetColumnIndex("Dossard");
    const int known = rowsByBib.value(bib, -1);
    if (known >= 0 && !IsCellNull(known, column) && GetCellInt(known, column) == bib) return known;
    const int found = FindRow(column, CSqlLong(bib));
    if (found < 0) return -1;
    rowsByBib.clear();
    for (int row = 0; row < GetNbRows(); ++row) {
        const int each = GetCellInt(row, column);
        rowsByBib.insert(each, rowsByBib.contains(each) ? -1 : row); // of several it stays the first
    }
    return found;
}

QHash<QString, int> CSqlTableChrono::GetRowsByCode() const
{
    QHash<QString, int> rows;
    const int code = GetColumnIndex("Code_coureur");
    for (int row = 0; row < GetNbRows(); ++row) rows[GetCell(row, code)] = row;
    return rows;
}

// Timing knows a boat by its bib alone: of two with the same, one would get the time of the other.
void CSqlTableChrono::CheckBibs()
{
    warnings.clear();
    sharesBibs = false;
    if (HasColouredBibs()) return;
    const auto warn = [&](const QString& text, int row) {
        warnings << QString("%1 pour %2 (%3)").arg(text, GetCell(row, "Bateau"), GetCell(row, "Code_coureur"));
    };
    const int column = GetColumnIndex("Dossard");
    std::set<int> taken;
    for (int row = 0; row < GetNbRows(); ++row) {
        const int bib = GetCellInt(row, column);
        if (IsCellNull(row, column)) warn("Dossard non Attribué", row);
        else if (!taken.insert(bib).second) {
            warn(QString("Duplication du Dossard %1").arg(bib), row);
            sharesBibs = true;
        }
    }
}

void CSqlTableChrono::KeepQualified()
{
    if (!KeepFinalists(*this, base->currentRun)) return;
    RankAllTimes(*this);
    OrderBy("Code_categorie,Tps1");
    ManageStartRanks(*this);
}

QHash<QString, int> GetSettingsByCode(
    const CSqlTable& table, const QString& condition, const QString& code, const QString& value)
{
    QHash<QString, int> settings;
    const int from = table.GetColumnIndex(code), to = table.GetColumnIndex(value);
    const auto rows = table.Select(condition);
    for (int row = 0; rows && row < rows->GetNbRows(); ++row)
        settings.insert(rows->GetCell(row, from), rows->GetCellInt(row, to));
    return settings;
}

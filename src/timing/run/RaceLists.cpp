#include "timing/run/RaceLists.h"
#include "timing/impulses/NetTime.h"
#include <algorithm>
#include <ranges>

static QString TotalFormat(const RunResults& results) { return results.All().GetColumn("Tps")->GetFormat(); }

// ---- Any list

bool RaceList::Remove(const QString& bib)
{
    const int row = Find(bib);
    RemoveRowAt(row);
    bibs.remove(bib);
    return row >= 0;
}

void RaceList::AddBibAndName(int nameWidth)
{
    bibColumn = AddColumn({CSqlChar(8), "Dossard", {}, "Dos.", 4});
    AddColumn({CSqlChar(30), "Identite", {}, "Bateau", nameWidth});
}

void RaceList::InsertBib(int row, const QString& bib, const QString& name)
{
    InsertRowAt(row, CSqlRecord());
    SetCellString(row, bibColumn, bib);
    SetCellString(row, bibColumn + 1, name);
    bibs.insert(bib);
}

void RaceList::Clear()
{
    RemoveAllRows();
    bibs.clear();
}

// ---- Still to start

RemainingList::RemainingList() : RaceList("DossardRestant")
{
    AddColumn({CSqlLong(), "Rang", {}, {}, 4});
    AddBibAndName(18);
    AddColumn({CSqlChar(1), "Sexe", {}, "S", 2});
    AddColumn({CSqlChar(8), "Code_categorie", {}, "Cat.", 6});
    AddColumn({CSqlChrono(), "Tps", {}, {}, 8});
}

void RemainingList::Reset(const RunResults& ofRace, int timedRun)
{
    results = &ofRace;
    run = timedRun;
    Clear();
    SetColumnFormat("Tps", TotalFormat(ofRace));
    SetColumnTitle("Tps", QString("Tps M%1").arg(run - 1));
    SetColumnVisible(GetColumnIndex("Tps"), run > 1);
}

bool RemainingList::Expects(int resultsRow) const
{
    if (beaten.contains(results->All().GetCell(resultsRow, "Dossard"))) return false;
    return results->All().GetCell(resultsRow, "Bateau") != unnamedBoat ||
           (run > 1 && results->GetInt(resultsRow, "Tps_chrono", run - 1) != ChronoNone);
}

void RemainingList::Insert(int row, const QString& bib, int resultsRow)
{
    if (resultsRow < 0) return InsertBib(row, bib, {});
    const CSqlTable& boats = results->All();
    InsertBib(row, bib, boats.GetCell(resultsRow, "Bateau"));
    for (const char* column : {"Sexe", "Code_categorie"}) SetCellString(row, column, boats.GetCell(resultsRow, column));
    if (const int rank = results->GetInt(resultsRow, "Rang", run)) SetCellInt(row, "Rang", rank);
    if (run > 1) SetCellInt(row, "Tps", results->GetInt(resultsRow, "Tps", run - 1));
}

void RemainingList::PutBack(const QString& bib, int resultsRow)
{
    const int rank = results->GetInt(resultsRow, "Rang", run), column = GetColumnIndex("Rang");
    int row = 0;
    while (rank > 0 && row < GetNbRows() && GetCellInt(row, column) < rank) ++row;
    Insert(row, bib, resultsRow);
}

// ---- On course

OnCourseList::OnCourseList() : RaceList("DossardEnCourse")
{
    AddBibAndName(10);
    AddColumn({CSqlLong(), "Seq", {}, {}, 4});
    AddColumn({CSqlChrono(), "Depart", sequenceTimeFormat, "Départ", 10});
    AddColumn({CSqlChrono(), "Temps", {}, {}, 8});
    AddColumn({CSqlChar(1), "Provenance", {}, "P"});
    AddColumn({CSqlLong(), "Ordre"}); // the whole Seq: that of a mass start orders its boats
}

void OnCourseList::Reset(const RunResults& results)
{
    Clear();
    SetColumnFormat("Temps", results.All().GetTimeFormat());
}

// Their hours tell it, also of a start that was missed and typed later.
bool OnCourseList::HasStartedAfter(int row, const Sequence& start) const
{
    const int before = TimeBetween(start.time, GetCellInt(row, "Depart"));
    return before == 0 ? GetCellInt(row, "Ordre") > start.seq : before > 0 && before <= millisecondsPerDay / 2;
}

void OnCourseList::Put(const Sequence& start, const QString& name)
{
    Remove(start.bib);
    int row = GetNbRows();
    while (row > 0 && HasStartedAfter(row - 1, start)) --row;
    InsertBib(row, start.bib, name);
    SetCellInt(row, "Seq", start.Number());
    SetCellInt(row, "Depart", start.time);
    SetCellString(row, "Provenance", start.provenance);
    SetCellInt(row, "Ordre", start.seq);
}

// ---- Finished

FinishList::FinishList() : RaceList("DossardArrivee")
{
    AddColumn({CSqlChar(1), "Origine", {}, "P.", 3});
    AddColumn({CSqlClt(), "Rang", {}, "Clt", 4});
    AddBibAndName(10);
    AddColumn({CSqlChrono(), "Depart", sequenceTimeFormat, "Départ", 10});
    AddColumn({CSqlChrono(), "Arrivee", sequenceTimeFormat, {}, 10});
    AddColumn({CSqlChrono(), "Tps", {}, "Temps", 8});
    AddColumn({CSqlChrono(), "Tps_total", {}, "Tps Total", 8});
    AddColumn({CSqlClt(), "Rang_total", {}, "CltT", 4});
    AddColumn({CSqlChar(20), "Medaille"});
    AddColumn({CSqlLong(), "Pena", {}, "Pénalité", 4});
    AddColumn({CSqlLong(), "Ordre"});
}

void FinishList::Reset(const RunResults& ofRace, int timedRun)
{
    results = &ofRace;
    run = timedRun;
    Clear();
    numbersOfBib.clear();
    for (const char* column : {"Tps", "Tps_total"}) SetColumnFormat(column, TotalFormat(ofRace));
}

void FinishList::Add(const Line& line)
{
    InsertBib(0, line.bib, line.name);
    SetCellInt(0, "Ordre", ++lastNumber);
    numbersOfBib.insert(line.bib, lastNumber);
    Write(0, line);
}

void FinishList::Put(const Line& line)
{
    const std::vector<int> known = FindAll(line.channel, line.bib);
    if (known.size() == 1 && GetCellInt(known[0], "Arrivee") == line.finish) return Write(known[0], line);
    Remove(line.channel, line.bib);
    Add(line);
}

void FinishList::Write(int row, const Line& line)
{
    SetCellString(row, "Origine", QChar(channelNames[line.channel].origin));
    SetCellInt(row, "Rang", line.rank);
    SetCellInt(row, "Depart", line.start);
    SetCellInt(row, "Arrivee", line.finish);
    SetCellInt(row, "Tps", line.time);
    SetCellInt(row, "Tps_total", line.total);
    SetCellInt(row, "Rang_total", line.totalRank);
    SetCellString(row, "Medaille", line.medal);
    Update(line.bib);
}

std::vector<int> FinishList::FindAll(Channel channel, const QString& bib) const
{
    const int origin = GetColumnIndex("Origine"), order = GetColumnIndex("Ordre");
    const auto isNewer = [&](int row, int number) { return GetCellInt(row, order) > number; };
    std::vector<int> found;
    for (int number : numbersOfBib.values(bib)) {
        const auto rows = std::views::iota(0, GetNbRows());
        const int row = *std::ranges::lower_bound(rows, number, isNewer);
        if (GetCell(row, origin) == channelNames[channel].origin) found.push_back(row);
    }
    std::ranges::sort(found, std::greater());
    return found;
}

void FinishList::Remove(Channel channel, const QString& bib)
{
    for (int row : FindAll(channel, bib)) {
        numbersOfBib.remove(bib, GetCellInt(row, "Ordre"));
        RemoveRowAt(row);
    }
}

void FinishList::UpdateSplits()
{
    const CSqlTableChrono& boats = results->All();
    const int origin = GetColumnIndex("Origine"), time = GetColumnIndex("Tps"), rank = GetColumnIndex("Rang");
    for (const QString& name : splitNames) {
        const int split = boats.GetColumnIndex("Tps_" + name), place = boats.GetColumnIndex("Clt_" + name);
        for (int row = 0; split >= 0 && row < GetNbRows(); ++row)
            if (const int boat = GetCell(row, origin) == name.back() ? results->FindRow(GetBib(row)) : -1;
                boat >= 0 && boats.GetCellInt(boat, split) == GetCellInt(row, time))
                SetCellInt(row, rank, boats.GetCellInt(boat, place));
    }
}

void FinishList::Update(const QString& bib)
{
    const CSqlTableChrono& boats = results->All();
    const int boat = results->FindRow(bib);
    if (boat < 0) return; // an opener
    for (int row : FindAll(Channel::Finish, bib)) {
        SetCellInt(row, "Rang", results->GetInt(boat, "Clt", run));
        SetCellInt(row, "Tps", results->GetInt(boat, "Tps_chrono", run));
        SetCellInt(row, "Rang_total", boats.GetCellInt(boat, "Clt"));
        SetCellInt(row, "Tps_total", boats.GetCellInt(boat, "Tps"));
        SetCellInt(row, "Pena", results->GetInt(boat, "PenaM", run));
        SetCellNull(row, GetColumnIndex("Pena"), boats.IsCellNull(boat, boats.GetRunColumn("PenaM", run)));
    }
}

#include "timing/run/RaceLists.h"
#include "results/TimedBibs.h"
#include "timing/impulses/NetTime.h"
#include <deque>

static QString TotalFormat(const RunResults& results) { return results.All().GetColumn("Tps")->GetFormat(); }

// ---- Any list

QString RaceList::GetCell(int row, int column) const
{
    const QString text = CSqlTable::GetCell(row, column);
    return column == bibColumn && !IsBib(text) ? QString() : text;
}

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
    if (beaten.contains(results->GetBib(resultsRow))) return false;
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

// By code, or by name once that is gone: the boat has got another licence.
static QHash<QString, int> GetRows(const CSqlTableChrono& known, const QHash<QString, int>& codes)
{
    QHash<QString, int> rows;
    for (int row = 0; row < known.GetNbRows(); ++row) {
        const QString code = known.GetCell(row, "Code_coureur");
        rows.insert(codes.contains(code) ? code : known.GetCell(row, "Bateau"), row);
    }
    return rows;
}

void RemainingList::KeepOrder(CSqlTableChrono& read) const
{
    const CSqlTableChrono& known = results->All();
    const QHash<QString, int> rows = GetRows(known, read.GetRowsByCode());
    QHash<QString, int> last; // that waits, by category
    for (int row = 0; row < GetNbRows(); ++row)
        last[GetCell(row, "Code_categorie")] = last[{}] = GetCellInt(row, "Rang");

    const int rank = read.GetRunColumn("Rang", run), hour = read.GetRunColumn("Heure_depart", run);
    std::vector<std::pair<int, bool>> places; // a rank, and whether it is behind the boat that has it
    for (int row = 0; row < read.GetNbRows(); ++row) {
        const int before = rows.value(read.GetCell(row, "Code_coureur"), rows.value(read.GetCell(row, "Bateau"), -1));
        if (const int own = results->GetInt(before, "Rang", run)) {
            places.emplace_back(own, false);
            known.GetCellData(before, known.GetRunColumn("Heure_depart", run))->CopyTo(*read.GetCellData(row, hour));
        } else {
            places.emplace_back(last.value(read.GetCell(row, "Code_categorie"), last.value({}, INT_MAX)), true);
        }
    }
    read.SortWith([&](int a, int b) {
        const auto &x = places[size_t(a)], &y = places[size_t(b)];
        return x == y ? b - a : x < y ? 1 : -1;
    });
    for (int row = 0; row < read.GetNbRows(); ++row) read.SetCellInt(row, rank, row + 1);
}

void RemainingList::MoveCategories(CSqlTableChrono& read) const
{
    const int rank = read.GetRunColumn("Rang", run), hour = read.GetRunColumn("Heure_depart", run),
              code = read.GetColumnIndex("Code_categorie");
    QHash<QString, std::deque<int>> free; // places of each category
    std::vector<int> hours, places;
    for (int row = 0; row < read.GetNbRows(); ++row) {
        free[read.GetCell(row, code)].push_back(row);
        hours.push_back(read.GetCellInt(row, hour));
    }
    KeepOrder(read);
    for (int row = 0; row < read.GetNbRows(); ++row) {
        std::deque<int>& ofCategory = free[read.GetCell(row, code)];
        places.push_back(ofCategory.front());
        ofCategory.pop_front();
    }
    read.SortWith([&](int a, int b) { return places[size_t(b)] - places[size_t(a)]; });
    for (int row = 0; row < read.GetNbRows(); ++row) {
        read.SetCellInt(row, rank, row + 1);
        read.SetCellInt(row, hour, hours[size_t(row)]);
    }
}

// ---- On course

// The hours tell it, also of a passage that was missed and typed later.
bool Moment::IsAfter(const Moment& other) const
{
    const int since = hour > 0 && other.hour > 0 ? TimeBetween(other.hour, hour) : 0;
    return since == 0 ? seq > other.seq : since > 0 && since <= millisecondsPerDay / 2;
}

OnCourseList::OnCourseList() : RaceList("DossardEnCourse")
{
    AddBibAndName(10);
    AddColumn({CSqlLong(), "Seq", {}, {}, 4});
    AddColumn({CSqlChrono(), "Depart", sequenceTimeFormat, "Départ", 10});
    AddColumn({CSqlChrono(), "Temps", {}, {}, 8});
    AddColumn({CSqlChar(1), "Provenance", {}, "P"});
    AddColumn({CSqlLong(), "Ordre"}); // the whole Seq: that of a mass start orders its boats
}

QString OnCourseList::GetCell(int row, int column) const
{
    const bool isNamed = row >= 0 && row < GetNbRows() && column == bibColumn && !IsBib(GetBib(row));
    return RaceList::GetCell(row, isNamed ? bibColumn + 1 : column);
}

void OnCourseList::Reset(const RunResults& results)
{
    Clear();
    SetColumnFormat("Temps", results.All().GetTimeFormat());
}

void OnCourseList::Put(const Sequence& start, const QString& name)
{
    Remove(start.bib);
    const auto momentAt = [&](int row) { return Moment{GetCellInt(row, "Depart"), GetCellInt(row, "Ordre")}; };
    int row = GetNbRows();
    while (row > 0 && momentAt(row - 1).IsAfter({start.time, start.seq})) --row;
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
}

void FinishList::Reset(const RunResults& ofRace, int timedRun)
{
    results = &ofRace;
    run = timedRun;
    Clear();
    places.clear();
    for (const char* column : {"Tps", "Tps_total"}) SetColumnFormat(column, TotalFormat(ofRace));
}

void FinishList::Add(const Line& line)
{
    int row = 0;
    while (row < GetNbRows() && places[size_t(row)].moment.IsAfter(line.moment)) ++row;
    places.insert(places.begin() + row, {line.channel, line.bib, line.moment});
    InsertBib(row, line.bib, line.name);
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
    std::vector<int> found;
    for (int row = GetNbRows(); row-- > 0;)
        if (const Place& place = places[size_t(row)]; place.channel == channel && place.bib == bib)
            found.push_back(row);
    return found;
}

void FinishList::Remove(Channel channel, const QString& bib)
{
    for (int row : FindAll(channel, bib)) {
        places.erase(places.begin() + row);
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

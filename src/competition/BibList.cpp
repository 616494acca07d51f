#include "competition/BibList.h"
#include "competition/BoatRecognition.h"
#include "core/Text.h"
#include "data/values/SqlText.h"
#include "results/BoatCategories.h"
#include "results/BoatUpdates.h"
#include "results/TimedBibs.h"
#include "timing/freestyle/JudgingSettings.h"
#include <algorithm>

static QString OfCompetition(const CBase& base)
{
    return " Where Code_evenement = " + QString::number(base.GetIdEvenement());
}

static QHash<QString, int> BibsOf(const CSqlTable& boats)
{
    QHash<QString, int> bibs;
    const int code = boats.GetColumnIndex("Code_coureur"), bib = boats.GetColumnIndex("Dossard");
    for (int row = 0; row < boats.GetNbRows(); ++row) bibs[boats.GetCell(row, code)] = boats.GetCellInt(row, bib);
    return bibs;
}

static void SetBibs(CSqlTable& boats, const QHash<QString, int>& bibs)
{
    const int code = boats.GetColumnIndex("Code_coureur"), bib = boats.GetColumnIndex("Dossard");
    for (int row = 0; row < boats.GetNbRows(); ++row) {
        const auto found = bibs.find(boats.GetCell(row, code));
        if (found == bibs.end()) continue;
        if (*found > 0) boats.SetCellInt(row, bib, *found);
        else boats.SetCellNull(row, bib);
    }
}

// The codes that the boats have now, by those that they had: a licence brings another one, and a new boat may get the
// former one. Who is gone has none.
static QHash<QString, QString> FollowCodes(const CSqlTable& boats, const CSqlTable& now)
{
    std::vector<BoatIdentity> former = ReadBoats(boats), others = ReadBoats(now);
    QSet<std::pair<QString, QString>> known;
    for (const BoatIdentity& boat : others) known.insert({boat.code, boat.name});
    QHash<QString, QString> codes;
    for (const BoatIdentity& boat : former)
        if (known.contains({boat.code, boat.name})) codes[boat.code] = boat.code;
    for (auto* list : {&former, &others})
        std::erase_if(*list, [&](const BoatIdentity& boat) { return codes.contains(boat.code); });
    const std::vector<BoatMatch> matches = FindBoats(former, others);
    for (size_t i = 0; i < others.size(); ++i)
        if (matches[i].boat >= 0) codes[former[size_t(matches[i].boat)].code] = others[i].code;
    return codes;
}

static QSet<int> FindEliminatedBibs(CBase& base)
{
    const auto boats = base.driver.SelectTable("Select Dossard From Resultat_Qualif" + OfCompetition(base) +
                                               " And Dossard > 0 And Code_qualif = 1 And Code_coureur Not In "
                                               "(Select Code_coureur From Resultat" +
                                               OfCompetition(base) + ")");
    QSet<int> bibs;
    for (int row = 0; boats && row < boats->GetNbRows(); ++row) bibs << boats->GetCellInt(row, 0);
    return bibs;
}

BibList::BibList(CBase& base)
    : boats(*base.GetTable("Resultat")->CopyStructure()),
      eliminated(FindEliminatedBibs(base)),
      base(base),
      codeColumn(boats.GetColumnIndex("Code_coureur")),
      bibColumn(boats.GetColumnIndex("Dossard"))
{
    base.driver.LoadTable(boats,
        "Select * From Resultat" + OfCompetition(base) +
            " Order By Dossard, Length(Code_coureur), Code_coureur"); // EXT2 before EXT10, as they were pasted
    CompleteBoats(base, boats);
    stored = BibsOf(boats);
    SetBibs(boats, stored); // 0 shows as none
}

void BibList::Filter(const QString& condition, bool narrows)
{
    narrows = narrows && filtered;
    filtered = condition.isEmpty() ? nullptr : (narrows ? *filtered : boats).Select(condition);
    filter = !filtered ? QString() : narrows ? filter + " And " + condition : condition;
}

// ---- Counting

int BibList::CountBibs(int first, int last) const
{
    return int(std::ranges::count_if(BibsOf(boats), [=](int bib) { return bib >= std::max(first, 1) && bib <= last; }));
}

QSet<int> BibList::GetHidden() const
{
    QHash<QString, int> bibs = filtered ? BibsOf(boats) : QHash<QString, int>();
    for (int row = 0; filtered && row < filtered->GetNbRows(); ++row) bibs.remove(filtered->GetCell(row, codeColumn));
    return {bibs.begin(), bibs.end()};
}

QSet<int> BibList::GetReserved() const
{
    const int competition = base.GetIdEvenement();
    if (!HasAnyBoatRaced(base.driver, competition)) return GetHidden();
    return GetHidden() + ReadFormerBibs(base.driver, competition);
}

int BibList::CountHidden(int first, int last) const
{
    return int(std::ranges::count_if(GetHidden(), [=](int bib) { return bib >= std::max(first, 1) && bib <= last; }));
}

bool BibList::IsWorn(int bib) const
{
    for (int row = 0; row < boats.GetNbRows(); ++row)
        if (boats.GetCellInt(row, bibColumn) == bib && !IsFree(row)) return true;
    return false;
}

int BibList::GetHighest() const
{
    int highest = eliminated.isEmpty() ? 0 : std::ranges::max(eliminated);
    for (int row = 0; row < boats.GetNbRows(); ++row)
        if (const int bib = boats.GetCellInt(row, bibColumn); bib <= highestBib) highest = std::max(highest, bib);
    return highest;
}

QStringList ListSharedBibs(const std::map<int, QStringList>& wearers)
{
    constexpr int most = 5;
    QStringList lines;
    for (const auto& [bib, boats] : wearers)
        if (bib > 0 && boats.size() > 1)
            lines << QString("%1 : ").arg(bib) + boats.mid(0, most).join(", ") + (boats.size() > most ? ", ..." : "");
    return lines;
}

std::map<int, std::vector<int>> BibList::FindShared() const
{
    std::map<int, std::vector<int>> shared;
    for (int row = 0; row < boats.GetNbRows(); ++row)
        if (const int bib = boats.GetCellInt(row, bibColumn); bib > 0 && !IsFree(row)) shared[bib].push_back(row);
    std::erase_if(shared, [](const auto& each) { return each.second.size() < 2; });
    return shared;
}

QString BibList::DescribeDuplicates() const
{
    std::map<int, QStringList> wearers;
    for (const auto& [bib, rows] : FindShared())
        for (int row : rows) {
            const QString name = boats.GetCell(row, "Bateau");
            wearers[bib] << (name.isEmpty() ? boats.GetCell(row, codeColumn) : name);
        }
    return NameSome(ListSharedBibs(wearers));
}

QStringList BibList::FindSharers() const
{
    QStringList codes;
    if (const auto shared = FindShared(); !shared.empty())
        for (int row : shared.begin()->second) codes << boats.GetCell(row, codeColumn);
    return codes;
}

bool BibList::HasMoved(const BibList& before) const
{
    const auto bibs = before.stored.asKeyValueRange();
    return std::any_of(bibs.begin(), bibs.end(), [this](const auto& boat) {
        return boat.second > 0 && stored.value(boat.first, boat.second) != boat.second;
    });
}

bool BibList::HasRegrouped(const BibList& before) const
{
    const int category = boats.GetColumnIndex("Code_categorie");
    QHash<QString, QString> categories;
    for (int row = 0; row < boats.GetNbRows(); ++row)
        categories[boats.GetCell(row, codeColumn)] = boats.GetCell(row, category);
    for (int row = 0; row < before.boats.GetNbRows(); ++row) {
        const QString former = before.boats.GetCell(row, category);
        if (!former.isEmpty() && categories.value(before.boats.GetCell(row, codeColumn), former) != former) return true;
    }
    return false;
}

// ---- Typed bibs

void BibList::KeepTyped()
{
    if (filtered) SetBibs(boats, BibsOf(*filtered));
}

bool BibList::IsUnsaved(const CSqlTable& table, int row) const
{
    return std::max(table.GetCellInt(row, bibColumn), 0) != std::max(stored.value(table.GetCell(row, codeColumn)), 0);
}

bool BibList::IsFree(int row) const { return boats.GetCell(row, "Bateau") == unnamedBoat && !IsUnsaved(boats, row); }

std::vector<Boat> BibList::GetWearers() const
{
    const auto shared = FindShared();
    std::vector<Boat> wearers;
    for (int row = 0; row < boats.GetNbRows(); ++row)
        if (const int bib = boats.GetCellInt(row, bibColumn); bib > 0 && !IsFree(row) && !shared.contains(bib))
            wearers.push_back({bib, boats.GetCell(row, codeColumn), boats.GetCell(row, "Bateau")});
    return wearers;
}

std::vector<Boat> BibList::GetShifted(int from, int by) const
{
    std::vector<Boat> shifted = GetWearers();
    std::erase_if(shifted, [=](const Boat& boat) { return boat.bib < from; });
    for (Boat& boat : shifted) boat.bib += by;
    return shifted;
}

bool BibList::HasResults() const
{
    return HasAnyBoatRaced(base.driver, base.GetIdEvenement()) || !ReadNotedLevels(base).isEmpty();
}

bool BibList::HasUnsaved() const
{
    const QHash<QString, int> bibs = BibsOf(boats);
    for (int row = 0; row < boats.GetNbRows(); ++row)
        if (const int bib = boats.GetCellInt(row, bibColumn);
            IsUnsaved(boats, row) || (bib > 0 && IsFree(row) && bibs.keys(bib).size() > 1))
            return true;
    return false;
}

// ---- Writing

bool BibList::Update(const QString& value, const QString& condition)
{
    return ChangeBibs(base.driver, base.GetIdEvenement(), [&] {
        return base.driver.Execute(
            "Update Resultat Set Dossard = " + value + OfCompetition(base) + " And " + condition);
    });
}

bool BibList::Write(const CSqlTable& table, const Progress& progress)
{
    return ChangeBibs(base.driver, base.GetIdEvenement(), [&] {
        BoatUpdates updates(base.driver, "Resultat", OfCompetition(base), {"Dossard"});
        for (int row = 0, rows = table.GetNbRows(); row < rows; ++row) {
            if (const int done = row + 1; progress && (done % 100 == 0 || done == rows)) progress(done, rows);
            const int bib = table.GetCellInt(row, bibColumn);
            if (IsUnsaved(table, row) &&
                !updates.Set(table.GetCell(row, codeColumn), {bib > 0 ? QString::number(bib) : "null"}))
                return false;
        }
        return updates.Finish();
    });
}

// The boats stay in the user's order, and new ones come last.
bool BibList::Read(bool keepsTyped)
{
    const Reading reading(base.driver);
    BibList now(base);
    if (!reading.IsWhole()) {
        for (CSqlTable* table : {&boats, filtered.get()})
            if (table && !keepsTyped) SetBibs(*table, stored);
        return false;
    }
    const QHash<QString, QString> codes = FollowCodes(boats, now.boats);
    QHash<QString, int> typed, rows;
    for (int row = 0; row < boats.GetNbRows(); ++row)
        if (keepsTyped && IsUnsaved(boats, row))
            typed[codes.value(boats.GetCell(row, codeColumn))] = boats.GetCellInt(row, bibColumn);
    SetBibs(now.boats, typed);
    for (int row = 0; row < now.boats.GetNbRows(); ++row) rows[now.boats.GetCell(row, codeColumn)] = row;
    for (CSqlTable* table : {&boats, filtered.get()})
        for (int row = table ? table->GetNbRows() : 0; row-- > 0;) {
            const auto found = rows.constFind(codes.value(table->GetCell(row, codeColumn)));
            if (found == rows.cend()) {
                table->RemoveRowAt(row);
                continue;
            }
            now.boats.CopyRowToRecord(*found, table->GetRecord());
            table->CopyRecordToRow(row);
        }
    const QHash<QString, int> known = BibsOf(boats);
    for (int row = 0; row < now.boats.GetNbRows(); ++row)
        if (!known.contains(now.boats.GetCell(row, codeColumn))) {
            now.boats.CopyRowToRecord(row, boats.GetRecord());
            boats.AddRow();
        }
    for (QString& code : place) code = codes.value(code);
    place.removeAll({});
    stored = now.stored;
    return true;
}

bool BibList::Save(const GivenBibs::RanWith& ranWith)
{
    Follow(); // the user was asked meanwhile
    return GivenBibs(base, GetWearers()).Store(ranWith, [this] { return Write(boats); }) && Read();
}

// Whoever gets a bib of the rehearsal has not raced with it.
bool BibList::ForgetReused(const CSqlTable& table)
{
    const QSet<int> former = ReadFormerBibs(base.driver, base.GetIdEvenement());
    for (int row = 0; row < table.GetNbRows(); ++row)
        if (const int bib = table.GetCellInt(row, bibColumn); former.contains(bib) && IsUnsaved(table, row))
            if (!ForgetBib(base.driver, base.GetIdEvenement(), bib)) return false;
    return true;
}

bool BibList::SaveDrawn(const Progress& progress)
{
    const auto store = [&] {
        Transaction transaction(base.driver);
        return ForgetReused(Shown()) && Write(Shown(), progress) && transaction.Commit();
    };
    const bool isWritten = store();
    return Read() && isWritten;
}

// The bib of an unnamed boat is the number that somebody has seen, so it stays.
bool BibList::Shift(int from, int by, const GivenBibs::RanWith& ranWith)
{
    const auto shift = [&] {
        return Update(QString("Dossard + (%1)").arg(by),
            QString("Dossard >= %1 And Coalesce(Bateau, '') <> ").arg(from) + SqlText(unnamedBoat));
    };
    const bool isWritten = GivenBibs(base, GetShifted(from, by)).Store(ranWith, shift);
    return Read() && isWritten;
}

bool BibList::Clear(int first, int last)
{
    const bool isWritten = Update("null", QString("Dossard Between %1 And %2").arg(first).arg(last));
    return Read() && isWritten;
}

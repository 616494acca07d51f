#include "timing/freestyle/Judging.h"
#include "core/Notify.h"
#include "core/Number.h"
#include "data/OpenDatabase.h"
#include "data/values/SqlText.h"
#include "results/FreestyleHeats.h"
#include "results/KeyedRow.h"
#include "results/Notation.h"
#include "results/Ranks.h"
#include "results/RunWriters.h"
#include <cmath>
#include <QRegularExpression>

std::optional<double> ParseNote(const QString& text)
{
    static const QRegularExpression note("^[0-9]{1,6}([.,][0-9]{0,2})?$");
    QString number = text.trimmed();
    if (!note.match(number).hasMatch()) return {};
    return LeadingDouble(number.replace(',', '.'));
}

QString NoteText(double note)
{
    const QString text = FormatNumber("%.2lf", note);
    return text.endsWith('0') ? text.chopped(1) : text;
}

// ---- From a note to the tables

namespace {

// In hundredths, like the notes: sums that read the same must be a tie, whatever they were added from.
std::optional<double> Rounded(std::optional<double> score)
{
    return score ? std::optional(std::round(*score * 100) / 100) : std::nullopt;
}

QString SqlScore(std::optional<double> score) { return score ? NoteText(*score) : "null"; }
QString SqlNumber(std::optional<int> number) { return number ? QString::number(*number) : "null"; }

/// Stores the scores of one boat at one level, and keeps its row in step.
class BoatScores {
public:
    BoatScores(NotationTable& all, int row, int level)
        : all(all), driver(all.base->driver), row(row), level(level), boat(GetBoatRun(all, row, level))
    {}

    bool StoreNote(int run, int judge, std::optional<double> note)
    {
        all.SetScore(row, {level, run, judge}, note);
        const KeyedRow exact = KeyedRow("Resultat_Notation", {boat.competition, boat.boat, run})
                                   .With("Code_course", all.CourseOf(level))
                                   .With("Code_juge", judge);
        const auto ofJudge = [&](const char* table) {
            return KeyedRow(table, boat).With("Code_run", run).With("Code_juge", judge);
        };
        const KeyedRow rounded = ofJudge("Resultat_manche_run_juges");
        if (note)
            return exact.Update(driver, "Note = " + SqlScore(note)) &&
                   rounded.Update(driver, "Total_run_juge = " + QString::number(std::lround(*note)));

        // A judge's row that says nothing would still make its level count as judged.
        return exact.Delete(driver) && rounded.Update(driver, "Total_run_juge = null") &&
               (ofJudge("Resultat_manche_run_figure").Exists(driver) ||
                   rounded.Delete(driver, "coalesce(Entry_move, Fluidite, Bonus_spectacle) Is Null"));
    }

    // Even without a score the run has its row, by which exchange files find its notes.
    bool AddUpRun(int run)
    {
        ComputeRunScore(all, row, all.CourseOf(level), run, all.settings.nbJudges, 0);
        return KeyedRow("Resultat_Manche_Run", boat)
            .With("Code_run", run)
            .Update(driver, "Total_freestyle = " + SqlScore(all.GetScore(row, {level, run})));
    }

    bool AddUpLevel()
    {
        const LevelRule::Result result = all.RuleOf(row, level).result;
        if (result == LevelRule::KnockOut) return true;
        ComputeCourseScore(all, row, all.CourseOf(level), all.RunsOf(row, level), result == LevelRule::BestTwo ? 2 : 1);
        return StoreTotal(Rounded(all.GetScore(row, {level})));
    }

    bool FollowRule()
    {
        for (int run = 1; run <= all.RunsOf(row, level); ++run)
            if (all.GetScore(row, {level, run})) return AddUpLevel();
        return true;
    }

    bool StoreTotal(std::optional<double> total)
    {
        const int column = all.GetRunColumn("Total_freestyle", level); // by which the places go
        if (total) all.SetCellDouble(row, column, *total);
        else all.SetCellNull(row, column);
        return UpdateRunColumns(driver, boat, "Total_freestyle = " + SqlScore(total));
    }

    bool IsNoted() const // also by a typed total
    {
        if (!all.IsCellNull(row, all.GetRunColumn("Total_freestyle", level))) return true;
        for (int run = 1; run <= all.RunsOf(row, level); ++run)
            if (HasNotes(run)) return true;
        return false;
    }

    // A score that came without notes has nothing to be reckoned from.
    bool Recompute()
    {
        bool isNoted = false;
        for (int run = 1; run <= all.RunsOf(row, level); ++run) {
            if (!HasNotes(run)) continue;
            if (!AddUpRun(run)) return false;
            isNoted = true;
        }
        return !isNoted || AddUpLevel();
    }

private:
    bool HasNotes(int run) const
    {
        for (int judge = 1; judge <= all.settings.nbJudges; ++judge)
            if (all.GetScore(row, {level, run, judge})) return true;
        return false;
    }

    NotationTable& all;
    CSqlDriver& driver;
    const int row, level;
    const BoatRun boat;
};

// The final places that have changed, in one category or in all. It sorts the table.
bool StorePlaces(NotationTable& all, const std::optional<QString>& category = {})
{
    const int code = all.GetColumnIndex("Code_coureur"), place = all.GetColumnIndex("Cltc"),
              categories = all.GetColumnIndex("Code_categorie");
    const auto placeAt = [&](int row) {
        const int value = all.GetCellInt(row, place);
        return SqlNumber(value > 0 ? std::optional(value) : std::nullopt);
    };
    QHash<QString, QString> before;
    for (int row = 0; row < all.GetNbRows(); ++row) before[all.GetCell(row, code)] = placeAt(row);
    RankFreestyleOverall(all);
    for (int row = 0; row < all.GetNbRows(); ++row) {
        const QString boat = all.GetCell(row, code);
        if (placeAt(row) == before[boat] || (category && all.GetCell(row, categories) != *category)) continue;
        if (!all.base->driver.Execute(
                QString("Update Resultat Set Cltc = %1 Where Code_evenement = %2 And Code_coureur = %3")
                    .arg(placeAt(row), QString::number(all.base->GetIdEvenement()), SqlText(boat))))
            return false;
    }
    return true;
}

bool StorePlacesAround(NotationTable& all, int row) { return StorePlaces(all, all.GetCell(row, "Code_categorie")); }

}

bool FollowCategories(const CBase& competition, const QStringList& boats)
{
    if (boats.isEmpty() || competition.GetCodeActivite() != "FRE") return true;
    CBase base = competition;
    NotationTable all;
    all.ReadEveryBoat(base);
    for (const auto& [boat, row] : all.GetRowsByCode().asKeyValueRange())
        for (int level : all.settings.Levels())
            if (boats.contains(boat) && !BoatScores(all, row, level).FollowRule()) return false;
    return true;
}

// ---- What is shown

bool Judging::Show(int level)
{
    const Reading reading(base.driver);
    NotationTable read;
    read.selection = boats.selection;
    read.ReadLevel(base, level);
    if (!reading.IsWhole()) return false;

    if (read.level != boats.level) judgeBefore = FindOnlyJudge();
    boats = std::move(read);
    riders.clear();
    for (int row = 0; row < boats.GetNbRows(); ++row)
        if (boats.RunsOf(row, boats.level) > 0 && !boats.IsAbsent(row)) riders << boats.GetCell(row, "Code_coureur");
    if (boats.level) ApplyFilterAndRank(boats);
    return true;
}

// Of a server that is silent only the first question waits.
bool Judging::Follow()
{
    const BriefWaits brief(base.driver);
    return base.driver.GetTransactionLevel() == 0 && base.driver.SelectInt("Select 1") == 1 && Reload();
}

void Judging::Filter(const CSqlTableChrono::Selection& selection)
{
    boats.selection = selection;
    Reload();
}

// ---- Changes

bool Judging::Write(const std::function<bool(NotationTable& all)>& write)
{
    CSqlDriver& driver = base.driver;
    const Reading reading(driver);
    const bool isStored = TryTransaction(driver, [&] {
        TakeFreestyleTurn(base);
        NotationTable all;
        all.ReadEveryBoat(base);
        return write(all);
    });
    const bool isRefused = !reading.IsWhole();
    if (!isRefused) Reload();
    if (isStored) return true;
    Notify("La saisie n'a pas été enregistrée.\n" +
               (isRefused ? DescribeRefusal(driver) : "Le bateau ou les paramètres ont changé entre-temps."),
        "Erreur",
        Icon::Error);
    return false;
}

// The first note settles who rides at a level. Until then a note of the level before, typed on another station, may have
// put this boat out.
bool Judging::IsInDraw(const NotationTable& all, int row)
{
    if (base.HasFreestyleResults(all.GetCell(row, "Code_categorie"), boats.level))
        return !all.GetCell(row, all.GetRunColumn("Info", boats.level)).isEmpty();
    NotationTable drawn;
    drawn.ReadLevel(base, boats.level);
    return drawn.GetRowsByCode().contains(all.GetCell(row, "Code_coureur"));
}

bool Judging::WriteBoat(const QString& boat, const BoatWrite& write)
{
    return Write([&](NotationTable& all) {
        const int row = all.GetRowsByCode().value(boat, -1);
        return row >= 0 && all.CourseOf(boats.level) && IsInDraw(all, row) && write(all, row);
    });
}

static std::optional<double> NumberAt(const CSqlTable& table, int row, const QString& column)
{
    const CSqlData* cell = table.GetCellData(row, table.GetColumnIndex(column));
    const bool isEmpty = !cell || cell->Format().isEmpty(); // a tie value that is missing need not be null
    return isEmpty ? std::nullopt : std::optional(LeadingDouble(cell->GetPlainText()));
}

// The cursor may stand on another judge's note before anybody looks at it.
bool Judging::Enter(const Entry& entry, const BoatWrite& write)
{
    const std::pair key(entry.boat, entry.column);
    const std::optional<double> own = typed.value(key);
    QString bib;
    std::optional<double> replaced; // unless the user does not want it
    const bool isDone = WriteBoat(entry.boat, [&](NotationTable& all, int row) {
        const std::optional<double> stored = NumberAt(all, row, entry.column);
        if (!stored || stored == entry.value || (stored == own && !asksForOwn)) return write(all, row);
        bib = all.GetCell(row, "Dossard");
        replaced = stored;
        return true;
    });
    if (!isDone) return false;
    if (replaced) {
        const auto text = [](double value) { return QString::number(value, 'g', 8); };
        const QString state = replaced == own ? "est déjà saisi" : "n'a pas été saisi dans cette fenêtre";
        const QString wish = entry.value ? "Le remplacer par " + text(*entry.value) : "L'effacer";
        if (!confirms(QString("Dossard %1, %2 : %3 %4.\n%5 ?").arg(bib, entry.name, text(*replaced), state, wish)))
            return false;
        asksForOwn = false;
    }
    typed[key] = replaced ? replaced : entry.value;
    return !replaced || Enter(entry, write); // it may have changed again
}

// Some notes alone may be corrections.
int Judging::FindOnlyJudge() const
{
    const QString ofPhase = ScoreName(boats.CourseOf(boats.level)) + "_M";
    QSet<QString> noted;
    QSet<int> judges;
    for (auto entry = typed.begin(); entry != typed.end(); ++entry) {
        const auto& [boat, column] = entry.key();
        if (!entry.value() || !column.startsWith(ofPhase)) continue;
        noted << boat;
        judges << column.section("_J", 1).toInt();
    }
    return judges.size() == 1 && noted.contains(riders) ? *judges.begin() : 0;
}

int Judging::GetOnlyJudge() const
{
    const int here = FindOnlyJudge();
    return here ? here : judgeBefore;
}

bool Judging::SetNote(const QString& boat, int run, int judge, std::optional<double> note)
{
    const QString column = ScoreName(boats.CourseOf(boats.level), run, judge);
    return Enter(
        {boat, column, QString("run %1, juge %2").arg(run).arg(judge), note}, [&](NotationTable& all, int row) {
            BoatScores scores(all, row, boats.level);
            return run <= all.RunsOf(row, boats.level) && judge <= all.settings.nbJudges &&
                   scores.StoreNote(run, judge, note) && scores.AddUpRun(run) && scores.AddUpLevel() &&
                   StorePlacesAround(all, row);
        });
}

bool Judging::SetTotal(const QString& boat, std::optional<double> total)
{
    const QString column = QString("Total_freestyle%1").arg(boats.level);
    return Enter({boat, column, "total", total}, [&](NotationTable& all, int row) {
        return BoatScores(all, row, boats.level).StoreTotal(total) && StorePlacesAround(all, row);
    });
}

// The places go by it.
bool Judging::StoreLevelColumn(NotationTable& all, int row, const QString& column, std::optional<int> value)
{
    const int cell = all.GetRunColumn(column, boats.level);
    if (value) all.SetCellInt(row, cell, *value);
    else all.SetCellNull(row, cell);
    return UpdateRunColumns(base.driver, GetBoatRun(all, row, boats.level), column + " = " + SqlNumber(value)) &&
           StorePlacesAround(all, row);
}

bool Judging::SetTieValue(const QString& boat, std::optional<int> value)
{
    const QString column = QString("Clt_chrono%1").arg(boats.level);
    return Enter({boat, column, "départage", value},
        [&](NotationTable& all, int row) { return StoreLevelColumn(all, row, "Clt_chrono", value); });
}

// Another judge may have typed that it rode, or did not, before anybody looks.
static QString DescribeDoubt(NotationTable& all, int row, int level, bool isAbsent)
{
    const bool wasAbsent = all.GetCellInt(row, all.GetRunColumn("Tps_chrono", level)) == ChronoAbsent;
    const QString bib = "Dossard " + all.GetCell(row, "Dossard");
    if (wasAbsent) return isAbsent ? "" : bib + " : il est absent de toute la phase.\nLe rétablir ?";
    if (!isAbsent || !BoatScores(all, row, level).IsNoted()) return {};
    return bib + " : il a des notes.\nUne absence vaut pour toute la phase ; un run non couru se note 0.\n"
                 "Le déclarer absent ?";
}

bool Judging::SetAbsent(const QString& boat, bool isAbsent)
{
    const auto store = [&](NotationTable& all, int row) {
        return StoreLevelColumn(all, row, "Tps_chrono", isAbsent ? std::optional<int>(ChronoAbsent) : std::nullopt);
    };
    QString doubt;
    const bool isDone = WriteBoat(boat, [&](NotationTable& all, int row) {
        doubt = DescribeDoubt(all, row, boats.level, isAbsent);
        return !doubt.isEmpty() || store(all, row);
    });
    return isDone && (doubt.isEmpty() || (confirms(doubt) && WriteBoat(boat, store)));
}

bool Judging::Recompute()
{
    return Write([](NotationTable& all) {
        for (int level : all.settings.Levels())
            for (int row = 0; row < all.GetNbRows(); ++row)
                if (!BoatScores(all, row, level).Recompute()) return false;
        return StorePlaces(all);
    });
}

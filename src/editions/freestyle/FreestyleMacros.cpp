#include "editions/freestyle/FreestyleMacros.h"
#include "editions/reports/CommonColumns.h"
#include "results/FreestyleHeats.h"
#include "results/HeatLevels.h"
#include "results/Points.h"
#include "results/Qualification.h"

namespace {

// ---- Other names for columns of the results

// %1 is the phase and %2 its run. A macro stands before those that begin it.
constexpr MacroName renamed[] = {{"@RANG_MANCHE_DESC", "Rang%1 DESC"},
    {"@RANG_MANCHE", "Rang%1"},
    {"@CLT_MANCHE_RUN", "Cltc%1_%2"},
    {"@CLT_CHRONO_MANCHE", "Clt_chrono%1"},
    {"@CLT_MANCHE", "Cltc%1"},
    {"@HEURE_DEPART_MANCHE", "Heure_depart%1"},
    {"@TOT_MANCHE_RUN", "Total_freestyle%1_%2"},
    {"@TOT_MANCHE", "Total_freestyle%1"},
    {"@PENALITE_MANCHE", "PenaM%1"},
    {"@POULE_MANCHE", "Info%1"}};

// Scores have no gaps: these columns stay empty.
constexpr MacroName gaps[] = {{"@ECART", "Ecart%1"},
    {"@ECART1", "Ecart1"},
    {"@ECART_TOTAL", "Ecart"},
    {"@ECART_RUPTURE", "EcartRupture%1"},
    {"@ECART_RUPTURE1", "EcartRupture1"},
    {"@ECART_RUPTURE_TOTAL", "EcartRupture"}};

QString InCurrentRun(QString names, const CBase& base)
{
    return names.replace("%2", QString::number(base.currentFreestyleRun));
}

// ---- Heats

// The number is padded so that these texts sort as the heats follow each other.
void FillHeatLabels(CSqlTableChrono& results, int phase)
{
    const int byCode = EnsureColumn(results, {CSqlString(), "@CATEG_POULE_MANCHE", {}, "Catégorie"}),
              byLabel = EnsureColumn(results, {CSqlString(), "@LIBELLE_CATEG_POULE_MANCHE", {}, "Catégorie"}),
              code = results.GetColumnIndex("Code_categorie"), label = results.GetColumnIndex("Categorie"),
              heat = results.GetRunColumn("Info", phase);
    for (int row = 0; row < results.GetNbRows(); ++row) {
        const QString number = QString::number(results.GetCell(row, heat).toInt()).rightJustified(4);
        results.SetCellString(row, byCode, results.GetCell(row, code) + " Poule" + number);
        const int name = results.GetCell(row, label).isEmpty() ? code : label;
        results.SetCellString(row, byLabel, results.GetCell(row, name) + " Poule " + number);
    }
}

// ---- The runs of a phase in one text: "21.50(2) & 18.00(4) = 21.50"

struct ScoreColumns {
    int total, rank;
};

QString RunsText(const CSqlTable& results, int row, std::span<const ScoreColumns> runs, bool withRanks)
{
    QString text;
    for (const ScoreColumns& run : runs) {
        if (results.IsCellNull(row, run.total)) continue;
        if (&run != runs.data()) text += " & "; // also after a run without a score, whose place it marks
        text += results.GetCell(row, run.total);
        if (withRanks) text += "(" + results.GetCell(row, run.rank) + ")";
    }
    return text;
}

void BuildPhaseDetail(CSqlTableChrono& results, int target, int phase, bool withRanks, bool withTotal)
{
    std::vector<ScoreColumns> runs;
    for (int run = 1;; ++run) {
        const auto column = [&](const char* name) { return results.GetRunColumn(OfRun(name, phase), run); };
        if (column("Total_freestyle%1_") < 0) break;
        runs.push_back({column("Total_freestyle%1_"), column("Cltc%1_")});
    }
    const int total = results.GetRunColumn("Total_freestyle", phase),
              status = results.GetRunColumn("Tps_chrono", phase), category = results.GetColumnIndex("Code_categorie");
    results.SortByColumn(category);
    for (const auto [first, last] : results.GroupBy({category})) {
        const int count =
            std::min(results.base->GetFreestyleLevelRuns(results.GetCell(first, category), phase), int(runs.size()));
        for (int row = first; row <= last && count > 0; ++row) {
            QString text = RunsText(results, row, std::span(runs).first(size_t(count)), withRanks);
            if (withTotal) text += (text.isEmpty() ? "" : " = ") + results.GetCell(row, total);
            results.SetCellString(row, target, results.GetCellInt(row, status) == ChronoAbsent ? "ABS" : text);
        }
    }
}

bool ExpandPhaseDetail(QString& code, CSqlTableChrono& results)
{
    static const QRegularExpression detail("@TOT_MANCHE_(32|16|8|4|2|1|DEMANDE)_DETAIL");
    const QRegularExpressionMatch macro = detail.match(code);
    if (!macro.hasMatch()) return false;
    const int phase = macro.captured(1) == "DEMANDE" ? results.base->currentRun : macro.captured(1).toInt();
    const bool withTotal = code.contains("+TOT"), withRanks = code.contains(withTotal ? "+CLT+TOT" : "+CLT");
    code = macro.captured();
    if (!results.GetColumn(code))
        BuildPhaseDetail(results, results.AddColumn({CSqlString(), code}), phase, withRanks, withTotal);
    return true;
}

// ---- The totals of the phases that were reached

bool IsReached(CBase& base, int phase)
{
    return base.driver.SelectInt(
               QString("Select Count(*) From Resultat_Manche Where Code_evenement = %1 And Code_manche = %2")
                   .arg(base.GetIdEvenement())
                   .arg(phase)) > 0;
}

void ExpandPhaseTotals(ReportDefinition& layout, CBase& base)
{
    constexpr int mostUpright = 4;
    int shown = 0;
    for (CEditionCourse& entry : layout.columns)
        for (int phase : freestyleLevels) {
            if (entry.code != OfRun("@TOT_%1", phase)) continue;
            entry.code = IsReached(base, phase) ? OfRun("Total_freestyle%1", phase) : QString();
            shown += !entry.code.isEmpty();
            if (phase == finalLevel && shown <= mostUpright) layout.portrait = true;
        }
}

void BuildTimeText(const QString& code, CSqlTableChrono& results)
{
    const int phase = code.right(1).toInt();
    if (phase <= results.nbRuns) BuildRunTimeText(results, phase);
    EnsureColumn(results, {CSqlString(), code});
}

void ExpandColumn(CEditionCourse& entry, CSqlTableChrono& results)
{
    const int phase = results.base->currentRun;
    QString& code = entry.code;
    if (ExpandCommonMacro(entry, results, phase) || ExpandPhaseDetail(code, results)) return;

    if (code == "@POULE_MANCHE" || code == "@DOSSARD") FillHeatLabels(results, phase);
    if (code == "@DOSSARD") code = results.HasColouredBibs() ? OfRun("Dsq%1", phase) : "Dossard";
    if (code == "@STRING_TPS_MANCHE") code = OfRun("@STRING_TPS%1", phase);
    for (const auto& [macro, name] : renamed)
        if (code == macro) code = InCurrentRun(OfRun(name, phase), *results.base);
    for (const auto& [macro, name] : gaps)
        if (code == macro) EnsureColumn(results, {CSqlChrono(), code = OfRun(name, phase)});

    if (code == "Cltc") RankFreestyleOverall(results);
    else if (code == "@STRING_TPS1" || code == "@STRING_TPS2") BuildTimeText(code, results);
    else if (code == "@POINT_COURSE") {
        code = "Point_course";
        ComputeFreestylePoints(results);
    }
}

}

void ExpandFreestyleColumns(ReportDefinition& layout, CSqlTableChrono& results)
{
    ExpandPhaseTotals(layout, *results.base);
    for (CEditionCourse& entry : layout.columns) ExpandColumn(entry, results);
}

// Colours are worn in the order of the start.
QString ExpandFreestyleOrder(const QString& order, const CSqlTableChrono& results)
{
    static const QRegularExpression ofPhase(R"(@TOT_(?=\d))");
    const QString named = QString(order)
                              .replace("@DOSSARD", results.HasColouredBibs() ? "@RANG_MANCHE" : "Dossard")
                              .replace(ofPhase, "Total_freestyle");
    return InCurrentRun(ReplaceMacros(named, renamed, results.base->currentRun), *results.base);
}

// ---- What the results of the phases tell together

// The winner of the first phase who then misses the final is not first a second time.
void FillFinalCategoryRank(CSqlTableChrono& results)
{
    const int finalRank = EnsureColumn(results, {CSqlLong(), "@CLTC_FINAL_FREESTYLE"}),
              category = results.GetColumnIndex("Code_categorie");
    QHash<QString, int> placed; // in each category
    for (int phase : freestyleLevels) {
        const int rank = results.GetRunColumn("Cltc", phase);
        results.SortByColumn(rank);
        QHash<std::pair<QString, int>, int> places; // those that shared one in the phase still do
        for (int row = 0; row < results.GetNbRows(); ++row) {
            const int inPhase = results.GetCellInt(row, rank);
            if (inPhase < 1 || !results.IsCellNull(row, finalRank)) continue;
            const QString code = results.GetCell(row, category);
            const int next = std::max(++placed[code], inPhase);
            int& place = places[{code, inPhase}];
            if (place == 0) place = next;
            results.SetCellInt(row, finalRank, place);
        }
    }
}

void MarkAbsentBoats(std::vector<CEditionCourse>& entries, CSqlTableChrono& results)
{
    static const QRegularExpression ofPhase(R"(^Total_freestyle(\d+))");
    for (CEditionCourse& entry : entries) {
        const QRegularExpressionMatch phase = ofPhase.match(entry.code);
        const int total = results.GetColumnIndex(entry.code);
        if (!phase.hasMatch() || total < 0) continue;
        const int status = results.GetColumnIndex("Tps_chrono" + phase.captured(1)),
                  text = EnsureColumn(results, {CSqlString(), entry.code.prepend('@')});
        for (int row = 0; row < results.GetNbRows(); ++row)
            results.SetCellString(
                row, text, results.GetCell(row, results.GetCellInt(row, status) == ChronoAbsent ? status : total));
    }
}

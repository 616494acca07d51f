#include "timing/freestyle/JudgingSettings.h"
#include "core/Notify.h"
#include "data/engines/LiveWrites.h"
#include "data/OpenDatabase.h"
#include "data/values/SqlText.h"
#include "results/FreestyleHeats.h"
#include <algorithm>
#include <set>

static const HeatLevel* FindLevel(int code)
{
    const auto found = std::ranges::find(heatLevels, code, &HeatLevel::code);
    return found == std::end(heatLevels) ? nullptr : found;
}

QList<int> JudgingSettings::Levels() const
{
    QList<int> levels;
    for (const HeatLevel& level : heatLevels)
        if (std::ranges::count(rules, level.code, &LevelRule::level)) levels << level.code;
    return levels;
}

LevelRule JudgingSettings::RuleOf(const QString& category, int level) const
{
    for (const LevelRule& rule : rules)
        if (rule.level == level && rule.category == category) return rule;
    return {.category = category, .level = level, .result = LevelRule::Skipped};
}

int JudgingSettings::RunsOf(const QString& category, int level) const
{
    const LevelRule rule = RuleOf(category, level);
    if (rule.result == LevelRule::Skipped) return 0;
    if (level != finalLevel) return std::clamp(rule.runs, 1, mostRuns);
    if (rule.result == LevelRule::BestRun) return 1;

    int finalists = 0; // one goes out after each run
    for (const HeatLevel& earlier : heatLevels)
        if (const LevelRule feeding = RuleOf(category, earlier.code);
            earlier.code != finalLevel && feeding.result != LevelRule::Skipped)
            finalists = feeding.qualified;
    return std::clamp(finalists, 2, mostRuns + 1) - 1;
}

int JudgingSettings::RunsAt(int level) const
{
    int most = 0;
    for (const LevelRule& rule : rules)
        if (rule.level == level) most = std::max(most, RunsOf(rule.category, level));
    return most;
}

QString JudgingSettings::LabelOf(int level) const
{
    const HeatLevel* known = FindLevel(level);
    return labels.value(level, known ? known->label : "");
}

// ---- Reading

namespace {

QString IdOf(const CBase& base) { return QString::number(base.GetIdEvenement()); }

/// How far a category was noted at a level.
struct Noted {
    QString category;
    int level, lastRun, lastJudge;
};

std::vector<Noted> ReadNoted(CBase& base)
{
    const auto rows = base.driver.SelectTable(
        QString("Select r.Code_categorie, n.Code_manche, Max(n.Code_run), Max(n.Code_juge) From Resultat r, ("
                "Select Code_coureur, Code_manche, Code_run, Code_juge From Resultat_manche_run_juges "
                "Where Code_evenement = %1 And Total_run_juge Is Not Null "
                "Union All Select Code_coureur, Code_manche, Code_run, 0 From Resultat_Manche_Run "
                "Where Code_evenement = %1 And Total_freestyle Is Not Null "
                "Union All Select Code_coureur, Code_manche, 1, 0 From Resultat_Manche "
                "Where Code_evenement = %1 And Total_freestyle Is Not Null) n "
                "Where r.Code_evenement = %1 And r.Code_coureur = n.Code_coureur "
                "Group By r.Code_categorie, n.Code_manche Order By n.Code_manche Desc")
            .arg(IdOf(base)));
    std::vector<Noted> noted;
    for (int row = 0; rows && row < rows->GetNbRows(); ++row)
        noted.push_back(
            {rows->GetCell(row, 0), rows->GetCellInt(row, 1), rows->GetCellInt(row, 2), rows->GetCellInt(row, 3)});
    return noted;
}

LevelRule ReadRule(const CSqlTable& stored, int row)
{
    LevelRule rule{stored.GetCell(row, "Code_categorie"), stored.GetCellInt(row, "Code_manche")};
    if (stored.GetCellInt(row, "Type_resultat") != 0)
        rule.result = rule.level == finalLevel ? LevelRule::KnockOut : LevelRule::BestTwo;
    if (rule.level == finalLevel) return rule;
    rule.runs = stored.GetCellInt(row, "Nb_runs");
    rule.boatsPerHeat = stored.GetCellInt(row, "Bateau_par_poule");
    rule.qualified = stored.GetCellInt(row, "Nb_qualifies");
    return rule;
}

}

JudgingSettings ReadJudgingSettings(CBase& base)
{
    base.InitCurrentEvent();
    JudgingSettings settings;
    const CSqlTable& stored = *base.GetTable("Epreuve_Freestyle_Categorie");
    for (int row = 0; row < stored.GetNbRows(); ++row) {
        const LevelRule rule = ReadRule(stored, row);
        if (!FindLevel(rule.level)) continue;
        settings.rules.push_back(rule);
        if (!stored.IsCellNull(row, "Libelle")) settings.labels[rule.level] = stored.GetCell(row, "Libelle");
    }

    int nbJudges = base.GetTable("Epreuve_Freestyle")->GetCellInt(0, "Nb_juges_variete");
    for (const Noted& noted : ReadNoted(base)) nbJudges = std::max(nbJudges, noted.lastJudge); // a file may not say
    if (nbJudges > 0) settings.nbJudges = std::min(nbJudges, JudgingSettings::mostJudges);
    return settings;
}

QList<int> ReadNotedLevels(CBase& base)
{
    QList<int> levels;
    for (const Noted& noted : ReadNoted(base))
        if (!levels.contains(noted.level)) levels << noted.level;
    return levels;
}

std::vector<LevelRule> ProposeRules(CBase& base, const JudgingSettings& stored)
{
    std::set<QString> known;
    for (const LevelRule& rule : stored.rules) known.insert(rule.category);
    std::set<QString> categories = known;
    const auto registered = base.driver.SelectTable(
        "Select Distinct Code_categorie From Resultat Where Code_categorie <> '' And Code_evenement = " + IdOf(base));
    for (int row = 0; registered && row < registered->GetNbRows(); ++row)
        categories.insert(registered->GetCell(row, 0));

    const QList<int> held = stored.Levels();
    std::vector<LevelRule> rules;
    for (const QString& category : categories)
        for (const HeatLevel& level : heatLevels) {
            LevelRule& rule = rules.emplace_back(stored.RuleOf(category, level.code));
            const bool maySkip = level.code != firstLevel && level.code != finalLevel && known.contains(category) &&
                                 held.contains(level.code);
            if (rule.result == LevelRule::Skipped && !maySkip) rule.result = LevelRule::BestRun;
        }
    return rules;
}

bool OutdatesTotals(CBase& base, const JudgingSettings& before, const JudgingSettings& now)
{
    return std::ranges::any_of(ReadNoted(base), [&](const Noted& noted) {
        return now.nbJudges != before.nbJudges ||
               now.RuleOf(noted.category, noted.level).result != before.RuleOf(noted.category, noted.level).result;
    });
}

// ---- What is refused: each of these answers why, or nothing

static QString FaultOf(const LevelRule& rule)
{
    if (rule.runs < 1 || rule.runs > JudgingSettings::mostRuns) return "le nombre de runs va de 1 à 20.";
    if (rule.boatsPerHeat < 1) return "une poule compte au moins un bateau.";
    if (rule.qualified < 1) return "il faut au moins un qualifié.";
    if (rule.result == LevelRule::BestTwo && rule.runs < 2) return "le résultat « 2M » demande au moins deux runs.";
    return {};
}

static QString LossOf(const Noted& noted, const JudgingSettings& stored, const JudgingSettings& wanted)
{
    const QString label = stored.LabelOf(noted.level);
    if (wanted.nbJudges < std::min(noted.lastJudge, stored.nbJudges))
        return QString("Le juge n°%1 a donné des notes : il ne peut pas être retiré.").arg(noted.lastJudge);
    if (wanted.RunsOf(noted.category, noted.level) <
        std::min(noted.lastRun, stored.RunsOf(noted.category, noted.level)))
        return QString("%1, %2 : ce qui a des notes ne peut pas être retiré.").arg(noted.category, label);
    // A note knows its level by its place among those held.
    if (const qsizetype place = stored.Levels().indexOf(noted.level) + 1;
        wanted.Levels().mid(0, place) != stored.Levels().mid(0, place))
        return QString("La phase « %1 » a des notes : celles qui la précèdent ne peuvent plus changer.").arg(label);
    return {};
}

static QString RefusalOf(CBase& base, const JudgingSettings& stored, const JudgingSettings& wanted)
{
    if (wanted.nbJudges < 1 || wanted.nbJudges > JudgingSettings::mostJudges) return "Le nombre de juges va de 1 à 10.";
    for (const LevelRule& rule : wanted.rules)
        if (const QString fault = FaultOf(rule); !fault.isEmpty() && rule != stored.RuleOf(rule.category, rule.level))
            return QString("%1, %2 : %3").arg(rule.category, stored.LabelOf(rule.level), fault);
    for (const Noted& noted : ReadNoted(base))
        if (const QString loss = LossOf(noted, stored, wanted); !loss.isEmpty()) return loss;
    return {};
}

// ---- Writing

static bool SaveJudges(CBase& base, int nbJudges)
{
    const bool hasRow = base.GetTable("Epreuve_Freestyle")->GetNbRows() > 0;
    return (hasRow ||
               base.driver.Execute("Insert Into Epreuve_Freestyle (Id_evenement) Values (" + IdOf(base) + ")")) &&
           base.driver.Execute(QString(
               "Update Epreuve_Freestyle Set Nb_juges_variete = %1, Nb_juges_technique = %1 Where Id_evenement = %2")
                   .arg(nbJudges)
                   .arg(IdOf(base)));
}

// With the heats that were drawn for it.
static bool DeleteRule(CBase& base, const LevelRule& rule)
{
    const QString id = IdOf(base), level = QString::number(rule.level), category = SqlText(rule.category);
    return base.driver.Execute(QString("Delete From Epreuve_Freestyle_Categorie "
                                       "Where Id_evenement = %1 And Code_manche = %2 And Code_categorie = %3")
                   .arg(id, level, category)) &&
           base.driver.Execute(
               QString("Delete From Resultat_Manche Where Code_evenement = %1 And Code_manche = %2 And Code_coureur In "
                       "(Select Code_coureur From Resultat Where Code_evenement = %1 And Code_categorie = %3)")
                   .arg(id, level, category));
}

static bool SaveRule(CBase& base, const LevelRule& rule, const QString& label)
{
    const auto table = base.GetTable("Epreuve_Freestyle_Categorie")->CopyStructure();
    CSqlRecord& record = table->GetRecord();
    record.SetNull();
    record.SetLong("Id_evenement", base.GetIdEvenement());
    record.SetString("Code_categorie", rule.category);
    record.SetLong("Code_manche", rule.level);
    record.SetString("Code", FindLevel(rule.level)->name);
    record.SetString("Libelle", label);
    record.SetLong("Type_resultat", rule.result != LevelRule::BestRun);
    if (rule.level != finalLevel) {
        record.SetLong("Nb_runs", rule.runs);
        record.SetLong("Bateau_par_poule", rule.boatsPerHeat);
        record.SetLong("Nb_qualifies", rule.qualified);
    }
    return base.driver.FlushRow(*table);
}

// The race has a run for each level held, and no others.
static bool SaveRuns(CBase& base, const QList<int>& levels)
{
    const QString race = QString::number(base.GetIdEpreuve());
    const CSqlTable& runs = *base.GetTable("Epreuve_Manche");
    QStringList codes, statements;
    for (int level : levels) {
        codes << QString::number(level);
        if (runs.FindRow(runs.GetColumnIndex("Code_manche"), CSqlLong(level)) < 0)
            statements << QString("Insert Into Epreuve_Manche (Code_epreuve, Code_manche, type_liste_depart) "
                                  "Values (%1, %2, 0)")
                              .arg(race, codes.last());
    }
    const QString others = race + " And Code_manche Not In (" + codes.join(", ") + ")";
    statements << "Delete From Epreuve_Manche Where Code_epreuve = " + others
               << "Delete From Epreuve_Manche_Categorie Where Id = " + others
               << QString("Update Epreuve Set Nombre_de_manche = %1 Where Id = %2").arg(levels.size()).arg(race);
    return std::ranges::all_of(statements, [&](const QString& statement) { return base.driver.Execute(statement); });
}

static bool SaveChanges(CBase& base, const JudgingSettings& stored, const JudgingSettings& wanted)
{
    for (const LevelRule& rule : stored.rules)
        if (wanted.RunsOf(rule.category, rule.level) == 0 && !DeleteRule(base, rule)) return false;
    for (const LevelRule& rule : wanted.rules)
        if (rule != stored.RuleOf(rule.category, rule.level) && !SaveRule(base, rule, stored.LabelOf(rule.level)))
            return false;
    const bool keepsJudges = wanted.nbJudges == stored.nbJudges && !stored.rules.empty();
    return (keepsJudges || SaveJudges(base, wanted.nbJudges)) &&
           (wanted.Levels() == stored.Levels() || SaveRuns(base, wanted.Levels()));
}

static bool AreSame(const JudgingSettings& a, const JudgingSettings& b)
{
    return a.nbJudges == b.nbJudges && std::ranges::is_permutation(a.rules, b.rules);
}

bool SaveJudgingSettings(CBase& base, const JudgingSettings& wanted, const std::optional<JudgingSettings>& shown)
{
    QString refusal;
    const bool isSaved = TryTransaction(base.driver, [&] {
        TakeFreestyleTurn(base);
        const JudgingSettings stored = ReadJudgingSettings(base);
        if (shown && !AreSame(stored, *shown) && !AreSame(stored, wanted))
            refusal = "Un autre poste a changé les paramètres entre-temps. Rouvrez-les pour les voir.";
        else refusal = RefusalOf(base, stored, wanted);
        return refusal.isEmpty() && SaveChanges(base, stored, wanted);
    });
    if (isSaved) return true;
    if (refusal.isEmpty()) refusal = "Les paramètres n'ont pas été enregistrés.\n" + DescribeRefusal(base.driver);
    Notify(refusal, "Attention", Icon::Warning);
    return false;
}

bool RenameLevel(CBase& base, int level, const QString& label)
{
    return base.driver.Execute(
        QString("Update Epreuve_Freestyle_Categorie Set Libelle = %1 Where Id_evenement = %2 And Code_manche = %3")
            .arg(SqlText(label), IdOf(base), QString::number(level)));
}

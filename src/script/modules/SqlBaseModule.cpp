#include "data/ExportName.h"
#include "results/FreestyleHeats.h"
#include "results/ListOrder.h"
#include "results/LoadResults.h"
#include "results/Points.h"
#include "results/Progress.h"
#include "results/StartOrder.h"
#include "script/modules/SqlCells.h"
#include "script/modules/SqlStatement.h"

using Text = const QString&;
using Reason = std::optional<QString>; // why the first result is nil

// ---- Statements

static std::tuple<std::unique_ptr<CSqlTable>, Reason> Select(CLuaEngine& engine, Text query, const LuaRest& values)
{
    const ScriptStatements statements(engine);
    auto rows = engine.GetBase().driver.SelectTable(statements.Limited(BindValues(query, values)));
    if (!rows) return {nullptr, statements.GetReason()};
    return {std::move(rows), Reason()};
}

static std::tuple<LuaValue, Reason> Execute(CLuaEngine& engine, Text statement, const LuaRest& values)
{
    const ScriptStatements statements(engine);
    if (engine.GetBase().driver.Execute(statements.Limited(BindValues(statement, values)))) return {true, Reason()};
    return {LuaValue(), statements.GetReason()};
}

static std::tuple<LuaValue, Reason> CopyEvent(CLuaEngine& engine, int competition, bool withResults)
{
    CBase base(engine.GetBase()); // its current records stay
    const ScriptStatements statements(engine);
    const Reading reading(base.driver);
    if (const int copy = base.DuplicateEvenement(competition, withResults); copy >= 0) return {copy, Reason()};
    return {LuaValue(), reading.IsWhole() ? "compétition inconnue" : statements.GetReason()};
}

// ---- The catalogue

static LuaHandle GetTable(CLuaEngine& engine, Text name)
{
    const auto find = [&base = engine.GetBase(), name]() -> const CSqlTable* { return base.GetTable(name); };
    return find() ? engine.machine.handles.Lend(*find(), find) : LuaHandle::None;
}

static const CSqlField& CurrentField(const CLuaEngine& engine, Text table, Text column)
{
    const CSqlField* field = engine.GetBase().GetTableField(table, column);
    if (!field) throw LuaError("la base n'a pas de colonne " + table + "." + column);
    return *field;
}

static QStringList GetTableNames(CLuaEngine& engine)
{
    QStringList names;
    for (const auto& table : engine.GetBase().GetTables()) names << table->GetName();
    return names;
}

// Without a run, every boat; with one, those that start in it. Heats are not drawn for a script.
static std::unique_ptr<CSqlTableChrono> LoadRace(CBase& race, std::optional<int> run)
{
    if (race.GetIdEvenement() < 0) throw LuaError("aucune compétition n'est choisie");
    const Reading reading(race.driver);
    race.InitCurrentEvent();
    const bool isFreestyle = race.GetCodeActivite() == "FRE", isOfRun = run && !isFreestyle;
    if (isOfRun && (*run < 1 || *run > race.nbRuns))
        throw LuaError("la course n'a pas de manche " + QString::number(*run));
    if (!isFreestyle) race.currentRun = run.value_or(std::min(std::max(race.currentRun, 1), race.nbRuns));
    auto results = LoadResults(race, isOfRun);
    if (!reading.IsWhole()) throw LuaError("la base de données n'a pas répondu");
    if (!isOfRun) RankRunsSoFar(*results);
    return results;
}

static std::unique_ptr<CSqlTable> GetResults(CLuaEngine& engine, std::optional<int> run, bool withPoints)
{
    CBase race(engine.GetBase()); // loading changes it, and a board has that of its timing window
    const std::unique_ptr<CSqlTableChrono> results = LoadRace(race, run);
    const bool isFreestyle = results->IsFreestyle();
    if (isFreestyle) RankFreestyleOverall(*results);
    else KeepStartsAtZero(*results);
    AddTimesSoFar(*results, 0);
    AddCategoryStarts(*results, 1);
    if (!isFreestyle) DropUnknownStarts(*results, *results, run.value_or(0));
    if (withPoints && isFreestyle) ComputeFreestylePoints(*results);
    else if (withPoints) {
        const auto pause = engine.PauseForDialog(); // it tells when too few boats have finished
        ComputeRacePoints(*results, false);
    }
    return std::make_unique<CSqlTable>(*results);
}

static QString TellProgress(CLuaEngine& engine)
{
    CBase race(engine.GetBase());
    return DescribeProgress(*LoadRace(race, {}));
}

static auto BoardTable(const char* global)
{
    return [global](CLuaEngine& engine) { return engine.machine.GetGlobal(global); };
}

template <class Member> static auto OfBase(Member member)
{
    return [member](CLuaEngine& engine) { return std::invoke(member, engine.GetBase()); };
}

const LuaModule& SqlBaseModule()
{
    static const LuaModule module{"sql",
        {
            {"Select", &Select},
            {"Execute", &Execute},
            {"GetLastInsertId", [](CLuaEngine& engine) { return engine.GetBase().driver.GetLastInsertId(); }},
            {"GetEngineName", [](CLuaEngine& engine) { return engine.GetBase().driver.GetName(); }},
            {"CopyEvent", &CopyEvent},

            {"GetTableNames", &GetTableNames},
            {"GetTable", &GetTable},
            {"GetField",
                [](CLuaEngine& engine, Text table, Text column) {
                    return CurrentField(engine, table, column).GetString();
                }},
            {"GetFieldInt",
                [](CLuaEngine& engine, Text table, Text column) {
                    return std::trunc(NumberOf(&CurrentField(engine, table, column).GetData()));
                }},
            {"GetResults", &GetResults},
            {"GetProgress", &TellProgress},

            {"GetIdEvenement", OfBase(&CBase::GetIdEvenement)},
            {"GetCompetitionName", [](CLuaEngine& engine) { return CompetitionName(engine.GetBase()); }},
            {"GetCodeActivite", OfBase(&CBase::GetCodeActivite)},
            {"GetNbRuns", OfBase(&CBase::nbRuns)},
            {"GetCurrentRun", OfBase(&CBase::currentRun)},
            {"GetOrganiserName", OfBase(&CBase::GetOrganiserName)},
            {"GetChiefJudgeName", OfBase(&CBase::GetChiefJudgeName)},
            {"GetCourseDesignerName", OfBase(&CBase::GetCourseDesignerName)},
            {"GetCategorieLibelle",
                [](CLuaEngine& engine, Text code) { return engine.GetBase().GetCategorieLibelle(code); }},

            {"GetOnRace", BoardTable("globalindex_onrace")},
            {"GetOrder", BoardTable("globalindex_order")},
            {"GetRanking", BoardTable("globalindex_ranking")},
            {"GetChrono", BoardTable("globalindex_chrono")},
        }};
    return module;
}

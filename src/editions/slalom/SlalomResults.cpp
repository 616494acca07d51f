#include "editions/slalom/SlalomResults.h"
#include "results/Penalties.h"
#include "results/Progress.h"

bool CReportResultatCanoe::OpenEdition(const QString& code, CSqlTableChrono& race, const ReportOptions& given)
{
    if (!CReportCanoe::OpenEdition(code, race, given)) return false;
    const auto isResult = [](const CEditionCourse& entry) { return entry.code == "Tps1" || entry.code == "Tps"; };
    if (base->nbRuns == 1 && std::ranges::count_if(layout.columns, isResult) > 1)
        layout.columns.erase(std::ranges::find(layout.columns, "Tps1", &CEditionCourse::code));
    return true;
}

bool CReportResultatMancheCanoe::OpenEdition(const QString& code, CSqlTableChrono& race, const ReportOptions& given)
{
    if (!CReportCanoe::OpenEdition(code, race, given)) return false;
    subtitle += " N° " + QString::number(Run());
    return true;
}

// ---- Gates

QStringList EveryGateText(const GatePenalties& gates)
{
    QStringList texts;
    for (const std::optional<int>& penalty : gates) texts << (penalty ? QString::number(*penalty) : "-");
    return texts;
}

QString PenalisedGatesText(const GatePenalties& gates)
{
    QStringList texts;
    for (size_t gate = 0; gate < gates.size(); ++gate)
        if (gates[gate] > 0) texts << QString("Pn°%1:%2").arg(gate + 1).arg(*gates[gate]);
    const bool areAllJudged = std::ranges::all_of(gates, [](auto penalty) { return penalty.has_value(); });
    return texts.isEmpty() && areAllJudged ? " - Aucune Pénalité - " : texts.join(", ");
}

// ---- The complete result

using Complete = CReportResultatCompletCanoe;
const Complete::Fields Complete::boatFields{
    {0, 100, 'R'}, {150, 850, 'L'}, {1050, 90, 'L'}, {1150, 560, 'L'}, {1720, 180, 'R'}};

bool Complete::OpenEdition(const QString& code, CSqlTableChrono& race, const ReportOptions& given)
{
    if (!CReportCanoe::OpenEdition(code, race, given)) return false;
    ofOneRun = code.contains("RESULTAT_COURSE_COMPLET_MANCHE");
    if (ofOneRun) subtitle += RunLabel();
    return true;
}

void Complete::BeginPrinting()
{
    const QString rankName = results->GetColumnName(groupColumn).contains("ategorie") ? "Cltc" : "Clt";
    const int ofResult = ofOneRun ? Run() : -1;
    rank = results->GetRunColumn(rankName, ofResult);
    time = results->GetRunColumn("Tps", ofResult);
    bib = results->GetColumnIndex("Dossard");
    boat = results->GetColumnIndex("Bateau");
    age = results->GetColumnIndex("Code_age");
    club = results->GetColumnIndex("Club");

    for (int run = ofOneRun ? Run() : 1; run <= (ofOneRun ? Run() : std::max(GetProgress(*results).run, 1)); ++run) {
        const auto column = [&](const QString& name) { return results->GetRunColumn(name, run); };
        runs.push_back({run, column(rankName), column("Tps_chrono"), column("PenaM"), column("Tps"), {}});
        for (int gate = 1; gate <= base->nbGates; ++gate)
            runs.back().gates.push_back(IsGateByGate(*base) ? GetGateColumnIndex(*results, run, gate) : -1);
    }

    SetRunFields();
}

// The run and its rank, what happened at the gates, its times.
void Complete::SetRunFields()
{
    constexpr int left = 290, right = 1260, widest = 60;
    const int nbGates = int(GateTexts(GatePenalties(size_t(base->nbGates))).size());
    runFields = {{0, 100, 'R'}, {100, 80, 'R'}, {200, nbGates > 1 ? left - 200 : right - 200, 'L'}};
    for (int gate = 0, width = std::min((right - left) / std::max(nbGates, 1), widest); gate < nbGates && nbGates > 1;
        ++gate)
        runFields.push_back({left + gate * width, width, 'R'});
    for (const Field& time : {Field{1270, 150, 'R'}, {1470, 100, 'R'}, {1620, 150, 'R'}}) runFields.push_back(time);
}

PageRect Complete::Place(const Field& field, const PageRect& band) const
{
    const auto at = [&](int x) { return band.left + x * band.Width() / 1900; };
    return {at(field.left), band.top, at(field.left + field.width), band.bottom};
}

Complete::Line Complete::SetLine(const Fields& fields, const QStringList& texts, const BandFont& font) const
{
    Line line;
    for (size_t i = 0; i < fields.size(); ++i)
        line.push_back(fields[i].align == 'R' ? CellLines{{texts[qsizetype(i)]}}
                                              : font.Lines(texts[qsizetype(i)], Place(fields[i], body).Width(), false));
    return line;
}

void Complete::PrintLine(const Fields& fields, const Line& line, const BandFont& font)
{
    const int count = LineCount(line);
    const PageRect band = NextLine(count * font.Height());
    for (size_t i = 0; i < fields.size(); ++i) {
        const bool isPenalised = i > 2 && i + 3 < fields.size() && line[i].lines[0].toInt() > 0;
        WriteCell(doc, Place(fields[i], band), isPenalised ? font.Bold() : font, fields[i].align, line[i], count);
    }
}

void Complete::PrintColumnTitles()
{
    const auto titleOf = [&](int column, const QString& missing) {
        const auto found = std::ranges::find(layout.columns, results->GetColumnName(column), &CEditionCourse::code);
        return found == layout.columns.end() ? missing : found->label;
    };
    const auto print = [&](const Fields& fields, const BandFont& font, const QStringList& titles) {
        PrintLine(fields, SetLine(fields, titles, font), font);
    };
    print(boatFields,
        fonts.everyRow.Bold(),
        {titleOf(rank, "Clt"),
            titleOf(boat, "Bateau"),
            titleOf(age, "Age"),
            titleOf(club, "Club"),
            titleOf(time, "Total")});
    QStringList gates{"Portes"};
    for (int gate = 1; gate <= base->nbGates; ++gate) gates << QString::number(gate);
    if (runFields.size() == 6) gates = {base->nbGates > 0 ? "Pénalités des portes" : ""};
    const QStringList times =
        base->nbGates > 0 ? QStringList{"Temps", "Pén.", layout.manche} : QStringList{"", "", "Temps"};
    print(runFields, fonts.everyRowSmall.Bold(), QStringList{"", "Clt"} + gates + times);
    DrawRule(doc, body.left, body.right, y);
}

Complete::Line Complete::RunLine(int row, const RunColumns& run) const
{
    const auto text = [&](int column) { return PrintedText(*results, row, column); };
    const QString number = QString::number(run.number);
    if (run.gates.empty()) // nothing is added to its time, and there is room for its name
        return SetLine(
            runFields, {"", text(run.rank), layout.manche + " " + number, "", "", text(run.time)}, fonts.everyRowSmall);
    GatePenalties gates;
    for (int column : run.gates) {
        const int penalty = results->IsCellNull(row, column) ? -1 : results->GetCellInt(row, column);
        gates.push_back(penalty < 0 ? std::nullopt : std::optional(penalty));
    }
    // A run that was not judged is not one without penalties, and the 0 of a boat that was not there say nothing.
    const int least = results->GetCellInt(row, run.time) < 0 ? gateTouched : 0;
    const bool isJudged = std::ranges::any_of(gates, [=](auto penalty) { return penalty >= least; });
    const bool hasFinished = results->GetCellInt(row, run.raw) > 0;
    QStringList texts = isJudged ? GateTexts(gates) : QStringList();
    if (runFields.size() > 6) texts.prepend("");
    texts.resize(qsizetype(runFields.size()) - 5);
    return SetLine(runFields,
        QStringList{runs.size() > 1 ? layout.manche.left(1) + number : "", text(run.rank)} + texts +
            QStringList{hasFinished ? text(run.raw) : "", hasFinished ? text(run.penalty) : "", text(run.time)},
        fonts.everyRowSmall);
}

void Complete::EveryRow(int row)
{
    const auto text = [&](int column) { return PrintedText(*results, row, column); };
    const BandFont bold = fonts.everyRow.Bold();
    const QString place = text(rank).isEmpty() ? QString() : text(rank) + ".";
    const Line ofBoat =
        SetLine(boatFields, {place, (text(bib) + " " + text(boat)).trimmed(), text(age), text(club), text(time)}, bold);
    int height = LineCount(ofBoat) * bold.Height();
    std::vector<Line> ofRuns;
    for (const RunColumns& run : runs)
        height += LineCount(ofRuns.emplace_back(RunLine(row, run))) * fonts.everyRowSmall.Height();

    BeginRow(row, height);
    PrintLine(boatFields, ofBoat, bold);
    for (const Line& line : ofRuns) PrintLine(runFields, line, fonts.everyRowSmall);
    DrawRule(doc, body.left, body.right, y, hairGrey);
}

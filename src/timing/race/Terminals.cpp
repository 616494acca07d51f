#include "timing/race/Terminals.h"

static bool StorePenalties(RaceDesk& desk, const TerminalReport& report, const std::function<void(bool)>& done)
{
    const bool isKnown = desk.FindRow(report.bib) >= 0;
    RunEntry entry{.bib = report.bib};
    QStringList leftOut;
    for (const auto& [number, boat, seconds] : report.penalties) {
        const Gate gate{number, boat, seconds};
        if (isKnown && desk.gates.Has(gate)) entry.gates.push_back(gate);
        else leftOut << QString("%1=%2").arg(number).arg(seconds);
    }
    const QString before = desk.GetPenalties(report.bib);
    if (!entry.gates.empty() && !desk.Store({entry})) return false;
    // A terminal that sends its sector again knows nothing of what the desk has corrected there
    desk.LogReplaced(entry, before, ", du terminal", LogKind::Error);
    if (!leftOut.isEmpty()) {
        const QString why = isKnown ? "porte ou mode qui n'est pas de cette course" : "dossard inconnu";
        desk.Log(QString("ERREUR Terminal, dossard %1 (%2) : %3").arg(report.bib).arg(why, leftOut.join('/')),
            LogKind::Error);
    }
    done(isKnown && leftOut.isEmpty());
    return true;
}

TerminalLink::Store TerminalStore(RaceDesk& desk)
{
    return [&desk](const TerminalReport& report, const std::function<void(bool)>& done) {
        desk.Queue([=, &desk] { return StorePenalties(desk, report, done); });
    };
}

std::vector<TerminalBoat> GetTerminalBoats(const RaceDesk& desk)
{
    const CSqlTableChrono& results = desk.GetResults();
    const int bib = results.GetColumnIndex("Dossard"), name = results.GetColumnIndex("Bateau"),
              category = results.GetColumnIndex("Code_categorie"), rank = results.GetRunColumn("Rang", desk.run);
    std::vector<TerminalBoat> boats;
    for (int row = 0; row < results.GetNbRows(); ++row) {
        boats.push_back({results.GetCell(row, bib), results.GetCell(row, name), results.GetCell(row, category)});
        if (!results.IsCellNull(row, rank)) boats.back().startRank = results.GetCellInt(row, rank);
    }
    return boats;
}

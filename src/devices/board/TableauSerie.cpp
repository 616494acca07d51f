#include "devices/board/TableauSerie.h"

CTableauSerie::CTableauSerie(const BoardSettings& settings, IBoardHost& host, const MakeSimulator& makeSimulator)
    : settings(settings), host(host)
{
    const QString path = FindBoardFile(settings.ini);
    if (!driver.Bind() || !ReadPages(path)) return;
    driver.link.onLost = [this](const QString& text) { this->host.LogLink(text, false); };
    if (settings.usesPort) OpenPort();
    else host.Log("Initialisation Tableau Ok");
    if (settings.simulates && settings.nbLines > 0) {
        simulator = makeSimulator("Simulateur : " + path);
        driver.mirror = [this](const QStringList& lines) { Simulate(lines); };
    }
    pages->ShowPage(Race);
    pages->ShowRanking(); // of a race that was begun before
}

bool CTableauSerie::ReadPages(const QString& path)
{
    BoardTemplate layout = path.isEmpty() ? BoardTemplate() : LoadTemplate(path);
    for (const QString& key : layout.malformed)
        host.LogLink("Tableau : champ incorrect " + key + " dans " + settings.ini, false);
    if (layout.lineCount == 0) {
        host.LogLink(
            "Tableau Fichier : " + settings.ini + (path.isEmpty() ? " introuvable" : " sans aucun champ"), false);
        return false;
    }
    host.Log("Tableau Fichier : " + path + " Ok");
    pages.emplace(std::move(layout), host, driver);
    return true;
}

void CTableauSerie::OpenPort()
{
    if (!driver.link.Open(settings.port)) {
        host.LogLink("*** Erreur Initialisation Tableau *** ", false);
        return host.LogLink(driver.link.GetErrorText(), false);
    }
    host.Log("Initialisation Tableau Ok");
    host.LogLink("Tableau -> Port " + settings.port.port, true);
}

void CTableauSerie::Simulate(const QStringList& lines)
{
    if (!settings.foldsLines || settings.nbColumns < 1) return simulator->ShowRows(lines);
    QStringList rows;
    for (const QString& line : lines)
        for (qsizetype at = 0; at == 0 || at < line.size(); at += settings.nbColumns)
            rows << line.mid(at, settings.nbColumns);
    simulator->ShowRows(rows);
}

void CTableauSerie::ShowPage(Page page)
{
    if (!pages) return;
    if (page == Race && driver.link.IsDown()) OpenPort();
    pages->ShowPage(page);
}

void CTableauSerie::ShowBibTime(int bib, bool onCourse, bool finished, int time, const QString& text)
{
    ShowCompetitor({bib, onCourse, finished, finished && !host.HasPenalties(bib), time, text, !finished});
}

void CTableauSerie::ShowCompetitor(const Competitor& competitor)
{
    if (IsSeen()) pages->ShowCompetitor(competitor);
}

void CTableauSerie::UpdateRanking()
{
    if (IsSeen()) pages->UpdateRanking();
}

void CTableauSerie::Redraw()
{
    if (pages) pages->Redraw();
}

#include "app/CommandLine.h"
#include "core/Notify.h"
#include "core/Number.h"
#include "exchange/PceFile.h"

bool IsSilent(const QList<CommandOption>& options)
{
    return std::ranges::any_of(
        options, [](const CommandOption& option) { return option.key == "silence" || option.key == "s"; });
}

int RowAt(int position, bool fromBottom, int nbRows)
{
    if (position < 0 || position >= nbRows) return -1;
    return fromBottom ? nbRows - position - 1 : position;
}

namespace {

bool Export(CMainFrame& main, const QString& path) { return CPceFile(main.OpenCompetitions()).Export(path); }

bool SelectCompetition(CMainFrame& main, const QString& position, bool fromBottom)
{
    CBase& base = main.OpenCompetitions();
    const auto list = base.driver.SelectTable("Select Id From Evenement Where Id >= 0 Order By Id");
    const int row = list ? RowAt(LeadingInt(position), fromBottom, list->GetNbRows()) : -1;
    if (row < 0) return false;
    const int competition = list->GetCellInt(row, 0);
    openers.competitions(competition);
    return base.SelectEvenement(competition) && base.LoadEpreuves() >= 0;
}

bool ShowHelp(const QString& mistake = {})
{
    Notify(mistake + "-bottom <pos> => Selection compétition à la position <pos> par rapport à la fin\n"
                     "-exit => Sortie de l'Application\n"
                     "-export <file> => Export du fichier PCE <file>\n"
                     "-help => Affichage de l'aide du Mode Commande\n"
                     "-import <file> => Import du fichier PCE ou Sauvegarde <file>\n"
                     "-silence => Aucune question ni message, même sans écran\n"
                     "-top <pos> => Selection compétition à la position <pos> par rapport au début\n",
        "Mode Commande",
        mistake.isEmpty() ? Icon::Information : Icon::Error);
    return mistake.isEmpty();
}

}

bool RunCommandLine(const QList<CommandOption>& options, CMainFrame& main)
{
    using Value = const QString&;
    bool succeeded = true, ends = false;
    const QHash<QString, std::function<bool(Value)>> actions{{"help", [](Value) { return ShowHelp(); }},
        {"import", [&](Value path) { return main.Import(path, !IsSilent(options)); }},
        {"export", [&](Value path) { return Export(main, path); }},
        {"top", [&](Value position) { return SelectCompetition(main, position, false); }},
        {"bottom", [&](Value position) { return SelectCompetition(main, position, true); }},
        {"exit", [&](Value) { return ends = true; }}};
    const QStringList withoutAction{"", "s", "silence", "softname"};
    for (const auto& [key, value] : options)
        if (const auto run = actions.value(key)) succeeded &= run(value);
        else if (!withoutAction.contains(key)) succeeded = ShowHelp("Option inconnue : -" + key + "\n\n");
    if (ends) main.close(); // after the options that follow
    return succeeded;
}

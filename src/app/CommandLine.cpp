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

struct Request {
    CMainFrame& main;
    const QString& value;
    bool isSilent;
};

const QHash<QString, bool (*)(const Request&)>& Actions()
{
    static const QHash<QString, bool (*)(const Request&)> actions{{"help", [](const Request&) { return ShowHelp(); }},
        {"import", [](const Request& asked) { return asked.main.Import(asked.value, !asked.isSilent); }},
        {"export", [](const Request& asked) { return Export(asked.main, asked.value); }},
        {"top", [](const Request& asked) { return SelectCompetition(asked.main, asked.value, false); }},
        {"bottom", [](const Request& asked) { return SelectCompetition(asked.main, asked.value, true); }}};
    return actions;
}

bool IsKnown(const QString& key)
{
    static const QStringList withoutAction{"", "s", "silence", "softname", "exit"};
    return Actions().contains(key) || withoutAction.contains(key);
}

bool TellUnknown(const QString& key) { return ShowHelp("Option inconnue : -" + key + "\n\n"); }

}

bool RunCommandLine(const QList<CommandOption>& options, CMainFrame& main)
{
    bool succeeded = true;
    for (const auto& [key, value] : options)
        if (const auto act = Actions().value(key)) succeeded &= act({main, value, IsSilent(options)});
        else if (!IsKnown(key)) succeeded = TellUnknown(key);
    if (std::ranges::count(options, "exit", &CommandOption::key)) main.close(); // after the options that follow
    return succeeded;
}

bool AnswerWithoutScreen(const QList<CommandOption>& options)
{
    QSet<QString> asked;
    for (const CommandOption& option : options) {
        if (!IsKnown(option.key)) return TellUnknown(option.key);
        if (Actions().contains(option.key)) asked << option.key;
    }
    if (asked == QSet<QString>{"help"}) return ShowHelp();
    Notify("Aucun écran ne peut être ouvert.", "Erreur", Icon::Error);
    return false;
}

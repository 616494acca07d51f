#include "app/Menus.h"

namespace {

const MenuItem view =
    Popup("&Affichage", Entry("&Barre d'outils", Command::ToolBar), Entry("Barre d'é&tat", Command::StatusBar));

struct Texts { // what differs between the menus of the home view and those of the competitions
    const char *administration, *exported, *download, *update, *webSite;
};

Menu Build(bool administrator, const Texts& texts, const Menu& tools)
{
    MenuItem tables = Popup("&Gestion",
        Entry("Age", Command::Ages),
        Entry("Catégorie", Command::Categories),
        Entry("Embarcation", Command::Boats),
        Separator,
        Popup("Freestyle",
            Entry(texts.administration, Command::FreestyleAdministration),
            Entry(texts.exported, Command::FreestyleExport)));
    if (administrator)
        for (const MenuItem& item : {Separator,
                 Entry("Coefficient inter-catégorie", Command::CategoryCoefficients),
                 Entry("Calcul des points", Command::PointsRules),
                 Entry("Export des données", Command::ExportData)})
            tables.items.push_back(item);

    MenuItem configuration = Popup("Configuration",
        Popup("&Périphériques",
            Entry("Chronomètre", Command::TimingDevice),
            Separator,
            Entry("Tableau", Command::DisplayBoard)),
        Separator,
        Entry("&Réseau", Command::Network),
        Separator,
        tables,
        Separator,
        Entry("Edition", Command::ReportSettings),
        Separator,
        Entry("Ordinateur", Command::Computer),
        Separator,
        Entry("Points Challenge", Command::ChallengePoints));
    configuration.items.insert(configuration.items.end(), tools.begin(), tools.end());

    MenuItem download = Popup("Téléchargement", Entry(texts.download, Command::DownloadBase));
    if (texts.update) download.items.push_back(Entry(texts.update, Command::UpdateProgram));

    return {Popup("&Course", Entry("Gestion", Command::Competitions)),
        configuration,
        download,
        view,
        WindowMenu(),
        Popup("&Quitter", Entry("Ferme l'application", Command::Quit)),
        Popup("&?",
            Entry("&Guide de l'organisateur", Command::Guide),
            Entry(texts.webSite, Command::WebSite),
            Separator,
            Entry("&A propos de ondalis...", Command::About))};
}

const char* const download = "Téléchargement automatique de la base ORPA Slalom";

}

const Menu mainMenu{
    Popup("&Fichier", Entry("&Nouveau\tCtrl+N", Command::New), Entry("&Ouvrir...\tCtrl+O", Command::Open), Separator,
        Entry("C&onfiguration de l'impression...", Command::PrintSetup), Separator,
        Entry("Fichier récent", Command::RecentFile), Separator, Entry("&Quitter", Command::Quit)),
    view,
    Popup("&?", Entry("&A propos de orpa...", Command::About))};

Menu HomeMenu(bool administrator)
{
    if (administrator) return Build(true, {"Administration", "Export", download, nullptr, "Site Web ONDALIS ..."}, {});
    return Build(false,
        {"Administration",
            "Export",
            "Téléchargement automatique de la base ORPA  Slalom",
            "Mise à Jour du Logiciel ONDALIS ...",
            "Site Web ONDALIS"},
        {});
}

Menu CompetitionMenu(bool administrator)
{
    return Build(administrator,
        {"&Administration", "&Export", download, "Mise à Jour ONDALIS ...", "Site Web ONDALIS ..."},
        {Separator, Popup("Outils", Entry("Génération Liste Complète des Adhérents", Command::MemberList))});
}

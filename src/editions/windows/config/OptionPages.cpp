#include "editions/windows/config/OptionPages.h"
#include "ui/Files.h"
#include "ui/Pictures.h"

CEditionConfigAgg::CEditionConfigAgg() : CEditionConfigChild(7010)
{
    Item box = Group("Avec les critères ");
    for (auto& [value, among, count, bornFrom, bornTo] : criteria) {
        value.setAccessibleName("Critère");
        count.required = bornFrom.required = bornTo.required = false;
        bornTo.setAlignment(Qt::AlignRight);
        box.items.push_back(
            Row(&value, "pour les ", &count, "Meilleurs ", &among, "nés entre", &bornFrom, "et", &bornTo));
    }
    BuildUnstored(Row("Regroupement par", &groupBy, "Calcul de la ", &computed), box);
}

CEditionConfigHeader::CEditionConfigHeader() : CEditionConfigChild(7006)
{
    BuildUnstored(Group("En-Tête", &title, &titlePages, &header, &labels), Group("Pied de Page", &footer));
    titlePages.setContentsMargins(24, 0, 0, 0);
    AddAnchor(Wide, &title, &footer);
}

CEditionConfigAdvanced::CEditionConfigAdvanced() : CEditionConfigChild(7009)
{
    static constexpr std::array captions{"Demande de la Manche Active nécessaire",
        "Edition des dossards vides",
        "Suppression des Temps Totaux \"NT\"",
        "Génération des Temps et des Classements Intermédiaires ",
        "Information D.T. en dernière ligne",
        "Liste Qualification + Finale",
        "Saut Spécial Manche 2",
        "Notes Half-Pipe / Slope Style ",
        "Remise des Clubs à partir du n° de Licence",
        "Traitement Manche Sprint",
        "Traitement Qualification Manche Ouvreur",
        "Fixation du Classement en fonction de l'ordre d'Edition",
        "Fixation du Rang en fonction de l'ordre d'Edition",
        "Génération des Temps Compensés Handisport "};
    Item left = Column(), right = Column();
    for (size_t i = 0; i < options.size(); ++i) {
        options[i].setText(captions[i]);
        (i < options.size() / 2 ? left : right).items.push_back(&options[i]);
    }
    open.setIcon(Picture("folder-open"));
    open.setAccessibleName("Ouvrir le fichier");
    open.setEnabled(false);
    BuildUnstored(Row("Menu Titre", &menuTitle),
        Row("Edition Titre", &reportTitle),
        Row("Fichier", &file, &open),
        Row(left, right));
    AddAnchor(Wide, &menuTitle, &reportTitle, &file);
    AddAnchor(Right, &open);
    connect(&open, &QPushButton::clicked, this, [this] { ShellOpen(this, savedFile); });
}

void CEditionConfigAdvanced::Save(CEditionSettings&)
{
    savedFile = file.text();
    open.setEnabled(!savedFile.isEmpty());
}

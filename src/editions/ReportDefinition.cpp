#include "editions/ReportDefinition.h"
#include <algorithm>
#include <span>

static const PrintableColumn ofBoat[] = {
    {"Code_course", "Numéro Course", "Numéro", 6},
    {"Code_coureur", "Code Coureur", "Code", 10, ""},
    {"Identite", "Identité (Nom - Prénom)", "Nom - Prénom", 20, ""},
    {"Nom", "Nom", "Nom", 18, ""},
    {"Prenom", "Prénom", "Prénom", 10, ""},
    {"An", "Année de Naissance", "Année", 4},
    {"Sexe", "Sexe", "Sexe", 4, ""},
    {"Code_pays", "Nation", "Nat", 3, ""},
    {"Comite", "Comité", "Cr", 3, ""},
    {"Club", "Club Réduit", "Club", 12, ""},
    {"Division", "Division", "Division", 8, ""},
    {"Equipe", "Equipe", "Equipe", 8, ""},
    {"Critere", "Critère", "Critère", 8, ""},
    {"Code_categorie", "Code Catégorie", "Cat", 8, ""},
    {"Categorie", "Catégorie", "Catégorie", 8, ""},
    {"Code_embarcation", "Code Embarcation", "Emb.", 8, ""},
    {"Embarcation", "Embarcation", "Embarcation", 8, ""},
    {"Code_age", "Code Age", "Age", 8, ""},
    {"Age", "Age", "Age", 8, ""},
    {"Point", "Point Liste", "Points", 6},
    {"Dossard", "Dossard", "Dos", 3},
};

// %1 stands for each run, %2 for each split time of a run.
static const PrintableColumn ofRuns[] = {
    {"Rang%1", "Ordre de Départ Manche %1", "Ordre M%1", 6},
    {"Clt%1", "Classement Manche %1", "Clst M%1", 6},
    {"Clt", "Classement Total", "Clst Tot", 6},
    {"Tps%1", "Temps Manche %1", "Tps M%1", 7},
    {"Tps", "Temps Total", "Tps Tot", 7},
    {"Heure_depart%1", "Heure depart%1", "H Depart %1", 7},
    {"Cltc%1", "Clst Catégorie Manche %1", "ClstC M%1", 6},
    {"Cltc", "Clst Catégorie Total", "ClstC Tot", 6},
    {"PtsT", "Points Course Total", "Points", 6},
    {"Modif%1", "Modif Manuelle Manche %1", "Modif M%1", 6, ""},
    {"Tps%1 Inter%2", "Temps Inter %2 Manche %1", "Inter%2 M%1", 7},
    {"@VALEURCLT", "Point", "Point", 20},
    {"@STRING_TPS_MANCHE", "Tps + Péna = Total Manche Choisie", "Temps", 20},
    {"@STRING_TPS1", "Tps1 + Péna1 = Total1", "Temps M1", 20},
    {"@STRING_TPS2", "Tps2 + Péna2 = Total2", "Temps M2", 20},
    {"@HEURE_DEPART_MANCHE", "Heure Manche Choisie", "H Depart", 7},
    {"@TPS_MANCHE", "Temps Manche Choisie", "Temps", 7},
    {"@CLT_MANCHE", "Clst Manche Choisie", "Clst", 4},
    {"@CLTC_MANCHE", "Clst Categ. Manche Choisie", "ClstC", 4},
    {"@CLTCAT_MANCHE", "Clst/Categ-Sexe Manche Choisie", "Clst/Cat", 7, ""},
    {"@CLTCATSMALL_MANCHE", "Clst/Categ Manche Choisie", "Clst/Cat", 6, ""},
    {"@CLTCAT_TOTAL", "Clst/Categ-Sexe Total", "Clst/Cat", 7, ""},
    {"@CLTCATSMALL_TOTAL", "Clst/Categ Total", "Clst/Cat", 6, ""},
    {"@RANG_MANCHE", "Ordre de Départ Manche Choisie", "Ordre", 5},
    {"@ECART", "Ecart Manche Choisie", "Ecart", 5},
    {"@ECART1", "Ecart Manche 1", "Ecart", 5},
    {"@ECART_TOTAL", "Ecart Total", "Ecart", 5},
    {"@POURCENTAGE", "% Manche Choisie", "%", 5},
    {"@POURCENTAGE1", "% Manche 1", "%", 5},
    {"@POURCENTAGE_TOTAL", "% Total", "%", 5},
    {"@POURCENTAGE_RUPTURE", "% Categ. Manche Choisie", "%", 5},
    {"@POURCENTAGE_RUPTURE1", "% Categ. Manche 1", "%", 5},
    {"@POURCENTAGE_RUPTURE_TOTAL", "% Categ. Total", "%", 5},
    {"@ECART_RUPTURE", "Ecart Categ. Manche Choisie", "EcartC", 6},
    {"@ECART_RUPTURE1", "Ecart Categ. Manche 1", "EcartC", 6},
    {"@ECART_RUPTURE_TOTAL", "Ecart Categ. Total", "EcartC", 6},
    {"@POINT_COURSE", "Point Course", "Pt C.", 5},
    {"@BEST_TIME", "Meilleur Temps", "Meilleur", 7},
    {"@BEST_PTS", "Meilleur Point", "Meilleur", 6},
    {"@NOTE", "Note (Point + Pénalité) ", "Note", 6},
    {"@PERF", "Performance", "Perf", 6},
};

static const PrintableColumn ofPhases[] = {
    {"@RANG_MANCHE", "Ordre de Départ Phase Choisie", "Ordre", 5},
    {"@HEURE_DEPART_MANCHE", "Heure Phase Choisie", "Départ", 8},
    {"@POULE_MANCHE", "Poule Phase Choisie", "Poule", 5},
    {"@DOSSARD", "Dossard ou Couleur Phase Choisie", "Dos", 5},
    {"@TOT_MANCHE_DEMANDE_DETAIL+CLT", "Runs et Places Phase Choisie", "Runs (place)", 18},
    {"@TOT_MANCHE", "Total Phase Choisie", "Total", 6},
    {"@CLT_CHRONO_MANCHE", "Départage Phase Choisie", "Départage", 8},
    {"@CLT_MANCHE", "Clst Categ. Phase Choisie", "Clt", 4},
    {"@CLTCAT_MANCHE", "Clst/Categ-Sexe Phase Choisie", "Clst/Cat", 7, ""},
    {"@CLTCATSMALL_MANCHE", "Clst/Categ Phase Choisie", "Clst/Cat", 6, ""},
    {"@TOT_32", "Total Eliminatoire", "Élim.", 6},
    {"@TOT_16", "Total 1/16 Finale", "1/16", 6},
    {"@TOT_8", "Total 1/8 Finale", "1/8", 6},
    {"@TOT_4", "Total 1/4 Finale", "1/4", 6},
    {"@TOT_2", "Total 1/2 Finale", "1/2", 6},
    {"@TOT_1", "Total Finale", "Finale", 6},
    {"@CLTC_FINAL_FREESTYLE", "Classement Final", "Clt", 3},
    {"Cltc", "Clst Catégorie Total", "ClstC Tot", 6},
    {"@POINT_COURSE", "Point Course", "Pt C.", 5},
    {"@VALEURCLT", "Point", "Point", 20},
};

static const PrintableColumn ofCrew[] = {
    {"@2LIGNES_IDENTITE_CONCURRENT", "Identité concurrent", "Nom/Prénom", 20, ""},
    {"@2LIGNES_NAISSANCE_CONCURRENT", "Naissance concurrent", "Né le", 8, "CE"},
    {"@2LIGNES_PAGAIE_EVI", "Pagaie Eau Vive", "P.EVI", 10, ""},
    {"@2LIGNES_PAGAIE_MER", "Pagaie Merathon", "P.MER", 10, ""},
    {"@2LIGNES_PAGAIE_ECA", "Pagaie Eau Calme", "P.ECA", 10, ""},
    {"@2LIGNES_ETAT", "Etat Licence", "Etat", 10, ""},
    {"@2LIGNES_CERTIFICAT_APS", "Certificat APS", "Certif.APS", 9, "CE"},
    {"@2LIGNES_CERTIFICAT_CK", "Certificat CK", "Certif.CK", 9, "CE"},
    {"@VIDE0", "Zone Vide", " ", 7, ""},
    {"@VIDE1", "Zone Vide", " ", 7, ""},
    {"@VIDE2", "Zone Vide", " ", 7, ""},
    {"@VIDE3", "Zone Vide", " ", 7, ""},
};

std::vector<PrintableColumn> PrintableColumns(int nbRuns, const CSqlTable& results, bool ofPhase)
{
    using Part = std::span<const PrintableColumn>;
    const bool isFreestyle = results.GetColumn("Total_freestyle32"); // its runs are those of phases
    std::vector<PrintableColumn> columns;
    const auto addAll = [&](const PrintableColumn& column) {
        if (!ofPhase && column.name.contains("Phase Choisie")) return;
        const auto add = [&](const QString& run, const QString& split) {
            const auto fill = [&](QString text) { return text.replace("%1", run).replace("%2", split); };
            columns.push_back(
                {fill(column.code), fill(column.name), fill(column.header), column.width, column.justification});
        };
        const bool hasRuns = column.code.contains("%1"), hasSplits = column.code.contains("%2");
        for (int run = 1; run <= (hasRuns ? nbRuns : 1); ++run)
            if (!hasSplits) add(QString::number(run), {});
            else
                for (int split = 1; results.GetColumn(column.code.arg(run).arg(split)); ++split)
                    add(QString::number(run), QString::number(split));
    };
    for (const Part& part : {Part(ofBoat), isFreestyle ? Part(ofPhases) : Part(ofRuns), Part(ofCrew)})
        std::ranges::for_each(part, addAll);
    return columns;
}

#include "timing/tools/Phases.h"

CSqlTable ReadOpenPhases(CBase& base)
{
    const QString id = QString::number(base.GetIdEvenement());
    CSqlTable phases;
    phases.AddColumn({CSqlString(), "Code", "", "", 6});
    phases.AddColumn({CSqlString(), "Libelle", "", "", 30});
    phases.AddColumn({CSqlLong(), "Code_manche"});
    base.driver.LoadTable(phases,
        "Select Distinct Code, Libelle, Code_manche From Epreuve_Freestyle_Categorie Where Id_evenement = " + id +
            " Order By Code_manche Desc, Libelle");
    int nbJudged = base.driver.SelectInt(
        "Select Count(Distinct Code_manche) From Resultat_manche_run_juges Where Code_evenement = " + id);

    // Two categories may name one phase differently: it still counts once.
    for (const auto [first, last] : phases.GroupBy({phases.GetColumnIndex("Code_manche")}))
        if (nbJudged-- == 0) phases.SetNbRows(last + 1);
    return phases;
}

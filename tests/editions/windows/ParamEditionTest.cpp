#include "editions/windows/ParamEdition.h"
#include "User.h"

namespace {

struct Report {
    CSqlTable results;
    ReportDefinition definition;
    Report()
    {
        for (const char* column : {"Tps1", "Tps2"}) results.AddColumn({CSqlLong(), column});
        definition.columns = {{"Dossard", 5, "N°", "R"}, {"Ancienne", 9, "Old", ""}, {"Nom", 18, "Nom", ""}};
        definition.firstMargins = {100, 105, 100, 100};
        definition.portrait = true;
    }
    QString Columns() const
    {
        QStringList texts;
        for (const CEditionCourse& column : definition.columns)
            texts << column.code + "/" + column.label + "/" + QString::number(column.value) + column.justification;
        return texts.join(' ');
    }
};

void Select(QDialog& dialog, const QString& list, const QString& name, int which = 0)
{
    auto* widget = static_cast<QListWidget*>(Control(dialog, list));
    widget->setCurrentItem(widget->findItems(name, Qt::MatchExactly).value(which));
    EXPECT_TRUE(widget->currentItem()) << qPrintable(name);
}

}

TEST(ReportColumns, AreChosenOrderedAndChanged)
{
    Report report;
    CParamEdition dialog(report.definition, report.results, 2, nullptr);
    ExpectTidy(dialog);
    WillAnswer("Aucune Colonne sélectionnée ! ", "OK");
    PressKey(dialog, "F5");

    Select(dialog, "Colonnes disponibles", "Zone Vide", 1); // two of the same name
    PressKey(dialog, "F5");
    TypeInto(dialog, "Taille", "12");
    PressKey(dialog, "F5"); // the next one
    PressKey(dialog, "F7");
    Select(dialog, "Colonnes éditées", "Ancienne");
    PressKey(dialog, "F6");
    Select(dialog, "Colonnes éditées", "Dossard");
    Press(dialog, "Centre");
    TypeInto(dialog, "Libellé", "Dos");
    PressKey(dialog, "F7"); // it is the first
    PressKey(dialog, "F8");
    TypeInto(dialog, "Marges (mm)/Gauche", "15");
    Press(dialog, "Orientation Portrait");
    PressKey(dialog, "F2");

    EXPECT_EQ(report.Columns(), "Nom/Nom/18 Dossard/Dos/5CE @VIDE2/ /7 @VIDE1/ /12");
    EXPECT_EQ(report.definition.firstMargins, (PageMargins{150, 105, 100, 100})); // the others as they were
    EXPECT_FALSE(report.definition.portrait);
}

TEST(ReportColumns, StayWhenCancelled)
{
    Report report;
    const QString before = report.Columns();
    CParamEdition dialog(report.definition, report.results, 2, nullptr);
    dialog.show();
    Select(dialog, "Colonnes éditées", "Nom");
    PressKey(dialog, "F6");
    PressKey(dialog, "Esc");
    EXPECT_EQ(report.Columns(), before);
}

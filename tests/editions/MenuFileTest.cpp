#include "editions/menu/MenuFile.h"
#include "core/Folders.h"
#include "core/Profile.h"
#include "FullRace.h"
#include "Printed.h"

namespace {

// "Résultats(Par catégorie, Scratch), Liste"
QString Outline(const EditionItems& items)
{
    QStringList labels;
    for (const EditionItem& item : items)
        labels << item.label + (item.parameter.isEmpty() ? '(' + Outline(item.items) + ')' : QString());
    return labels.join(", ");
}

class ReportMenu : public testing::Test {
protected:
    ReportMenu()
    {
        Write("Edition/SLALOM.INI",
            "[MENU::]\nRES=Résultats\nLISTE=Liste\n::..::..=Dehors\n"
            "[MENU::RES]\nSCRATCH=Scratch\n::FIN=Finales\n[MENU::RES::FIN]\nFINALE=Finale\n[MENU::::..::..]\nFUITE="
            "Fuite\n"
            "[SCRATCH]\nOrderBy=Tps\n[SCRATCH::LABEL]\nTps=Temps\n[SCRATCH::LAST]\nText=Fin\n[FINALE]\nA=1\n[FUITE]\nA="
            "1\n"
            "[X_ARV_Y]\nA=1\n[RESULTAT_PENA]\nA=1\n[X_RESULTAT_PENA]\nA=1\n");
    }
    void Write(const QString& name, const QByteArray& text) const
    {
        QDir().mkpath(QFileInfo(HomeFolder() + name).path());
        home.Write(name, text);
    }
    static QString Personal(const QString& name) { return GetUserReportFolder() + name; }

    OwnHome home;
    FullRace race{{.boats = 1}};
};

}

TEST_F(ReportMenu, HasTheEntriesOfItsFileAndThoseOfThePersonalFolder)
{
    Write("Edition/Perso/slalom/Res/Edition1.TXT", "[MENU]\nTitre=Mon scratch\n");
    Write("Edition/Perso/slalom/Res/notes.doc", "");
    Write("Edition/Perso/slalom/Club/Sans titre.txt", "");
    Write("Edition/Perso/slalom/.cache/Edition1.txt", "");
    Write("Edition/Perso/DESCENTE/Edition1.txt", "");
    const MenuFile menu(race.base);
    EXPECT_EQ(Outline(menu.GetItems()), "Résultats(Scratch, Finales(Finale)), Liste, Dehors(Fuite)");
    EXPECT_EQ(Outline(menu.GetPersonalItems()), "Résultats(Mon scratch), Club(Sans titre)");

    for (const auto& [key, isEditable] : {std::pair("SCRATCH", true),
             {"LISTE", false},
             {"X_ARV_Y", false},
             {"RESULTAT_PENA", true},
             {"X_RESULTAT_PENA", false}})
        EXPECT_EQ(menu.IsEditable(key), isEditable) << key;
}

TEST_F(ReportMenu, ACopyHasTheNextNumberAndStartsAsItsSourceIs)
{
    Write("Edition/Perso/SLALOM/RES/EDITION3.TXT", "");
    Write("Edition/Perso/SLALOM/RES/Edition7.txt", "");
    const MenuFile menu(race.base);
    menu.GetSettings("SCRATCH").Change([](CEditionSettings& settings) {
        settings.SetMarginLeft(170);
        settings.SetLogoLines("LOGO2", {{"a.png", "1", "2", "", "", "3", "B"}});
        settings.SetPageLogos(2, "LOGO2");
    });
    const QString first = menu.MakeCopy("SCRATCH", "Scratch");
    EXPECT_EQ(first, Personal("SLALOM/RES/Edition8.txt"));
    menu.GetSettings(first).Change([](CEditionSettings& settings) { settings.SetMarginTop(220); });
    const QString second = menu.MakeCopy(first, menu.ReadLabel(first));
    EXPECT_EQ(second, Personal("SLALOM/RES/Edition9.txt"));

    const auto copy = menu.GetSettings(second).Read();
    EXPECT_EQ(menu.ReadLabel(second), "Scratch (Perso) (Perso)");
    EXPECT_EQ(copy->GetString("EDITION", "OrderBy") + copy->GetString("EDITION::LABEL", "Tps") +
                  copy->GetString("EDITION::LAST", "Text"),
        "TpsTempsFin");
    EXPECT_EQ(copy->GetMarginLeft(), 170);
    EXPECT_EQ(copy->GetMarginTop(), 220);
    EXPECT_EQ(copy->GetContextHeader(), "'Arial' B S 18");
    EXPECT_EQ(copy->GetString(copy->GetPageLogos(2), "LOGO1"), "a.png|1|2|||3|B|");
    EXPECT_EQ(menu.GetSettings("SCRATCH").Read()->GetMarginTop(), 100);

    EXPECT_EQ(menu.MakeCopy("FINALE", "Finale"), Personal("SLALOM/RES/FIN/Edition1.txt"));
    EXPECT_EQ(Outline(menu.GetPersonalItems()),
        "Résultats(Finales(Finale (Perso)), EDITION3, Edition7, Scratch (Perso), Scratch (Perso) (Perso))");
}

TEST_F(ReportMenu, NothingIsWrittenOrDeletedOutsideThePersonalFolder)
{
    const MenuFile menu(race.base);
    const QString copy = menu.MakeCopy("FUITE", "Fuite");
    EXPECT_EQ(copy, Personal("SLALOM/Edition1.txt"));
    Write("Edition/notes.txt", "");
    for (const QString& parameter : {HomeFolder() + "Edition/notes.txt", Personal("../notes.txt"), copy})
        EXPECT_TRUE(MenuFile::Delete(parameter));
    EXPECT_TRUE(QFile::exists(HomeFolder() + "Edition/notes.txt"));
    EXPECT_FALSE(QFile::exists(copy));
}

TEST_F(ReportMenu, ALabelComesFromTheBackupOnlyWhenThereIsOne)
{
    const MenuFile menu(race.base);
    EXPECT_EQ(menu.ReadLabel("FINALE"), "Finale");
    Write("Edition/SLALOM.INI.BAK", "[MENU::RES::FIN]\nFINALE=Ancienne\n");
    EXPECT_EQ(menu.ReadLabel("FINALE"), "Ancienne");
    EXPECT_EQ(menu.ReadLabel("FUITE"), "Fuite") << "one that came later";
    profile().Write("EDITION", {{"BACKUP", 0}});
    EXPECT_EQ(menu.ReadLabel("FINALE"), "Finale");
}

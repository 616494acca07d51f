#include "editions/windows/EditionMenu.h"
#include "../../script/Scripts.h"
#include "../FullRace.h"
#include "../Printed.h"
#include "core/Text1252.h"
#include "editions/windows/config/EditionConfig.h"
#include "editions/windows/SettingsModule.h"
#include "grid/GridCtrlTable.h"
#include "script/modules/Modules.h"

namespace {

const char* const deleteQuestion = "Confirmation de la suppression de cette édition personnelle ?";

class EditionMenu : public Scripts {
protected:
    EditionMenu() { EnterLuaModule(SettingsModule()); }
    void Open()
    {
        menu.emplace(race.base, nullptr);
        menu->show();
    }
    void OpenWithScript(const QByteArray& init)
    {
        Write("Menu/Menu.Lua", "function Menu.Init()\n" + init + "\nend");
        Open();
    }
    QTreeWidget& Tree() { return *static_cast<QTreeWidget*>(Control(*menu, "Editions")); }
    QStringList Labels()
    {
        QStringList labels;
        for (QTreeWidgetItemIterator item(&Tree()); *item; ++item)
            labels << ((*item)->parent() ? (*item)->parent()->text(0) + '/' : QString()) + (*item)->text(0);
        return labels;
    }
    void Pick(const QString& label) { Tree().setCurrentItem(Tree().findItems(label, Qt::MatchRecursive).value(0)); }
    QString EnabledKeys()
    {
        QString keys;
        for (const QPushButton* button : menu->findChildren<QPushButton*>())
            if (button->isEnabled() && button->text().contains("@F")) keys += button->text().section('@', 1, 1);
        return keys;
    }
    QStringList Exported(const QString& way)
    {
        const QString path = TemporaryFolder() + "SLALOM_PARTICIPANT.txt";
        WillChoose("Fichier ASCII/" + way);
        PressKey(*menu, "F7");
        EXPECT_TRUE(Told().contains(path));
        QFile file(path);
        file.open(QIODevice::ReadOnly);
        return From1252(file.readAll()).split("\r\n", Qt::SkipEmptyParts);
    }

    FullRace race{{.boats = 3}};
    std::optional<CEditionMenu> menu;
};

}

TEST_F(EditionMenu, ShowsWhatItsScriptInsertsAndEnablesWhatCanAct)
{
    WillAnswer("Hello", "OK");
    OpenWithScript("local folder = Menu.InsertItemTree(Menu.TVI_ROOT, Menu.name) Menu.helloWorld()\n"
                   "Menu.InsertItemTree(folder, 'Inscrits', 'SLALOM_PARTICIPANT', 'logos/Orpa.jpg')\n"
                   "Menu.InsertItemTree(folder, 'Autre', 'AUTRE', 'absent.bmp')");
    ExpectTidy(*menu);
    EXPECT_EQ(Labels(), (QStringList{"SLALOM", "SLALOM/Inscrits", "SLALOM/Autre"}));
    for (const auto& [label, keys] : {std::pair("Inscrits", "F2F4F5F6F7"), {"Autre", "F2F6F7"}, {"SLALOM", ""}}) {
        Pick(label);
        EXPECT_EQ(EnabledKeys(), keys) << label;
    }
}

TEST_F(EditionMenu, RefusesWrongCallsOfItsScript)
{
    for (const auto& [call, error] : {std::pair("Menu.InsertItemTree(Menu.TVI_ROOT)", "wrong number of arguments"),
             {"Menu.dialog = Menu.TVI_ROOT Menu.InsertItemTree(Menu.TVI_ROOT, 'a')", "access TreeCtrl error"},
             {"Menu.InsertItemTree(Menu.dialog, 'a')", "le parent"},
             {"local at = Menu.TVI_ROOT while true do at = Menu.InsertItemTree(at, 'a') end", "plus de"}}) {
        OpenWithScript(call);
        EXPECT_TRUE(Told().contains(error)) << call;
    }
}

TEST_F(EditionMenu, ExportsInTheWayThatIsChosenAndPrintsAgainAfterwards)
{
    Open();
    const QStringList titled = Exported("Titre et données brutes (Séparateur Point-Virgule)");
    EXPECT_EQ(titled.filter("Dos;Bateau").size(), 1);
    const QStringList rows = Exported("Données brutes uniquement (Séparateur Tabulation)");
    ASSERT_EQ(rows.size(), 3);
    EXPECT_TRUE(rows[0].contains("\t101\t"));
    EXPECT_TRUE(OpenPreviewList().isEmpty());
    PressKey(*menu, "Return");
    EXPECT_EQ(OpenPreviewList().size(), 1);
}

TEST_F(EditionMenu, PrintsItsCompetitionAsItIsNowAndClosesWhenItIsGone)
{
    Open();
    race.driver.Execute("Update Evenement Set Nom = 'Coupe des jeunes'");
    race.driver.Execute("Update Evenement_Intervenant Set Identite = 'REMPLACANT'");
    const QString header = Exported("Toutes les données (Séparateur Tabulation)").join(' ');
    EXPECT_TRUE(header.contains("Coupe des jeunes"));
    EXPECT_TRUE(header.contains("Juge Arbitre : REMPLACANT"));

    race.driver.Execute("Delete From Evenement");
    WillAnswer("Cette course a été supprimée.", "OK");
    PressKey(*menu, "F2");
    EXPECT_TRUE(OpenPreviewList().isEmpty());
    EXPECT_FALSE(menu->isVisible());
}

TEST_F(EditionMenu, APersonalCopyIsMadeChangedFoundAgainAndDeleted)
{
    Open();
    const QStringList shipped = Labels();
    const QString source = Tree().currentItem()->text(0), copy = source + " (Perso)";
    PressKey(*menu, "F5");
    const QStringList withCopy = Labels();
    EXPECT_EQ(Tree().currentItem()->text(0), copy);

    PressKey(*menu, "F4");
    auto& dialog = *menu->findChild<CEditionConfig*>();
    EXPECT_GT(static_cast<CGridCtrlTable*>(Control(dialog, "Données"))->GetRowCount(), 4);
    static_cast<QTabWidget*>(Control(dialog, "Pages"))->setCurrentIndex(5);
    Press(dialog, "Paysage");
    Pick(source);
    PressKey(dialog, "F2");
    Pick(source);
    PressKey(*menu, "F2");
    ASSERT_EQ(OpenPreviewList().size(), 2);
    EXPECT_EQ(OpenPreviewList()[0]->document.GetPageWidth(), 2970);
    EXPECT_EQ(OpenPreviewList()[1]->document.GetPageWidth(), 2100);
    EXPECT_EQ(BodyOf(OpenPreviewList()[0]->document).size(), BodyOf(OpenPreviewList()[1]->document).size());

    Open();
    EXPECT_EQ(Labels(), withCopy);
    for (const QString& label : {copy, source}) {
        Pick(label);
        WillAnswer(deleteQuestion, "Oui");
        PressKey(*menu, "F6");
    }
    EXPECT_EQ(Labels().size(), shipped.size() - 1);
    Open();
    EXPECT_EQ(Labels(), shipped);
}

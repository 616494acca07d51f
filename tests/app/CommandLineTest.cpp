#include "app/CommandLine.h"
#include "core/ProgressLog.h"
#include "Fixture.h"
#include "User.h"

TEST(CommandLine, FindsCompetitionsFromBothEnds)
{
    struct {
        int position;
        bool fromBottom;
        int row;
    } const cases[] = {{0, false, 0}, {2, false, 2}, {3, false, -1}, {-1, false, -1}, {0, true, 2}, {2, true, 0}};
    for (const auto& c : cases) EXPECT_EQ(RowAt(c.position, c.fromBottom, 3), c.row) << c.position << c.fromBottom;
}

TEST(CommandLine, SelectsExportsAndImports)
{
    Database database;
    for (const char* name : {"Premiere", "Deuxieme", "Troisieme"}) {
        const int id = database.AddCompetition();
        database.driver.Execute(QString("Update Evenement Set Nom = '%1' Where Id = %2").arg(name).arg(id));
    }
    database.Insert("Evenement", {{"Id", -1}}); // one that the list of competitions does not show
    database.base.ReloadCatalogue();
    CMainFrame frame(database.base);
    frame.show();
    frame.OpenHome();
    const QString path = database.folder.filePath("deux mots.pce");
    const auto run = [&](const QStringList& arguments) { return RunCommandLine(ParseCommandLine(arguments), frame); };
    const auto count = [&] {
        return database.driver.SelectInt("Select Count(*) From Evenement Where Nom = 'Deuxieme'");
    };

    EXPECT_TRUE(run({"-top", "1", "-export", path, "-import", path}));
    EXPECT_EQ(count(), 2);
    WillUse([](QDialog& box) {
        EXPECT_TRUE(static_cast<QMessageBox&>(box).text().startsWith("Option inconnue : -Import\n"));
        Press(box, "OK");
    });
    EXPECT_FALSE(run({"-Import", path, "-silence"})); // keys are case-sensitive
    EXPECT_EQ(count(), 2);
    EXPECT_FALSE(run({"-top", "9"}));
}

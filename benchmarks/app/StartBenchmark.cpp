// How long the program takes to start and end over 100,000 licensees, beside a program that shows an empty window and reads
// the same tables with the bare library; and beside the same with the first menu and tool bar, which cost it the fonts.
#include "BareSqlite.h"
#include "Bench.h"
#include <QtWidgets>

static Work Start(const QString& name, const QStringList& arguments)
{
    return [=] {
        QProcess process;
        process.start(QCoreApplication::applicationDirPath() + "/" + name, arguments);
        Require(process.waitForFinished() && process.exitStatus() == QProcess::NormalExit && process.exitCode() == 0,
            "start");
    };
}

void Measure()
{
    const QString database = qEnvironmentVariable("ONDALIS_HOME") + "/Database/ondalis.db3";
    const Work ondalis = Start("ondalis", {"-silence", "-exit"});
    ondalis.run(); // makes the database
    BareSqlite(database).Execute("With Recursive n(i) As (Select 1 Union All Select i + 1 From n Where i < 100000) "
                                 "Insert Into Liste_Coureur (Matric, Origine, Nom, Prenom, Club) "
                                 "Select i, 'ONDALI', 'NOM' || i, 'Prenom', 'Club ' || (i % 900) From n");
    Compare("start and end / an empty window", ondalis, Start("EmptyWindow", {database}));
    Compare("start and end / a window with a menu", ondalis, Start("EmptyWindow", {database, "-menu"}), Ratio(1.5));
}

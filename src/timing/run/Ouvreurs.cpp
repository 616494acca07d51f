#include "timing/run/Ouvreurs.h"
#include "data/values/SqlText.h"

QString Ouvreurs::Where(int run) const
{
    return QString(" Where Code_evenement = %1 And Code_manche = %2").arg(base.GetIdEvenement()).arg(run);
}

CSqlTable Ouvreurs::Read(int run) const
{
    CSqlTable read = table;
    base.driver.LoadTable(read, "Select * From " + table.GetName() + Where(run) + " Order By Code");
    return read;
}

QString Ouvreurs::GetName(const QString& code) const
{
    const int row = FindRow(code);
    return row < 0 ? QString() : table.GetCell(row, "Nom") + " " + table.GetCell(row, "Prenom");
}

bool Ouvreurs::StoreTime(int run, const QString& code, int time) const
{
    CSqlDriver& driver = base.driver;
    const QString &name = table.GetName(), ofOpener = Where(run) + " And Info = " + SqlText(code);
    if (driver.SelectInt("Select Count(*) From " + name + ofOpener) > 0)
        return driver.Execute("Update " + name + " Set Tps = " + QString::number(time) + ofOpener);
    if (time == ChronoNone) return true;
    const int number = driver.SelectInt("Select Max(Code) From " + name + Where(run)) + 1;
    return driver.Execute(
        "Insert Into " + name + " (Code_evenement, Code_epreuve, Code_manche, Code, Tps, Info) " +
        QString("Values (%1, 1, %2, %3, %4, ").arg(base.GetIdEvenement()).arg(run).arg(number).arg(time) +
        SqlText(code) + ")");
}

void Ouvreurs::SetTime(int run, const QString& code, int time)
{
    int row = FindRow(code);
    if (row < 0 && time == ChronoNone) return;
    if (row < 0) {
        row = table.AddRow(CSqlRecord());
        table.SetCellInt(row, "Code_evenement", base.GetIdEvenement());
        table.SetCellInt(row, "Code_epreuve", 1);
        table.SetCellInt(row, "Code_manche", run);
        table.SetCellInt(row, "Code", table.GetCellInt(row - 1, "Code") + 1);
        table.SetCellString(row, "Info", code);
    }
    table.SetCellInt(row, "Tps", time);
}

#include "competition/windows/ListeCoureur.h"
#include "competition/windows/GridLooks.h"
#include "data/values/SqlText.h"

CGridAdherent::CGridAdherent(
    CSqlTable& table, const QString& columns, const QString& title, QWidget* parent, int templateId)
    : CResizingDialog(templateId, parent)
{
    grid.setAccessibleName(title);
    grid.SetFixedColumnCount();
    grid.SetListMode(true);
    grid.singleRow = true;
    grid.resize(900, 420);
    Build(title, &grid, Row(&ok, Gap, &cancel));
    AddAnchor(Wide | High, &grid);
    AddAnchor(Bottom, &ok);
    AddAnchor(Right | Bottom, &cancel);
    AddKey("F2", &ok);

    for (int c = 0; c < table.GetNbColumns(); ++c)
        table.GetColumn(c)->SetWidth(std::clamp(table.GetColumn(c)->GetWidth(), 4, 15));
    grid.SetTableColumns(&table, columns);
    const auto update = [this] { ok.setEnabled(grid.GetCurrentRow() >= 0); };
    grid.onNotice = [=, this](const GridDispInfo& notice) {
        if (notice.code == GCN_GETDISPINFO) ShowRowCount(notice);
        if (notice.code == GCN_SELCHANGED) update();
        if (notice.code == NM_DBLCLK && grid.TableRow(notice.row) >= 0)
            QMetaObject::invokeMethod(&ok, &QPushButton::click, Qt::QueuedConnection);
        return 0;
    };
    update();
}

void CGridAdherent::accept()
{
    if (GetRow() >= 0) CResizingDialog::accept();
}

static CSqlTable& LoadPeople(CBase& base, const QString& name, const QString& table, const QString& condition)
{
    CSqlTable& people = *base.GetTable(table);
    base.driver.LoadTable(people,
        "Select * From " + table + " Where Nom Like " + SqlBeginning(name) + " " + condition +
            " Order By Nom, Prenom ");
    for (const auto& [column, title] : {std::pair("Prenom", "Prénom"),
             {"Flag_regional", "Regional"},
             {"Flag_inter_regional", "Inter-Reg."},
             {"Flag_national", "National."},
             {"Flag_international", "International"}})
        people.SetColumnTitle(column, title);
    return people;
}

CListeCoureur::CListeCoureur(CBase& base, const QString& name, List list, QWidget* parent, const QString& condition)
    : CGridAdherent(LoadPeople(base, name, list == Judges ? "Liste_Juge" : "Liste_Coureur", condition),
          list == Judges ? "Matric,Nom,Prenom,Flag_regional,Flag_inter_regional,Flag_national,Flag_international"
                         : "Matric,Nom,Prenom,Sexe,Naissance,Club,Etat",
          (list == Judges ? "Recherche des Juges : " : "Recherche des Licenciés : ") + name + "...", parent, 1167),
      people(*base.GetTable(list == Judges ? "Liste_Juge" : "Liste_Coureur"))
{}

void CListeCoureur::accept()
{
    if (GetRow() >= 0) people.CopyRowToRecord(GetRow());
    CGridAdherent::accept();
}

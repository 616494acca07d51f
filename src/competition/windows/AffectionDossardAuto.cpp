#include "competition/windows/AffectionDossardAuto.h"
#include "competition/StartSettings.h"
#include "competition/windows/GridLooks.h"
#include "core/Clock.h"
#include "grid/RowCount.h"

CDialogAffectionDossardAuto::CDialogAffectionDossardAuto(CBase& base, BibList& list, QWidget* parent)
    : CResizingDialog(1011, parent), base(base), list(list), activity(base.GetCodeActivite())
{
    categories.AddColumn({CSqlLong(), "Nro", "", "", 5});
    categories.AddColumn({CSqlString(), "Code_categorie", "", "Categ.", 8});
    categories.AddColumn({CSqlLong(), "Inscrit", "", "", 6});
    categories.AddColumn({CSqlLong(), "Dossards Vides", "", "", 12});
    missing.AddColumn({CSqlLong(), "Dossards Manquants", "", "", 15});
    categoryGrid.setAccessibleName("Catégories");
    missingGrid.setAccessibleName("Dossards Manquants");
    categoryGrid.resize(430, 300);
    missingGrid.resize(240, 300);
    draw.setDefault(true);
    Build(TitleFor("Affectation automatique des dossards", base),
        Row("Premier dossard", &firstBib, "Dossard vide entre chaque catégorie", &emptyBibs),
        &veterans,
        Row(&categoryGrid, Column(&missingGrid, Row(&add, Gap, &remove))),
        Row(&draw, Gap, &cancel));
    AddAnchor(Wide | High, &categoryGrid);
    AddAnchor(Right | High, &missingGrid);
    AddAnchor(Bottom, &draw);
    AddAnchor(Right | Bottom, &add, &remove, &cancel);
    AddKey("F2", &draw);
    AddKey("F5", &add);
    AddKey("F8", &remove);
    connect(&draw, &QPushButton::clicked, this, [this] { accept(); });
    connect(&add, &QPushButton::clicked, this, [this] { AddMissing(); });
    connect(&remove, &QPushButton::clicked, this, [this] { RemoveMissing(); });
    connect(&veterans, &QCheckBox::toggled, this, [this] { Propose(); });

    firstBib.SetValue(1);
    emptyBibs.SetValue(activity == "DES" ? 5 : 0);
    veterans.setEnabled(activity == "DES");
    for (CGridCtrlTable* grid : {&categoryGrid, &missingGrid}) {
        grid->SetFixedColumnCount();
        grid->enterGoesDown = true;
        grid->onNotice = [grid](const GridDispInfo& notice) {
            if (notice.code != GCN_GETDISPINFO) return 0;
            ShowRowCount(notice);
            if (notice.row > 0 && notice.column > 0 && !(notice.cell->state & GCS_EDITABLE)) ShowReadOnly(*notice.cell);
            return 0;
        };
    }
    categoryGrid.SetTable(&categories);
    missingGrid.SetTable(&missing);
    for (const char* column : {"Nro", "Dossards Vides"}) categoryGrid.SetColumnCell(column, NumberCell());
    missingGrid.SetColumnCell("Dossards Manquants", NumberCell());

    Propose();
    for (int bib : ProposeMissingBibs(list.Shown(), ProposeCategories(list.Shown(), activity, false)))
        missing.SetCellInt(missing.AddRow(), 0, bib);
    missingGrid.Refresh();
}

void CDialogAffectionDossardAuto::Propose()
{
    const std::vector<DrawCategory> proposed = ProposeCategories(list.Shown(), activity, veterans.isChecked());
    categories.RemoveAllRows();
    for (const DrawCategory& category : proposed) {
        const int row = categories.AddRow();
        categories.SetCellInt(row, 0, category.order);
        categories.SetCellString(row, 1, category.code);
        categories.SetCellInt(row, 2, category.boats);
        categories.SetCellInt(row, 3, category.emptyBibs);
    }
    if (!proposed.empty() && proposed[0].firstBib > 0) emptyBibs.SetValue(proposed[0].emptyBibs);
    categoryGrid.Refresh();
}

// ---- Bibs that are not there

void CDialogAffectionDossardAuto::AddMissing()
{
    missingGrid.StopInPlaceEdit();
    missing.SetNbRows(missing.GetNbRows() + 1);
    missingGrid.SetCurrentRow(missing.GetNbRows() - 1);
    missingGrid.EnsureRowVisible(missing.GetNbRows() - 1);
    missingGrid.setFocus();
}

void CDialogAffectionDossardAuto::RemoveMissing()
{
    missingGrid.StopInPlaceEdit();
    const int row = missingGrid.TableRow(missingGrid.GetFocusCell().row);
    if (row < 0 || !Ask(this, "Confirmer la suppression ?", "ONDALIS", true)) return;
    missing.RemoveRowAt(row);
    missingGrid.ResetSelectedRange();
    missingGrid.Refresh();
}

// ---- The draw

std::vector<DrawCategory> CDialogAffectionDossardAuto::ReadCategories() const
{
    std::vector<DrawCategory> read;
    for (int row = 0; row < categories.GetNbRows(); ++row)
        read.push_back({categories.GetCell(row, 1),
            categories.GetCellInt(row, 0),
            categories.GetCellInt(row, 2),
            categories.GetCellInt(row, 3)});
    return read;
}

bool CDialogAffectionDossardAuto::Confirm()
{
    int worn = 0;
    const CSqlTable& boats = list.Shown();
    for (int row = 0, bib = boats.GetColumnIndex("Dossard"); row < boats.GetNbRows(); ++row)
        worn += boats.GetCellInt(row, bib) > 0;
    const QString question = "Confirmer le tirage au sort ?";
    if (!worn) return Ask(this, question, "ONDALIS", true);
    return Ask(this, question + QString("\nDossards déjà donnés, qui seront remplacés : %1.").arg(worn));
}

void CDialogAffectionDossardAuto::accept()
{
    categoryGrid.StopInPlaceEdit();
    missingGrid.StopInPlaceEdit();
    const std::vector<DrawCategory> order = ReadCategories();
    if (HasTies(order, activity))
        return Tell(this, "Attention deux ordres de départ sont identiques. Tirage impossible.");
    list.Follow(); // other desks give bibs while this is open, and while its questions are
    if (!ReadControls() || !Confirm()) return;
    if (HasStartTimes(base))
        Tell(this, "ATTENTION, des heures de départ ont déjà été affectées, vous devez relancer l'affectation (F5) ");

    list.Follow();
    BibDraw rules{firstBib.Value(), emptyBibs.Value(), list.GetReserved()};
    for (int row = 0; row < missing.GetNbRows(); ++row) rules.missing.insert(missing.GetCellInt(row, 0));
    DrawBibs(base, list.Shown(), order, rules, Random(quint32(SystemClock().toMSecsSinceEpoch())));
    CResizingDialog::accept();
}

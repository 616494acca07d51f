#include "competition/windows/AffectationDossard.h"
#include "competition/Bibs.h"
#include "competition/windows/AffectionDossardAuto.h"
#include "competition/windows/Filtrage.h"
#include "competition/windows/GestionManche.h"
#include "competition/windows/GridLooks.h"
#include "core/Clock.h"
#include "grid/GridCells.h"
#include "ui/Openers.h"
#include "ui/Prompts.h"

static const QString fontSection = "AffectationDossard_grid";

static int CountBibs(const CSqlTable& boats)
{
    int count = 0;
    for (int row = 0, bib = boats.GetColumnIndex("Dossard"); row < boats.GetNbRows(); ++row)
        count += boats.GetCellInt(row, bib) > 0;
    return count;
}

CAffectationDossard::CAffectationDossard(CBase& base, QWidget* parent)
    : CResizingDialog(1029, parent), base(base), boats(*base.GetTable("Resultat")->CopyStructure())
{
    grid.setAccessibleName("Concurrents");
    grid.resize(980, 420);
    Build("Affectation des Dossards",
        &state,
        &grid,
        Row(&automatic, &starts, &filterButton, &draw, &save),
        Row(&up, &down, &print, &clear, &leave));
    AddAnchor(Wide, &state);
    AddAnchor(Wide | High, &grid);
    AddCommands();
    LoadBoats();
    BuildGrid();
    ShowState();
    const auto greet = [this] {
        TellDuplicates();
        if (boats.GetNbRows() > 0 && CountBibs(boats) == boats.GetNbRows())
            Tell(this, "ATTENTION les dossards sont déjà affectés.");
    };
    QMetaObject::invokeMethod(this, greet, Qt::QueuedConnection);
}

CAffectationDossard::~CAffectationDossard() { grid.SaveColumnLayout(GetProfileSection()); }

void CAffectationDossard::AddCommands()
{
    const struct {
        const char* key;
        CKeyButton& button;
        std::function<void()> run;
    } commands[] = {{"F4", automatic, [this] { DrawAll(); }},
        {"F5", starts, [this] { SetStarts(); }},
        {"F6", filterButton, [this] { Filter(); }},
        {"F7", draw, [this] { DrawOthers(); }},
        {"F2", save, [this] { Save(); }},
        {"F9", up, [this] { Shift(1); }},
        {"F10", down, [this] { Shift(-1); }},
        {"F11", print, [this] { Print(); }},
        {"F12", clear, [this] { Clear(); }}};
    for (const auto& [key, button, run] : commands) {
        AddAnchor(Bottom, &button);
        AddKey(key, &button);
        connect(&button, &QPushButton::clicked, this, [this, run = run] {
            grid.StopInPlaceEdit();
            run();
        });
    }
    AddAnchor(Bottom, &leave);
    connect(&leave, &QPushButton::clicked, this, &QDialog::reject);
}

void CAffectationDossard::LoadBoats()
{
    base.driver.LoadTable(boats,
        "Select * From Resultat Where Code_evenement = " + QString::number(base.GetIdEvenement()) +
            " Order By Dossard, Code_coureur");
}

// ---- The grid

void CAffectationDossard::BuildGrid()
{
    static constexpr struct {
        const char *name, *title;
        int width;
    } columns[] = {{"Dossard", "Dossard", 6},
        {"Code_coureur", "Code", 9},
        {"Bateau", "Bateau", 18},
        {"Code_embarcation", "Code Embarcation", 12},
        {"Code_age", "Code Age", 6},
        {"Sexe", "Sexe", 4},
        {"Point", "Point", 5},
        {"Club", "Club", 14},
        {"Division", "Division", 6},
        {"Equipe", "Equipe", 6},
        {"Code_categorie", "Code Categorie", 11}};
    QStringList shown;
    for (const auto& [name, title, width] : columns) {
        shown << name;
        boats.SetColumnTitle(name, title);
        boats.SetColumnWidth(name, width);
    }
    for (const char* hidden : {"Code_evenement", "Clt", "Rang", "Tps", "Pts"})
        boats.SetColumnVisible(boats.GetColumnIndex(hidden), false);

    auto bib = std::make_unique<CGridCellNumeric>();
    bib->state = GCS_EDITABLE;
    grid.SetFixedColumnCount();
    grid.SetListMode(true);
    grid.onNotice = [this](GridDispInfo& notice) { return OnGridNotice(notice); };
    grid.SetTableColumns(&boats, shown.join(','), GetProfileSection());
    grid.SetColumnCell("Dossard", std::move(bib));
    RestoreFont(grid, fontSection);
}

int CAffectationDossard::OnGridNotice(GridDispInfo& notice)
{
    if (notice.code == GCN_GETDISPINFO) ShowRowCount(notice);
    if (notice.code == NM_RCLICK)
        QMetaObject::invokeMethod(
            this, [this] { ShowGridMenu(); }, Qt::QueuedConnection);
    if (notice.code == GCN_ENDEDIT) {
        hasTyped |= notice.text != grid.GetItemText(notice.row, notice.column);
        if (filtered) CopyBibs(*filtered, boats);
        ShowState();
    }
    return 0;
}

void CAffectationDossard::ShowGridMenu()
{
    QMenu menu;
    AddGridItems(menu, grid, fontSection);
    menu.exec(QCursor::pos());
}

std::vector<CSqlTable*> CAffectationDossard::GetTables()
{
    if (filtered) return {&boats, filtered.get()};
    return {&boats};
}

void CAffectationDossard::ShowState()
{
    QString text =
        QString("Nbr Inscrits = %1 / Nbr Dossards Affectés = %2").arg(boats.GetNbRows()).arg(CountBibs(boats));
    if (filtered) text += QString(" Fitrage = %1 (").arg(filtered->GetNbRows()) + filter + ")";
    state.SetText(text);
    grid.Refresh();
}

bool CAffectationDossard::TellDuplicates()
{
    const QString duplicates = DescribeDuplicates(boats);
    if (!duplicates.isEmpty()) Tell(this, "Attention les Dossards suivants ne sont pas uniques ! \n" + duplicates);
    return !duplicates.isEmpty();
}

void CAffectationDossard::reject()
{
    grid.StopInPlaceEdit();
    if (!TellDuplicates() && OfferToSave()) CResizingDialog::reject();
}

// ---- Bibs that the user decides

void CAffectationDossard::Save()
{
    if (Ask(this, "Confirmation Enregistrement ?") && SaveBibs(base, boats)) hasTyped = false;
}

bool CAffectationDossard::OfferToSave()
{
    if (!hasTyped || !Ask(this, "Confirmation Enregistrement ?", "ONDALIS", true)) return true;
    hasTyped = !SaveBibs(base, boats);
    return !hasTyped;
}

void CAffectationDossard::Shift(int by)
{
    const int row = grid.GetCurrentRow(), bib = Shown().GetCellInt(row, "Dossard");
    if (row < 0) return Tell(this, "Aucune ligne sélectionnée !", "Information Dossard");
    if (bib < 1) return Tell(this, "La Ligne sélectionnée a un dossard Vide !", "Information Dossard");
    const bool isTaken = bib == 1 || boats.FindRow(boats.GetColumnIndex("Dossard"), CSqlLong(bib - 1)) >= 0;
    if (by < 0 && isTaken) return QApplication::beep();
    ShiftBibs(base, GetTables(), bib, by);
    ShowState();
}

void CAffectationDossard::Clear()
{
    CRemoveDossard range(1, GetHighestBib(boats) + 1, this);
    if (range.exec()) ClearBibs(base, GetTables(), range.firstBib.Value(), range.lastBib.Value());
    ShowState();
}

// ---- Bibs that are drawn

bool CAffectationDossard::AgreesToDraw()
{
    const bool isFinal =
        base.GetCodeActivite() == "SLA" && base.GetTableRecord("Evenement")->GetString("Type_course").contains("Final");
    return !isFinal || Ask(this,
                           "ATTENTION, vous allez annuler la gestion automatique des phases finale. Voulez vous "
                           "continuer ?");
}

void CAffectationDossard::StoreShown(const CSqlTable& before)
{
    if (!SaveBibs(base, Shown())) CopyBibs(before, Shown());
    else if (!filtered) hasTyped = false;
    if (filtered) CopyBibs(*filtered, boats);
    grid.ResetSelectedRange(); // the draw may have sorted the rows
    ShowState();
}

void CAffectationDossard::DrawAll()
{
    if (!AgreesToDraw()) return;
    const CSqlTable before = Shown();
    if (CDialogAffectionDossardAuto(base, Shown(), this).exec()) StoreShown(before);
}

void CAffectationDossard::DrawOthers()
{
    if (!AgreesToDraw()) return;
    CTirage rules(GetHighestBib(boats) + 1, this);
    if (!rules.exec()) return;
    const CSqlTable before = Shown();
    DrawRemaining(Shown(),
        rules.firstBib.Value(),
        RemainingOrder(rules.kind.Value()),
        Random(quint32(SystemClock().toMSecsSinceEpoch())));
    StoreShown(before);
}

// ---- Other windows

void CAffectationDossard::Filter()
{
    CFiltrage criteria(boats, false, this);
    if (!criteria.exec()) return;
    const bool narrows = criteria.keepsPrevious.isChecked() && filtered;
    auto found = criteria.filter.isEmpty() ? nullptr : (narrows ? *filtered : boats).Select(criteria.filter);
    filter = narrows && found ? filter + " And " + criteria.filter : criteria.filter;
    grid.ResetSelectedRange();
    grid.SetTable(found ? found.get() : &boats);
    filtered = std::move(found);
    ShowState();
}

// Start times and lists follow the bibs that the database has.
void CAffectationDossard::SetStarts()
{
    if (OfferToSave()) CDialogGestionManche(base, this).exec();
}

void CAffectationDossard::Print()
{
    if (!OfferToSave()) return;
    const QString activity = base.GetCodeActivite();
    openers.editions(this,
        base,
        activity == "SLA"   ? "SLALOM_DEPART_C"
        : activity == "FRE" ? "FRE_DEPART_C"
                            : "DES_DEPART_C");
}

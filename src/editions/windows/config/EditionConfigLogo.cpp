#include "editions/windows/config/EditionConfigLogo.h"
#include "designer/preview/Previews.h"
#include "editions/windows/config/EditionConfig.h"
#include "editions/windows/config/ReportPreviewLogoDialog.h"

CEditionConfigLogo::CEditionConfigLogo(CEditionConfig& dialog) : CEditionConfigChild(7005), dialog(dialog)
{
    labels.AddColumn({CSqlLong(), "Code", "%-d", "Code", 5});
    labels.AddColumn({CSqlString(), "Label", "%s", "Libellé"});
    for (CComboTable* list : {&form, &firstPage, &nextPages}) list->SetTable(&labels, "Label");
    for (CComboTable* list : {&firstPage, &nextPages}) list->lineEdit()->setPlaceholderText("Aucun");
    form.completes = false;
    form.exactMatch = true;
    form.setAccessibleName("Formulaire");
    form.lineEdit()->setPlaceholderText("Nom du formulaire");
    grid.setAccessibleName("Logos");
    grid.resize(800, 150);
    Build({},
        Group("Paramètres Formulaire",
            Row(&form, &add, &place, &remove),
            Row("Un clic droit dans la grille ajoute ou supprime un logo. Les longueurs sont en 1/10 mm."),
            &grid),
        Group("Formulaires Actifs", Row("Première Page", &firstPage), Row("Pages suivantes", &nextPages)));
    AddAnchor(Wide, &form);
    AddAnchor(Right, &add, &place, &remove);
    AddAnchor(Wide | High, &grid);
    AddAnchor(Wide | Bottom, &firstPage, &nextPages);

    connect(&form, &QComboBox::editTextChanged, this, &CEditionConfigLogo::FollowChoice);
    connect(&form, &CComboTable::Changed, this, &CEditionConfigLogo::FollowChoice); // to another of the same name
    connect(&add, &QPushButton::clicked, this, &CEditionConfigLogo::Add);
    connect(&remove, &QPushButton::clicked, this, &CEditionConfigLogo::Remove);
    connect(&place, &QPushButton::clicked, this, &CEditionConfigLogo::PlaceLogos);
    connect(&dialog, &QDialog::finished, this, [this] {
        if (placement) placement->CloseUnasked(); // given up with all the rest
    });
    grid.onNotice = [this](GridDispInfo& notice) {
        if (notice.code == NM_RCLICK) ShowRowMenu(grid, notice.row, "nouveau Logo", "Logo");
        if (notice.code == GCN_BUTTONCLICK) grid.ChooseFile(notice.row);
        return 0;
    };
}

void CEditionConfigLogo::Load(const CEditionSettings& settings)
{
    forms.Read(settings);
    ShowForms(forms.firstPage);
}

void CEditionConfigLogo::Save(CEditionSettings& settings)
{
    KeepChanges();
    forms.Write(settings);
}

// ---- Between the forms and the controls

void CEditionConfigLogo::KeepChanges()
{
    const auto before = std::exchange(inGrid, grid.GetLines());
    if (edited >= 0 && inGrid != before) forms.SetLogos(edited, inGrid);
    forms.firstPage = firstPage.GetCurrentRow();
    forms.nextPages = nextPages.GetCurrentRow();
}

void CEditionConfigLogo::ShowForms(int chosen)
{
    labels.SetNbRows(int(forms.GetForms().size()));
    for (int row = 0; const LogoForms::Form& each : forms.GetForms()) {
        labels.SetCellInt(row, "Code", each.GetCode());
        labels.SetCellString(row++, "Label", each.label);
    }
    firstPage.SetCurrentRow(forms.firstPage);
    nextPages.SetCurrentRow(forms.nextPages);
    ShowLogos(chosen);
    form.SetCurrentRow(chosen);
}

void CEditionConfigLogo::ShowLogos(int shown)
{
    edited = shown;
    grid.SetLines(edited < 0 ? CEditionSettings::LogoLines() : forms.GetForms()[size_t(edited)].logos);
    inGrid = grid.GetLines();
    for (QWidget* control : QWidgetList{&grid, &place, &remove}) control->setEnabled(edited >= 0);
}

void CEditionConfigLogo::FollowChoice()
{
    if (form.GetCurrentRow() == edited) return;
    KeepChanges();
    ShowLogos(form.GetCurrentRow());
}

// ---- Commands

void CEditionConfigLogo::Add()
{
    const QString label = form.GetText().trimmed();
    if (label.isEmpty()) return Tell(this, "Nom du Formulaire Vide !\nAjout Impossible !", "Information Création");
    if (!Ask(this, "Voulez vous vraiment ajouter un nouveau formulaire ?", "Confirmation Création")) return;
    KeepChanges();
    ShowForms(forms.Add(label));
}

void CEditionConfigLogo::Remove()
{
    if (!Ask(this, "Voulez vous vraiment supprimer ce formulaire ?", "Confirmation Annulation")) return;
    KeepChanges();
    forms.Remove(edited);
    ShowForms(forms.GetForms().empty() ? -1 : 0);
}

bool CEditionConfigLogo::ClosePlacement() { return !placement || placement->CloseDocument(); }

void CEditionConfigLogo::PlaceLogos()
{
    if (!ClosePlacement()) return;
    const auto settings = dialog.file.Read();
    dialog.Write(*settings); // so that the window shows the paper that was just chosen
    const LogoForms::Form& shown = forms.GetForms()[size_t(edited)];
    placement = &OpenPreview<CReportPreviewLogoDialog>(dialog.file, shown, *settings);
    settings->LoadFile(); // or all that would be stored when they go
    connect(placement, &CReportPreviewLogoDialog::Saved, this, [this, section = shown.section] { Reload(section); });
    placement->ShowCentered();
    placement->editor.ZoomToPage();
}

void CEditionConfigLogo::Reload(const QString& section)
{
    KeepChanges();
    forms.Reload(*dialog.file.Read(), section);
    ShowLogos(edited);
}

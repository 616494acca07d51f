#include "editions/windows/config/ReportPreviewLogoDialog.h"
#include "core/Folders.h"

CReportPreviewLogoDialog::CReportPreviewLogoDialog(
    const SettingsFile& file, const LogoForms::Form& form, CEditionSettings& settings)
    : CReportPreviewDialog("Positionnement des Logos"), file(file), form(form), sheet(document, settings, form.section)
{
    document.GetPage(1).undoLevels = 20;
    editor.marginsVisible = true;
    isSavedByFiles = false;
    document.MarkSaved();
    ShowPictureToolBar();
    SetMode(Mode::Picture);
    connect(&editor, &CDiagramEditor::Changed, this, [this] { sheet.KeepProportions(); });
}

bool CReportPreviewLogoDialog::Save()
{
    editor.ConfirmProperties();
    form.logos = sheet.GetLines();
    for (QStringList& line : form.logos) {
        if (!LogoForms::CanStore(line[CEditionSettings::Ref])) return false;
        line[CEditionSettings::Ref] = KeepPicture(line[CEditionSettings::Ref]);
    }
    if (!file.Change([this](CEditionSettings& settings) { form.Write(settings); })) return false;
    document.MarkSaved();
    status.state.setText("Logos enregistrés");
    Q_EMIT Saved();
    return true;
}

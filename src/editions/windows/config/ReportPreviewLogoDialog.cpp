#include "editions/windows/config/ReportPreviewLogoDialog.h"
#include "core/Folders.h"
#include "editions/config/LogoForms.h"

CReportPreviewLogoDialog::CReportPreviewLogoDialog(const SettingsFile& file, const QString& section)
    : CReportPreviewDialog("Positionnement des Logos"),
      file(file),
      section(section),
      sheet(document, *file.Read(), section)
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
    CEditionSettings::LogoLines lines = sheet.GetLines();
    for (QStringList& line : lines) {
        if (!LogoForms::CanStore(line[CEditionSettings::Ref])) return false;
        line[CEditionSettings::Ref] = KeepPicture(line[CEditionSettings::Ref]);
    }
    if (!file.Change([&](CEditionSettings& settings) { settings.SetLogoLines(section, lines); })) return false;
    document.MarkSaved();
    status.state.setText("Logos enregistrés");
    Q_EMIT Saved();
    return true;
}

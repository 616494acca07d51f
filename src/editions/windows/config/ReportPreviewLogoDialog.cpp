#include "editions/windows/config/ReportPreviewLogoDialog.h"

CReportPreviewLogoDialog::CReportPreviewLogoDialog(const SettingsFile& file, const QString& section)
    : CReportPreviewDialog("Positionnement des Logos"),
      file(file),
      section(section),
      sheet(document, *file.Read(), section)
{
    document.GetPage(1).undoLevels = 20;
    editor.marginsVisible = true;
    editor.SetModified(false);
    ShowDesignerToolBar();
    SetMode(Mode::Picture);
    connect(&editor, &CDiagramEditor::Changed, this, [this] { sheet.KeepProportions(); });
}

bool CReportPreviewLogoDialog::Save()
{
    if (!file.Change([this](CEditionSettings& settings) { settings.SetLogoLines(section, sheet.GetLines()); }))
        return false;
    editor.SetModified(false);
    status.state.setText("Logos enregistrés");
    Q_EMIT Saved();
    return true;
}

#pragma once
#include "designer/preview/ReportPreviewDialog.h"
#include "editions/config/LogoForms.h"
#include "editions/config/LogoSheet.h"
#include "editions/config/SettingsFile.h"

/// The logos of one form on an empty page of the report's paper, where the mouse places them. Nothing else is stored, so
/// nothing else can be drawn there.
///
/// The page and its logos are those of the given settings, which the file may not have yet.
class CReportPreviewLogoDialog : public CReportPreviewDialog {
    Q_OBJECT
public:
    CReportPreviewLogoDialog(const SettingsFile& file, const LogoForms::Form& form, CEditionSettings& settings);
    bool Save() override;

Q_SIGNALS:
    void Saved();

private:
    const SettingsFile file;
    LogoForms::Form form;
    LogoSheet sheet;
};

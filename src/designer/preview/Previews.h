#pragma once
#include "designer/preview/ReportPreviewDialog.h"
#include "report/Rdi.h"

/// The previews that are open. Each stays until the user or its maker closes it, or the program ends.
///
///     auto& preview = OpenPreview<CReportPreviewDialog>("Tableau", PREVIEW_CAPTION);
///     preview.ShowCentered();

RdiDoc RdiOpenDoc(QWidget* parent, const QString& title); // in a preview that is shown, on the screen of the parent

void KeepPreview(std::unique_ptr<CReportPreviewDialog> preview);
template <class Preview, class... Given> Preview& OpenPreview(Given&&... given) // not shown yet
{
    auto made = std::make_unique<Preview>(std::forward<Given>(given)...);
    Preview& preview = *made;
    KeepPreview(std::move(made));
    return preview;
}

QList<CReportPreviewDialog*> OpenPreviewList();                                   // in the order of their opening
std::unique_ptr<CReportPreviewDialog> TakePreview(CReportPreviewDialog& preview); // null when it is not among them
void CloseAllPreviews();                                                          // without a question

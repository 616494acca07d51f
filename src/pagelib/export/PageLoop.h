#pragma once
#include "pagelib/core/DocData.h"

namespace tyx {

/// While it lives, a preview shows in its status bar how far the export of these pages has come.
class ExportProgress {
public:
    explicit ExportProgress(DocView* view); // which may be null
    ExportProgress(const ExportProgress&) = delete;
    ~ExportProgress();

    void Show(PageRange range, int page, int pagesDone) const;

private:
    DocView* const view;
};

enum class Progress { Shown, Hidden };

/// Makes each page of the range current in turn and hands it over, until the first error, which is the answer.
/// Afterwards the page that was current is so again.
TyxError ForEachPage(DocData& document, PageRange range,
    const std::function<TyxError(const TyxPage&, bool isLast)>& use, Progress shown = Progress::Shown);

/// Puts the pages of a file, counted from 0, behind the document's last one, with its header and footer. In memory the
/// first takes the place of an empty last page. The current page stays.
TyxError TakePages(DocData& document, int count, const std::function<std::optional<TyxPage>(int index)>& read);

}

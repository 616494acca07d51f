#pragma once
#include "pagelib/preview/PreviewKeys.h"
#include "pagelib/preview/PreviewModel.h"
#include "pagelib/preview/Texts.h"
#include <string>
#include <vector>

namespace tyx {

struct TyxPage;

/// What a button does. Each has the number of its tooltip.
enum class PreviewCommand {
    Print = int(TextId::Print),
    FullPage,
    PageWidth,
    ZoomTool,
    ZoomOut,
    FirstPage,
    PreviousPage,
    NextPage,
    LastPage,
    Help,
    About,
    Close,
    Grid,
    Mail = int(TextId::Mail),
    Open,
    Save,
};

/// The buttons that the open flags leave, from left to right; a separator stands between two groups.
std::vector<std::vector<PreviewCommand>> ButtonGroups(int openFlags);
bool HasButton(int openFlags, PreviewCommand command); // or would have, were there a toolbar

/// The identifier of the first object that has one and holds the point; 0 when there is none.
int ObjectIdAt(const TyxPage& page, Point point);

/// All that the host and the user have set of a preview. It needs no window.
struct PreviewState {
    static constexpr int themeCount = 3;

    PreviewModel model;
    PreviewKeys keys;
    int theme = 2;
    bool inInches = false;
    bool gridVisible = false, gridOnTop = true;
    bool autoDelete = true, helpRouting = false, clickEvents = true, asksForPrinter = true;
    bool mailEnabled = true, closeEnabled = true;
    std::string openFileName, saveFileName;

    std::string statusText;      // empty for "Ready"
    std::optional<int> progress; // the host's, in percent
    struct Export {
        int page = 0, percent = 0;
    };
    std::optional<Export> exporting;

    bool IsEnabled(PreviewCommand command, int page, int pageCount) const;
    std::optional<bool> IsLatched(PreviewCommand command) const; // nothing for a button that never is
};

}

#include "designer/editor/ReportEditor.h"
#include "core/Profile.h"

CReportEditor::CReportEditor(ReportDocument& document) : document(document)
{
    const auto setting = [](const char* key, int missing) { return profile().Number("Application", key, missing); };
    restraint = setting("Restraint", Anywhere);
    backgroundColour = ToQColor(setting("ColorBg", paperWhite));
    gridColour = ToQColor(setting("ColorGrid", 0xDEDEDE));
    marginColour = ToQColor(setting("ColorMargin", 0xFF0000));
    const int square = std::clamp(setting("GridSize", dpi / 6), 1, farthest);
    gridSize = {square, square};

    connect(&document, &ReportDocument::LeavingPage, this, [this] {
        EndInPlaceEdit();
        SetContainer(nullptr);
    });
    connect(&document, &ReportDocument::Removing, this, &CDiagramEditor::Forget);
    connect(&document, &ReportDocument::PagesChanged, this, &CReportEditor::ShowVisualPage);
    connect(&document, &ReportDocument::PaperChanged, this, [this] {
        ShowVisualPage();
        SetupScrollbars();
    });
    ShowVisualPage();
}

void CReportEditor::ShowVisualPage()
{
    CDiagramEntityContainer* shown = document.FindPage(document.GetVisualPage());
    if (shown) {
        const auto [left, right, top, bottom] = shown->margins;
        margins = {
            document.ToPixels(left), document.ToPixels(right), document.ToPixels(top), document.ToPixels(bottom)};
    }
    SetContainer(shown);
}

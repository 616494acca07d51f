#pragma once
#include "designer/editor/DiagramEditor.h"
#include "report/ReportDocument.h"

/// The editor on the visual page of a document, with the colours, the grid and the restraint of the profile.
class CReportEditor : public CDiagramEditor {
public:
    explicit CReportEditor(ReportDocument& document); // which outlives it

private:
    void ShowVisualPage();
    ReportDocument& document;
};

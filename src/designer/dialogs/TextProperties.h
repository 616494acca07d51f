#pragma once
#include "designer/dialogs/DiagramPropertyDlg.h"
#include "report/entities/ReportEntityLabel.h"

class CReportFieldProperties : public CDiagramPropertyDlg {
public:
    CReportFieldProperties(CReportEntityField& field, QWidget* parent);
    void SetValues() override;

private:
    void Apply() override;

    CReportEntityField& field;
    QLineEdit name;
    Choice justification{{"Left", "Centered", "Right"}, Qt::Horizontal};
    CKeyButton chooseFont{"Font..."};
    ReportFont letters;
};

/// Tells about a label and changes its text. A script runs it without one, and sets and reads four texts.
class CReportLabelProperties : public CDiagramPropertyDlg {
public:
    explicit CReportLabelProperties(QWidget* parent) : CReportLabelProperties(nullptr, parent) {}
    CReportLabelProperties(CReportEntityLabel& label, QWidget* parent) : CReportLabelProperties(&label, parent) {}
    void SetValues() override;
    void ShowPlace() override;

    QLineEdit information, text, columnWidth, format;

private:
    CReportLabelProperties(CReportEntityLabel* label, QWidget* parent);
    void Apply() override;
    CReportEntityLabel* const label;
};

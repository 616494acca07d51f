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

/// It tells about a label and writes nothing to it. A script runs it without one, and sets and reads the four texts.
class CReportLabelProperties : public CDiagramPropertyDlg {
public:
    explicit CReportLabelProperties(QWidget* parent);
    CReportLabelProperties(CReportEntityLabel& label, QWidget* parent);
    void SetValues() override;
    void accept() override { done(Accepted); }

    QLineEdit information, text, columnWidth, format;
};

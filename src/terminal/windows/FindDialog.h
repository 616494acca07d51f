#pragma once
#include "terminal/windows/LogPane.h"
#include <QtWidgets>

/// Searches the log forward, and stays open beside it.
class FindDialog : public QDialog {
public:
    FindDialog(LogPane& log, QWidget* parent);

private:
    void FindNext();

    LogPane& log;
    QLineEdit text;
    QCheckBox wholeWord{"Match &whole word only"}, matchCase{"Match &case"};
    QPushButton next{"&Find Next"}, cancel{"Cancel"};
};

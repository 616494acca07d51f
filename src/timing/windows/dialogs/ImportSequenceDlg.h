#pragma once
#include "ui/Window.h"

/// Asks for the competition and the run whose sequences are to be copied. Its opener checks the two texts.
class CImportSequenceDlg : public CResizingDialog {
public:
    explicit CImportSequenceDlg(QWidget* parent);
    QLineEdit competition, run;
};

#pragma once
#include "ui/Window.h"

/// What holds for all reports: the organiser's logo, the banner at the foot of the page, and how start times are found.
class CDialogParamEdition : public CResizingDialog {
public:
    explicit CDialogParamEdition(QWidget* parent);
    void accept() override;

private:
    void Browse(QLineEdit& path);

    QLineEdit logo, banner;
    CKeyButton browseLogo{"..."}, browseBanner{"..."};
    QCheckBox classicStarts{"Prise en compte des Heures de Départ Classiques (ancienne méthode)"};
};

#pragma once
#include "devices/board/BoardSettings.h"
#include "devices/windows/PortBoxes.h"
#include "ui/Banner.h"
#include "ui/Window.h"

/// The driver, the presentation, the port and the simulator of each of the nine boards, and what on-line timing sends
/// them. Saving leaves it open, for the next board.
class CTableauPm : public CResizingDialog {
public:
    explicit CTableauPm(QWidget* parent);
    void accept() override;

private:
    void ListBrands();
    void LoadConfiguration();
    void ChooseBrand();
    void ShowPorts();
    void ChoosePresentation();
    void UseBoard();
    void EnableControls();
    void Configure();
    bool Save();
    QString ChosenDriver() const; // the name of its file
    QString ChosenPresentation() const;
    std::vector<std::pair<QComboBox*, QString*>> LineBoxes(PortSettings& line); // each with its text

    BoardSettings stored{1};

    CWndBanner banner{"Configuration Tableau"};
    QComboBox number;
    QCheckBox useBoard{"Utilisation d'un tableau d'affichage"};
    QListWidget brands, presentations;
    CKeyButton configure{"&Configuration Avancée"};
    QCheckBox useSerial{"Communication Série (RS232)"};
    PortBoxes boxes;
    QCheckBox useSimulator{"Utilisation du Simulateur de Tableau"};
    NumberEdit nbLines{3}, nbColumns{3};
    QCheckBox runningTimes{"Envoi des Temps Tournants"}, cumul{"Cumul du Temps Tournant en manche 2 ou supérieure "};
    Choice precision{{"à la seconde ", "au 1/10 de seconde"}, Qt::Horizontal};
    QLabel saved;
};

#pragma once
#include "results/SqlTableChrono.h"
#include "ui/Window.h"

/// Asks which run is to be timed or printed, and makes it the current one of the base. With its boxes it also asks for
/// the intermediate point, and whether the timing is on line.
class CChoixManche : public CResizingDialog {
public:
    CChoixManche(CBase& base, bool withBoxes, QWidget* parent);
    int exec() override; // without the boxes, a race of one run leaves nothing to ask
    void accept() override;
    bool IsOnLine() const { return onLine.isChecked(); }

protected:
    bool eventFilter(QObject* control, QEvent* event) override;

private:
    bool IsRunValid() const;
    void ProposeRun(); // until somebody types one
    void ShowProgress();
    void RefuseNumber(NumberEdit& edit, const QString& why, const QString& caption = "Information Sélection Manche");
    void ShowInter(bool isShown);

    CBase& base;
    const bool withBoxes;
    CBase race{base}; // with its results, to know what is proposed
    std::unique_ptr<CSqlTableChrono> results;
    NumberEdit run{2}, inter{2};
    QLabel progress, interCaption{"Entrer le Numéro du Temps Intermédiaire : (1-N) : "};
    QCheckBox onLine{"Chronométrage Base de Temps"}, atInter{"Vidage des temps intermédiaires supplémentaires"};
};

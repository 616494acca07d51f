#pragma once
#include "competition/ChallengeRounds.h"
#include "grid/GridTable.h"
#include "ui/Window.h"

/// Adds and removes the rounds of a challenge or a combined event.
class CDuplicationChallenge : public CResizingDialog {
public:
    CDuplicationChallenge(CBase& base, QWidget* parent, int challenge);

private:
    void EnableFields();
    bool AgreesToAddAgain();
    void Add();
    void Delete();
    void ShowRounds();

    CBase& base;
    const int challenge;
    CSqlTable rounds;
    CGridTable grid;
    Choice kind{"Ajout des Concurrents et  des Informations relatives au Temps Total",
        "Ajout des Concurrents et  des Informations relatives au Temps d'une Manche"};
    NumberEdit competition{9}, run{3};
    QLineEdit comment;
    CKeyButton add{"Ajouter (@F6@)"}, remove{"Supprimer (@F8@)"};
};

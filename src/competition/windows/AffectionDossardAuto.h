#pragma once
#include "competition/BibDraw.h"
#include "competition/BibList.h"
#include "grid/GridCtrlTable.h"
#include "ui/Window.h"

/// Draws the bibs of all boats that a list shows, category by category, but for those that others wear. Only the list
/// changes: the opener stores it.
class CDialogAffectionDossardAuto : public CResizingDialog {
public:
    CDialogAffectionDossardAuto(CBase& base, BibList& list, QWidget* parent);
    void accept() override;

private:
    void Propose();
    std::vector<DrawCategory> ReadCategories() const;
    void AddMissing();
    void RemoveMissing();
    bool Confirm();

    CBase& base;
    BibList& list;
    const QString activity;
    CSqlTable categories, missing;
    CGridCtrlTable categoryGrid, missingGrid;
    NumberEdit firstBib, emptyBibs;
    QCheckBox veterans{"Vétérans parmi les séniors."};
    CKeyButton add{"&Ajouter (@F5@)"}, remove{"&Supprimer (@F8@)"}, draw{"Valider (@F2@)"};
};

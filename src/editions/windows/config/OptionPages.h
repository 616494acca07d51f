#pragma once
#include "editions/windows/config/EditionConfigChild.h"
#include "grid/ComboTable.h"

/// Three pages of plain options. They begin empty, and what is set in them stays in them.

/// How competitors are grouped, and by which criteria a ranking is computed.
class CEditionConfigAgg : public CEditionConfigChild {
public:
    CEditionConfigAgg();

private:
    struct Criterion {
        CComboTable value, among;
        NumberEdit count{3}, bornFrom{4}, bornTo{4};
    };
    QLineEdit groupBy;
    CComboTable computed;
    std::array<Criterion, 4> criteria;
};

/// Which parts of the header and the footer print.
class CEditionConfigHeader : public CEditionConfigChild {
public:
    CEditionConfigHeader();

private:
    QCheckBox title{"Afficher le Titre"}, header{"Afficher l'En-Tête"}, labels{"Afficher les Libellés des colonnes"},
        footer{"Afficher le Pied de Page"};
    Choice titlePages{{"Uniquement sur la première page", "Sur toutes les pages "}, Qt::Horizontal};
};

/// Titles, an attached file, and what is done to the results.
class CEditionConfigAdvanced : public CEditionConfigChild {
public:
    CEditionConfigAdvanced();
    void Save(CEditionSettings&) override;

private:
    QLineEdit menuTitle, reportTitle, file;
    CKeyButton open;
    QString savedFile; // which the button opens
    std::array<QCheckBox, 14> options;
};

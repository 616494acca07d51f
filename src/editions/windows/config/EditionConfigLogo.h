#pragma once
#include "editions/config/LogoForms.h"
#include "editions/windows/config/EditionConfigChild.h"
#include "editions/windows/config/GridCtrlLogoParam.h"
#include "grid/ComboTable.h"

class CEditionConfig;
class CReportPreviewLogoDialog;

/// The forms, which are sets of logos: the user adds, edits and deletes them, and chooses those that print.
class CEditionConfigLogo : public CEditionConfigChild {
public:
    explicit CEditionConfigLogo(CEditionConfig& dialog);
    void Load(const CEditionSettings& settings) override;
    void Save(CEditionSettings& settings) override;
    bool Finish() override { return ClosePlacement(); }

private:
    void KeepChanges();
    void ShowForms(int chosen);
    void ShowLogos(int shown);
    void FollowChoice();
    void Add();
    void Remove();
    void PlaceLogos();
    bool ClosePlacement(); // offers to save; false: it stays open
    void Reload(const QString& section);

    CEditionConfig& dialog;
    LogoForms forms;
    CSqlTable labels;                   // of the forms, for the three lists
    int edited = -1;                    // whose logos the grid holds
    CEditionSettings::LogoLines inGrid; // as it last gave them: it writes "050" as "50", which is no change
    QPointer<CReportPreviewLogoDialog> placement;

    CComboTable form, firstPage, nextPages;
    CKeyButton add{"Ajouter"}, place{"Mode Graphique"}, remove{"Supprimer"};
    CGridCtrlLogoParam grid;
};

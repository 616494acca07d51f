#pragma once
#include "competition/BoatEntry.h"
#include "grid/ComboDate.h"
#include "grid/ComboTable.h"
#include "ui/Window.h"

/// The page of one member of a crew, whom the list of licensees can complete.
class CDialogInscriptionManuelleEquipier : public CResizingView {
public:
    CDialogInscriptionManuelleEquipier(CBase& base, CSqlTable& crew, Form& dialog);
    void Show(int member);
    bool Keep(); // what was typed, in the crew; false: some of it is refused
    void GoTo(const QString& column);
    bool OnKey(const QKeyEvent& key) override { return CResizingView::OnKey(key) || dialog.OnKey(key); }

protected:
    void FillControls() override;

private:
    void LoadDepartments();
    void LoadClubs();
    void TakeChoice(CComboTable& combo, const CSqlTable& table, const char* number);
    void Search();
    void Clear();

    CBase& base;
    CSqlTable& crew;
    CSqlRecord& record; // of the crew: the member who is shown
    Form& dialog;
    int member = -1;
    CSqlTable regions, departments, clubs;
    NumberEdit licence{9};
    QLineEdit name, firstName;
    QComboBox sex;
    CComboDate birth;
    CComboTable region, department, club, country;
    CKeyButton search{"&Rechercher (@F3@)"}, clear{"&Effacer (@F5@)"};
};

/// Registers a boat by hand, or changes the registered one that has this code.
class CDialogInscriptionManuelle : public CResizingDialog {
public:
    CDialogInscriptionManuelle(CBase& base, const QString& formerCode, QWidget* parent);
    void accept() override;
    QString GetCode() const { return entry.GetCode(); }

protected:
    QStringList GetTyped() override;

private:
    void ShowBoat();
    void ShowMembers();
    void FollowType();
    void ProposeCategory(const QString& formerType);
    void TellMissing(const BoatEntry::Missing& missing); // and leads to the field that it names

    CBase& base;
    BoatEntry entry;
    CSqlTable categories;
    QLineEdit code, points, number;
    CComboTable type, age, category;
    QTabBar members;
    CDialogInscriptionManuelleEquipier page;
};

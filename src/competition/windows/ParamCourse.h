#pragma once
#include "data/Base.h"
#include "grid/ComboDate.h"
#include "grid/ComboTable.h"
#include "ui/Window.h"

/// Edits the current competition of a database object, with its race, runs and officials, and stores it.
class CParamCourse : public CResizingDialog {
public:
    CParamCourse(CBase& base, QWidget* parent);
    void accept() override;

protected:
    void FillControls() override;

private:
    void AddFields();
    void ReadChoices();
    bool IsBlank() const;
    void LoadTypes();
    void CheckNbRuns();

    void LoadOfficials();
    void ShowOfficials();
    int OnOfficialsNotice(GridDispInfo& notice);
    void RemoveOfficial(int row);
    void FindPerson(int row, bool judge);
    bool CheckOfficials();
    bool CheckJudge(const QString& licence);
    void KeepOfficials();
    QString CodeOfFunction(const QString& label) const;

    CBase& base;
    CSqlRecord &competition, &race;
    CSqlTable officials;
    const bool isSlalom, isSeaRace;

    QLineEdit activity, name, town, river;
    NumberEdit number{9}, nbRuns{2}, nbGates{2}, nbBoats{2};
    CComboDate firstDay, lastDay;
    CComboTable department, committee, level, type;
    QPlainTextEdit remark;
    Choice penalties{"Globale", "Porte à porte"}, categories{"&Embarcation", "Embarcation + &Age", "Autre&s"},
        groups{{"&Oui", "&Non"}, Qt::Horizontal}, precision{"&Sec.", "&Dixième", "&Centième"}, total;
    CGridCtrlTable grid;
};

#pragma once
#include "competition/Officials.h"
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
    QStringList GetTyped() override;

private:
    void AddFields();
    bool IsBlank() const;
    void LoadTypes();
    void TakeCode(const CComboTable& combo, const char* table, const char* code, const char* column);
    void CheckNbRuns();
    bool EndsBeforeItStarts() const;
    bool AgreesToLeaveOut(); // results of runs and gates that are no more
    bool AgreesToLack();     // gates that are new
    bool AgreesToZeros();    // as the decimals of times that had none

    void ShowOfficials();
    int OnOfficialsNotice(GridDispInfo& notice);
    void RemoveOfficial(int row);
    void FindPerson(int row, bool judge);
    bool CheckOfficials();
    bool CheckJudge(int licence);

    CBase& base;
    const CBase before; // as it was opened
    CSqlRecord &competition, &race;
    Officials officials;
    const bool isSlalom, isSeaRace, hasTeams;

    QLineEdit activity, name, town, river;
    NumberEdit number{9}, nbRuns{2}, nbGates{2}, nbBoats{2};
    CComboDate firstDay, lastDay;
    CComboTable department, committee, level, type;
    QPlainTextEdit remark;
    Choice penalties{"Globale", "Porte à porte"}, categories{"&Embarcation", "Embarcation + &Age", "Autre&s"},
        groups{{"&Oui", "&Non"}, Qt::Horizontal}, precision{"&Sec.", "&Dixième", "&Centième"}, total;
    CGridCtrlTable grid;
};

#pragma once
#include "data/Base.h"
#include "grid/ComboTable.h"
#include "ui/Window.h"

/// Edits the current competition of a database object when it is a challenge or a combined event, which adds up the
/// results of other competitions, and stores it.
class CParamChallenge : public CResizingDialog {
public:
    CParamChallenge(CBase& base, QWidget* parent);
    void accept() override;

protected:
    QStringList GetTyped() override;

private:
    void EnableControls();

    CBase& base;
    const CBase before; // as it was opened
    CSqlRecord &competition, &race;
    QLineEdit organiser;
    QPlainTextEdit name, remark;
    NumberEdit nbCounted{3};
    CComboTable pointsGrid;
    Choice categories{"Par Catégorie et Age ", "Par Catégorie"}, kind{"Combiné", "Challenge"},
        sum{"Addition des Temps", "Addition des Points"};
};

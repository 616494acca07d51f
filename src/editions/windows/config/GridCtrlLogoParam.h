#pragma once
#include "editions/settings/EditionSettings.h"
#include "grid/GridCtrlTable.h"

/// The logos of one form, a row each. An anchor is shown by its label and kept as its code.
class CGridCtrlLogoParam : public CGridCtrlTable {
public:
    CGridCtrlLogoParam();
    void SetLines(const CEditionSettings::LogoLines& lines);
    CEditionSettings::LogoLines GetLines(); // with what is being typed
    void ChooseFile(int row);

    CGridCell* GetCell(int row, int column) override;
    bool SetItemText(int row, int column, const QString& text) override;

private:
    CSqlTable logos;
};

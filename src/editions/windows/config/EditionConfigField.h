#pragma once
#include "editions/windows/config/EditionConfigChild.h"
#include "grid/GridCtrlTable.h"

/// A grid under two rows of titles, of which only the column Position has a second.
class CGridCtrlEditionParam : public CGridCtrlTable {
public:
    void ShowMatrix(CSqlTable& matrix);
    CGridCell* GetCell(int row, int column) override;
};

/// The fields of a report as its script describes them. The page edits a copy, which is not given back.
class CEditionConfigField : public CEditionConfigChild {
public:
    explicit CEditionConfigField(const CSqlTable* matrix); // null: the grid stays empty

private:
    CSqlTable fields;
    CGridCtrlEditionParam grid;
};

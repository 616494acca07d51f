#pragma once
#include "grid/GridCtrlTable.h"

/// What the grids of boats and categories have in common. The first answers a GCN_GETDISPINFO.

void ShowReadOnly(CGridCell& cell);      // beside others that can be typed in
std::unique_ptr<CGridCell> NumberCell(); // can be typed in, even in a grid that cannot

/// Items of a grid's menu that let the user arrange it. The font is kept in a section of its own.
void AddGridItems(QMenu& menu, CGridCtrlTable& grid, const QString& fontSection);
void AddSelectionItems(QMenu& menu, CGridCtrlTable& grid);
void RestoreFont(CGridCtrlTable& grid, const QString& fontSection); // before its table: the widths follow it

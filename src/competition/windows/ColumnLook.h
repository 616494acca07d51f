#pragma once
#include "grid/GridTable.h"

/// The columns that a window shows of a table, written as a table themselves:
///     ShowForTyping(grid, ages, {{"Libelle", "Libellé", 18, 50}, {"Officiel", "Off.", 4}});
struct ColumnLook {
    const char *name, *title; // null: its own
    int width = 0;            // in characters; 0: its own
    int limit = 0;            // characters that can be typed; 0: none
    InputStyle style = InputStyle::Any;
};
using ColumnLooks = std::vector<ColumnLook>;

QString DescribeColumns(CSqlTable& table, const ColumnLooks& columns); // answers their names, for SetTableColumns

void ShowForTyping(CGridTable& grid, CSqlTable& table, const ColumnLooks& columns);
void StartTyping(CGridTable& grid, int row, int column); // in a row that the table just got
void ClearCurrent(CGridTable& grid);                     // once its row is gone

#pragma once
#include "data/engines/SqlDriver.h"

/// The lines of an INI file in a database of their own, which lives in memory: SQL fills and asks the table "Ini" with its
/// columns Id, Data (the line), Type, Section and Key.
class CIniTable {
public:
    CIniTable();
    CIniTable(const CIniTable&) = delete;
    CIniTable& operator=(const CIniTable&) = delete;
    ~CIniTable() { Save(); }

    bool Save(bool force = false); // the lines in the order of their Id; false when nothing was written

    CSqlDriver driver;
    QString fileName;
    bool modified = false; // set by whoever changes the table
};

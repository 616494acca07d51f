#pragma once
#include "data/tables/SqlBase.h"

/// Times, dates and codes as exchange files write them.

/// "1:38.45", "98,45", "12:34", a count of the race's unit of time such as "9845", or a status: "Abd-2".
int ParseRunTime(const QString& text, int unit);
int ParseStartTime(const QString& text);                           // "09h30" or "09h30:15"; 0 when it is none
void SetTime(CSqlRecord& record, const QString& column, int time); // 0 is none, even where midnight can stand

/// The state of a run in two letters: "CO" for a time, "NP", "AB", "DE" and "DI" for a status, else "NT".
QString GetRunState(int time);
int ParseRunState(const QString& state);
int ParseOldRunState(const QString& state); // of version 1.2

/// An empty table like that of the database, whatever formats a window chose for its columns.
std::unique_ptr<CSqlTable> NewTable(const CSqlBase& base, const QString& name);

/// The columns of a table that a line fills: "Matric;Nom", or all of them in their order.
std::vector<CSqlField*> GetFields(CSqlTable& table, const QString& names = {});

/// Takes texts in the format of their columns. A date of birth may stand either way round: 15-06-1999, 1999/06/15.
void SetFields(const std::vector<CSqlField*>& fields, const QStringList& texts);

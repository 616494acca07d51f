#pragma once
#include "data/tables/SqlTable.h"
#include "plugins/Driver.h"

/// What the gate judges' handhelds are sent through their cradle, and what they answer.

/// The start list, in the order of the table. Nothing answers it.
QList<QByteArray> StartListFrames(const CSqlTable& boats);

// A conduit library turns these records into texts, each of which is answered
int GateValue(int gate, bool isTeamRace);
TimingRecord GateRecord(int run, int gateValue);
std::vector<TimingRecord> RankListRecords(const CSqlTable& boats, int run, int gateValue); // from the last row up

/// Whether what came in, up to and with its 0x03, lets the next text follow this one.
bool AnswersText(const QByteArray& received, const QByteArray& text);

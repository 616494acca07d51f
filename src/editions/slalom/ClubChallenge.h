#pragma once
#include "results/SqlTableChrono.h"

/// A challenge of clubs over slalom races. It is a competition of two runs in which each club is entered as a boat: run 1
/// holds its points in team races, run 2 those in individual races.

/// Gives each boat of a race the Pts of its place in its category, and stores the sum of each club in the competition
/// that the key Course_destination of EDITION.INI names for this report. The user is told what could not be stored.
/// The rows end by club.
void GenerateClubChallenge(CSqlTableChrono& results, const QString& report);

/// Orders the clubs of the challenge by the points that the report names, "TOTAL", "EQUIPE" or "INDIVIDUEL", and gives
/// them their Clt.
void RankClubChallenge(CSqlTableChrono& clubs, const QString& report);

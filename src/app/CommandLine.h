#pragma once
#include "app/MainFrame.h"
#include "core/Text.h"

/// Does what the options of the command line ask for, one after the other: "-import a.pce -top 0 -export b.pce -exit".
/// The user is told of one that it does not know. False when one failed; the others have run all the same.
bool RunCommandLine(const QList<CommandOption>& options, CMainFrame& main);

/// Where no window can be opened: the help, or why nothing else can be done. False unless that was all that was asked.
bool AnswerWithoutScreen(const QList<CommandOption>& options);

/// Nobody may be there to answer: "-silence" is among them.
bool IsSilent(const QList<CommandOption>& options);

/// The row at that position from the top or the bottom, counted from 0; -1 when there is none.
int RowAt(int position, bool fromBottom, int nbRows);

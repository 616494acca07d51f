#pragma once
#include "app/MainFrame.h"

/// Enters the windows of all subjects into the table of ui/Openers.h.
void FillOpeners(CMainFrame& main);

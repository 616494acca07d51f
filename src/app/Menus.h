#pragma once
#include "ui/Frame.h"

/// The menu bars of the main frame. Administrators find more in them.
extern const Menu mainMenu; // while no window is open
Menu HomeMenu(bool administrator);
Menu CompetitionMenu(bool administrator);

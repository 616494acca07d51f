#pragma once

/// Qt aborts a program that finds no screen. From here on it ends with what `answer` returns, and Qt's own warnings are
/// left out; without one all is as before.
void OnMissingScreen(int (*answer)());

#pragma once
#include <functional>
#include <QWidget>

/// Asks for a bib over `grid` and returns at once. `goTo` puts the cursor on that bib, or says why not and answers false:
/// the question then stays, since what is typed on was meant for that boat and not for the one under the cursor.
void AskForBib(QWidget& grid, std::function<bool(int bib)> goTo);
void TellUnknownBib(QWidget* owner, int bib);

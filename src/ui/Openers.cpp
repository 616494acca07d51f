#include "ui/Openers.h"

// Every menu of a grid and the box about the program ask for these two: a test need not fill them.
static Openers Unfilled()
{
    Openers unfilled;
    unfilled.timingDrivers = [] { return QStringList(); };
    unfilled.appendPreviewMenu = [](QMenu&, CGridCtrl&) {};
    return unfilled;
}

Openers openers = Unfilled();

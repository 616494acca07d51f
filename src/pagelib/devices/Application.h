#pragma once

namespace tyx {

/// Qt paints text and shows windows only in a program that has an application object. This makes one if the host has
/// none, without a screen where there is no display; the host's locale stays as it is. False when the host has an
/// application object that cannot paint (a QCoreApplication).
bool EnsureApplication();

/// The same for windows, which nobody would see or answer on that missing screen, and which only the thread of a
/// QApplication may have.
bool CanShowWindows();

}

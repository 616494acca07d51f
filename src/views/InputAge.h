#pragma once

/// How long ago the key that is handled now was pressed, or the button clicked, in milliseconds: whatever kept the window
/// busy meanwhile must not delay the hour of a boat.
int GetInputAge();

/// It comes from the second press of a double click: whoever works a button so has meant it once.
bool IsSecondClick();

#pragma once

/// How long ago the key that is handled now was pressed, or the button clicked, in milliseconds: whatever kept the window
/// busy meanwhile must not delay the hour of a boat.
int GetInputAge();

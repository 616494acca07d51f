#pragma once

/// Plays a sound of the desktop's theme, or rings the bell where none can be played. It returns at once, also when the
/// sound service hangs.
void PlaySound(const char* name);

#pragma once

/// Gives the application its style, palette and font, the same on every desktop. Once, before the first window.
void ApplyLook();

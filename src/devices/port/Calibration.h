#pragma once

/// What the computer and a reference clock counted between the same two impulses, in milliseconds. 0: never measured.
struct Calibration {
    int computed = 0, reference = 0;

    static Calibration FromProfile();
    bool Save() const; // in the profile
};

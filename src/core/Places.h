#pragma once

/// Gives places to what comes in order, best first: 1, 2, 2, 4. Who is tied with the one before is the caller's rule.
class Places {
public:
    int Next(bool tied)
    {
        ++count;
        if (!tied || count == 1) place = count;
        return place;
    }

private:
    int count = 0, place = 0;
};

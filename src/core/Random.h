#pragma once
#include <QtGlobal>

/// The generator behind draws: the same seed gives the same draw on every machine (1: 41, 18467, 6334).
class Random {
public:
    explicit Random(quint32 seed) : state(seed) {}
    int Next() // 0 to 32767
    {
        state = state * 214013 + 2531011;
        return int(state >> 16 & 0x7fff);
    }

private:
    quint32 state;
};

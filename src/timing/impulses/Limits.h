#pragma once

// How far apart impulses and keys lie at a river, in milliseconds but for the bounces. Each rule that asks takes its limit
// from here; how long a hand may rest or hesitate stands where it is asked.

// ---- A key that is pressed for a boat which the device hears too

inline constexpr int keyEarly = 500;       // before the boat is there
inline constexpr int keyLate = 5000;       // after it, because nothing is seen yet
inline constexpr int keyBehind = 1000;     // after it, though it is seen: a later one is that of the next boat
inline constexpr int newStart = keyLate;   // a later start is a new one; sooner, a key may have noted the same one
inline constexpr int keyPrompt = 3500;     // after it while others pass: later it may be the next one's
inline constexpr int betweenClocks = 5000; // keys have the computer's hour until the device is heard
inline constexpr int sameHour = 1000;      // a typed hour further beside that of the device is meant so
inline constexpr int slipInHour = 15000;   // a digit of it was mistyped
inline constexpr int hundredth = 10;       // whoever reads an hour from the device types no more of it

// ---- The device

inline constexpr int tellsLate = 1000; // by so much more than usual: its cable was out

// In tenths of a second, until the operator sets another delay: what follows an impulse so soon is a bounce.
inline constexpr int bounceAtStart = 10, bounce = 1;

// ---- The boats of a team

inline constexpr int teamStart = 60000;   // from the first one's to the last one's; later the team begins anew
inline constexpr int shortestRun = 15000; // so soon after the start it was the finish of another team
inline constexpr int wayBack = 10000;     // to the start, when the team is called back
inline constexpr int teamKeyEarly = 1000; // as keyEarly; who comes later is its next boat

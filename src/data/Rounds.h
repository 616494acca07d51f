#pragma once

constexpr const char* knockOutDiscipline = "KOSYSTEM"; // of a race whose runs are rounds
constexpr int toldStart = -7; // in Resultat_Manche_Dit: the hour of a start that stands on another computer

#pragma once

constexpr const char* knockOutDiscipline = "KOSYSTEM"; // of a race whose runs are rounds

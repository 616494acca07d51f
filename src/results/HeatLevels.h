#pragma once

/// The levels that a freestyle competition can hold, in the order in which they are ridden.
struct HeatLevel {
    int code;                 // Code_manche
    const char *name, *label; // Code and Libelle of Epreuve_Freestyle_Categorie
};
inline constexpr HeatLevel heatLevels[] = {{32, "ELI", "Eliminatoire"},
    {16, "16", "1/16 Finale"},
    {8, "8", "1/8 Finale"},
    {4, "4", "1/4 Finale"},
    {2, "2", "1/2 Finale"},
    {1, "FIN", "Finale"}};
inline constexpr int firstLevel = 32, finalLevel = 1;

#pragma once

/// What both clients tell the user when the fault is not the server's.
inline constexpr const char* networkError = "Erreur réseau";
inline constexpr const char* cannotConnect = "Impossible de se connecter au serveur";
inline constexpr const char* cannotOpenFile = "Impossible d'ouvrir le fichier local";
inline constexpr const char* fileError = "Erreur du fichier";

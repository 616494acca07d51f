#pragma once
#include "devices/Boards.h"
#include <memory>
class QWidget;

/// The boards that the settings give a timing window, with their windows over `parent`: a line board or scripts.
/// Null for a script in a window that takes none.
std::unique_ptr<Boards> OpenBoards(QWidget* parent, IBoardHost& host);

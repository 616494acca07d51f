#pragma once
#include <memory>
class QWidget;

/// Deletes a window once nothing of it can still be running: a script may close it while one of its handlers waits for
/// a message or a menu. Until then it is hidden, and the dialogs that it has opened are cancelled.
void DisposeOf(std::unique_ptr<QWidget> window);

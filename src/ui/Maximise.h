#pragma once
class QWidget;

/// showMaximized() for a window, whatever the desktop.
void ShowMaximised(QWidget& window);

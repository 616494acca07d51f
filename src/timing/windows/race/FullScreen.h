#pragma once
#include "ui/Frame.h"

/// As long as it lives, the main frame fills the screen without its title, menu and status bar. A button in the corner
/// gives the command that ends it.
class FullScreen {
public:
    explicit FullScreen(MainFrame& main);
    ~FullScreen();

private:
    MainFrame& main;
    const Qt::WindowStates states;
    const QRect place;
    const bool hadStatusBar;
    QToolButton leave{&main};
};

#include "timing/windows/race/FullScreen.h"

static bool HasStatusBar(const MainFrame& main)
{
    const auto* bar = main.findChild<QStatusBar*>({}, Qt::FindDirectChildrenOnly);
    return bar && bar->isVisible();
}

FullScreen::FullScreen(MainFrame& main)
    : main(main), states(main.windowState()), place(main.geometry()), hadStatusBar(HasStatusBar(main))
{
    main.ShowStatusBar(false);
    main.menuBar()->hide();
    main.showFullScreen();

    leave.setText("Plein Ecran (Esc)");
    leave.setToolTip("Quitter le plein écran");
    leave.setFocusPolicy(Qt::NoFocus);
    leave.adjustSize();
    leave.show();
    leave.raise();
    const auto end = [&main] { main.Run(Command::FullScreen); };
    QObject::connect(&leave, &QToolButton::clicked, &leave, end, Qt::QueuedConnection);
}

FullScreen::~FullScreen()
{
    main.setWindowState(states);
    if (states == Qt::WindowNoState) main.setGeometry(place);
    main.menuBar()->show();
    main.ShowStatusBar(hadStatusBar);
}

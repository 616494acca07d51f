#pragma once
#include "terminal/Terminal.h"
#include "terminal/windows/FindDialog.h"
#include "terminal/windows/InputLine.h"

/// The terminal's window, in the manner of a chat program: the connection above, the log, the line to send below.
class MainDialog : public QDialog, private FilterHost {
public:
    MainDialog(const QString& programFolder, const QString& userFolder, const QString& makerAddress = {});
    void reject() override;

protected:
    void closeEvent(QCloseEvent* event) override;
    void moveEvent(QMoveEvent*) override { OnPlaced(); }
    void resizeEvent(QResizeEvent*) override { OnPlaced(); }

private:
    QObject* MainWidget() override { return this; }
    QObject* CreateFilterWindow(const QString& filter, int height) override;
    int PortDescriptor() const override { return terminal.ports.Descriptor(); }

    void Build();
    void ConnectButtons(const QString& makerAddress);
    void ConnectTerminal();
    void ApplyOptions();
    void ShowState();
    void Poll();
    void EditSettings();
    void ShowLogMenu(const QPoint& at);

    void RestorePlacement();
    void OnPlaced();
    void SavePlacement();

    QPushButton connection, settings{"&Settings"}, clear{"C&lear"}, about{"&About"}, quit{"&Close"}, send;
    QVBoxLayout* filterWindows = nullptr;
    LogPane log;
    InputLine input;
    FindDialog finder{log, this};
    QTimer pollTimer, placementTimer;
    Terminal terminal; // last, so that filters are unloaded while the window is whole
};

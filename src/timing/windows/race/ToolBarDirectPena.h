#pragma once
#include "grid/GridCtrlTable.h"
#include "timing/race/Terminals.h"
#include "timing/windows/tools/FloatingBar.h"
#include "ui/GridCtrlMessage.h"

/// The judges' penalty terminals of a slalom: how each sector answers, its battery, and every line that came. The menu of
/// that log opens the port anew and sends the start list.
class CToolBarDirectPena : public FloatingBar {
public:
    CToolBarDirectPena(RaceDesk& desk, QWidget* parent);
    ~CToolBarDirectPena() override;

protected:
    void closeEvent(QCloseEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    using ListMaker = std::vector<ListFrame> (*)(int run, std::vector<TerminalBoat> boats, int pause);

    void SetUpSectors();
    void SetUpLog();
    int OnLogNotice(GridDispInfo& notice);

    void ShowPort();
    void ShowSector(int sector);
    void AddLogLine(const QString& line, bool isAccepted);

    void ShowMenu();
    void SendList(const QString& question, ListMaker makeFrames);
    void EndList(bool isSent);
    void Simulate();

    RaceDesk& desk;
    TerminalLink link;
    CSqlTable lines;
    CGridCtrl sectors;
    CGridCtrlTable log;
    std::optional<CGridCtrlMessage> progress; // while a list is sent
};

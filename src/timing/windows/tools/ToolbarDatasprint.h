#pragma once
#include "timing/windows/tools/FloatingBar.h"
#include "ui/Indicators.h"

/// The lights of the radio receiver: how well it receives, and its three alarms. All are grey until it has reported.
class CToolbarDatasprint : public FloatingBar {
public:
    explicit CToolbarDatasprint(QWidget* parent);
    void ShowLevel(int level); // 0 to 8
    void ShowStatus(int bits);

protected:
    void closeEvent(QCloseEvent* event) override;
    void moveEvent(QMoveEvent* event) override; // it stays on the screen

private:
    std::array<CLed, 8> levels;
    std::array<CLed, 3> alarms;
};

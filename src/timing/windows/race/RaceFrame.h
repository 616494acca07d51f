#pragma once
#include "data/OrpaDoc.h"
#include "results/RunToTime.h"
#include "timing/race/RaceRules.h"
#include "timing/windows/race/FullScreen.h"
#include "timing/windows/TimingFrame.h"
#include "views/race/BestClassView.h"

/// What the windows of a slalom and of a long-distance race share: the desk of their run between the device, the other
/// computers and the boards, the ranking above the input view, the menu and the full screen.
class RaceFrame : public TimingFrame {
public:
    /// On the current run of the document.
    template <class Child> static void Open(MainFrame& main, const std::shared_ptr<COrpaDoc>& document);
    ~RaceFrame() override;

    RaceDesk desk;

protected:
    RaceFrame(MainFrame& main, std::shared_ptr<COrpaDoc> document, DeviceLink::Window window);
    virtual RaceRules& GetRules() = 0;
    virtual void OnShown() {}
    void PlaceView(QWidget& inputView); // below the ranking, in `panes`

    QString GetClosingWarning() const override;
    void closeEvent(QCloseEvent* event) override;

    QSplitter panes{Qt::Vertical};
    CBestClassView ranking{desk};
    bool hearsOthers = false; // another computer has said something since this window is open

private:
    static void Show(std::unique_ptr<RaceFrame> frame);
    bool Start(); // false: the user was told why not
    void TellWarnings();
    void ToggleFullScreen();

    void OnRecord(const TimingRecord& record, Stamp) override;
    void OnNetworkFrames(const std::vector<CInfoTrameTCPIP>& frames) override;
    void OnLinked() override { GetRules().OnLinked(); }
    void Log(const QString& line) override { desk.Log(line); }
    void LogLink(const QString& line, bool works) override;
    void ListOnBoards() override { desk.boards.OnList(); }
    QString GetPortStatusText(bool isOpen) const override;
    bool AwaitsBoats() override { return HasBoatsToTime(desk.GetResults(), desk.run); }
    bool AsksBeforeClosing() const override;
    void keyPressEvent(QKeyEvent* event) override;

    std::optional<FullScreen> fullScreen;
    bool isDeviceUnsuited = false;
    bool toldOfImpulses = false;
};

template <class Child> void RaceFrame::Open(MainFrame& main, const std::shared_ptr<COrpaDoc>& document)
{
    if (!BringToFront<Child>(main, document->base)) Show(std::make_unique<Child>(main, document));
}

CellColours ColoursOf(LogKind kind); // invalid for a plain line

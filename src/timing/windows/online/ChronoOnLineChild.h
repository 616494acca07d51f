#pragma once
#include "results/RunToTime.h"
#include "timing/windows/online/ChronoOnLineToolBar.h"
#include "timing/windows/online/ChronoOnLineView.h"
#include "timing/windows/online/OnLineTools.h"
#include "timing/windows/online/SideViews.h"
#include "timing/windows/TimingFrame.h"
#include "views/ChronoView.h"

/// The window of on-line timing. It hands RunTiming what the device, the other computers and the operator say, and shows
/// what comes of it. Its menu and commands are in OnLineCommands.cpp.
class CChronoOnLineChild : public TimingFrame, private TimingListener {
public:
    /// On the current run of the document. There is one such window, as there is one device: it comes to the front.
    static void Open(MainFrame& main, const std::shared_ptr<COrpaDoc>& document);
    ~CChronoOnLineChild() override;

private:
    CChronoOnLineChild(MainFrame& main, std::shared_ptr<COrpaDoc> document);
    static Menu MakeMenu();
    TimingSettings ReadSettings() const;
    void PlacePanes();
    bool Start(); // false: the user was told why not
    void StartTracking();
    bool HasReceiver() const { return device && device->driver.GetMarque() == "Rendax Systemes SA"; }

    // ---- TimingFrame

    void OnRecord(const TimingRecord& record, Stamp stamp) override { timing.OnTimingFrame(record, stamp); }
    void OnNetworkFrames(const std::vector<CInfoTrameTCPIP>& frames) override
    {
        for (const CInfoTrameTCPIP& frame : frames) timing.OnNetworkFrame(frame);
    }
    void OnLinked() override { timing.OnLinked(); }
    void Log(const QString& line) override { log.AddMessage(line); }
    void LogLink(const QString& line, bool works) override;
    void OnPortOpened() override;
    void ListOnBoards() override { timing.SetBoards(boards.get()); }
    bool AwaitsBoats() override { return HasBoatsToTime(timing.GetResults(), timing.GetRun()); }
    QString GetClosingWarning() const override;

    // ---- TimingListener

    void Answer(bool accepted) override;
    void SendFrame(const CInfoTrameTCPIP& frame) override { peers.SendFrame(frame); }
    void Warn(const QString& line) override;
    void Beep() override { QApplication::beep(); }
    void ShowReceiverLevel(int level) override { tools.receiverBar.ShowLevel(level); }
    void ShowReceiverStatus(int bits) override { tools.receiverBar.ShowStatus(bits); }
    void RunLoaded() override;
    void Changed() override;
    void RunningTimesChanged() override { onCourse.ShowRunningTimes(); }
    void ShowRow(Channel channel, int row, bool awaitsBib) override { channels.Grid(channel).ShowRow(row, awaitsBib); }
    void SoundImpulse(Channel channel) override;
    void PrintLine(const QString& title, const QString& text) override;
    void Refuse(const QString& text, const QString& caption) override;
    void TellFailure(const QString& text) override { ShowFailure(text); }

    // ---- Commands

    void AddCommands();
    void AddModeCommands();
    void ClearRun(std::optional<Channel> only, const QString& what);
    void RegenerateNetTimes();
    void ImportSequences();
    void SaveBackup();
    void EditCompetitors();
    void ResetNetwork();
    void EditResults();
    void PrintSequences(std::optional<Channel> only, const QString& title);

    RunTiming timing;
    bool isOpen = false; // its run
    CChronoOnLineToolBar toolBar{main, timing};
    QSplitter columns, lists{Qt::Vertical};
    CChronoOnLineView channels{timing, device != nullptr};
    CChronoOnLineDepartView remaining{timing, channels};
    CChronoOnLineEnCourseView onCourse{timing, channels};
    CChronoOnLineArriveeView finished{timing, channels};
    CChronoOnLineCltView ranking{timing, channels};
    const std::array<SideView*, 4> sideViews{&remaining, &onCourse, &finished, &ranking};
    CChronoView log;
    OnLineTools tools{*this, timing};
    QTimer ticks;
    QFile tracking; // all that the device sends, for whoever looks for a fault
};

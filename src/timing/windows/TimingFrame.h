#pragma once
#include "core/EvenClock.h"
#include "devices/Boards.h"
#include "devices/DeviceLink.h"
#include "devices/link/SocketTrameInfo.h"
#include "timing/windows/tools/Calculatrice.h"
#include "ui/Frame.h"

/// Menus and lists let the function keys of the frame through, and give it back the keyboard when they are left.
void TakeKeysFromMenus(Frame& frame, const MainFrame& main);

/// What the timing windows share: the device with "Connecter" and "Déconnecter", the link to the other computers, the
/// display boards with their commands, the sizes of the panes, and the question at closing. A window starts so:
///
///     ConnectPeers();
///     ConnectDevice();
///     SetUpBoards(host);
///
/// It puts its panes into widget() and names the one that has the keys as its `view`. Its destructor begins with Unplug.
class TimingFrame : public Frame {
public:
    ~TimingFrame() override;

    /// There is one window of a kind, as there is one device, and one of a run: two would not hear of each other. Answers
    /// whether it is open, and then it is in front; the user is told when it is not what was wanted.
    template <class Child> static bool BringToFront(MainFrame& main, const CBase& wanted);

    void FollowNetwork(); // after a change of the settings; else it keeps its link

    static QString BuildTitle(const CBase& race, int run); // "Manche 1 : Pau Le 17/05/2024 (Le Gave)"

protected:
    struct Kind {
        DeviceLink::Window window;
        int defaultPort;         // of the server
        const char* connectedTo; // in the log, before the server's name
    };
    TimingFrame(MainFrame& main, std::shared_ptr<COrpaDoc> document, Menu menu, const Kind& kind);

    // ---- What arrives. None of these may open a modal box: the next impulse would wait for it

    virtual void OnRecord(const TimingRecord& record, Stamp stamp) = 0;
    virtual void OnNetworkFrames(const std::vector<CInfoTrameTCPIP>& frames) = 0;
    virtual void OnLinked() = 0; // to the server, each time
    virtual void Log(const QString& line) = 0;
    virtual void LogLink(const QString& line, bool /*works*/) { Log(line); } // to the device or the server
    virtual void OnPortOpened() {}                                           // each time

    // ---- What differs from window to window

    virtual QString GetPortStatusText(bool isOpen) const;
    virtual void ListOnBoards() {} // "En Course", for scripts
    virtual bool AwaitsBoats() = 0;
    virtual bool AsksBeforeClosing() const { return true; }
    virtual QString GetClosingWarning() const { return {}; } // what would be lost, before the question

    // ---- Set-up

    QString GetDeviceCaption() const; // its brand and model
    void ConnectDevice();             // anew; a port that does not open is a failure
    bool OpenDevice();                // which one window has: whoever had it says so
    bool MayTakeDevice();             // when it opens, from another competition's window, which may need it too
    bool IsDeviceElsewhere() const;
    void ConnectPeers(); // anew, when this computer is a client
    void SetUpBoards(IBoardHost& host);
    void Unplug(); // the device is told that timing has ended; nothing arrives any more

    struct Pane {
        const char* key;  // in the section Placement; none: it takes the rest
        double share = 0; // of the window, until the user has sized it
    };
    void KeepPaneSizes(QSplitter& splitter, std::vector<Pane> panes);

    void ToggleCalculator(const QString& format); // it keeps the format in which it was first shown

    /// In a box that is not modal and leaves the keyboard where it is.
    QWidget* ShowFailure(const QString& text, const QString& caption = "Erreur");

    void showEvent(QShowEvent* event) override;
    void closeEvent(QCloseEvent* event) override;

    MainFrame& main;
    Clock hour = EvenClock();
    const Clock clock = [this] { return hour(); }; // of all that happens in this window
    std::unique_ptr<DeviceLink> device;            // none when the settings name none that suits
    QString whyNoDevice;                           // for who would connect one
    const bool isClient;
    CSocketTrameInfo peers;
    std::unique_ptr<Boards> boards; // none without a board

private:
    struct Place {
        explicit Place(const CBase& race);
        int competition, run, post;
        bool operator==(const Place&) const = default;
    };
    void ComeToFront(bool isOfKind, bool isOfPlace);
    void ListenToDevice();
    std::vector<TimingFrame*> GetOthers() const;
    void GiveDeviceTo(const TimingFrame& other);
    void ListenToPeers();
    void AddBoardCommands();
    bool MayClose();
    void SavePaneSizes() const;

    const Place place;
    const Kind kind;
    const bool takesImpulses; // of the other computers
    LinkSettings link;
    std::vector<std::pair<QSplitter*, std::vector<Pane>>> splitters;
    QPointer<QWidget> portFailure; // its box
    std::optional<CCalculatrice> calculator;
    bool wasShown = false, showsPort = false; // in the status bar
};

template <class Child> bool TimingFrame::BringToFront(MainFrame& main, const CBase& wanted)
{
    for (QMdiSubWindow* window : main.area.subWindowList()) {
        auto* open = dynamic_cast<TimingFrame*>(window);
        const bool isOfKind = dynamic_cast<Child*>(window), isOfPlace = open && open->place == Place(wanted);
        if (!open || !open->isVisibleTo(&main) || !(isOfKind || isOfPlace)) continue;
        open->ComeToFront(isOfKind, isOfPlace);
        return true;
    }
    return false;
}

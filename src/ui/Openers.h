#pragma once
#include "core/FrameServer.h"
#include <functional>
#include <memory>
#include <optional>
#include <QStringList>
class Boards;
class CBase;
class CGridCtrl;
class CSqlTableChrono;
class IBoardHost;
class QMenu;
class QWidget;
struct TimingPort;

/// The way between subjects, which do not know each other's windows. app/Openers.cpp fills them all at the start, where the
/// compiler tells of one that is missing, and a test those that it will reach:
///
///     openers.referenceTable = [](auto... given) { CBrowseGrid(given...).exec(); };
struct Openers {
    // Inside the main frame, on the competition of its active window; one that is open already comes to the front
    std::function<void(int competition)> competitions; // selects it; 0: the one it has
    std::function<void()> slalomTiming;
    std::function<void()> onLineTiming;
    std::function<void()> longDistanceTiming;
    std::function<void()> notation;

    // Dialogs, with their parent
    std::function<void(QWidget*, QString key, QString title)> referenceTable; // "AGE", "ADMPTS"
    std::function<void(QWidget*)> challengePoints;
    std::function<bool(QWidget*, TimingPort&)> timingDevice;
    std::function<void(QWidget*)> displayBoard;
    std::function<void(QWidget*)> reportSettings;
    std::function<void(QWidget*, CBase&)> registration;
    std::function<bool(QWidget*, CSqlTableChrono&, bool several)> categories; // fills its selection
    std::function<void(QWidget*, const CBase&, QString report)> editions;     // "": chosen there; "SLALOM_DEPART_C"
    std::function<void(QWidget*, const CBase&, QString boat)> judgeSheets;    // of a Code_coureur, in the current run
    std::function<void(QWidget*, const CBase&)> editionMenu;                  // beside the other windows
    std::function<void(QWidget*, CBase&, QString script)> script;
    std::function<void(QWidget*, const CSqlTableChrono&, QString report)> handhelds; // "PALMPILOT_DEPART"

    // What is to be timed or printed; none when cancelled. Without its boxes, a race of one run is not asked for its run
    std::function<std::optional<bool>(QWidget*, CBase&, bool withBoxes)> runPrompt; // on-line timing?
    std::function<bool(QWidget*, CBase&)> phasePrompt; // sets its current run and phase label
    std::function<std::optional<int>(QWidget*, int highest)> freestyleRunPrompt;

    // What the timing windows put out. A line is printed without a window and without waiting for the printer
    std::function<void(QString title, QString text)> printLine;
    std::function<bool(QWidget*, CBase&, QString file, QString title, QStringList parameters)> runTemplate;
    std::function<std::unique_ptr<Boards>(QWidget*, IBoardHost&)> boards;

    // The server, on a port; it calls back whenever a client comes or goes. It tells the user why it cannot start
    std::function<std::unique_ptr<FrameServer>(int port, std::function<void()> clientsChanged)> frameServer;

    std::function<QStringList()> timingDrivers;                // "Chrono/x.so [codex] Version 1.00"
    std::function<void(QMenu&, CGridCtrl&)> appendPreviewMenu; // "Prévisualisation"

    // Exchange with the federation
    std::function<void(QWidget*)> downloadBase;
    std::function<bool(QWidget*)> updateProgram; // the answer: start the program anew
};
extern Openers openers;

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

/// A window, or a service, that its callers do not know. Without one, the call says in the status bar that it is not there
/// yet and answers like a cancelled dialog.
template <class Signature> class Opener;
template <class Answer, class... Given> class Opener<Answer(Given...)> {
public:
    explicit Opener(const char* name) : name(name) {}
    void operator=(std::function<Answer(Given...)> open) { run = std::move(open); }
    Answer operator()(Given... given) const;

private:
    const char* name;
    std::function<Answer(Given...)> run;
};

/// What one subject opens in another. A subject enters its own windows in app/Openers.cpp:
///
///     openers.referenceTable = [](auto... given) { CBrowseGrid(given...).exec(); };
struct Openers {
    // Inside the main frame, on the competition of its active window; one that is open already comes to the front
    Opener<void(int competition)> competitions{"Gestion des Compétitions"}; // selects it; 0: the one it has
    Opener<void()> slalomTiming{"Chronométrage Slalom"};
    Opener<void()> onLineTiming{"Chronométrage en ligne"};
    Opener<void()> longDistanceTiming{"Chronométrage Longue Distance"};
    Opener<void()> notation{"Notation Freestyle"};

    // Dialogs, with their parent
    Opener<void(QWidget*, QString key, QString title)> referenceTable{"Administration des Tables"}; // "AGE", "ADMPTS"
    Opener<void(QWidget*)> challengePoints{"Points Challenge"};
    Opener<bool(QWidget*, TimingPort&)> timingDevice{"Chronomètre"};
    Opener<void(QWidget*)> displayBoard{"Tableau"};
    Opener<void(QWidget*)> reportSettings{"Edition"};
    Opener<void(QWidget*, CBase&)> registration{"Gestion des Concurrents"};
    Opener<bool(QWidget*, CSqlTableChrono&, bool several)> categories{"Liste des Embarcations"}; // fills its selection
    Opener<void(QWidget*, CBase&, QString report)> editions{"Editions"};       // "": chosen there; "SLALOM_DEPART_C"
    Opener<void(QWidget*, CBase&, QString boat)> judgeSheets{"Fiche de juge"}; // of a Code_coureur, in the current run
    Opener<void(QWidget*, const CBase&)> editionMenu{"Editions ..."};          // beside the other windows
    Opener<void(QWidget*, CBase&, QString script)> script{"Script et Nouvelle Edition"};
    Opener<void(QWidget*, const CSqlTableChrono&, QString report)> handhelds{"Palm Pilot"}; // "PALMPILOT_DEPART"

    // What is to be timed or printed; none when cancelled. Without its boxes, a race of one run is not asked for its run
    Opener<std::optional<bool>(QWidget*, CBase&, bool withBoxes)> runPrompt{"Choix de la Manche"}; // on-line timing?
    Opener<bool(QWidget*, CBase&)> phasePrompt{"Sélection de la phase"}; // sets its current run and phase label
    Opener<std::optional<int>(QWidget*, int highest)> freestyleRunPrompt{"Sélection du Run"};

    // What the timing windows put out. A line is printed without a window and without waiting for the printer
    Opener<void(QString title, QString text)> printLine{"Impression en ligne"};
    Opener<bool(QWidget*, CBase&, QString file, QString title, QStringList parameters)> runTemplate{"Edition"};
    Opener<std::unique_ptr<Boards>(QWidget*, IBoardHost&)> boards{"Tableau"};

    // The server, on a port; it calls back whenever a client comes or goes. It tells the user why it cannot start
    Opener<std::unique_ptr<FrameServer>(int port, std::function<void()> clientsChanged)> frameServer{"Serveur réseau"};

    std::function<QStringList()> timingDrivers = [] { return QStringList(); }; // "Chrono/x.so [codex] Version 1.00"
    std::function<void(QMenu&, CGridCtrl&)> appendPreviewMenu = [](QMenu&, CGridCtrl&) {}; // "Prévisualisation"

    // Exchange with the federation
    Opener<void(QWidget*)> downloadBase{"Téléchargement de la Base"};
    Opener<bool(QWidget*)> updateProgram{"Mise à Jour ONDALIS"}; // the answer: start the program anew

    std::function<void(const QString& name)> tellMissing = [](const QString&) {};
};
extern Openers openers;

template <class Answer, class... Given> Answer Opener<Answer(Given...)>::operator()(Given... given) const
{
    if (run) return run(std::forward<Given>(given)...);
    openers.tellMissing(name);
    return Answer();
}

#include "timing/windows/race/RaceFrame.h"
#include "results/Progress.h"
#include "timing/Warnings.h"
#include "ui/Window.h"

static Menu MakeMenu(DeviceLink::Window window)
{
    MenuItem tools = Popup("&Outils",
        Entry("Lancement de la Calculatrice", Command::Calculator),
        Entry("Plein &Ecran", Command::FullScreen));
    if (window == DeviceLink::LongDistance) tools.items.push_back(Entry("Boutons", Command::Buttons));
    return {Popup("&Chronomètre", Entry("Connecter", Command::Connect), Entry("Déconnecter", Command::Disconnect)),
        Popup("&Tableau",
            Entry("&EnCourse", Command::BoardRace),
            Entry("&Redraw", Command::BoardRedraw),
            Entry("&HorsCourse", Command::BoardOffRace)),
        tools,
        WindowMenu(),
        Popup("&Sortie", Entry("&Sortie Chronométrage", Command::LeaveTiming))};
}

CellColours ColoursOf(LogKind kind)
{
    if (kind == LogKind::Connected) return {Qt::white, {0, 192, 0}};
    if (kind == LogKind::Error) return {{242, 242, 0}, {192, 0, 0}};
    return {};
}

// ---- Opening

RaceFrame::RaceFrame(MainFrame& main, std::shared_ptr<COrpaDoc> shared, DeviceLink::Window window)
    : TimingFrame(main, std::move(shared), MakeMenu(window), {window, 7072, "Connecté au serveur : "}),
      desk(document->base, clock)
{
    if (device && !device->SuitsWindow()) { // a run that it has timed can still be corrected here
        device.reset();
        isDeviceUnsuited = !IsDeviceElsewhere();
        whyNoDevice = "Ce chronomètre ne donne pas de temps à cette fenêtre : tapez-les.\nPour chronométrer avec lui, "
                      "rouvrez la manche en cochant « Chronométrage Base de Temps ».";
    }
    setWindowTitle(BuildTitle(desk.GetBase(), desk.run));
    ranking.caption.SetText("Classement – " + windowTitle()); // a maximised frame shows no title
    connect(&desk, &RaceDesk::FrameToSend, &peers, &CSocketTrameInfo::SendFrame);
    connect(&desk, &RaceDesk::Failed, this, &RaceFrame::ShowFailure, Qt::QueuedConnection);
    OnCommand(
        this,
        Command::FullScreen,
        [this] { ToggleFullScreen(); },
        [this](QAction& item) { item.setChecked(fullScreen.has_value()); });
}

void RaceFrame::PlaceView(QWidget& inputView)
{
    view = &inputView;
    panes.addWidget(&ranking);
    panes.addWidget(view);
    KeepPaneSizes(panes, {{"FrameClassHaut", 1. / 3}, {"FrameClassBas", 2. / 3}});
}

void RaceFrame::Show(std::unique_ptr<RaceFrame> frame)
{
    if (!frame->Start()) return;
    RaceFrame& opened = *frame;
    opened.main.Open(frame.release());
    connect(&opened, &QMdiSubWindow::aboutToActivate, &opened.desk, &RaceDesk::FollowRegistration);
    opened.view->setFocus();
    opened.OnShown();
    opened.TellWarnings();
}

bool RaceFrame::Start()
{
    if (!desk.IsWhole()) {
        Tell(&main, DescribeNotOpened(desk.GetBase()), "Erreur", Icon::Error);
        return false;
    }
    if (device) {
        GetRules().deviceBrand = device->driver.GetMarque();
        GetRules().deviceModel = device->driver.GetModele();
    }
    if (device && MayTakeDevice() && !OpenDevice())
        Tell(&main,
            "Ouverture du port " + document->timing.port +
                " pour le chronomètre impossible.\nIl est peut être déjà ouvert par une autre application!!!\n\n"
                "Tapez les temps, ou branchez-le, puis choisissez « Chronomètre », « Connecter ».");
    SetUpBoards(desk.boards);
    desk.boards.boards = boards.get();
    desk.boards.OnList();
    ConnectPeers();
    return true;
}

void RaceFrame::TellWarnings()
{
    if (isDeviceUnsuited && HasBegun(desk.GetResults(), desk.run)) desk.Log("Pour chronométrer : « Base de Temps »");
    else if (isDeviceUnsuited) Tell(&main, whyNoDevice);
    desk.TellLateFinalists();
    const QStringList& warnings = desk.GetResults().warnings;
    if (!warnings.isEmpty()) Tell(&main, Abridged(warnings), "Attention", Icon::Warning);
}

// ---- While it is open

// An hour without a boat is nobody's time, and only the printer's strip would have it.
void RaceFrame::OnRecord(const TimingRecord& record, Stamp)
{
    const bool isLost = (record.code == TimingCode::Start || record.code == TimingCode::Finish) && record.bib < 1;
    if (isLost && !std::exchange(toldOfImpulses, true))
        ShowFailure("Le chronomètre envoie des heures de passage à « " + windowTitle() +
                        " »,\ndont la fenêtre ne les garde pas. "
                        "Pour chronométrer avec lui, fermez-la et rouvrez la manche en cochant « Chronométrage Base de "
                        "Temps ».",
            "Information Chrono");
    GetRules().OnTimingFrame(record);
}

void RaceFrame::OnNetworkFrames(const std::vector<CInfoTrameTCPIP>& frames)
{
    hearsOthers = true;
    GetRules().OnNetworkFrames(frames);
}

void RaceFrame::LogLink(const QString& line, bool works)
{
    desk.Log(line, works ? LogKind::Connected : LogKind::Error);
}

QString RaceFrame::GetPortStatusText(bool isOpen) const
{
    return isOpen ? "Port série connecté " : "Port série déconnecté ";
}

void RaceFrame::ToggleFullScreen()
{
    if (fullScreen) fullScreen.reset();
    else fullScreen.emplace(main);
    showNormal(); // only then does Qt see whether a menu bar takes the buttons of its title
    showMaximized();
}

void RaceFrame::keyPressEvent(QKeyEvent* event)
{
    if (fullScreen && event->key() == Qt::Key_Escape) ToggleFullScreen();
    else TimingFrame::keyPressEvent(event);
}

// ---- Closing

bool RaceFrame::AsksBeforeClosing() const { return desk.GetResults().warnings.isEmpty() || desk.GetNbWaiting() > 0; }

// A judge's terminal does not say of which run its penalties are: those that come late would count in the next one.
static QString DescribeMissingGates(const RaceDesk& desk)
{
    std::vector<int> bibs;
    for (int row = 0; row < desk.GetResults().GetNbRows(); ++row)
        if (desk.LacksGates(row) && desk.GetBib(row) < aboveAllBibs) bibs.push_back(desk.GetBib(row));
    std::ranges::sort(bibs);
    if (bibs.empty()) return {};
    return QString("Attention, il manque des pénalités %1 ").arg(bibs.size() > 1 ? "aux dossards" : "au dossard") +
           RangesOf(bibs) + ".";
}

QString RaceFrame::GetClosingWarning() const
{
    QStringList warnings{DescribeMissingGates(desk)};
    if (const int waiting = desk.GetNbWaiting(); waiting > 0)
        warnings
            << QString("Attention, %1 enregistrement(s) que la base de données refuse seront perdus.").arg(waiting);
    warnings.removeAll(QString());
    return warnings.join('\n');
}

void RaceFrame::closeEvent(QCloseEvent* event)
{
    TimingFrame::closeEvent(event);
    if (event->isAccepted()) fullScreen.reset();
}

RaceFrame::~RaceFrame()
{
    desk.boards.boards = nullptr;
    boards.reset(); // before their host
}

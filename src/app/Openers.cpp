#include "app/Openers.h"
#include "competition/windows/BrowseGrid.h"
#include "competition/windows/CompetitionGestion.h"
#include "competition/windows/CourseGestion.h"
#include "competition/windows/GrillePoints.h"
#include "competition/windows/InsriptionAutomatiqueListe.h"
#include "competition/windows/ListeCateg.h"
#include "core/Administration.h"
#include "core/Folders.h"
#include "core/Profile.h"
#include "data/AsStored.h"
#include "designer/preview/ReportPreviewGridDialog.h"
#include "devices/drivers/TimingDrivers.h"
#include "devices/link/SocketMoteur.h"
#include "devices/windows/ChronoParam.h"
#include "devices/windows/OpenBoards.h"
#include "devices/windows/PalmPilotEnvoi.h"
#include "devices/windows/TableauPm.h"
#include "editions/windows/CourseEdition.h"
#include "editions/windows/DialogParamEdition.h"
#include "editions/windows/EditionMenu.h"
#include "editions/windows/SettingsModule.h"
#include "exchange/PceFile.h"
#include "report/LinePrinter.h"
#include "script/modules/Modules.h"
#include "script/SqlReport.h"
#include "timing/windows/dialogs/ChoixManche.h"
#include "timing/windows/dialogs/ChoixPhase.h"
#include "timing/windows/dialogs/DialogRun.h"
#include "timing/windows/freestyle/ChildNotationFrame.h"
#include "timing/windows/online/ChronoOnLineChild.h"
#include "timing/windows/race/ChronoChild.h"
#include "timing/windows/race/ChronoLDChild.h"

// ---- What is to be timed or printed

static std::optional<bool> AskRun(QWidget* parent, CBase& base, bool withBoxes)
{
    CChoixManche dialog(base, withBoxes, parent);
    return dialog.exec() ? std::optional(dialog.IsOnLine()) : std::nullopt;
}

static bool AskPhase(QWidget* parent, CBase& base)
{
    CChoixPhase dialog(base, parent);
    if (!dialog.exec()) return false;
    base.currentRun = dialog.GetPhase();
    base.phaseLabel = dialog.GetLabel();
    return true;
}

static std::optional<int> AskFreestyleRun(QWidget* parent, int highest)
{
    CDialogRun dialog(highest, parent);
    return dialog.exec() ? std::optional(dialog.run.Value()) : std::nullopt;
}

static bool AskCategories(QWidget* parent, CSqlTableChrono& results, bool several)
{
    CListeCateg dialog(*results.base, results, several, parent);
    if (!dialog.exec()) return false;
    results.selection = dialog.selection;
    return true;
}

static bool AskTimingDevice(QWidget* parent, TimingPort& timing)
{
    CChronoParam dialog(timing, parent);
    if (!dialog.exec()) return false;
    timing = dialog.timing;
    return true;
}

// ---- Inside the main frame

static void ShowCompetitions(CMainFrame& main, int competition)
{
    const bool showsSample = profile().Number("BDD", "Evolution") == 2013 && !competition;
    const Frame* frame = main.ActiveFrame();
    if (showsSample && !(frame && main.FindView<CCourseGestion>(frame->document))) {
        main.OpenView<CCompetitionGestion>(CompetitionMenu(IsAdministrator()));
        return;
    }
    auto& view = main.OpenView<CCourseGestion>(CompetitionMenu(IsAdministrator()));
    if (competition) view.SelectCompetition(competition);
}

// Each window has a copy of its own.
static void ReloadReferenceTables(CMainFrame& main)
{
    if (theBase) theBase->LoadReferenceTables();
    for (QMdiSubWindow* window : main.area.subWindowList())
        if (auto* frame = dynamic_cast<Frame*>(window)) frame->document->base.LoadReferenceTables();
}

// A box would take the keyboard from the timekeeper.
static std::function<void(QString, QString)> LinePrinterOf(CMainFrame& main)
{
    auto* printer = new LinePrinter(&main);
    QObject::connect(printer, &LinePrinter::Failed, &main, [&main](const QString& reason) {
        main.ShowHint("Impression en ligne : " + reason);
    });
    return [printer](const QString& title, const QString& text) { printer->Print(title, text); };
}

void FillOpeners(CMainFrame& main)
{
    EnterLuaModule(SettingsModule());
    const auto onActiveDocument = [&main](auto open) {
        return [=, &main] {
            if (const Frame* frame = main.ActiveFrame()) open(main, frame->document);
        };
    };
    const auto base = [&main]() -> CBase& {
        return main.ActiveFrame() ? main.ActiveFrame()->document->base : *theBase;
    };
    const auto ask = [&main](const QString& text, const QString& caption) { return Ask(&main, text, caption); };

    // The compiler wants every member named here. The last two work on the program's own base: that of a window would go
    // if the window closed during a wait.
    openers = {
        .competitions = [&main](int competition) { ShowCompetitions(main, competition); },
        .slalomTiming = onActiveDocument(RaceFrame::Open<CChronoChild>),
        .onLineTiming = onActiveDocument(CChronoOnLineChild::Open),
        .longDistanceTiming = onActiveDocument(RaceFrame::Open<CChronoLDChild>),
        .notation = onActiveDocument(CChildNotationFrame::Open),

        .referenceTable =
            [=, &main](QWidget* parent, const QString& key, const QString& title) {
                CBrowseGrid(base(), parent, key, title).exec();
                ReloadReferenceTables(main);
            },
        .challengePoints = [=](QWidget* parent) { CGrillePoints(base(), parent).exec(); },
        .timingDevice = AskTimingDevice,
        .displayBoard = [](QWidget* parent) { CTableauPm{parent}.exec(); },
        .reportSettings = [](QWidget* parent) { CDialogParamEdition{parent}.exec(); },
        .registration = [](QWidget* parent, CBase& race) { CDialogInsriptionAutomatiqueListe(race, parent).exec(); },
        .categories = AskCategories,
        .editions = [](QWidget* parent,
                        const CBase& race,
                        const QString& report) { CCourseEdition(AsStored(race), report, parent).exec(); },
        .judgeSheets = [](QWidget* parent,
                           const CBase& race,
                           const QString& boat) { CCourseEdition::PrintSheetOf(AsStored(race), boat, parent); },
        .editionMenu = CEditionMenu::Open,
        .script = RunScript,
        .handhelds =
            [](QWidget* parent, const CSqlTableChrono& results, const QString& report) {
                CPalmPilotEnvoi(results, results.nbBoats > 1, report, parent).exec();
            },

        .runPrompt = AskRun,
        .phasePrompt = AskPhase,
        .freestyleRunPrompt = AskFreestyleRun,

        .printLine = LinePrinterOf(main),
        .runTemplate = RunTemplate,
        .boards = OpenBoards,
        .frameServer = StartFrameServer,
        .timingDrivers = DescribeTimingDrivers,
        .appendPreviewMenu = AppendPreviewMenu,

        .downloadBase =
            [=, &main](QWidget*) {
                CPceFile(*theBase).DownloadFederationBase(ask);
                ReloadReferenceTables(main);
            },
        .updateProgram =
            [=](QWidget* owner) { return CPceFile(*theBase).CheckSoftwareUpdate(ask, ProgramFolder(), owner); },
    };
}

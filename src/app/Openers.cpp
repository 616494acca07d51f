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

static void FillPrompts()
{
    openers.runPrompt = [](QWidget* parent, CBase& base, bool withBoxes) {
        CChoixManche dialog(base, withBoxes, parent);
        return dialog.exec() ? std::optional(dialog.IsOnLine()) : std::nullopt;
    };
    openers.phasePrompt = [](QWidget* parent, CBase& base) {
        CChoixPhase dialog(base, parent);
        if (!dialog.exec()) return false;
        base.currentRun = dialog.GetPhase();
        base.phaseLabel = dialog.GetLabel();
        return true;
    };
    openers.freestyleRunPrompt = [](QWidget* parent, int highest) {
        CDialogRun dialog(highest, parent);
        return dialog.exec() ? std::optional(dialog.run.Value()) : std::nullopt;
    };
}

static void FillReports()
{
    openers.editions = [](QWidget* parent, CBase& base, const QString& report) {
        CCourseEdition(base, report, parent).exec();
    };
    openers.editionMenu = CEditionMenu::Open;
    openers.reportSettings = [](QWidget* parent) { CDialogParamEdition{parent}.exec(); };
    openers.judgeSheets = [](QWidget* parent, CBase& base, const QString& boat) {
        CCourseEdition::PrintSheetOf(base, boat, parent);
    };
}

static void FillScripts()
{
    EnterLuaModule(SettingsModule());
    openers.script = RunScript;
    openers.runTemplate = RunTemplate;
}

// A box would take the keyboard from the timekeeper.
static void FillPrintLine(CMainFrame& main)
{
    auto* printer = new LinePrinter(&main);
    QObject::connect(printer, &LinePrinter::Failed, &main, [&main](const QString& reason) {
        main.ShowHint("Impression en ligne : " + reason);
    });
    openers.printLine = [printer](const QString& title, const QString& text) { printer->Print(title, text); };
}

// Each window has a copy of its own.
static void ReloadReferenceTables(CMainFrame& main)
{
    if (theBase) theBase->LoadReferenceTables();
    for (QMdiSubWindow* window : main.area.subWindowList())
        if (auto* frame = dynamic_cast<Frame*>(window)) frame->document->base.LoadReferenceTables();
}

// They work on the program's own base: that of a window would go if the window closed during a wait.
static void FillDownloads(CMainFrame& main)
{
    const auto ask = [&main](const QString& text, const QString& caption) { return Ask(&main, text, caption); };
    openers.downloadBase = [=, &main](QWidget*) {
        CPceFile(*theBase).DownloadFederationBase(ask);
        ReloadReferenceTables(main);
    };
    openers.updateProgram = [=](QWidget* owner) {
        return CPceFile(*theBase).CheckSoftwareUpdate(ask, ProgramFolder(), owner);
    };
}

void FillOpeners(CMainFrame& main)
{
    openers.competitions = [&main](int competition) {
        const bool showsSample = profile().Number("BDD", "Evolution") == 2013 && !competition;
        const Frame* frame = main.ActiveFrame();
        if (showsSample && !(frame && main.FindView<CCourseGestion>(frame->document))) {
            main.OpenView<CCompetitionGestion>(CompetitionMenu(IsAdministrator()));
            return;
        }
        auto& view = main.OpenView<CCourseGestion>(CompetitionMenu(IsAdministrator()));
        if (competition) view.SelectCompetition(competition);
    };
    const auto base = [&main]() -> CBase& {
        return main.ActiveFrame() ? main.ActiveFrame()->document->base : *theBase;
    };
    openers.referenceTable = [=, &main](QWidget* parent, const QString& key, const QString& title) {
        CBrowseGrid(base(), parent, key, title).exec();
        ReloadReferenceTables(main);
    };
    openers.challengePoints = [=](QWidget* parent) { CGrillePoints(base(), parent).exec(); };
    openers.registration = [](QWidget* parent, CBase& competition) {
        CDialogInsriptionAutomatiqueListe(competition, parent).exec();
    };
    openers.categories = [](QWidget* parent, CSqlTableChrono& results, bool several) {
        CListeCateg dialog(*results.base, results, several, parent);
        if (!dialog.exec()) return false;
        results.selection = dialog.selection;
        return true;
    };
    openers.timingDevice = [](QWidget* parent, TimingPort& timing) {
        CChronoParam dialog(timing, parent);
        if (!dialog.exec()) return false;
        timing = dialog.timing;
        return true;
    };
    openers.displayBoard = [](QWidget* parent) { CTableauPm{parent}.exec(); };
    openers.boards = OpenBoards;
    openers.handhelds = [](QWidget* parent, const CSqlTableChrono& results, const QString& report) {
        CPalmPilotEnvoi(results, results.nbBoats > 1, report, parent).exec();
    };
    FillPrompts();
    FillReports();
    FillScripts();
    openers.appendPreviewMenu = AppendPreviewMenu;
    FillPrintLine(main);
    FillDownloads(main);
    openers.timingDrivers = DescribeTimingDrivers;
    openers.frameServer = StartFrameServer;
    const auto onActiveDocument = [&main](auto open) {
        return [=, &main] {
            if (const Frame* frame = main.ActiveFrame()) open(main, frame->document);
        };
    };
    openers.onLineTiming = onActiveDocument(CChronoOnLineChild::Open);
    openers.notation = onActiveDocument(CChildNotationFrame::Open);
    openers.slalomTiming = onActiveDocument(RaceFrame::Open<CChronoChild>);
    openers.longDistanceTiming = onActiveDocument(RaceFrame::Open<CChronoLDChild>);
}

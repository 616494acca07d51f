#pragma once
#include "grid/GridCtrlTable.h"
#include "ui/Splitter.h"
#include "ui/Window.h"
class CBase;
class COrpaDoc;

/// The competitions of the database, from which all that an organiser does begins: to create, register, time, print,
/// exchange and duplicate them. The commands act on the row that was selected last.
class CCourseGestion : public CResizingView {
public:
    explicit CCourseGestion(COrpaDoc& document);
    ~CCourseGestion() override;                  // keeps the columns
    void SelectCompetition(int competition);     // the list takes it when it lacks it
    void RefreshList(bool keepsSelected = true); // from the database: what the tree names
    bool SelectCurrent(); // makes the competition of the current row that of the database object; false: there is none
    int timed = -1;       // the competition whose run was closed last; -1: something was exported since

private:
    void BuildTree();
    void BuildList();
    void PlaceControls();
    void AddCommands();
    int OnGridNotice(GridDispInfo& notice);
    void ShowGridMenu();
    int FindRow(int competition) const;
    void ShowRowOf(int competition);
    void KeepAsLastUsed(int competition); // for the next start
    void UpdateButtons();

    std::vector<int> GetSelectedCompetitions() const;
    bool Confirm(const QString& one, const QString& several, const QString& more = {}); // about the selected ones
    bool Edit();             // the one of the database object, in its dialog
    void ShowCopy(int copy); // -1: there is none
    QString AskExportFile(const QString& extension);
    void SaveSeveral(const std::vector<int>& selected);

    void Create();
    void EditParameters();
    bool IsBeingTimed(const std::vector<int>& selected) const;
    void AskToReopen(const QString& what, const QString& why, const QString& caption);
    void Delete();
    void Register();
    void AssignBibs();
    void MakeFinal();
    void OpenResults();
    void OpenTiming();
    void ChooseEdition();
    void ShowEditions();
    void Import();
    void Export();
    void Duplicate();
    void RefreshRegistrations();

    CBase& base;
    CSqlTable& competitions;
    QTimer outage; // until the list can be read
    QTreeWidget tree;
    CxSplitterWnd splitter;
    CGridCtrlTable grid;
    CKeyButton create{"Création (@F2@)"}, parameters{"Paramètres (@F3@)"}, remove{"Suppression (@F4@)"},
        boats{"Concurrent (@F5@)"}, bibs{"Dossard (@F6@)"}, finalRace{"Dupli. Qualif. (@F7@)"},
        results{"Résultat (@F8@)"}, editions{"Edition - Script (@F9@)"}, importFile{"Import (@F10@)"},
        exportFile{"Export (@F11@)"}, duplicate{"Dupli./Fusion  (@F12@)"}, leave{"Sortie (@Esc@)"};
};

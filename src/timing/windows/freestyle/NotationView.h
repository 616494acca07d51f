#pragma once
#include "timing/windows/freestyle/GridCtrlNotation.h"
#include "ui/Banner.h"
#include "ui/Window.h"

/// Where a freestyle is judged: a tab for each level, its boats with their notes, and the commands.
class CNotationView : public CResizingView {
public:
    explicit CNotationView(const CBase& competition);

    int GetCompetition() const { return judging.base.GetIdEvenement(); }
    void Start();        // once it is shown: a competition without levels is asked for its settings
    void Reload();       // boats may have been registered meanwhile
    bool FollowOthers(); // what they have stored since; false when the database does not answer
    void FinishEdit() { grid.StopInPlaceEdit(); }
    bool OnKey(const QKeyEvent& key) override;

private:
    void AddCommand(const char* key, CKeyButton& button, void (CNotationView::*run)());
    void ShowBoats();
    void ShowTabs();
    void ShowCursorBoat();
    void ShowLevel(int tab);
    void RenameTab(QPoint position);

    void EditSettings();
    void FindBib();
    bool GoToBib(int number);
    void ChooseCategory();
    void ToggleAbsent();
    void Recompute();
    void OpenEditions();

    Judging judging;
    NotationTable& boats = judging.GetBoats();
    CWndBanner title{{}, 16}, cursorBoat{{}, 20};
    QTabBar tabs;
    CGridCtrlNotation grid{judging};
    QLabel hint;
    CKeyButton settings{"Paramètres (@F2@)"}, bib{"Dossard (@F3@)"}, category{"Catég. (@F4@)"}, absent{"Absent (@F6@)"},
        recompute{"Recalcul des classements (@F7@)"}, editions{"Editions (@F10@)"};
};

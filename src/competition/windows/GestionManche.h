#pragma once
#include "competition/StartSettings.h"
#include "grid/GridCtrlTable.h"
#include "ui/Window.h"

/// The page of one run: when its categories start, and in which order their boats do.
class CDialogGestionMancheDetail : public CResizingView {
public:
    explicit CDialogGestionMancheDetail(Form& dialog);
    void Show(RunStarts* shown, bool isFirst);
    void FinishEdit() { grid.StopInPlaceEdit(); }
    bool OnKey(const QKeyEvent& key) override { return CResizingView::OnKey(key) || dialog.OnKey(key); }

private:
    int OnGridNotice(GridDispInfo& notice);
    void TakeTyped(int row, const QString& column, const QString& former);
    void ShowGridMenu(int row, const QString& column);
    void AskToRecalculate();

    Form& dialog;
    RunStarts* run = nullptr;
    CGridCtrlTable grid;
    Choice order{"Idem Manche 1", "Ordre Inverse Résultat Manche 1", "Autre"};
    QCheckBox closesGaps{"Combler les Heures de départ liées aux dossards non attributés"};
};

/// Sets the start times of the current race, run by run.
class CDialogGestionManche : public CResizingDialog {
public:
    CDialogGestionManche(CBase& base, QWidget* parent);
    void reject() override; // offers to save what was changed

private:
    void ShowRun(int index);
    void ShowRuns(const std::vector<RunStarts>& now);
    bool FollowOthers();
    bool Save();
    QStringList GetSettings() const;

    CBase& base;
    std::vector<RunStarts> runs;
    QStringList saved, stored; // the settings that it showed then, and the starts that were read
    QTabBar tabs;
    CDialogGestionMancheDetail page{*this};
    QCheckBox reversed{"Ordre Inverse des classements du tour précédent "};
    CKeyButton save{"Enregistre (@F2@)"}, leave{"&Sortie (@Esc@)"};
};

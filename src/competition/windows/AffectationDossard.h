#pragma once
#include "competition/BibList.h"
#include "grid/GridCtrlTable.h"
#include "ui/Banner.h"
#include "ui/Window.h"

/// The bibs of the registered boats: typed, shifted, drawn, filtered, stored.
class CAffectationDossard : public CResizingDialog {
public:
    CAffectationDossard(CBase& base, QWidget* parent);
    ~CAffectationDossard() override; // keeps the columns
    void reject() override;          // if it may go on

private:
    void AddCommands();
    void BuildGrid();
    int OnGridNotice(GridDispInfo& notice);
    void ShowGridMenu();

    void KeepPlace(const std::function<void()>& command); // that may take boats away, sort or hide them
    void Follow();
    bool MayGoOn();   // to what follows the bibs: not while two boats wear the same; asks for typed ones
    bool SaveTyped(); // once the user has said who wore them before; false: not saved
    bool SaveFirst(); // before other bibs are changed; false: some are left unsaved
    void StoreDraw();
    void ShowState();                         // in the banner
    bool TellDuplicates(const BibList& bibs); // and shows them; false: there are none
    void ShowBoats(const QStringList& codes);
    void ShowFiltered(const QString& condition, bool narrows);
    bool AgreesForHidden(int first, int last, const QString& what); // "perdront ...": boats that wear these bibs
    bool AgreesToDraw(const QString& phases);
    bool AgreesInRace(const QString& what); // the times of boats on the water go by their bibs

    void Save();
    void Shift(int by);
    void Clear();
    void DrawAll();
    void DrawOthers(); // the boats without bib
    void Filter();
    void SetStarts();
    void Print();

    CBase& base;
    BibList list;
    CWndBanner state{{}, 13};
    CGridCtrlTable grid;
    CKeyButton automatic{"Automatique (@F4@)"}, starts{"Heure départ (@F5@)"}, filterButton{"Filtrage (@F6@)"},
        draw{"Tirage (@F7@)"}, save{"Enregistre (@F2@)"}, up{"Déc + (@F9@)"}, down{"Déc - (@F10@)"},
        print{"Edition (@F11@)"}, clear{"Supp Dos. (@F12@)"}, leave{"Sortie (@Esc@)"};
};

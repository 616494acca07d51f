#pragma once
#include "data/Base.h"
#include "grid/GridCtrlTable.h"
#include "ui/Banner.h"
#include "ui/Window.h"

/// The bibs of the registered boats: typed, shifted, drawn, filtered, stored.
class CAffectationDossard : public CResizingDialog {
public:
    CAffectationDossard(CBase& base, QWidget* parent);
    ~CAffectationDossard() override; // keeps the columns
    void reject() override;          // stays while two boats wear the same bib; asks for typed bibs

private:
    void AddCommands();
    void LoadBoats();
    void BuildGrid();
    int OnGridNotice(GridDispInfo& notice);
    void ShowGridMenu();

    CSqlTable& Shown() { return filtered ? *filtered : boats; }
    std::vector<CSqlTable*> GetTables();
    void StoreShown(const CSqlTable& before); // what a draw made of them; else they are as before
    bool OfferToSave();                       // typed bibs; false: they could not be
    void ShowState();                         // in the banner
    bool TellDuplicates();
    bool AgreesToDraw();

    void Save();
    void Shift(int by);
    void Clear();
    void DrawAll();
    void DrawOthers(); // the boats without bib
    void Filter();
    void SetStarts();
    void Print();

    CBase& base;
    CSqlTable boats; // all, of the competition
    std::unique_ptr<CSqlTable> filtered;
    QString filter;
    bool hasTyped = false; // bibs that are not saved yet
    CWndBanner state{{}, 12};
    CGridCtrlTable grid;
    CKeyButton automatic{"Automatique (@F4@)"}, starts{"Heure départ (@F5@)"}, filterButton{"Filtrage (@F6@)"},
        draw{"Tirage (@F7@)"}, save{"Enregistre (@F2@)"}, up{"Déc + (@F9@)"}, down{"Déc - (@F10@)"},
        print{"Edition (@F11@)"}, clear{"Supp Dos. (@F12@)"}, leave{"Sortie (@Esc@)"};
};

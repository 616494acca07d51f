#pragma once
#include "timing/windows/race/DialogSaisie1Resultat.h"
#include "timing/windows/race/RaceFrame.h"
#include "timing/windows/race/ToolBarDirectPena.h"
#include "timing/windows/race/ToolChrono.h"
#include "views/race/ClassView.h"

/// The window of slalom timing: the ranking, the input view, and the tool windows that float above them.
///
///     RaceFrame::Open<CChronoChild>(main, document);
class CChronoChild : public RaceFrame {
public:
    CChronoChild(MainFrame& main, std::shared_ptr<COrpaDoc> document);
    ~CChronoChild() override;

private:
    RaceRules& GetRules() override { return rules; }
    void OnShown() override;
    QString GetClosingWarning() const override;
    void resizeEvent(QResizeEvent* event) override;

    bool AreTimesTyped() const;
    bool MayHearTerminals();
    void ToggleTimingBar();
    void ToggleManualEntry();
    void ShowBar(FloatingBar& bar, int roomAtRight);
    void MakeRoomForBars();
    void Export();

    SlalomRules rules{desk};
    CClassView input{desk,
        rules,
        ranking,
        {[this] { ToggleManualEntry(); },
            [this] { ToggleTimingBar(); },
            [this] { Export(); },
            [this] { return AreTimesTyped(); }}};
    CToolChrono timingBar{this};
    std::optional<CToolBarDirectPena> terminalBar;
    std::optional<CDialogSaisie1Resultat> manualEntry;
};

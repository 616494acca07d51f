#pragma once
#include "grid/ComboTable.h"
#include "timing/windows/online/GridTableHeureChrono.h"
#include "ui/Banner.h"

/// One channel of on-line timing: its light, bounce delay and title, the bib that its next impulse gets, its sequences,
/// and how many impulses wait.
class ChannelPane : public QWidget {
public:
    ChannelPane(RunTiming& timing, Channel channel, bool hasDevice);
    void AddBesideBib(QWidget& control) { bibRow->addWidget(&control); }
    void Load(const QString& section);
    void Refresh();
    void GoToBib();

    CGridTableHeureChrono grid;

protected:
    bool eventFilter(QObject* control, QEvent* event) override;

private:
    void SetUpLight(); // and its delay
    void SetUpBib();   // and the texts around it
    void PlaceControls();
    bool TypeBesideBox(QKeyEvent& key);
    void OnTyped();
    void JoinSlowDigits();
    void ConfirmBib();
    void EndTyping();
    void SelectBib();
    void ShowLight();
    void ShowBib();
    void ShowWaiting();
    const CSqlTable& GetExpected() const; // whom its box proposes

    RunTiming& timing;
    const Channel channel;
    QToolButton light;
    QSpinBox delay;
    CWndBanner title{{}, 22};
    std::unique_ptr<CSqlTable> listed; // a copy: an open list stays as it is, whoever passes
    CComboTable listedBib;             // of a start or a finish
    QLineEdit interBib;
    QLineEdit& bib; // the text of the one or the other
    CLabel help, waiting;
    QHBoxLayout* bibRow = nullptr;
    std::optional<Light> shownLight;
    QTimer rest;     // after the last digit of a bib
    QString typed{}; // what was typed into the box and still stands there
    QElapsedTimer sinceTyped;
    bool awaitsNext = false; // a boat that has passed waits for a bib of which no digit was typed yet
};

#pragma once
#include "grid/ComboTable.h"
#include "timing/race/ManualTime.h"
#include "timing/race/SlalomRules.h"
#include "ui/Window.h"

/// Where the result of one boat after the other is typed as it stands on a sheet: bib, time, and the sum of its
/// penalties. It is not modal, and stays open after each.
class CDialogSaisie1Resultat : public CResizingDialog {
public:
    CDialogSaisie1Resultat(RaceDesk& desk, SlalomRules& rules, std::function<bool()> areTimesTyped, QWidget* parent);
    ~CDialogSaisie1Resultat() override;
    void Open(int row);          // of the results; -1: none
    void accept() override;      // stores
    QString GetUnstored() const; // what was typed and not stored, as it is told

private:
    void PlaceControls();
    bool eventFilter(QObject* control, QEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    bool TakeEarlyKey(QWindow& owner, QEvent& event);

    bool FollowBib();  // true when it names another boat than the fields were about
    void DropFields(); // the log tells what was typed into them in vain
    void ShowBoat(int row);
    void ShowChanges();
    void ShowTime(const ManualTime& time);
    ManualTime GetTime() const { return {minutes.text(), seconds.text(), hundredths.text()}; }
    bool HasNewTime() const;
    bool HasTyped() const { return HasNewTime() || total.text() != storedTotal; }
    void SetStatus(int status);
    bool CheckTotal();
    void GoOn();
    bool GoToNextPart(); // false: it is whole
    bool IsConfirmed(int number, int time);
    bool IsTotalConfirmed(int number, int sum);
    void GoToNextBoat();

    RaceDesk& desk;
    SlalomRules& rules;
    const std::function<bool()> areTimesTyped; // else they come by themselves
    const std::unique_ptr<CSqlTable> boats;    // the bib and name of each row of the results

    int boat = -1; // whose result the fields hold, and what was stored of it when they were filled
    int storedTime = ChronoNone;
    QString storedTotal;
    bool isJustNamed = false; // by an Enter behind its bib

    QLineEdit* typedBib = nullptr; // the field of the next, which tells of events until it is gone
    CComboTable bib;
    QLabel name, detail;
    ShortEdit minutes;
    NumberEdit seconds{2}, hundredths{2}, total{4};
    std::array<CKeyButton, std::size(statusKeys)> statuses;
    QCheckBox goesOn{"&Incrément auto"};
};

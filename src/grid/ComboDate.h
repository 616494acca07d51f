#pragma once
#include "core/Clock.h"
#include "grid/DateText.h"
#include "grid/TypingCombo.h"
#include "grid/WndCalend.h"

/// Takes a date as people type it (DateText.h), or from the calendar that drops down. A text that is no date gives way to
/// the previous one.
class CComboDate : public TypingCombo {
    Q_OBJECT
public:
    explicit CComboDate(QWidget* parent = nullptr, DateOrder order = DateOrder::DMY4, Clock clock = SystemClock);
    void SetText(const QString& text) override;
    std::optional<DateTime> GetDate(); // none: the box is empty
    void SetDate(const DateTime& newDate);
    bool calendarEnabled = true;
    bool emptyIsToday = true; // when the focus leaves it; else it may stay empty
    void showPopup() override;

protected:
    void Complete() override;
    QSize Prepare() override;
    bool OnDropDownKey(int key) override;

private:
    DateTime Today() const;
    std::optional<DateTime> Read(const QString& text) const;

    const DateOrder order;
    const Clock clock;
    std::optional<DateTime> date;
    CWndCalend* const calendar;
};

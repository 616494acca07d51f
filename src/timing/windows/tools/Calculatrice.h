#pragma once
#include "timing/tools/TimeSum.h"
#include "ui/Window.h"

/// Works out a start, a finish or a time from the two others. It is not modal: its window shows and hides it.
class CCalculatrice : public CResizingDialog {
public:
    static constexpr const char* thousandths = "%2hh%2m:%2s.%3f";
    CCalculatrice(QString format, QWidget* parent); // of all three, see data/values/Chrono.h

private:
    bool OnKey(const QKeyEvent& key) override;
    void Recompute();

    const QString format;
    QButtonGroup unknown;
    std::array<QRadioButton, 3> choices; // both by TimeSum::Term
    std::array<QLineEdit, 3> edits;
};

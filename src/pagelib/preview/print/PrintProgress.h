#pragma once
#include "pagelib/preview/print/PrintPlan.h"
#include <QElapsedTimer>
#include <QPointer>
#include <QWidget>

namespace tyx {

/// Shows how far a job is, lets the user cancel it, and keeps the program's windows alive, while its owner takes no input.
class PrintProgress {
public:
    PrintProgress(const DocData& document, const PrintPlan& plan, const QString& jobName, QWidget* owner, bool hidden);
    PrintProgress(const PrintProgress&) = delete;
    ~PrintProgress();

    void Show(std::size_t side);
    bool GoesOn(); // handles events now and then
    bool GoesOnAfterAllEvents();

private:
    class Dialog;

    const DocData& document;
    const PrintPlan& plan;
    QPointer<Dialog> dialog;
    QPointer<QWidget> disabledOwner, focus; // which it loses by that
    QElapsedTimer sinceEvents;
    bool cancelled = false;
};

}

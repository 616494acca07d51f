#pragma once
#include "timing/impulses/Sequence.h"
#include "ui/Window.h"

/// Which boats share the impulse of a sequence: so many from a first bib on or, with a caption, a range of bibs.
class CDupliSequenceParam : public CResizingDialog {
public:
    CDupliSequenceParam(const SequenceReference& proposed, QWidget* parent, const QString& massCaption = {});
    void accept() override;

    SequenceReference reference; // with the number that was typed
    NumberEdit firstBib, count, lastBib;

private:
    NumberEdit number;
};

/// The time of a mass start, and the one that it is to have.
class CModifHeureMasse : public CResizingDialog {
public:
    CModifHeureMasse(const QString& time, QWidget* parent);
    void accept() override;

    QLineEdit oldTime, newTime;
};

#pragma once
#include "timing/RunTiming.h"
#include <QRegularExpression>
#include <QValidator>

/// Lets only what can be a bib into its box. A blank parts the bibs of a list, and means nothing elsewhere.
class BibValidator : public QValidator {
public:
    BibValidator(const RunTiming& timing, Channel channel, QObject* parent)
        : QValidator(parent), timing(timing), channel(channel)
    {}

    State validate(QString& text, int& cursor) const override
    {
        static const QRegularExpression blankAfterBib("(?<=\\w)\\s"), blank("\\s");
        const qsizetype before = text.size();
        text = text.toUpper();
        if (timing.GetModes().HoldsList(channel)) text.replace(blankAfterBib, ",");
        text.remove(blank);
        cursor = std::max(cursor - int(before - text.size()), 0);
        return timing.CanBeBib(channel, text) ? Acceptable : Invalid;
    }

private:
    const RunTiming& timing;
    const Channel channel;
};

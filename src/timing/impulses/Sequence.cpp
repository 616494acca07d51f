#include "timing/impulses/Sequence.h"
#include "core/Number.h"
#include "core/Text.h"
#include "data/values/Chrono.h"
#include "timing/impulses/Limits.h"
#include "timing/impulses/NetTime.h"
#include <QRegularExpression>

QString NormalBib(const QString& text)
{
    constexpr int columnWidth = 8;
    QString bib = text;
    bib = bib.removeIf([](QChar c) { return !c.isPrint(); }).trimmed();
    while (bib.size() > 1 && bib.startsWith('0') && IsNumber(bib)) bib.remove(0, 1);
    return bib.left(columnWidth).trimmed();
}

bool IsOuvreur(const QString& bib) { return LeadingInt(bib) < 1; }

// A server, and the reading of a file, make an empty text of the blank.
QChar ProvenanceOf(const QString& text) { return text.isEmpty() || !text[0].isPrint() ? Provenance::Device : text[0]; }

Sequence Sequence::MakeTwin() const
{
    Sequence other = *this;
    other.channel = Timed();
    other.seq = FirstSeq();
    other.takenFrom = 0;
    other.twin.reset();
    return other;
}

// Somebody at the start may press it for a gun that was heard some seconds before.
static int GetLatest(const Sequence& key, const Sequence& heard)
{
    const bool wasSeen = heard.seq < key.seq;
    return wasSeen && key.Timed() != Channel::Start ? keyBehind : keyLate;
}

bool AreOnePassage(const Sequence& one, const Sequence& other)
{
    if (!one.IsByHand()) return other.IsByHand() && AreOnePassage(other, one);
    const bool isOfDevice = other.provenance == Provenance::Device || other.provenance == Provenance::Peer;
    const int lag = TimeBetween(other.time, one.time);
    return isOfDevice && !one.HasTypedHour() && one.time > 0 && other.time > 0 && lag >= -keyEarly &&
           lag <= GetLatest(one, other);
}

int ParseHour(const QString& text)
{
    static const QRegularExpression wholeMinutes(R"(^\d+[h:]\d+$)"), dotted(R"(^(\d+)\.(\d+)\.(\d+(\.\d+)?)$)"),
        spaced(R"(^[\d ]+$)"), oneDigitHour(R"(^(\d{3}|\d{5}|[3-9]\d{6})$)"), // "1002409" is 10h02:40.9
        overSixty(R"(^\d\d([6-9]|\d\d[6-9]))");
    QString time = text.simplified();
    if (IsNumber(time) && time.size() < 3) return ChronoNone; // it is a bib
    if (time.contains(spaced)) time.replace(' ', '.');
    time.replace(dotted, "\\1h\\2:\\3");
    if (IsNumber(time)) { // from the hour on, as start times are typed
        if (time.contains(oneDigitHour)) time.prepend('0');
        time = time.leftJustified(9, '0');
        if (time.contains(overSixty)) return ChronoNone;
    }
    const int hour = ParseChrono(time.contains(wholeMinutes) ? time + ":00" : time, sequenceTimeFormat);
    return hour < millisecondsPerDay ? hour : ChronoNone;
}

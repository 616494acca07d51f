#include "timing/impulses/Sequence.h"
#include "core/Number.h"
#include "core/Text.h"
#include "data/values/Chrono.h"
#include "data/values/StatusText.h"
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
    static const QRegularExpression separator(R"( ?(?:mi?n|''|[hms:.,'"]) ?| )"),
        noHour(R"(^(\d\d?$|\d+ ?[ms'"]))"),           // but a bib, or "12'35"
        oneDigit(R"(^(\d|\d{3}|\d{5}|[3-9]\d{6})$)"), // "1002409" is 10h02:40.9
        overSixty(R"(^\d\d([6-9]|\d\d[6-9]))");
    const QString typed = text.simplified().toLower();
    if (typed.isEmpty() || typed.contains(noHour) || HasStrayMark(typed)) return ChronoNone;
    if (typed[0].isLetter()) return std::min(ParseChrono(typed, {}), 0); // a status

    QStringList parts = typed.split(separator);
    if (parts.last().isEmpty()) parts.removeLast(); // "10h"
    QString digits;                                 // from the hour on, as start times are typed
    for (const QString& part : parts) {
        if (!IsNumber(part)) return ChronoNone;
        const bool isFraction = digits.size() >= 6;
        digits += isFraction ? part.left(3) : part.contains(oneDigit) ? '0' + part : part;
    }
    digits = digits.leftJustified(9, '0');
    const int hour = digits.contains(overSixty) ? ChronoNone : ParseChrono(digits, sequenceTimeFormat);
    return hour < millisecondsPerDay ? hour : ChronoNone;
}

#pragma once
#include "timing/impulses/Channel.h"
#include <QString>

/// Where an impulse came from.
namespace Provenance {
constexpr QChar Device = u' ', Manual = u'M', Theoretical = u'T', Duplicate = u'D', Peer = u'r', PeerManual = u'm';
}

/// Each impulse begins a group of so many numbers; its duplicates take those that follow its own.
inline constexpr int seqStep = 1000;

/// One stored impulse: a row of Resultat_Chrono.
struct Sequence {
    Channel channel = Channel::Start;
    int time = 0; // of day, in milliseconds; or a status
    QChar provenance = Provenance::Device;
    QString bib{};    // digits, perhaps with the letter of a relay's member; or the code of an opener
    int reserve = -1; // the `extra` of its record
    int seq = -1;     // none yet
    int run = 0;
    QString formerBib{};     // or "V" for a finish that was validated
    int takenFrom = 0;       // the Seq of the row that had its bib, and has it back when this one gives it up
    int sent = 0;            // the hour that the device sent, when a person has moved it since, or has typed it
    int noted = 0;           // when its key was pressed, if a status or a typed hour stands in place of that
    bool isProposed = false; // its bib, by a box: no person has typed it

    // With lanes, an intermediate row is a start or a finish. The database also holds it as that, under the number before.
    std::optional<Channel> twin{};
    Channel Timed() const { return twin.value_or(channel); }
    Sequence MakeTwin() const;
    int FirstSeq() const { return twin ? seq - 1 : seq; }
    void Renumber(int firstSeq) { seq = twin ? firstSeq + 1 : firstSeq; }

    int Number() const { return seq / seqStep; }                                    // as the operator sees it
    int Hour() const { return time > 0 ? time : noted; }                            // 0: not known
    int Pressed() const { return noted > 0 ? noted : time; }                        // the hour of its key
    bool HasReserve() const { return reserve >= 0 || IsInter(channel); }            // an intermediate row stores its -1
    bool CanEditTime() const { return provenance != Provenance::Device; }           // what the device measured stays
    int SentTime() const { return provenance == Provenance::Device ? time : sent; } // 0: no device sent it
    bool IsByHand() const { return provenance == Provenance::Manual || provenance == Provenance::PeerManual; }
    bool HasTypedHour() const { return IsByHand() && time > 0 && (noted > 0 || sent > 0); }
    bool IsOfPeer() const { return provenance == Provenance::Peer || provenance == Provenance::PeerManual; }
    bool operator==(const Sequence&) const = default;
};

/// A key that was pressed for a boat which the device has heard too.
bool AreOnePassage(const Sequence& one, const Sequence& other);

/// The sequence on which a dialog opens. The operator may name another group there, by its number.
struct SequenceReference {
    enum class Purpose { Duplication, MassChange, TheoreticalStarts };
    int seq, number;
    QString time{};
    int firstBib = 1; // of the boats that go next
};

inline constexpr const char* sequenceTimeFormat = "%2hh%2m:%2s.%3f";

/// What the operator types for a time of day, or a status. Behind the minutes come the seconds, whatever stands between
/// them: "101530", "10h15.30" and "10h15'30''". None for anything else, such as a bib or "15'30".
int ParseHour(const QString& text);

QString NormalBib(const QString& text); // as it is stored and compared: " 007" is "7"
bool IsOuvreur(const QString& bib);     // no boat has a number below 1
QChar ProvenanceOf(const QString& text);

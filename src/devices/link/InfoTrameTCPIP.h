#pragma once
#include <QByteArray>
#include <QString>

/// What one computer of an event tells the others. The windows decide what a code means.
/// Event, bib and run travel as 16 bits without a sign: -1 arrives as 65535.
struct CInfoTrameTCPIP {
    int event = -1; // the competition's number on the computer that sends
    int bib = -1;
    int run = -1;
    char code = ' ';
    qint32 time = 0;
    qint32 extra = -1;
    QString client{};   // the name of the station that sends
    QString text{};     // travels in the extended form only
    quint16 status = 0; // any other ends the connection
    int delay = 0;      // how many milliseconds it was on its way, when that was long; it does not travel

    bool operator==(const CInfoTrameTCPIP&) const = default;
};

/// A bib or a run that is none travels as 0, or as -1 without its sign.
constexpr bool IsGiven(int number) { return number > 0 && number != 0xffff; }

/// The extra of a time: on-line timing puts its rank there, and a desk 0. What a person typed is marked above that, since
/// it stands against what is measured.
constexpr int TypedExtra(int rank) { return 'M' << 16 | (rank & 0xffff); }
constexpr bool IsTyped(int extra) { return extra >> 16 == 'M'; }

/// In place of a rank, with no time: nobody has withdrawn it, but the boat has none any more; or a person has emptied
/// several boats at once, which takes back what was typed, and no passage; or has taken back what a person decided, and
/// what was measured counts again.
constexpr int noRank = -1, ofSeveral = 1, ofDecision = 2;
constexpr bool HasRank(int extra) { return qint16(extra) != noRank; }

/// The same, with a time that was told before. A measured one says nothing against who has deleted it since; one that was
/// typed has just been told with its age, by LateFrame::Stands.
constexpr int toldAgain = -2;

/// Computers that were not linked tell each other later what was said meanwhile, with its age, in frames of their own: those
/// that do not know these go on as they are.
namespace LateFrame {
constexpr char Linked = 'L';  // time 0: who hears it tells what was said there; 1: all of that was told
constexpr char Entered = 'E'; // time: what a person decided, or one of these; extra: the age
constexpr char Stands = 'S';  // the same, of a decision that counts again; or 0: that it has given way
constexpr char Below = 'm';   // time: what was measured, or none, whatever a person decided; extra: the age
constexpr char Judged = 'e';  // time: the age; extra: the position of the gate, and the penalty, or the next
constexpr int Presumed = 1;   // 0, given while no penalty was known
constexpr char Cleared = 'V'; // time: the age
constexpr char Left = 'p';    // time: the hour of a start that is another computer's; extra: 0, or one of the next
constexpr int Waits = 1, IsLost = 2; // to be stored there; with the computer that had it
constexpr int Withdrawn = 0, NotThere = -1, Started = -2;
}

/// What goes before other frames: the time, by the clock of the station (FrameDelays), and which competition it has open.
inline constexpr char clockCode = 'h';

/// That competition, with checksums of what its copies have in common. What is not said travels as -1.
struct RaceMark {
    int number = -1; // in its database
    int server = -1; // of that database; 0: it is a file
    int kind = -1;   // of its activity and the boats of a team; the last four bits count the rounds before it
    int title = -1;  // of its first day, and of its name
};

/// The extra of 'o', with which a timer opens its run: 1, or whether the race is a knock-out, of as many runs as the bib.
namespace OpenedRun {
constexpr int NoKnockOut = 0, KnockOut = 2;
}

/// The extra of a start whose hour may have changed: the boat has not started again.
inline constexpr int movedStart = 'H';

/// Frames have no marker and no length, so all computers of an event must use one form.
enum class FrameForm { Plain, Extended };

QByteArray EncodeFrame(const CInfoTrameTCPIP& frame, FrameForm form);

/// The frame with which these bytes begin.
struct DecodedFrame {
    enum State { Whole, Incomplete, Closing }; // Closing: its status asks for that, or it is no frame
    State state = Incomplete;
    qsizetype size = 0; // in bytes, of a whole one
    CInfoTrameTCPIP frame;
};
DecodedFrame DecodeFrame(QByteArrayView bytes, FrameForm form);

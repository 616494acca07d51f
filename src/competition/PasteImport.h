#pragma once
#include "competition/GivenBibs.h"
#include "competition/PastedSheet.h"

/// Lines that are a boat that is there already, as the user says, each with its code: other ones like them are new.
using WhoIsWho = std::set<std::pair<int, QString>>;

/// What the user should know first. Boats stand by their names.
struct PasteOverlap {
    QMap<std::pair<int, QString>, QString> alike; // whom to ask about for WhoIsWho, beside the boat that is there
    QStringList types;         // who has another boat with the same number already: a kayak, and now a canoe
    QStringList unknown;       // lines that will be left out: of no boat, or of one of several
    QStringList categories;    // that neither the lists nor a boat have yet
    QStringList uncategorised; // new boats without one
    QStringList unnamed;       // new boats without a name
    QStringList added;         // who is new on a sheet of which half is there: his name may only be corrected
    QStringList halves;        // crews that may stand on two lines
    QStringList twice;         // that the list has already, further up
    QStringList changed;       // that are registered and would lose something else than a bib or a time
    QStringList sharedBibs;    // that several boats would wear, with their names
    QStringList bibs;          // who would lose the one that he has
    int times = 0;             // that would be lost
    std::vector<Boat> wearers; // each of a pasted bib that no other boat would have

    struct WhoQuestion {
        WhoIsWho about; // what a yes means
        QString text;
        std::vector<WhoQuestion> each{}; // the same one by one, when it is about several
    };
    std::vector<WhoQuestion> AskWhoIsWho() const; // one, if there is anybody
    QStringList ListQuestions() const;            // one for each other kind that there is
};
PasteOverlap FindOverlap(CBase& base, const CSqlTable& pasted, const CSqlTable& registered, const WhoIsWho& who = {});

/// Registers the boats of the sheet, all or none. Boats that are registered already change in its columns only, and keep the
/// bib and the times whose cells are empty, unless another boat gets that bib; a number that none of them has needs a name
/// beside it to become a boat. `ranWith` as GivenBibs wants it.
bool ImportPasted(CBase& base, const CSqlTable& pasted, const CSqlTable& registered,
    const GivenBibs::RanWith& ranWith = {}, const WhoIsWho& who = {});

#pragma once
#include "data/Base.h"

/// The officials of the current competition as people edit them: those that are stored, the usual functions that nobody has
/// yet, and empty rows. People choose the label "Fonction"; its code follows when the label was changed.
class Officials : public CSqlTable {
public:
    explicit Officials(CBase& base);
    bool IsChiefJudge(int row) const;
    bool IsLeftOut(int row) const; // proposed to a stored competition, which came without, and not taken up
    bool IsStored(int row) const;  // as it is
    bool NeedsNationalJudge(int row) const;
    bool CannotBeNamed(int row) const; // who has no name yet, while no licensee is known
    QString DescribeMistake(int row);  // what a chief judge's row lacks, in words for the user; empty: nothing
    bool NameByLicence(int row); // of who has a licence and no name yet, or that in its place; false: nothing changed

    /// But for those who are left out, in the loaded table Evenement_Intervenant, which is stored with the competition.
    void Keep();

private:
    QString CodeOfLabel(int row) const;
    bool HasFunction(const QString& code) const;
    void Add(const QString& code);
    bool KnowsLicensees() const;

    CBase& base;
};

/// Finds people of the federation's lists by the beginning of their surname. They become the rows of the table that it
/// answers, Liste_Coureur or Liste_Juge.
enum class PeopleList { Licensees, Judges, NationalJudges }; // judges of the current activity
CSqlTable& FindPeople(CBase& base, PeopleList list, const QString& name);

/// Whether a licensee may be the chief judge of a competition.
enum class JudgeCheck { Sufficient, NotListed, TooLow };
JudgeCheck CheckChiefJudge(CBase& base, int licence, const QString& activity, const QString& level);

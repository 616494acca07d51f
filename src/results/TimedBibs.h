#pragma once
#include "data/engines/SqlDriver.h"
#include <functional>
#include <QSet>

/// What is timed, judged and said in a run names a boat by its bib. So whoever gives boats other bibs, or takes them away,
/// does it within this: all that goes along with the boats, in the same transaction. Who has no bib any more, or shares one
/// with a boat that wore it before, goes on under the one that he had, and when another boat gets that, under a number that
/// is no bib. Before anybody is timed, bibs are free.
///
///     ChangeBibs(driver, competition, [&] { return driver.Execute("Update Resultat Set Dossard = 8 Where ..."); });
bool ChangeBibs(CSqlDriver& driver, int competition, const std::function<bool()>& change);
inline constexpr int aboveAllBibs = 100000; // where those numbers begin
bool IsBib(const QString& text);            // else one of them, which nobody is to see:
QString ShownBib(int bib);                  // "–" in its place

/// A bib among results. Who has none any more is shown without one.
class CSqlBib : public SqlDataOf<CSqlBib, CSqlLong> {
public:
    QString Format(const QString& format = {}) const override;
};

inline const QString unnamedBoat = "???"; // whose bib alone is known

/// Under which each boat is timed, by its code. None: the database did not answer.
using TimedBibs = QHash<QString, int>;
std::optional<TimedBibs> ReadTimedBibs(CSqlDriver& driver, int competition);

QString MovedBib(const QString& text, const QHash<int, int>& moves); // "12A" is that of a member of boat 12

/// What stands for a boat in this run is its heir's, by their codes. Each keeps its place in the start list, and what an heir
/// has had himself and gives to nobody is forgotten.
using Heirs = QHash<QString, QString>;
bool GiveRuns(CSqlDriver& driver, int competition, int run, const Heirs& heirs);

/// Impulses under that bib are nobody's any more, and what was said and decided of it is forgotten. Run 0: in all.
bool ForgetBib(CSqlDriver& driver, int competition, int bib, int run = 0);

/// Under which others were timed, judged or entered, who are no boats any more.
QSet<int> ReadFormerBibs(CSqlDriver& driver, int competition);

/// A boat that is registered was timed or judged, or has a status. Until then all of that was a rehearsal.
bool HasAnyBoatRaced(CSqlDriver& driver, int competition);

/// A number that is another one as soon as a boat is new or gone, or has another bib or code: a window that is open asks for
/// it before it stores or tells anything. None: the database did not answer.
std::optional<int> ReadBoatsMark(CSqlDriver& driver, int competition);

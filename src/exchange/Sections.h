#pragma once
#include "core/ProgressLog.h"
#include "data/Base.h"
#include "exchange/LineReader.h"
#include "exchange/LineWriter.h"
#include <QSet>

/// An exchange file on its way into the database. Each section has its reader, which takes the lines up to the next header
/// and answers false when what follows makes no sense without it; what it could not read it rejects, and goes on.
class PceImport {
public:
    PceImport(CBase& base, ProgressLog& log, LineReader& lines, const QString& fileName)
        : base(base), lines(lines), fileName(fileName), log(log)
    {}
    CBase& base;
    LineReader& lines;
    const QString fileName;
    bool isDownloaded = false;                            // it changes no competition that was there
    bool isTrusted = false;                               // its statements are run, and it writes into any table
    bool hasSkipped = false;                              // some of these
    std::function<void(const CSqlRecord&)> onCompetition; // a competition was read
    int created = -1;                                     // the competition that this file brought last
    QString completed;                                    // names the one that was there, which got data of this file
    bool saysTotal = false;                               // so do its results: whether the runs are added up
    QSet<QString> registered;                             // its boats that came without results, which may follow
    QString suffix;                                       // of section names, for older layouts
    bool isOurs = false;                                  // the program wrote it
    bool hasOfficials = false;                            // the competition that is being read

    bool ReadSection();                   // the next one
    void Say(const QString& text);        // a line of progress
    void SayInstead(const QString& text); // in place of the last one
    void Count();                         // adds to it how far the file is read
    void Reject(const QString& message);  // told after the section, with the number of the line in place of "%-d"
    QString ReadValue();                  // of a section with one value a line
    QStringList Fields() const;           // of the line that was read
    bool IsComplete();                    // false when one of them was missing
    bool HasCompetition();

    // A competition is stored with all the sections that follow its heading, or not at all.
    bool Begin(const std::function<bool()>& storeHeading);
    bool End();

private:
    void ShowRejected();
    void SayTotal();
    ProgressLog& log;
    std::optional<Transaction> competition;
    int before = -1; // the competition that was current until then
    QString said;
    QStringList rejected;
    bool isShort = false;
};

bool ReadHeader(PceImport& file);
bool ReadOldHeader(PceImport& file);
bool ReadSettings(PceImport& file);
bool ReadOfficials(PceImport& file);
bool ReadDetails(PceImport& file); // "complement", a section that older programs pass over
bool ReadRegistrations(PceImport& file);
bool ReadResults(PceImport& file);
bool ReadOldResults(PceImport& file);
bool ReadFreestyleRuns(PceImport& file);

/// The file has the starts of runs and categories in whole minutes, those of boats to the second: each takes that of its
/// first boat, when it lies in the same minute.
bool RestoreStartSeconds(CBase& base);

bool ReadBoats(PceImport& file, const QString& origin);
bool ReadJudges(PceImport& file, const QString& origin);
bool ReadLicensees(PceImport& file);
bool ReadValidity(PceImport& file);
bool ReadCoefficients(PceImport& file);
bool ReadRaceCodes(PceImport& file);
bool ReadFreestyleSettings(PceImport& file);
bool ReadFreestyleFigures(PceImport& file);
bool ReadFreestyleBonus(PceImport& file);
bool ReadFreestyleFiguresBonus(PceImport& file);
bool ReadTableRows(PceImport& file);

bool NeedsTrust(const QString& text); // of a whole file: some section does nothing without it

// ---- The current competition on its way out

void WriteHeader(LineWriter& lines, CBase& base);
void WriteSettings(LineWriter& lines, CBase& base);
void WriteResults(LineWriter& lines, CBase& base, bool withPoints);
void WriteFreestyleRuns(LineWriter& lines, CBase& base);
void WriteOfficials(LineWriter& lines, CBase& base);
void WriteDetails(LineWriter& lines, CBase& base);

#pragma once
#include "data/engines/SqlDriver.h"
#include "timing/impulses/Entry.h"
#include "timing/impulses/Sequence.h"
#include <QHash>

/// The sequences of one competition, which other computers may be writing too, and what was entered beside them. Within a
/// transaction, a number that was found free stays so.
class SequenceStore {
public:
    SequenceStore(CSqlDriver& driver, int competition) : driver(driver), competition(competition) {}

    std::vector<Sequence> Read(int run) const;     // in the order of their Seq
    int GetLastSeq() const;                        // of all runs; 0 without any
    int GetLastOfGroup(const Sequence& row) const; // in any channel; 0 when the group is free

    /// The Seq under which this very impulse is stored already, its own or a later one: a commit can succeed unknown to
    /// the program. 0 when it is not.
    int Find(const Sequence& row) const;

    bool Write(const std::vector<Sequence>& all) const;      // and their twins, in place of those with their Seq
    bool WritePast(const std::vector<Sequence>& all) const;  // whose bibs they took, and the hours beside their time
    bool Delete(int run, std::optional<Channel> only) const; // the bibs of the others were proposed by who knew these
    bool Delete(const std::vector<Sequence>& rows) const;    // of one run

    QHash<QString, Entry> ReadEntries(int run) const;
    bool Write(int run, const QMap<QString, Entry>& all) const;
    bool DeleteEntries(int run, const QString& bib = {}) const; // of that bib alone

private:
    QString From(const char* table, int run) const;
    bool Delete(int run, const QString& which) const;
    bool Replace(const QString& table, const QString& columns, const QStringList& rows) const;

    CSqlDriver& driver;
    int competition;
};

#pragma once
#include "timing/impulses/FileOwner.h"
#include "timing/impulses/Sequence.h"
#include "timing/impulses/SyncedFile.h"
#include <QDeadlineTimer>
#include <vector>

/// An impulse on its way into the tables.
struct Impulse {
    enum Place { InMemory, InFile, InDatabase };

    Sequence row;
    bool hasTakenBib = false; // row.bib is final, be it empty
    Place place = InMemory;
    bool isInFile = false;
    QString typedBefore{};     // what stood in its box, while a bib was being typed there
    int keySeq = 0;            // of the key that was pressed for it
    bool isLate = false;       // by a receiver whose cable was out, or that had no answer
    QDeadlineTimer patience{}; // until then those that follow it may tell whose it is
};

/// The impulses that are not in the tables yet, oldest first. Each passes through here; it stays while an editor is open
/// or the database refuses. Those that stay are kept in a file, which outlives a crash: it has the rows that are not stored,
/// and tells which of the others were still to take their bib.
class PendingImpulses {
public:
    explicit PendingImpulses(QString path) : path(std::move(path)) {}

    std::vector<Impulse> all;
    int Count(Channel channel) const;
    bool Holds(Channel channel, const QString& bib) const;
    bool AreAtLeast(Impulse::Place place) const;
    bool AwaitOthers() const;

    void KeepInFile();
    void MarkStored(); // all are in the database
    void Finish();     // all are in the tables, and the file is done with
    void TakeUpFile(const FileOwner& owner, const FileOwner::Tell& tell); // what an earlier session left
    const QString& GetPath() const { return path; }

private:
    QString path;
    SyncedFile file;
};

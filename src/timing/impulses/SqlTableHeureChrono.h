#pragma once
#include "data/tables/SqlTable.h"
#include "timing/impulses/Sequence.h"
#include <QMultiHash>

/// The sequences of one channel in the order of their Seq, as a grid shows them, and the link from a bib to its sequence.
/// Only Put, Remove and Clear may change its rows.
class CSqlTableHeureChrono : public CSqlTable {
public:
    CSqlTableHeureChrono(Channel channel, int competition);
    QString GetCell(int row, int column) const override; // a Seq as its number, no time as nothing
    using CSqlTable::GetCell;

    Sequence At(int row) const;
    std::vector<Sequence> GetAll() const;
    int FindSeq(int seq) const; // the row; -1 without one
    std::optional<Sequence> WithSeq(int seq) const;
    std::optional<Sequence> FirstOfGroup(int number) const;
    std::optional<Sequence> SelectedOrLast(int seq) const;
    std::optional<Sequence> SelectedOrLastWithHour(int seq) const; // no status, nor a key on top of it
    std::vector<Sequence> WithTime(int time, int within = 0) const;
    std::optional<Sequence> SentAt(int time) const; // by the device, or typed for what it had sent
    int FindLastWithBib(int end) const;             // among the rows before `end`; -1 without one

    // A bib seldom stands on several rows. Its time then comes from the one that got it last.
    std::optional<Sequence> LinkedTo(const QString& bib) const;
    std::optional<Sequence> FirstWith(const QString& bib, int exceptSeq = -1) const;

    void Put(const Sequence& row); // at its place, or in place of the one with its Seq
    void Remove(int seq);
    void Clear();

private:
    int FindPlace(qint64 seq) const; // of the first row that does not come before it

    Channel channel;
    int competition;
    QMultiHash<QString, int> seqsOfBib;
};

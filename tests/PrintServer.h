#pragma once
#include "CutConnection.h"
#include <QProcess>

/// A CUPS server of this process's own. Its printers are paused, so that they keep their jobs.
class PrintServer {
public:
    explicit PrintServer(const QStringList& printers = {"Bureau"});
    ~PrintServer();

    void SetDefault(const QString& printer);
    void Describe(const QString& printer); // as one that has A4, which is its default, A5 and Letter
    void SetAccepting(const QString& printer, bool accepts);
    void Freeze(bool frozen); // it answers nobody meanwhile
    CutConnection Cut() const;

    QStringList Jobs() const;           // the printer of each, from the oldest
    QString FileOf(int job) const;      // counted from 1
    QByteArray TicketOf(int job) const; // its options, in the form of the protocol

private:
    QProcess server;
};

#pragma once
#include "data/tables/SqlTable.h"
#include "devices/port/PortChrono.h"
#include <deque>
#include <QTimer>

/// What is to go to a handheld. The words in the name of the report say what: "DEPART" the start list, "MANCHE" the gate
/// that it judges, "RANG" the list by rank.
struct HandheldOrder {
    QString report;
    int handheld = 1, run = 1, gate = 0;
    bool isTeamRace = false;

    bool NeedsGate() const { return report.contains("MANCHE") || report.contains("RANG"); }
};

/// Sends an order through the cradle that the section PALMPILOT of the settings names, without ever waiting. A text that
/// wants an answer is repeated every second until it has one, or until Stop.
class HandheldSender : public QObject {
    Q_OBJECT
public:
    HandheldSender();

    /// In place of what is under way. False when the settings leave nothing to send; else Ended follows, maybe at once.
    bool Send(const CSqlTable& boats, const HandheldOrder& order);
    void Stop();

Q_SIGNALS:
    void Progressed(int done, int all);
    void Ended(const QString& message); // for the user: done, or why not. The port is closed

private:
    struct Sending {
        QString port;
        QList<QByteArray> texts; // the first is on the line
        bool isAnswered;
    };
    void PlanStartList(const CSqlTable& boats, const HandheldOrder& order);
    bool PlanConduitTexts(const CSqlTable& boats, const HandheldOrder& order);

    void BeginSending();
    void WriteText();
    void GoOn();
    void ReadAnswers();
    void End(const QString& message);

    std::deque<Sending> sendings;
    int nbDone = 0, nbTexts = 0;
    bool isWritten = false; // the first text
    QByteArray received;
    CPortChrono port;
    QTimer timer;
};

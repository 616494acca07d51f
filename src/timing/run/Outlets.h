#pragma once
#include "timing/impulses/BackupFile.h"
#include "timing/run/TimingListener.h"
#include "timing/run/TimingSettings.h"
#include <QObject>

/// The ways out of a run other than its database and its boards: the backup file, the printer, the other computers and
/// the operator. Whatever could take its time is handed over after the step.
class Outlets {
public:
    Outlets(TimingListener& listener, const TimingSettings& settings, int competition)
        : listener(listener), settings(settings), competition(competition)
    {}

    // ---- Lines

    /// In the chosen folder. When that is missing or fails, a file beside the waiting impulses takes its place.
    void OpenBackup(const FileOwner& owner);
    BackupFile backup;
    void SyncBackup();
    bool hasNewBackup = false; // in mid-run: it lacks what was timed so far
    void Print(const Sequence& row, const QString& shownBib);
    void PrintNetTime(const QString& time, const QString& bib);

    // ---- The other computers

    struct Frame {
        int run;
        char code;
        int bib, time, extra = 0;
    };
    void Send(const Frame& frame, const QString& logLine = {}); // when this one is their client
    void SendLogged(const Frame& frame);                        // with the usual line
    static Frame GetWithdrawal(
        const Sequence& row, const QString& bib); // which has no such start, passage or status any more
    bool isMute = false;                          // what came from them is not echoed

    // ---- The operator

    void Refuse(const QString& text, const QString& caption = "Erreur");
    void TellFailure(const QString& text);
    void TellOnce(bool& wasTold, const QString& text); // and logs it

    void AfterStep(std::function<void()> call); // from the event loop

private:
    void Print(const QString& text);
    bool TryBackup(const QString& folder);
    void ReplaceBackup(const QString& failure);

    TimingListener& listener;
    const TimingSettings& settings;
    int competition;
    std::optional<FileOwner> owner{};
    QString backupFolder{};
    QObject calls;
};

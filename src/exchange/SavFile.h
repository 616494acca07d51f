#pragma once
#include "core/ProgressLog.h"
#include "data/Base.h"

/// A backup holds one competition as the database has it, and CPceFile::Import reads it back as a new one. What happens
/// is told through a progress log, which ends with this object.
///
///     CSavFile file(base);
///     file.SaveCompetition("course.sav");            // the current one
///     file.SaveCompetitions({12, 15}, "courses.zip");
class CSavFile {
public:
    explicit CSavFile(CBase& base) : base(base) {}

    std::function<void(const CSqlRecord& evenement)> onCompetition; // one was read: a view can show it

    // ---- Both answer whether everything was written

    bool SaveCompetition(const QString& path);
    bool SaveCompetitions(const std::vector<int>& competitions, const QString& archive);

protected:
    ProgressLog& Log(const QString& title);
    void LogInterruption();                               // of an import
    bool ImportBackup(const QString& text, bool verbose); // makes the competition of a backup

    CBase& base;
    std::unique_ptr<ProgressLog> log;
};

// ---- The text of a backup

QString BackupOf(CBase& base, int competition, ProgressLog* log = nullptr); // empty when a part of it could not be read
bool IsBackup(const QString& text);

/// One row: each value followed by "|", with "|" and line ends in it as control characters.
QString BackupRow(const CSqlRecord& record);
/// False when it holds nothing. Older files have more values than the record, which are passed over.
bool ReadBackupRow(const QString& line, CSqlRecord& record);

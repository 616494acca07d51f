#pragma once
#include "core/ProgressLog.h"
#include "data/Base.h"

/// A backup holds one competition as the database has it, and is read back as a new one. What happens is told through a
/// progress log, which ends with this object.
///
///     CSavFile file(base);
///     file.SaveCompetition("course.sav");                 // the current competition
///     file.SaveCompetitions({12, 15}, "courses.zip");
///     file.ImportBackup("course.sav");
class CSavFile {
public:
    explicit CSavFile(CBase& base) : base(base) {}

    std::function<void(const CSqlRecord& evenement)> onCompetition; // a competition was read; the view can select it

protected:
    ProgressLog& Log(const QString& title);

    CBase& base;
    std::unique_ptr<ProgressLog> log;
};

#pragma once
#include <functional>
#include <memory>
#include <QString>

/// What a long operation tells while it runs: lines, of which the last may count along. The program shows them in a window
/// that stays until the user has read it; until somebody listens they go to the standard error.
///
///     const auto log = OpenProgressLog("Importation en cours ...");
///     log->AddLine("Lecture");
///     log->SetLastLine("Lecture Ligne 100");
class ProgressLog {
public:
    enum Kind { Plain, Success, Failure, Warning };
    virtual ~ProgressLog() = default; // the operation has ended, however it did
    virtual void AddLine(const QString& text, Kind kind = Plain) = 0;
    virtual void SetLastLine(const QString& text, Kind kind = Plain) = 0; // a plain text keeps the colours of the line
    bool stays = true;                                                    // on the screen when the operation has ended
};

using ProgressOpener = std::function<std::unique_ptr<ProgressLog>(const QString& title)>;

std::unique_ptr<ProgressLog> OpenProgressLog(const QString& title);
void SetProgressOpener(ProgressOpener open);

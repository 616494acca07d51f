#pragma once
#include "core/ProgressLog.h"
#include <QStringList>

/// Collects what operations tell while it lives.
class Progress {
public:
    Progress()
    {
        SetProgressOpener([this](const QString&) { return std::make_unique<Log>(*this); });
    }
    ~Progress() { SetProgressOpener({}); }
    QStringList lines, failures;

private:
    struct Log : ProgressLog {
        explicit Log(Progress& to) : to(to) {}
        void AddLine(const QString& text, Kind kind) override { (kind == Failure ? to.failures : to.lines) << text; }
        void SetLastLine(const QString& text, Kind) override { to.lines.last() = text; }
        Progress& to;
    };
};

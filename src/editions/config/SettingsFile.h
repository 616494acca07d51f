#pragma once
#include "editions/settings/EditionSettings.h"

/// Where the settings of one report are kept. Several windows may stand open on the same file, so none holds a document
/// of it: each change is made to the file as it is at that moment.
///
///     SettingsFile{"EDITION_SLA.INI", code}.Change([](CEditionSettings& settings) { settings.SetMarginLeft(150); });
struct SettingsFile {
    QString name; // of a shipped file, which is changed as a copy in the home folder; or a whole path
    QString code; // of the report

    std::unique_ptr<CEditionSettings> Read() const;
    bool Change(const std::function<void(CEditionSettings&)>& change) const; // false: the user was told
};

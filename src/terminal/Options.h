#pragma once
#include "core/Profile.h"

/// The terminal's settings file: the one in the program's folder; when that cannot be written, a copy of it in
/// "Kestrin" under the user's folder, made once.
QString FindSettingsFile(const QString& programFolder, const QString& userFolder);

/// How the window looks and behaves.
struct Options {
    enum FontType { DefaultFont, Monospaced, Unifont }; // the last has a picture for every control character

    int fontType = DefaultFont;
    bool wordWrap = false;
    bool closeOnCancel = true;
    bool topmost = false;

    // Set in the file only
    bool immediateMode = false; // what is typed leaves at the next poll
    QString caption;
};

Options LoadOptions(const Profile& file);
void SaveOptions(const Options& options, Profile& file);

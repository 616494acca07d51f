#include "terminal/Options.h"
#include <QDir>

// Settings are written beside their file and then renamed, so its folder must be writable too.
static bool IsUsable(const QString& path)
{
    return QFileInfo(QFileInfo(path).path()).isWritable() && QFile(path).open(QIODevice::ReadWrite);
}

QString FindSettingsFile(const QString& programFolder, const QString& userFolder)
{
    const QString name = "Kestrin.ini", beside = QDir(programFolder).filePath(name);
    if (IsUsable(beside) || userFolder.isEmpty()) return beside;
    const QDir own(QDir(userFolder).filePath("Kestrin"));
    if (!own.mkpath(".")) return beside;
    const QString copy = own.filePath(name);
    QFile::copy(beside, copy); // which replaces nothing
    QFile::setPermissions(copy, QFile::ReadOwner | QFile::WriteOwner);
    return copy;
}

Options LoadOptions(const Profile& file)
{
    Options options;
    if (const int type = file.Number("Options", "FontType"); type >= 0 && type <= Options::Unifont)
        options.fontType = type;
    options.wordWrap = file.Number("Options", "WordWrap") == 1;
    options.closeOnCancel = file.Number("Options", "CloseOnCancel", 1) != 0;
    options.topmost = file.Number("Options", "Topmost") == 1;
    options.immediateMode = file.Number("Options", "ImmediateMode") == 1;
    options.caption = file.Text("Options", "Caption");
    return options;
}

void SaveOptions(const Options& options, Profile& file)
{
    file.Write("Options",
        {{"FontType", options.fontType},
            {"WordWrap", options.wordWrap},
            {"CloseOnCancel", options.closeOnCancel},
            {"Topmost", options.topmost}});
}

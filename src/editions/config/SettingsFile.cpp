#include "editions/config/SettingsFile.h"
#include "core/Notify.h"
#include <QDir>

std::unique_ptr<CEditionSettings> SettingsFile::Read() const
{
    auto settings = std::make_unique<CEditionSettings>();
    if (QDir::isAbsolutePath(name)) settings->Open(name);
    else settings->OpenOwn(name);
    settings->SetPrefix(code);
    return settings;
}

static bool SaveChanges(CEditionSettings& settings)
{
    if (!settings.IsModified() || settings.Save()) return true;
    settings.LoadFile(); // or it would try again when it goes
    Notify("Impossible d'écrire " + settings.GetFileName(), "Erreur", Icon::Error);
    return false;
}

// Slaloms by the sum of their runs and by the best one have a file each, and the same pages.
static QString OtherSlalomFile(const QString& name)
{
    static const QStringList files{"EDITION_SLA.INI", "EDITION_SLA2.INI"};
    const qsizetype file = files.indexOf(name);
    return file < 0 ? QString() : files[1 - file];
}

bool SettingsFile::Change(const std::function<void(CEditionSettings&)>& change) const
{
    const auto settings = Read();
    change(*settings);
    const bool isModified = settings->IsModified();
    if (!SaveChanges(*settings)) return false;
    const QString other = OtherSlalomFile(name);
    if (other.isEmpty() || !isModified) return true;
    const auto follower = SettingsFile{other, code}.Read();
    follower->CopyFrom(*settings);
    return SaveChanges(*follower);
}

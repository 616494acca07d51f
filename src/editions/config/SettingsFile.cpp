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

bool SettingsFile::Change(const std::function<void(CEditionSettings&)>& change) const
{
    const auto settings = Read();
    change(*settings);
    if (!settings->IsModified() || settings->Save()) return true;
    settings->LoadFile(); // or it would try again when it goes
    Notify("Impossible d'écrire " + settings->GetFileName(), "Erreur", Icon::Error);
    return false;
}

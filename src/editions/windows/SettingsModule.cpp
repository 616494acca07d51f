#include "editions/windows/SettingsModule.h"
#include "core/Folders.h"
#include "core/Profile.h"
#include "editions/settings/EditionSettings.h"
#include "editions/settings/LayoutFile.h"
#include "script/LuaEngine.h"
#include "script/modules/Modules.h"

using Settings = CEditionSettings;
using Text = const QString&;

// Its handle is that of any INI file, so that the whole module reads it.
static Settings& SettingsOf(CIniDocument& ini)
{
    auto* settings = dynamic_cast<Settings*>(&ini);
    if (!settings) throw LuaError("ce fichier n'a pas été ouvert par ini.OpenEditionSettings");
    return *settings;
}

static std::unique_ptr<CIniDocument> Open(CLuaEngine& engine, std::optional<QString> file)
{
    auto settings = std::make_unique<Settings>();
    const QString name = file && !file->isEmpty() ? *file : EditionFileName(engine.GetBase());
    if (QDir::isAbsolutePath(name) && StoredName(name) == name) settings->Open(name);
    else settings->OpenOwn(StoredName(name).replace('\\', '/'));
    return settings;
}

static std::vector<LuaRecord> PlaceLogos(CIniDocument& ini, int page, int width, int height)
{
    constexpr int largest = 1'000'000;
    const QSize paper(std::clamp(width, 0, largest), std::clamp(height, 0, largest));
    std::vector<LuaRecord> logos;
    for (const auto& [file, place] : SettingsOf(ini).PlaceLogos(page, paper))
        logos.push_back({{"file", file},
            {"left", place.left},
            {"top", place.top},
            {"right", place.right},
            {"bottom", place.bottom}});
    return logos;
}

template <class Value> static auto Getter(Value (Settings::*get)() const)
{
    return [get](CIniDocument& ini) { return (SettingsOf(ini).*get)(); };
}

const LuaModule& SettingsModule()
{
    static const LuaModule module{"ini",
        {
            {"OpenEditionSettings", &Open},
            {"SetPrefix", [](CIniDocument& ini, Text code) { SettingsOf(ini).SetPrefix(code); }},
            {"GetMarginLeftFirst", Getter(&Settings::GetMarginLeftFirst)},
            {"GetMarginRightFirst", Getter(&Settings::GetMarginRightFirst)},
            {"GetMarginTopFirst", Getter(&Settings::GetMarginTopFirst)},
            {"GetMarginBottomFirst", Getter(&Settings::GetMarginBottomFirst)},
            {"GetMarginLeft", Getter(&Settings::GetMarginLeft)},
            {"GetMarginRight", Getter(&Settings::GetMarginRight)},
            {"GetMarginTop", Getter(&Settings::GetMarginTop)},
            {"GetMarginBottom", Getter(&Settings::GetMarginBottom)},
            {"GetPageOrientation", Getter(&Settings::GetPageOrientation)},
            {"GetPageFormat", Getter(&Settings::GetPageFormat)},
            {"GetContextEveryRow", Getter(&Settings::GetContextEveryRow)},
            {"GetContextRupture", Getter(&Settings::GetContextRupture)},
            {"GetContextHeader", Getter(&Settings::GetContextHeader)},
            {"GetContextFirstHeader", Getter(&Settings::GetContextFirstHeader)},
            {"GetContextTrailer", Getter(&Settings::GetContextTrailer)},
            {"PlaceLogos", &PlaceLogos},
            {"GetProfileString", [](Text section, Text key) { return profile().Text(section, key); }},
        }};
    return module;
}

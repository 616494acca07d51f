#include "pagelib/devices/fonts/DalFontManager.h"
#include "pagelib/base/Ascii.h"
#include "pagelib/devices/fonts/Charsets.h"
#include "pagelib/devices/fonts/DalAFMFont.h"
#include "pagelib/devices/fonts/DalFontCatalog.h"
#include "pagelib/devices/fonts/DalTrueTypeFont.h"
#include "pagelib/devices/fonts/SystemFonts.h"

namespace tyx {

namespace {

using Kind = DalBinaryFont::Kind;

std::string InLowerCase(std::string_view name)
{
    std::string lower(name);
    std::ranges::transform(lower, lower.begin(), ToLower);
    return lower;
}

DalFontManager instance({});

}

DalFontManager& DalFontManager::Instance() { return instance; }

std::shared_ptr<const DalFont> DalFontManager::GetFont(LogFont request)
{
    const std::lock_guard lock(mutex);
    if (const auto found = substitutions.find(InLowerCase(request.faceName)); found != substitutions.end())
        request.faceName = found->second;
    Program program = GetProgram(request);
    KeepLoaded(program);
    return std::make_shared<const DalFont>(std::move(program), request);
}

DalFontManager::Program DalFontManager::GetProgram(const LogFont& request)
{
    const auto* standard = DalFontCatalog::Find(request.faceName, request.IsBold(), request.italic);
    // The symbol fonts have one style only, and what the system would offer for another holds other characters.
    if (!standard) standard = DalFontCatalog::Find(request.faceName, false, false);
    if (standard && (standard->symbolic || !ForeignLetterOf(request.charset)))
        return Load(std::string(standard->fileName), Kind::MetricsFile);

    std::string& known =
        systemFiles[{InLowerCase(request.faceName), request.IsBold(), request.italic, request.charset}];
    if (Program program = known.empty() ? nullptr : Load(known, Kind::TrueType)) return program;
    for (const std::string& file : FindFontFiles(request))
        if (Program program = Load(file, Kind::TrueType)) {
            known = file;
            return program;
        }
    return Load(std::string(DalFontCatalog::GetEntries().front().fileName), Kind::MetricsFile);
}

DalFontManager::Program DalFontManager::Load(const std::string& fileName, Kind kind)
{
    auto& loaded = programs[fileName];
    Program program = loaded.lock();
    if (program) return program;
    if (kind == Kind::MetricsFile) program = DalAFMFont::Load(fileName);
    else program = DalTrueTypeFont::Load(fileName);
    loaded = program;
    return program;
}

void DalFontManager::KeepLoaded(const Program& program)
{
    if (const auto found = std::ranges::find(recent, program); found != recent.end())
        return recent.splice(recent.begin(), recent, found);

    std::size_t count = 1, bytes = program->GetMemorySize();
    const auto firstTooMany = std::ranges::find_if(recent, [&](const Program& older) {
        bytes += older->GetMemorySize();
        return ++count > limits.programs || bytes > limits.bytes;
    });
    recent.erase(firstTooMany, recent.end());
    recent.push_front(program);
}

bool DalFontManager::IsSymbolFont(std::string_view name)
{
    const std::lock_guard lock(mutex);
    if (!symbolFonts) {
        const auto installed = ListSymbolFonts();
        symbolFonts.emplace(installed.begin(), installed.end());
        for (const auto& entry : DalFontCatalog::GetEntries())
            if (entry.symbolic) symbolFonts->emplace(entry.name);
    }
    return symbolFonts->contains(name);
}

void DalFontManager::SetSubstitution(std::string_view name, std::string_view substitute)
{
    const std::lock_guard lock(mutex);
    substitutions[InLowerCase(name)] = substitute;
}

void DalFontManager::PurgeSubstitutions()
{
    const std::lock_guard lock(mutex);
    substitutions.clear();
}

}

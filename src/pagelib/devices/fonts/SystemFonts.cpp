#include "pagelib/devices/fonts/SystemFonts.h"
#include "pagelib/base/Ascii.h"
#include "pagelib/devices/fonts/Charsets.h"
#include <fontconfig/fontconfig.h>
#include <memory>
#include <mutex>
#include <span>

namespace tyx {

namespace {

using Pattern = std::unique_ptr<FcPattern, decltype(&FcPatternDestroy)>;
using FontSet = std::unique_ptr<FcFontSet, decltype(&FcFontSetDestroy)>;
using CharacterSet = std::unique_ptr<FcCharSet, decltype(&FcCharSetDestroy)>;
using ObjectSet = std::unique_ptr<FcObjectSet, decltype(&FcObjectSetDestroy)>;

/// The library's own: the global one belongs to the host, or to Qt, and is never freed without them.
std::unique_ptr<FcConfig, decltype(&FcConfigDestroy)> configuration(nullptr, FcConfigDestroy);

FcConfig* Configuration()
{
    static std::once_flag loaded;
    std::call_once(loaded, [] { configuration.reset(FcInitLoadConfigAndFonts()); });
    return configuration.get();
}

std::span<FcPattern*> FontsOf(const FontSet& set)
{
    return set ? std::span(set->fonts, set->nfont) : std::span<FcPattern*>();
}

std::string_view TextOf(const FcPattern* font, const char* property)
{
    FcChar8* text = nullptr;
    return FcPatternGetString(font, property, 0, &text) == FcResultMatch ? reinterpret_cast<const char*>(text) : "";
}

/// A font with the letters of another script goes before one of the right name: Debian's for Cambria has only Latin.
void AskForLetters(FcPattern* wanted, const LogFont& request)
{
    const char16_t letter = ForeignLetterOf(ResolveCharset(request.faceName, request.charset));
    if (letter == 0) return;
    const CharacterSet letters(FcCharSetCreate(), FcCharSetDestroy);
    FcCharSetAddChar(letters.get(), letter);
    FcPatternAddCharSet(wanted, FC_CHARSET, letters.get());
}

/// Of a collection or a variable font only the first face can be read from the file's name alone.
bool IsFirstTrueTypeFace(const FcPattern* font)
{
    int index = 0;
    FcPatternGetInteger(font, FC_INDEX, 0, &index);
    return index == 0 && TextOf(font, FC_FONTFORMAT) == "TrueType";
}

}

std::string_view StandInFor(std::string_view name)
{
    if (EqualIgnoringCase(name, "Wingdings")) return "DejaVu Sans"; // which has most of its signs
    for (const std::string_view ending : {" Baltic", " CE", " CYR", " Greek", " TUR", " Light"})
        if (name.size() > ending.size() && EqualIgnoringCase(name.substr(name.size() - ending.size()), ending))
            return name.substr(0, name.size() - ending.size());
    return name;
}

std::vector<std::string> FindFontFiles(const LogFont& request)
{
    const Pattern wanted(FcPatternCreate(), FcPatternDestroy);
    for (const std::string_view name : {std::string_view(request.faceName), StandInFor(request.faceName)}) {
        const std::string family = CharsetToUtf8(name, defaultCharset);
        FcPatternAddString(wanted.get(), FC_FAMILY, reinterpret_cast<const FcChar8*>(family.c_str()));
    }
    AskForLetters(wanted.get(), request);
    FcPatternAddInteger(wanted.get(), FC_WEIGHT, request.IsBold() ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR);
    FcPatternAddInteger(wanted.get(), FC_SLANT, request.italic ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
    FcConfigSubstitute(Configuration(), wanted.get(), FcMatchPattern);
    FcDefaultSubstitute(wanted.get());

    FcResult result;
    const FontSet fonts(FcFontSort(Configuration(), wanted.get(), FcFalse, nullptr, &result), FcFontSetDestroy);
    std::vector<std::string> files;
    for (const FcPattern* font : FontsOf(fonts))
        if (IsFirstTrueTypeFace(font)) files.emplace_back(TextOf(font, FC_FILE));
    return files;
}

std::vector<std::string> ListSymbolFonts()
{
    const Pattern wanted(FcPatternCreate(), FcPatternDestroy);
    FcPatternAddBool(wanted.get(), FC_SYMBOL, FcTrue);
    const ObjectSet properties(FcObjectSetBuild(FC_FAMILY, FC_FULLNAME, nullptr), FcObjectSetDestroy);
    const FontSet fonts(FcFontList(Configuration(), wanted.get(), properties.get()), FcFontSetDestroy);
    std::vector<std::string> names;
    for (const FcPattern* font : FontsOf(fonts))
        for (const char* property : {FC_FAMILY, FC_FULLNAME})
            if (const auto name = TextOf(font, property); !name.empty())
                names.push_back(Utf8ToCharset(name, defaultCharset));
    return names;
}

}

#pragma once
#include "pagelib/devices/fonts/DalFont.h"
#include <list>
#include <map>
#include <mutex>
#include <optional>
#include <set>

namespace tyx {

/// Where all devices get their fonts: the 14 standard fonts first, then the system's TrueType fonts. A face is loaded
/// once and shared; those that nobody uses any more stay loaded as far as the limits allow. For all threads.
class DalFontManager {
public:
    struct Limits {
        std::size_t programs = 256, bytes = 1 << 20;
    };

    static DalFontManager& Instance();
    explicit DalFontManager(Limits limits) : limits(limits) {}

    /// Never null: a face that is not installed gets the one that the system takes in its place, or else Courier.
    std::shared_ptr<const DalFont> GetFont(LogFont request);
    bool IsSymbolFont(std::string_view name);

    void SetSubstitution(std::string_view name, std::string_view substitute); // the name in any letter case
    void PurgeSubstitutions();

private:
    using Program = std::shared_ptr<const DalBinaryFont>;
    struct Face {
        std::string name; // in lower case
        bool bold, italic;
        uint8_t charset;
        auto operator<=>(const Face&) const = default;
    };

    Program GetProgram(const LogFont& request);
    Program Load(const std::string& fileName, DalBinaryFont::Kind kind);
    void KeepLoaded(const Program& program);

    std::mutex mutex;
    Limits limits;
    std::map<std::string, std::string> substitutions;
    std::map<Face, std::string> systemFiles;                            // the search is slow
    std::map<std::string, std::weak_ptr<const DalBinaryFont>> programs; // by file
    std::list<Program> recent;                                          // the last used first
    std::optional<std::set<std::string, std::less<>>> symbolFonts;
};

}

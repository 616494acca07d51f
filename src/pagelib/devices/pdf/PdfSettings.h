#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace tyx {

/// What a host wants for one font, in place of what it wants for all.
struct FontControl {
    std::string name, substitute; // no substitute: the font itself
    bool embed = false, subset = false;
};

/// How a PDF is written. Texts are Windows-1252; an empty one is none.
struct PdfSettings {
    enum Flag : uint32_t {
        EmbedAllFonts = 1,
        SubsetAllFonts = 8,
        FastWebView = 16,
        SpoolPages = 32, // with fast web view, these wait in temporary files and not in memory
        SpoolBody = 64,
    };

    uint32_t flags = 0;
    int version = 1300; // or 1400
    bool compression = false;
    std::vector<FontControl> fontControls{};
    std::string author{}, title{}, subject{}, keywords{}, creator{};

    bool clearWhite = false; // as on a screen, what lies beneath shows through masks, metafiles and painted areas

    bool encrypt = false;
    int keyLength = 40; // in bits, up to 128 from version 1400
    int32_t permissions = 0;
    std::string userPassword{}, ownerPassword{};

    std::function<void(int percent)> progress{}; // of what is left to write after the last page

    bool IsVersion14() const { return version >= 1400; }
};

}

#pragma once
#include <map>
#include <optional>
#include <string>

namespace tyx {

/// Where the texts of a document's windows come from.
struct GuiLanguage {
    static constexpr int count = 11, hostTextCount = 35;

    std::optional<int> chosen; // until then the user's locale tells
    bool usesHostTexts = false;
    std::map<int, std::string> hostTexts;
};

}

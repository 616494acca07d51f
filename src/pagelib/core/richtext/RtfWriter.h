#pragma once
#include "pagelib/core/richtext/RtfTokens.h"

namespace tyx {

/// Turns tokens back into RTF that RtfReader reads alike. Colours become the nearest of the thirty named ones, and page
/// breaks are left out.
class RtfWriter {
public:
    explicit RtfWriter(std::string_view tokens);
    std::string GetText() const;

private:
    void Write(const RtfToken& token);
    void WriteFont();
    void WriteParagraphFormat();
    void Word(std::string_view word, std::optional<int> parameter = {});
    void Measure(std::string_view word, int length);

    std::string body;
    std::vector<RtfFont> fonts; // numbered from 1
    RtfFormat format;
    RtfParaFormat written;
    bool isFontPending = false;
    bool endsWithWord = true; // which a blank must part from the text
};

}

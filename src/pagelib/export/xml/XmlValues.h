#pragma once
#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

/// Numbers and binary data as the texts of an XML tree, whatever the host's locale.
namespace tyx {

/// A number as a text, for the time of one call: `element.SetAttribute("Row", XmlNumber(row))`.
class XmlNumber {
public:
    explicit XmlNumber(std::integral auto value) { SetInteger(std::int64_t(value)); }
    explicit XmlNumber(double value, int decimals = 10); // ten at most
    static XmlNumber Hex(std::uint32_t value);           // "0xff"

    operator std::string_view() const { return {digits, size}; }

private:
    XmlNumber() = default;
    void SetInteger(std::int64_t value);

    char digits[324]; // the largest double has 309 before the point
    std::size_t size;
};

// Blanks and a sign may come first, nothing may follow. An empty text is 0.
std::optional<std::int64_t> ParseXmlInteger(std::string_view text); // also "0x1F"; held to ± 2^32 - 1
std::optional<double> ParseXmlDouble(std::string_view text);

std::string Base64Encode(std::string_view bytes);               // a line feed after every 76 characters
std::optional<std::string> Base64Decode(std::string_view text); // one line feed may follow each group of four

}

#pragma once
#include <optional>
#include <string>

namespace tyx {

/// Cuts RTF into its pieces. A zero byte, or the end of the bytes, closes every group that is open.
class RtfScanner {
public:
    struct Piece {
        enum Kind { Character, Word, GroupStart, GroupEnd } kind;
        char character = 0;
        std::string word{}; // in small letters; or the one sign behind a backslash
        std::optional<int> parameter{};

        bool Is(std::string_view name) const { return kind == Word && word == name; }
        bool Is(char sign) const { return kind == Character && character == sign; }
    };

    explicit RtfScanner(std::string_view bytes) : bytes(bytes) {}
    Piece Next();     // line ends are no pieces
    void SkipGroup(); // the rest of the innermost one
    Piece PeekNext() const { return RtfScanner(*this).Next(); }

    std::size_t position = 0;
    int depth = 0;
    bool ranOut = false;     // of bytes
    bool endedEarly = false; // inside nested groups

private:
    char Take();
    char Peek() const { return position < bytes.size() ? bytes[position] : '\0'; }
    Piece TakeControl();

    std::string_view bytes;
};

}

#include "pagelib/core/richtext/RtfScanner.h"
#include "pagelib/base/Ascii.h"
#include "pagelib/base/Geometry.h"
#include <charconv>

namespace tyx {

char RtfScanner::Take()
{
    ranOut |= position >= bytes.size();
    return ranOut ? '\0' : bytes[position++];
}

RtfScanner::Piece RtfScanner::Next()
{
    char c = Take();
    while (c == '\n' || c == '\r') c = Take();
    switch (c) {
    case '{': ++depth; return {Piece::GroupStart};
    case '}': --depth; return {Piece::GroupEnd};
    case '\t': return {Piece::Word, 0, "tab"};
    case '\\': return TakeControl();
    case '\0':
        endedEarly |= depth > 1;
        depth = 0;
        return {Piece::GroupEnd};
    default: return {Piece::Character, c};
    }
}

RtfScanner::Piece RtfScanner::TakeControl()
{
    Piece piece{Piece::Word};
    if (Peek() == '\0') return piece;
    if (!IsLetter(Peek())) {
        const char sign = Take();
        if (std::string_view(":\\{}").find(sign) != std::string_view::npos) return {Piece::Character, sign};
        if (sign == '~') return {Piece::Character, '\xA0'}; // a blank and a hyphen at which no line breaks
        if (sign == '_') return {Piece::Character, '-'};
        if (sign != '\'') return {Piece::Word, 0, {sign}};
        const std::string_view digits = bytes.substr(position, 2);
        unsigned char code = 0;
        position += std::from_chars(digits.data(), digits.data() + digits.size(), code, 16).ptr - digits.data();
        return {Piece::Character, char(code)};
    }
    while (IsLetter(Peek())) piece.word += ToLower(Take());
    const int sign = Peek() == '-' ? -1 : 1;
    if (sign < 0) Take();
    while (IsDigit(Peek()))
        piece.parameter = Saturated(piece.parameter.value_or(0) * std::int64_t(10) + sign * (Take() - '0'));
    if (Peek() == ' ') Take();
    return piece;
}

void RtfScanner::SkipGroup()
{
    for (const int own = depth; depth >= own && depth > 0;) Next();
}

}

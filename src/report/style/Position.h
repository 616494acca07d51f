#pragma once
#include "report/style/Units.h"
#include <climits>
#include <optional>

/// What stands for a position that the document knows. The values are those of the scripts.
enum class PositionCode : int {
    BOTTOMMARGIN = INT_MIN + 0x5B, // the y of that line
    TOPMARGIN,
    BOTTOM, // of the last object
    TOP,
    RIGHTMARGIN, // the x of that line
    LEFTMARGIN,
    RIGHT,
    LEFT,
    FREE, // as much as the content needs

    MAX = -106, // up to the margin
    YCURSOR,
    XCURSOR,
    RENDERHEIGHT, // of the last text that was measured
    RENDERWIDTH,
    HEIGHT, // of the last object
    WIDTH,
};

/// A number or a code. The numbers -100 to -106 are codes only when a script gives them: for a report they are sizes.
class Position {
public:
    Position(PositionCode code) : value(int(code)), isCode(true) {}
    Position(int number) : isCode(number >= int(PositionCode::BOTTOMMARGIN) && number <= int(PositionCode::FREE))
    {
        value = isCode ? number : Bounded(number);
    }
    static Position FromScript(int number)
    {
        const bool isCode = number >= int(PositionCode::MAX) && number <= int(PositionCode::WIDTH);
        return isCode ? Position(PositionCode(number)) : Position(number);
    }

    std::optional<PositionCode> Code() const { return isCode ? std::optional(PositionCode(value)) : std::nullopt; }
    int Value() const { return value; }
    bool operator==(const Position&) const = default;

private:
    int value;
    bool isCode;
};

/// A second corner so far from the first.
inline Position Sized(int size) { return -Bounded(size); }

/// Where the cursor goes after an object.
enum CursorMode : int {
    CURSOR_NULL,
    CURSOR_LEFTTOP,
    CURSOR_RIGHTTOP,
    CURSOR_LEFTBOTTOM,
    CURSOR_RIGHTBOTTOM,
    CURSOR_NEWLN,
    CURSOR_OF_STYLE = 255,
};

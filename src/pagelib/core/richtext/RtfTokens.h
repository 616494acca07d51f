#pragma once
#include "pagelib/core/richtext/RtfFormats.h"
#include <optional>

/// Rich text as objects and native files hold it: 16-bit codes, each with its operand, up to RtfCode::End.
///
///     RtfFormat format;
///     for (RtfTokenWalker walker(tokens); const RtfToken token = walker.Next();)
///         if (token.code == RtfCode::Text) Show(token.bytes, format);
///         else ApplyFormatCode(token, format);
namespace tyx {

/// Where a page has cut a paragraph. RTF has no word for it, and other readers skip this one. Without it the rest would
/// be laid out as a new paragraph, whose last line may no longer fit.
constexpr std::string_view rtfContinued = "tyxcontinued";

/// What the measure behind it has beyond its twips, in the document's units. Without it too, lines may break elsewhere.
constexpr std::string_view rtfRest = "tyxrest";

struct RtfToken {
    RtfCode code = RtfCode::End;
    int value = 0;
    std::string_view bytes{}; // of a text or a font name, without the zero; the entries of the tab stops

    explicit operator bool() const { return code != RtfCode::End; }
};

/// Never leaves its bytes: where they are damaged, it ends.
class RtfTokenWalker {
public:
    explicit RtfTokenWalker(std::string_view tokens, bool isOld = false) : rest(tokens), isOld(isOld) {}

    RtfToken Next();
    std::string_view GetRest() const { return rest; }
    bool IsDamaged() const { return isDamaged; }

private:
    std::string_view Take(std::int64_t count);
    int TakeNumber(int size); // only 32 bits have a sign

    std::string_view rest;
    bool isOld; // of a file before version 4, whose measures have 16 bits
    bool isDamaged = false;
};

/// False for what is no format: a text, a tab, a break, a continuation, the end.
bool ApplyFormatCode(const RtfToken& token, RtfFormat& format);

/// The tokens of a file in their present form; none when they are damaged.
std::optional<std::string> CheckStoredTokens(std::string_view stored, bool isOld);

/// Writes tokens, and of formats only what differs from those before.
class RtfTokenWriter {
public:
    void Put(const RtfToken& token);
    void PutParagraphFormat(const RtfParaFormat& format);
    void PutCharFormat(const RtfCharFormat& format);

    std::string bytes;

private:
    void PutNumber(int value, int size);

    RtfFormat written;
};

}

#include "pagelib/core/richtext/RtfReader.h"
#include "pagelib/base/Ascii.h"
#include "pagelib/devices/fonts/Charsets.h"
#include "pagelib/devices/fonts/DalFontManager.h"
#include <utility>

namespace tyx {

namespace {

constexpr std::size_t deepest = 4096, longestFontName = 255;

constexpr std::pair<std::string_view, char> signs[] = {{"emdash", '\x97'},
    {"endash", '\x96'},
    {"bullet", '\x95'},
    {"lquote", '\x91'},
    {"rquote", '\x92'},
    {"ldblquote", '\x93'},
    {"rdblquote", '\x94'}};

// Where a character is looked for that its font's own set does not have. Every output knows them. The Vietnamese one
// has accents without a letter, which would be boxes.
constexpr int charsets[] = {defaultCharset, 238, 204, 161, 162, 186, 177, 178, 222, 77, symbolCharset};

// Each stands between blanks.
constexpr std::string_view skippedGroups =
    " * stylesheet falt fonteb fontfile filetbl file keycode revtbl info title subject author operator keywords comment"
    " version doccomm verscomm nextfile template ftnsep ftnsepc ftncn aftnsep aftnsepc aftncn pnseclvl header footer"
    " headerl headerr headerf footerl footerr footerf pn pntexta pntextb bkmkstart bkmkend pict object objclass objname"
    " objdata objalias objsect objitem objtopic result do footnote atrfstart atrfend atnid atnauthor annotation atnref"
    " atntime atnicn fldpriv fldinst datafield xe txe rxe tc nextgraphic ";

}

RtfReader::RtfReader(std::string_view input, const RtfFormat& start, const RtfTables& tables)
    : in(input), tables(tables), state{start}
{
    if (!input.starts_with('{')) {
        PushState();
        in.depth = 1;
    }
    ReadGroup();
    out.Put({RtfCode::End});
    if (in.ranOut) error = TyxError::ReadFailed;
    else if (error == TyxError::None && in.endedEarly) error = TyxError::RtfUnbalanced;
}

void RtfReader::ReadGroup()
{
    do Dispatch(in.Next());
    while (in.depth > 0 && error == TyxError::None);
}

void RtfReader::PushState()
{
    if (outerStates.size() == deepest) error = TyxError::RtfUnbalanced;
    outerStates.push_back(state);
}

void RtfReader::Dispatch(const Piece& piece)
{
    const bool isAtHead = std::exchange(hasGroupBegun, piece.kind == Piece::GroupStart);
    if (piece.Is("*") && (!isAtHead || in.PeekNext().Is("fldrslt") || in.PeekNext().Is("ud")))
        return; // some writers put it before any word
    if (piece.kind == Piece::Character) return WriteCharacter(piece.character);
    for (const auto& [word, sign] : signs)
        if (piece.Is(word)) return WriteCharacter(sign);

    isInRun = false;
    standInLeft = 0;
    if (piece.kind == Piece::GroupStart) return PushState();
    if (piece.kind == Piece::Word) {
        if (ReadSpecial(piece) || ReadCharacterWord(piece) || ReadParagraphWord(piece)) return;
        if (!ReadDestination(piece)) return;
    }
    state = std::move(outerStates.back()); // a group has ended
    outerStates.pop_back();
}

// ---- Control words: false for one that is not of the kind

bool RtfReader::ReadSpecial(const Piece& piece)
{
    if (piece.Is("tab") || piece.Is("cell") || piece.Is(rtfContinued)) {
        WriteFormats();
        out.Put({piece.Is(rtfContinued) ? RtfCode::Continued : RtfCode::Tab});
    } else if (piece.Is("par") || piece.Is("row") || piece.Is("\n") || piece.Is("\r"))
        WriteBreak(RtfCode::ParagraphEnd);
    else if (piece.Is("line")) WriteBreak(RtfCode::LineBreak);
    else if (piece.Is("page") || piece.Is("sect")) {
        out.Put({RtfCode::PageBreak});
        isNewParagraph = true;
    } else if (piece.Is("upr")) { // the same text twice, first without its foreign characters
        if (in.PeekNext().kind == Piece::GroupStart) in.Next(), in.SkipGroup();
    } else return false;
    return true;
}

bool RtfReader::ReadCharacterWord(const Piece& piece)
{
    RtfCharFormat& format = state.character;
    const int number = piece.parameter.value_or(0);
    const auto color = [&] { return tables.colors.contains(number) ? tables.colors[number] : black; };
    if (const auto* attribute = std::ranges::find(rtfAttributes, piece.word, &RtfAttribute::word);
        attribute != std::end(rtfAttributes))
        format.*attribute->member = std::uint8_t(piece.parameter.value_or(1));
    else if (piece.Is("ulnone")) format.underline = 0;
    else if (piece.Is("fs")) format.size = std::clamp(number / 2, 1, int(INT16_MAX));
    else if (piece.Is("cf")) format.textColor = color();
    else if (piece.Is("cb") || piece.Is("highlight")) format.background = color();
    else if (piece.Is("v")) state.isHidden = true;
    else if (piece.Is("uc")) state.standInLength = number;
    else if (piece.Is("u")) WriteUnicode(char16_t(number));
    else if (piece.Is("f") || piece.Is("deff")) {
        TakeFont(number);
        if (piece.Is("f")) state.isFontChosen = true;
        else defaultFont = number;
    } else if (piece.Is("plain")) {
        TakeFont(number);
        format = {.fontName = format.fontName, .charset = format.charset, .position = format.position};
        state.isHidden = state.isFontChosen = false;
    } else return false;
    return true;
}

bool RtfReader::ReadParagraphWord(const Piece& piece)
{
    RtfParaFormat& format = state.paragraph;
    int twips = piece.parameter.value_or(0);
    if (piece.Is("ri")) twips = std::max(twips, 0);
    if (piece.Is("sl")) twips = twips == 1000 ? 0 : Saturated(std::abs(std::int64_t(twips)));

    const int length = Plus(FromTwips(twips), std::exchange(restOfMeasure, piece.Is(rtfRest) ? twips : 0));
    const auto apply = [&](RtfCode code) { return ApplyFormatCode({code, length}, state); };
    for (const auto& [code, word] : rtfWords)
        if (piece.word == word) return apply(code);
    for (const RtfMeasure& measure : rtfMeasures)
        if (piece.word == measure.word) return apply(measure.code);
    for (const RtfSwitch& flag : rtfSwitches) {
        if (piece.word == flag.word) return apply(flag.on);
        if (piece.word.starts_with("no") && piece.word.substr(2) == flag.word) return apply(flag.off);
    }
    if (piece.Is("deftab")) return apply(RtfCode::DefaultTab);
    if (piece.Is("tx")) format.AddTab(length);
    if (piece.Is("pard") && !isInListText) format = {};
    return piece.Is("tx") || piece.Is("pard") || piece.Is(rtfRest);
}

// Reads up to the end of the group.
bool RtfReader::ReadDestination(const Piece& piece)
{
    if (piece.Is("fonttbl")) ReadFontTable();
    else if (piece.Is("colortbl")) ReadColorTable();
    else if (piece.Is("pntext") || piece.Is("listtext")) {
        if (!isInListText) listText = in.position;
        in.SkipGroup();
    } else if (skippedGroups.find(' ' + piece.word + ' ') != skippedGroups.npos) in.SkipGroup();
    else return false;
    return true;
}

// ---- Tables

// An entry ends with a semicolon, or with the braces that most writers give it.
void RtfReader::ReadFontTable()
{
    RtfFont font;
    int number = 0;
    bool isInEntry = false;
    for (const int own = in.depth; in.depth >= own && error == TyxError::None;) {
        const Piece piece = in.Next();
        if (piece.kind == Piece::GroupStart && (isInEntry || in.depth > own + 1)) in.SkipGroup();
        else if (piece.kind == Piece::GroupStart) isInEntry = true;
        else if (piece.Is("f")) isInEntry = true, number = piece.parameter.value_or(0);
        else if (piece.Is("fcharset")) font.charset = std::uint16_t(piece.parameter.value_or(0));
        else if (isInEntry && (piece.Is(';') || piece.kind == Piece::GroupEnd)) {
            tables.fonts[std::exchange(number, 0)] = std::exchange(font, {});
            isInEntry = false;
        } else if (isInEntry && piece.character && font.name.size() < longestFontName) font.name += piece.character;
        else if (!isInEntry && in.depth == own && piece.character && !piece.Is(' ')) error = TyxError::RtfFontTable;
    }
}

void RtfReader::ReadColorTable()
{
    constexpr std::string_view parts[] = {"red", "green", "blue"};
    int number = 0;
    Color color = RtfCharFormat::automatic;
    for (const int own = in.depth; in.depth >= own && error == TyxError::None;) {
        const Piece piece = in.Next();
        if (const auto* part = std::ranges::find(parts, piece.word); part != std::end(parts)) {
            const int shift = 8 * int(part - parts);
            color = (color & white & ~(0xFF << shift)) | (piece.parameter.value_or(0) & 0xFF) << shift;
        } else if (piece.Is(';') || (piece.kind == Piece::GroupEnd && color != RtfCharFormat::automatic))
            tables.colors[number++] = std::exchange(color, RtfCharFormat::automatic);
        else if (piece.kind == Piece::GroupStart) error = TyxError::RtfColorTable;
    }
}

void RtfReader::TakeFont(int number)
{
    const auto font = tables.fonts.find(number);
    if (font == tables.fonts.end()) return;
    state.character.fontName = font->second.name;
    state.character.charset = font->second.charset;
}

void RtfReader::TakeDefaultFont()
{
    if (defaultFont && (state.character.fontName.empty() || !state.isFontChosen)) TakeFont(*defaultFont);
}

// ---- Tokens

void RtfReader::ReadListText()
{
    const RtfScanner outer = in;
    in.position = *std::exchange(listText, {});
    in.depth = 1;
    isInListText = true;
    PushState();
    ReadGroup();
    isInListText = false;
    in = outer;
}

static bool HasOnlySigns(const RtfCharFormat& font)
{
    return font.charset == symbolCharset || EqualIgnoringCase(font.fontName, "Wingdings") ||
           DalFontManager::Instance().IsSymbolFont(font.fontName);
}

// Where no set has it, its stand-ins are shown.
void RtfReader::WriteUnicode(char16_t character)
{
    if (character == u'\u202F') character = u'\u00A0'; // the narrow blank of French punctuation
    TakeDefaultFont();
    const auto has = [character](int charset) { return CodeOf(character, charset) != 0; };
    const int own = state.character.charset;
    const int* const charset = has(own) ? &own : std::ranges::find_if(charsets, has);
    if (charset == std::end(charsets)) return;

    RtfCharFormat format = state.character;
    // Some writers number a list's bullets without naming their font, or name Symbol without its character set.
    if (*charset == symbolCharset && own != symbolCharset && !EqualIgnoringCase(format.fontName, "Symbol"))
        format.fontName = "Wingdings";
    // A font of signs has no letters, but what comes from a web page names a sign by its code there.
    const bool isCode = character < 0x100 && character != u'\u00A0';
    if (*charset != symbolCharset && !isCode && HasOnlySigns(format)) format.fontName = "Arial";
    format.charset = *charset;
    WriteCharacter(char(CodeOf(character, *charset)), &format);
    isInRun = false;
    standInLeft = state.standInLength;
}

void RtfReader::WriteCharacter(char character, const RtfCharFormat* format)
{
    const bool isStandIn = standInLeft > 0;
    if (isStandIn) --standInLeft;
    if (isStandIn || state.isHidden || character == '\0') return;
    if (!isInRun) {
        if (listText) ReadListText();
        WriteFormats(format);
        if (out.bytes.size() != lastRunEnd) out.Put({RtfCode::Text});
        isInRun = hasLineText = true;
    }
    out.bytes.back() = character; // in place of the run's zero
    out.bytes += '\0';
    lastRunEnd = out.bytes.size();
}

void RtfReader::WriteFormats(const RtfCharFormat* format)
{
    if (std::exchange(isNewParagraph, false)) out.PutParagraphFormat(state.paragraph);
    TakeDefaultFont();
    out.PutCharFormat(format ? *format : state.character);
}

void RtfReader::WriteBreak(RtfCode code)
{
    if (state.isHidden) return;
    if (!std::exchange(hasLineText, false)) WriteFormats(); // they give an empty line its height
    out.Put({code});
    isNewParagraph = true;
}

}

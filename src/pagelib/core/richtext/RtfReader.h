#pragma once
#include "pagelib/base/TyxError.h"
#include "pagelib/core/richtext/RtfScanner.h"
#include "pagelib/core/richtext/RtfTokens.h"

namespace tyx {

/// Turns RTF, or plain text that ends with a zero byte, into tokens. It knows characters, paragraphs, tab stops, fonts,
/// colours, the bullets of lists and what fields show; it skips all else, pictures among it.
class RtfReader {
public:
    /// The text's own tables come before the given ones.
    explicit RtfReader(std::string_view input, const RtfFormat& start = {}, const RtfTables& tables = {});

    TyxError GetError() const { return error; }
    const std::string& GetTokens() const { return out.bytes; }
    std::size_t GetLengthRead() const { return in.position; }

private:
    using Piece = RtfScanner::Piece;
    struct State : RtfFormat {
        bool isHidden = false;
        bool isFontChosen = false; // else the default font holds
        int standInLength = 1;     // characters behind each "\u", for readers that do not know it
    };

    void ReadGroup();
    void Dispatch(const Piece& piece);
    void PushState();
    bool ReadSpecial(const Piece& piece);
    bool ReadCharacterWord(const Piece& piece);
    bool ReadParagraphWord(const Piece& piece);
    bool ReadDestination(const Piece& piece);
    void ReadFontTable();
    void ReadColorTable();
    void ReadListText();
    void TakeFont(int number);
    void TakeDefaultFont();

    void WriteUnicode(char16_t character);
    void WriteCharacter(char character, const RtfCharFormat* format = nullptr); // without one, that of the state
    void WriteFormats(const RtfCharFormat* format = nullptr);
    void WriteBreak(RtfCode code);

    RtfScanner in;
    RtfTokenWriter out;
    TyxError error = TyxError::None;
    RtfTables tables;
    State state;
    std::vector<State> outerStates;
    std::optional<int> defaultFont;
    int restOfMeasure = 0;
    int standInLeft = 0; // to skip

    std::optional<std::size_t> listText; // where it stands: it is read with the formats of the text that it precedes
    bool isInListText = false;
    bool hasGroupBegun = false; // just now
    bool isInRun = false, hasLineText = false, isNewParagraph = true;
    std::size_t lastRunEnd = 0;
};

}

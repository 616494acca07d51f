#pragma once
#include <QString>
#include <string_view>

/// The texts of the library's windows, in eleven languages or in the host's own words.
namespace tyx {

class DocData;

/// In the order of the indexes by which a host replaces them.
enum class TextId {
    CopyOf,
    PageOf,
    Band,
    Error,
    Warning,
    Printing,
    Cancel,
    Ok,

    Print,
    FullPage,
    PageWidth,
    ZoomIn,
    ZoomOut,
    FirstPage,
    PreviousPage,
    NextPage,
    LastPage,
    Help,
    About,
    Close,
    Grid,
    PageEntry,
    ZoomFactor,
    Status,
    Ready,
    Mail,
    Open,
    Save,
    CannotOpen,
    CannotWrite,
    Usage,
    Mouse,
    MouseUsage,
    Keyboard,
    KeyboardUsage,
};

/// The numbers take the places of "%u" and "%d" in turn; nothing else in a text has a meaning.
QString GuiText(const DocData& document, TextId id, std::initializer_list<int> numbers = {});

QString HostText(std::string_view bytes); // a title or a status, which is Windows-1252
QString HostName(std::string_view bytes); // the same, unless it is UTF-8, as the name of a file most likely is

QString OnOneLine(QString text, int mostBytes); // with blanks for control characters, and cut to that length in UTF-8

}

#pragma once
#include <array>
#include <optional>

class QKeyEvent;

namespace tyx {

/// Numbered as the host names them.
enum class PreviewAction {
    LineLeft,
    ScreenLeft,
    LineRight,
    ScreenRight,
    LineUp,
    ScreenUp,
    LineDown,
    ScreenDown,
    Top,
    Bottom,
    Print,
    Mail,
    FullPage,
    PageWidth,
    ZoomIn,
    ZoomOut,
    Grid,
    FirstPage,
    PreviousPage,
    NextPage,
    LastPage,
    Help,
    About,
    Close,
    PageEntry,
    Open,
    Save,
    EndZoomTool,
};

/// The key of each action, in the host's codes (TYX_KEY_).
class PreviewKeys {
public:
    static constexpr int count = int(PreviewAction::EndZoomTool) + 1;
    struct Binding {
        int key = 0, firstModifier = 0, secondModifier = 0;
    };

    PreviewKeys();

    void Define(int action, Binding binding); // nothing for what is no action

    /// An entry with a modifier beats one without, and of two modifiers only the second counts.
    std::optional<PreviewAction> Find(const QKeyEvent& pressed) const;

private:
    std::array<Binding, count> bindings;
};

}

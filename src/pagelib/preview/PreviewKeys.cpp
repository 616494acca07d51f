#include "pagelib/preview/PreviewKeys.h"
#include "pagelib/tyx.h"
#include <QKeyEvent>

namespace tyx {

namespace {

constexpr int f1 = TYX_KEY_F1, control = TYX_KEY_CONTROL;

// clang-format off
constexpr std::array<PreviewKeys::Binding, PreviewKeys::count> defaults = {{
    {TYX_KEY_LEFT}, {TYX_KEY_LEFT, control}, {TYX_KEY_RIGHT}, {TYX_KEY_RIGHT, control},
    {TYX_KEY_UP}, {TYX_KEY_UP, control}, {TYX_KEY_DOWN}, {TYX_KEY_DOWN, control}, {TYX_KEY_HOME}, {TYX_KEY_END},
    {f1 + 1}, {f1 + 2},
    {TYX_KEY_INSERT, control}, {TYX_KEY_DELETE, control}, {TYX_KEY_INSERT}, {TYX_KEY_DELETE}, {'G'},
    {TYX_KEY_PAGE_UP, control}, {TYX_KEY_PAGE_UP}, {TYX_KEY_PAGE_DOWN}, {TYX_KEY_PAGE_DOWN, control},
    {f1}, {'I'}, {}, {TYX_KEY_RETURN}, {'O', control}, {'S', control}, {TYX_KEY_ESCAPE}}};

constexpr std::pair<int, int> namedKeys[] = {
    {Qt::Key_Backspace, TYX_KEY_BACKSPACE}, {Qt::Key_Tab, TYX_KEY_TAB}, {Qt::Key_Backtab, TYX_KEY_TAB},
    {Qt::Key_Return, TYX_KEY_RETURN}, {Qt::Key_Enter, TYX_KEY_RETURN}, {Qt::Key_Pause, TYX_KEY_PAUSE},
    {Qt::Key_Escape, TYX_KEY_ESCAPE}, {Qt::Key_Space, TYX_KEY_SPACE},
    {Qt::Key_PageUp, TYX_KEY_PAGE_UP}, {Qt::Key_PageDown, TYX_KEY_PAGE_DOWN},
    {Qt::Key_End, TYX_KEY_END}, {Qt::Key_Home, TYX_KEY_HOME},
    {Qt::Key_Left, TYX_KEY_LEFT}, {Qt::Key_Up, TYX_KEY_UP}, {Qt::Key_Right, TYX_KEY_RIGHT}, {Qt::Key_Down, TYX_KEY_DOWN},
    {Qt::Key_Insert, TYX_KEY_INSERT}, {Qt::Key_Delete, TYX_KEY_DELETE},
    {Qt::Key_Asterisk, TYX_KEY_MULTIPLY}, {Qt::Key_Plus, TYX_KEY_ADD},
    {Qt::Key_Minus, TYX_KEY_SUBTRACT}, {Qt::Key_Slash, TYX_KEY_DIVIDE}};
// clang-format on

/// 0 for a key that has no code.
int CodeOf(const QKeyEvent& event)
{
    const int key = event.key();
    if (key >= '0' && key <= '9') return event.modifiers() & Qt::KeypadModifier ? TYX_KEY_NUMPAD0 + key - '0' : key;
    if (key >= 'A' && key <= 'Z') return key;
    if (key >= Qt::Key_F1 && key <= Qt::Key_F24) return f1 + key - Qt::Key_F1;
    const auto* found = std::ranges::find(namedKeys, key, &std::pair<int, int>::first);
    return found == std::end(namedKeys) ? 0 : found->second;
}

int ScoreOf(const PreviewKeys::Binding& binding, Qt::KeyboardModifiers held)
{
    const auto isHeld = [&](int modifier) {
        return (modifier == TYX_KEY_SHIFT && held & Qt::ShiftModifier) ||
               (modifier == TYX_KEY_CONTROL && held & Qt::ControlModifier) ||
               (modifier == TYX_KEY_ALT && held & Qt::AltModifier);
    };
    if (binding.secondModifier) return isHeld(binding.secondModifier) ? 2 : -1;
    if (binding.firstModifier) return isHeld(binding.firstModifier) ? 1 : -1;
    return 0;
}

}

PreviewKeys::PreviewKeys() : bindings(defaults) {}

void PreviewKeys::Define(int action, Binding binding)
{
    if (action >= 0 && action < count) bindings[action] = binding;
}

std::optional<PreviewAction> PreviewKeys::Find(const QKeyEvent& pressed) const
{
    const int key = CodeOf(pressed);
    if (!key) return std::nullopt;
    std::optional<PreviewAction> winner;
    int best = -1;
    for (int action = 0; action < count; ++action) {
        const int score = ScoreOf(bindings[action], pressed.modifiers());
        if (bindings[action].key != key || score <= best) continue;
        best = score;
        winner = PreviewAction(action);
    }
    return winner;
}

}

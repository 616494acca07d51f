#include "pagelib/preview/windows/PreviewToolbar.h"
#include "pagelib/preview/mail/Mail.h"
#include "pagelib/preview/ThemeColors.h"
#include "pagelib/preview/windows/Preview.h"
#include "pagelib/preview/windows/PreviewIcons.h"

namespace tyx {

namespace {

constexpr auto barStyle = R"(
    QToolBar { background: qlineargradient(x1: 0, y1: 0, x2: 0, y2: 1, stop: 0 %1, stop: 1 %2);
               border: none; border-bottom: 1px solid %3; padding: 2px 4px; spacing: 1px }
    QToolBar::separator { background: %3; width: 1px; margin: 5px 5px }
    QToolButton[isCommand="true"] { background: transparent; border: 1px solid transparent; padding: 2px })";

constexpr auto flatButtons = R"(
    QToolButton[isCommand="true"]:hover { border-color: palette(light) palette(dark) palette(dark) palette(light) }
    QToolButton[isCommand="true"]:checked { background: palette(light) }
    QToolButton[isCommand="true"]:checked, QToolButton[isCommand="true"]:pressed {
        border-color: palette(dark) palette(light) palette(light) palette(dark) })";

constexpr auto themedButtons = R"(
    QToolButton[isCommand="true"] { border-radius: 2px }
    QToolButton[isCommand="true"]:checked { background: %1; border-color: %2 }
    QToolButton[isCommand="true"]:hover { background: %3; border-color: %4 }
    QToolButton[isCommand="true"]:pressed, QToolButton[isCommand="true"]:checked:hover { background: %5 })";

}

PreviewToolbar::PreviewToolbar(Preview& preview, QWidget* parent) : QToolBar(parent), preview(preview)
{
    setIconSize({iconSide, iconSide});
    for (const auto& group : ButtonGroups(preview.GetDocument().openFlags)) {
        if (!buttons.empty()) addSeparator();
        for (const PreviewCommand command : group) {
            QAction* action = addAction(IconOf(command), {}, this, [&preview, command] { preview.Run(command); });
            action->setCheckable(preview.GetState().IsLatched(command).has_value());
            widgetForAction(action)->setProperty("isCommand", true); // unlike the button for those without room
            buttons.emplace_back(command, action);
        }
    }
}

void PreviewToolbar::Follow()
{
    const PreviewState& state = preview.GetState();
    const TyxLayout& pages = preview.GetDocument().layout;
    for (const auto& [command, action] : buttons) {
        action->setEnabled(state.IsEnabled(command, pages.GetVisualPageNumber(), pages.GetPageCount()) &&
                           (command != PreviewCommand::Mail || IsMailAvailable()));
        action->setChecked(state.IsLatched(command).value_or(false));
    }
}

void PreviewToolbar::ApplyLook(const ThemeColors& colors, bool isFlat)
{
    const QString ofButtons = isFlat ? QString(flatButtons)
                                     : QString(themedButtons)
                                           .arg(colors.latchedFill.name(),
                                               colors.latchedOutline.name(),
                                               colors.hoverFill.name(),
                                               colors.hoverOutline.name(),
                                               colors.pressedFill.name());
    setStyleSheet(
        QString(barStyle).arg(colors.gradientStart.name(), colors.gradientEnd.name(), colors.darkLine.name()) +
        ofButtons);
    for (const auto& [command, action] : buttons) {
        const QString text = GuiText(preview.GetDocument(), TextId(command));
        action->setText(text);
        action->setToolTip(text);
    }
}

}

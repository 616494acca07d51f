#include "pagelib/preview/PreviewState.h"
#include "pagelib/core/objects/Frame.h"
#include "pagelib/core/TyxPage.h"
#include "pagelib/tyx.h"

namespace tyx {

using enum PreviewCommand;

bool HasButton(int openFlags, PreviewCommand command)
{
    switch (command) {
    case Open: return !(openFlags & TYX_OPEN_NO_OPEN_BUTTON);
    case Save: return !(openFlags & TYX_OPEN_NO_SAVE_BUTTON);
    case Print: return !(openFlags & TYX_OPEN_NO_PRINT_BUTTON);
    case Mail: return !(openFlags & TYX_OPEN_NO_MAIL_BUTTON);
    case FullPage:
    case PageWidth:
    case ZoomTool:
    case ZoomOut: return !(openFlags & TYX_OPEN_NO_SCALE_BUTTONS);
    case Grid: return openFlags & TYX_OPEN_GRID_BUTTON;
    case Help: return !(openFlags & TYX_OPEN_NO_HELP_BUTTON);
    case About: return !(openFlags & TYX_OPEN_NO_ABOUT_BUTTON);
    case Close: return !(openFlags & TYX_OPEN_NO_CLOSE_BUTTON);
    default: return !(openFlags & TYX_OPEN_NO_NAVIGATION_BUTTONS);
    }
}

std::vector<std::vector<PreviewCommand>> ButtonGroups(int openFlags)
{
    std::vector<std::vector<PreviewCommand>> groups = {{Open, Save},
        {Print, Mail},
        {FullPage, PageWidth, ZoomTool, ZoomOut},
        {Grid},
        {FirstPage, PreviousPage, NextPage, LastPage},
        {Help, About},
        {Close}};
    for (auto& group : groups) std::erase_if(group, [&](auto command) { return !HasButton(openFlags, command); });
    std::erase_if(groups, [](const auto& group) { return group.empty(); });
    return groups;
}

int ObjectIdAt(const TyxPage& page, Point point)
{
    for (const auto& object : page.objects) {
        if (!object->rect.Normalized().Touches({point.x, point.y, point.x, point.y})) continue;
        if (const auto* frame = dynamic_cast<const Frame*>(object.get()); frame && frame->id) return frame->id;
    }
    return 0;
}

bool PreviewState::IsEnabled(PreviewCommand command, int page, int pageCount) const
{
    switch (command) {
    case ZoomTool: return model.CanZoomIn();
    case ZoomOut: return model.CanZoomOut();
    case FirstPage:
    case PreviousPage: return page > 1;
    case NextPage:
    case LastPage: return page < pageCount;
    case Mail: return mailEnabled;
    case Close: return closeEnabled;
    default: return true;
    }
}

std::optional<bool> PreviewState::IsLatched(PreviewCommand command) const
{
    switch (command) {
    case FullPage: return model.GetMode() == ScaleMode::FullPage;
    case PageWidth: return model.GetMode() == ScaleMode::PageWidth;
    case ZoomTool: return model.GetMode() == ScaleMode::ZoomTool;
    case Grid: return gridVisible;
    default: return std::nullopt;
    }
}

}

#include "pagelib/core/objects/VEllipse.h"
#include "pagelib/core/Wysiwyg.h"

namespace tyx {

void VEllipse::Paint(WYSIWYG& context) const
{
    if (!HasVisibleFrame()) return;
    const auto toDevice = [&](const Rect& area) { return context.ToDevice(area).Adjusted(0, 0, 1, 1); };
    Dal& device = context.GetDevice();
    const Rect box = toDevice(GetOutlineRect());
    if (flags & Shadowed) {
        const Rect shadow =
            GetOutlineRect().Moved(shadowOffset, shadowOffset).Adjusted(0, 0, pen.size / 2, pen.size / 2);
        SelectShadowTools(context);
        device.DrawEllipseShadow(box, toDevice(shadow));
    }
    const auto gradient = GetGradient(context, 16);
    if (gradient) device.FillEllipseGradient(box, *gradient);
    SelectTools(context, box.TopLeft(), gradient.has_value());
    device.Ellipse(box);
}

}

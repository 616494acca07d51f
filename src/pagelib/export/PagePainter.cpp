#include "pagelib/export/PagePainter.h"
#include "pagelib/core/DocData.h"

namespace tyx {

bool PaintPage(WYSIWYG& context, const Rect& area, const std::function<bool()>& goesOn)
{
    TyxLayout& layout = context.GetDocument()->layout;
    const Rect clip = context.ToInternal(area).Grown(3);
    for (std::size_t k = 0;; ++k) {
        // Looked up for each object: the one before may have let the host remove the page.
        const TyxPage& page = context.IsPrintingOrExporting() ? layout.GetPage() : layout.GetVisualPage();
        if (k >= page.objects.size()) return true;
        page.objects[k]->Draw(context, &clip);
        if (goesOn && !goesOn()) return false;
    }
}

}

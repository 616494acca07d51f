#include "pagelib/export/PdfFormat.h"
#include "pagelib/core/objects/VBookmark.h"
#include "pagelib/core/Wysiwyg.h"
#include "pagelib/devices/pdf/DalPDFDocument.h"
#include "pagelib/export/PageLoop.h"

namespace tyx {

namespace {

PdfSettings SettingsOf(const ExportOptions& options)
{
    PdfSettings settings = options.pdf;
    settings.compression = options.compression;
    settings.encrypt = options.encryption;
    return settings;
}

class PdfPages {
public:
    PdfPages(DocData& document, DalPDFDocument& device)
        : device(device), context(&document, device, {.printing = true, .zoom = document.printScale})
    {}

    TyxError Add(const TyxPage& page)
    {
        device.StartPage(page.size);
        const Rect paper{0, 0, page.size.width, page.size.height};
        for (const auto& object : page.objects)
            if (object->kind == TyxObjectKind::Bookmark) Add(static_cast<const VBookmark&>(*object));
            else object->Draw(context, &paper);
        return device.GetError();
    }

private:
    // One whose parent is not in the outline yet stands at the top.
    void Add(const VBookmark& bookmark)
    {
        if (!bookmark.IsVisible(context)) return;
        const BookmarkSettings& looks = bookmark.settings;
        const PdfBookmark entry{bookmark.title, looks.destination, looks.color, looks.style, looks.zoom};
        DalPDFOutlineItem* parent = items[bookmark.parent];
        items[bookmark.GetHandle()] = device.AddOutlineItem(parent, entry, context.ToDevice(bookmark.rect));
    }

    DalPDFDocument& device;
    WYSIWYG context;
    std::unordered_map<void*, DalPDFOutlineItem*> items; // by handle
};

}

TyxError WritePdf(DocData& document, RfwStream& target, PageRange range)
{
    DalPDFDocument device(target, SettingsOf(document.exportOptions));
    PdfPages pages(document, device);
    const ExportProgress untilTheEnd(document.view.get()); // the pictures are written after the last page
    const TyxError error = ForEachPage(document, range, [&](const TyxPage& page, bool) { return pages.Add(page); });
    if (error != TyxError::None) return error;
    device.EndDocument();
    return device.GetError();
}

}

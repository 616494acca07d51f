#include "pagelib/export/NativeFormat.h"
#include "pagelib/core/NativeFile.h"
#include "pagelib/export/PageLoop.h"

namespace tyx {

namespace {

TyxError AppendPages(DocData& document, NativeFile& file, PageRange range)
{
    const TyxError error = ForEachPage(document, range, [&](const TyxPage& page, bool) {
        file.InsertPage(file.GetPageCount() + 1);
        return file.WritePage(file.GetPageCount(), page);
    });
    return error == TyxError::None ? file.Complete() : error;
}

TyxError TakePages(DocData& document, NativeFile& file, PageRange range)
{
    TyxLayout& layout = document.layout;
    const auto [from, to] = ClampPageRange(range, file.GetPageCount());
    for (int number = std::max(from, 1); number <= to; ++number) {
        std::optional<TyxPage> page = file.ReadPage(number);
        if (!page) return TyxError::ReadFailed;
        if (!layout.GotoPage(layout.GetPageCount())) return document.lastError;
        const bool takesItsPlace = number == from && !layout.IsOnFile() && layout.GetPage().objects.empty();
        if (!takesItsPlace && !layout.AddPage()) return document.lastError;
        layout.ChangePage() = std::move(*page);
        document.OutputHeaderAndFooter();
    }
    return TyxError::None;
}

}

TyxError WriteNative(DocData& document, RfwStream& target, PageRange range)
{
    NativeFile file(document);
    const TyxError error = file.OpenWrite(target);
    return error == TyxError::None ? AppendPages(document, file, range) : error;
}

TyxError AppendNative(DocData& document, RfwStream& target, PageRange range)
{
    if (target.GetSize() == 0) return WriteNative(document, target, range);
    NativeFile file(document);
    if (const TyxError error = file.OpenRead(target); error != TyxError::None) return error;
    if (file.IsReadOnly()) return TyxError::WriteFailed;

    if (file.GetPageCount() == 1) {
        const std::optional<TyxPage> only = file.ReadPage(1);
        if (!only) return TyxError::ReadFailed;
        if (only->objects.empty() && file.RemovePage(1) != TyxError::None) return TyxError::WriteFailed;
    }
    NativeHeader& header = file.GetHeader();
    header.layoutFlags = TyxLayout::MergedFlags(header.layoutFlags, document.layout.flags);
    return AppendPages(document, file, range);
}

TyxError ReadNative(DocData& document, RfwStream& source, PageRange range)
{
    NativeFile file(document);
    TyxError error = file.OpenRead(source);
    if (error != TyxError::None) return error;

    const int before = document.layout.GetPageNumber();
    error = TakePages(document, file, range);
    if (error == TyxError::None) file.GetHeader().ApplyTo(document);
    if (!document.layout.GotoPage(before)) return document.lastError;
    return error == TyxError::None ? document.lastError : error; // the pages are there, but a picture may be missing
}

}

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
    if (const TyxError error = file.OpenRead(source); error != TyxError::None) return error;

    const auto [from, to] = ClampPageRange(range, file.GetPageCount());
    const int first = std::max(from, 1);
    const TyxError error = TakePages(document, to - first + 1, [&](int index) { return file.ReadPage(first + index); });
    if (error != TyxError::None) return error;
    file.GetHeader().ApplyTo(document);
    return document.lastError; // the pages are there, but a picture may be missing
}

}

#include "pagelib/core/TyxLayout.h"
#include "pagelib/core/DocData.h"
#include "pagelib/core/NativeFile.h"
#include <utility>

namespace tyx {

TyxLayout::TyxLayout(DocData& document) : document(document) { slots.push_back(NewSlot()); }

TyxLayout::~TyxLayout() = default;

bool TyxLayout::OpenDocumentFile(const std::string& path)
{
    auto opened = std::make_unique<NativeFile>(document);
    const bool isNew = RfwFileStream(path, RfwFileStream::Mode::Read).GetSize() == 0;
    if (!document.Check(opened->Open(path, document.fileReadOnly && !isNew))) return false;
    file = std::move(opened);
    file->GetHeader().ApplyTo(document);

    slots.clear();
    if (file->GetPageCount() == 0) {
        file->InsertPage(1);
        slots.push_back(NewSlot());
    }
    while (GetPageCount() < file->GetPageCount()) {
        Slot& slot = *slots.emplace_back(NewSlot());
        slot.known = slot.loaded = slot.changed = false;
    }
    return Load(1);
}

bool TyxLayout::Close()
{
    if (!file) return true;
    bool complete = true;
    if (!IsReadOnly()) {
        for (int page = 1; page <= GetPageCount(); ++page) complete &= Unload(page);
        complete &= CompleteFile();
    }
    file.reset();
    return complete;
}

// After every change of the file: a host that crashes must find the pages that it had stored.
bool TyxLayout::CompleteFile()
{
    file->GetHeader().TakeFrom(document);
    return document.Check(file->Complete());
}

void TyxLayout::Swap(TyxLayout& other)
{
    std::swap(flags, other.flags);
    std::swap(file, other.file);
    std::swap(slots, other.slots);
    std::swap(number, other.number);
    std::swap(visualNumber, other.visualNumber);
}

bool TyxLayout::IsReadOnly() const { return file && file->IsReadOnly(); }

std::string TyxLayout::GetFileName() const { return file ? file->GetName() : std::string(); }

bool TyxLayout::GotoPage(int to)
{
    to = std::clamp(to, 1, GetPageCount());
    if (to == number) return Load(number);
    const bool stored = Unload(std::exchange(number, to));
    return Load(number) && stored;
}

TyxPage& TyxLayout::ChangePage()
{
    Slot& slot = SlotOf(number);
    slot.changed = true;
    return slot.page;
}

void TyxLayout::Append(std::unique_ptr<TyxObject> object)
{
    ChangePage().lastPosition = object->rect;
    AppendAside(std::move(object));
}

void TyxLayout::AppendAside(std::unique_ptr<TyxObject> object) { ChangePage().objects.push_back(std::move(object)); }

void TyxLayout::ClearPage()
{
    ChangePage().objects.clear();
    document.RefreshView();
}

bool TyxLayout::InsertPageAt(int at)
{
    if (IsReadOnly()) return document.Check(TyxError::WriteFailed);
    if (!Unload(number)) return false;
    slots.insert(slots.begin() + at - 1, NewSlot());
    if (file) file->InsertPage(at);
    if (visualNumber > at) ++visualNumber;
    number = at;
    document.RefreshView();
    return true;
}

bool TyxLayout::RemovePage()
{
    if (IsReadOnly()) return document.Check(TyxError::WriteFailed);
    if (GetPageCount() == 1) {
        ClearPage();
        return true;
    }
    if (file) {
        if (!document.Check(file->RemovePage(number))) return false;
        CompleteFile();
    }
    slots.erase(slots.begin() + number - 1);
    visualNumber = std::min(visualNumber - (visualNumber > number), GetPageCount());
    number = std::min(number, GetPageCount());
    document.RefreshView();
    return Load(number);
}

const TyxPage& TyxLayout::GetVisualPage()
{
    Load(visualNumber);
    return SlotOf(visualNumber).page;
}

void TyxLayout::GotoVisualPage(int to)
{
    const int left = std::exchange(visualNumber, std::clamp(to, 1, GetPageCount()));
    if (left == visualNumber) return;
    for (const auto& object : SlotOf(left).page.objects) object->ReleaseDeviceBitmap();
    if (left != number) Unload(left);
}

int TyxLayout::GetNextOutHeight() const
{
    const bool isKnown = number < GetPageCount() && SlotOf(number + 1).known;
    return (isKnown ? SlotOf(number + 1).page.outRect : document.settings.outRect).Height();
}

std::unique_ptr<TyxLayout::Slot> TyxLayout::NewSlot() const
{
    auto slot = std::make_unique<Slot>();
    TyxPage& page = slot->page;
    page.size = document.settings.pageSize;
    page.landscape = document.landscape;
    page.paperBin = document.paperBin;
    page.outRect = page.lastPosition = document.settings.outRect;
    page.lastPosition.bottom = page.outRect.top;
    return slot;
}

// A page that cannot be read stays empty and is tried again, until the host changes it.
bool TyxLayout::Load(int pageNumber)
{
    Slot& slot = SlotOf(pageNumber);
    if (slot.loaded || slot.changed) return true;
    std::optional<TyxPage> stored = file->ReadPage(pageNumber);
    if (!stored) return document.Check(TyxError::ReadFailed);

    auto& objects = slot.page.objects;
    if (slot.known) objects = std::move(stored->objects);
    else slot.page = std::move(*stored);
    for (auto& [place, bookmark] : std::exchange(slot.bookmarks, {}))
        objects.insert(objects.begin() + std::min(place, objects.size()), std::move(bookmark));
    slot.known = slot.loaded = true;
    return true;
}

// A changed page that the file cannot take stays in memory.
bool TyxLayout::Unload(int pageNumber)
{
    Slot& slot = SlotOf(pageNumber);
    if (!file || (slot.changed && IsReadOnly())) return true;
    if (slot.changed && !(document.Check(file->WritePage(pageNumber, slot.page)) && CompleteFile())) return false;

    auto objects = std::move(slot.page.objects);
    for (std::size_t place = 0; place < objects.size(); ++place)
        if (objects[place]->kind == TyxObjectKind::Bookmark)
            slot.bookmarks.emplace_back(place, std::move(objects[place]));
    slot.loaded = slot.changed = false;
    return true;
}

PageRange ClampPageRange(PageRange range, int pageCount)
{
    const int to = range.to <= 0 ? pageCount : std::min(range.to, pageCount);
    return {std::min(std::max(range.from, 1), to), to};
}

}

#pragma once
#include "pagelib/base/TyxError.h"
#include "pagelib/core/TyxPage.h"

namespace tyx {

class NativeFile;

/// The pages of a document, numbered from 1; there is always one. On a file, only the current and the shown page have
/// their objects in memory, and the handles of a page's objects end when it is left. What fails is told as the
/// document's last error.
class TyxLayout {
public:
    explicit TyxLayout(DocData& document);
    ~TyxLayout();

    bool OpenDocumentFile(const std::string& path); // of a new layout, which gets the file's pages
    bool Close();                                   // completes the file
    void Swap(TyxLayout& other);                    // of the same document
    bool IsOnFile() const { return file != nullptr; }
    bool IsReadOnly() const;
    std::string GetFileName() const; // a whole path, or none

    int GetPageCount() const { return int(slots.size()); }
    int GetPageNumber() const { return number; }
    bool GotoPage(int to); // or to the nearest one

    // ---- The current page

    const TyxPage& GetPage() const { return SlotOf(number).page; }
    TyxPage& ChangePage();
    void Append(std::unique_ptr<TyxObject> object);                              // which gives the last position
    void AppendAside(std::unique_ptr<TyxObject> object);                         // which leaves it
    void SetRenderedSize(Size size) { SlotOf(number).page.renderedSize = size; } // no file holds it: not a change
    void ClearPage();

    int GetNextOutHeight() const; // between the margins of the page after it, or of a new one

    bool AddPage() { return InsertPageAt(GetPageCount() + 1); } // both become the current page
    bool InsertPage() { return InsertPageAt(number); }
    bool RemovePage(); // the only page is cleared instead

    // ---- The page that a preview shows

    int GetVisualPageNumber() const { return visualNumber; }
    const TyxPage& GetVisualPage();
    void GotoVisualPage(int to);

    // ---- Edit protection, once given, passes to every file and document that gets these pages

    static constexpr std::uint32_t editable = 1;
    std::uint32_t flags = editable;
    static std::uint32_t MergedFlags(std::uint32_t a, std::uint32_t b) { return ((a | b) & ~editable) | (a & b); }

private:
    struct Slot {
        TyxPage page;
        bool known = true;  // false for a page of the file that was never read
        bool loaded = true; // its objects are there
        bool changed = true;
        std::vector<std::pair<std::size_t, std::unique_ptr<TyxObject>>> bookmarks; // meanwhile, with their places
    };
    Slot& SlotOf(int pageNumber) const { return *slots[pageNumber - 1]; }
    std::unique_ptr<Slot> NewSlot() const;
    bool InsertPageAt(int at);
    bool Load(int pageNumber);
    bool Unload(int pageNumber);
    bool CompleteFile();

    DocData& document;
    std::unique_ptr<NativeFile> file;
    std::vector<std::unique_ptr<Slot>> slots;
    int number = 1, visualNumber = 1;
};

/// The pages that a host asks for, held within those that exist. An end of 0 or less is the last page.
struct PageRange {
    int from = 1, to = 0;
};
PageRange ClampPageRange(PageRange range, int pageCount);

}

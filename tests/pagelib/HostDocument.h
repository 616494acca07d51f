#pragma once
#include "pagelib/core/DocData.h"
#include "pagelib/tyx.h"
#include <ostream>

/// A document as a host holds it, closed at the end, with a look at what is inside.
class HostDocument {
public:
    explicit HostDocument(const std::string& fileName = {}, int flags = 0)
        : handle(TyxOpenDocFile(nullptr, fileName.c_str(), nullptr, flags))
    {}
    HostDocument(const HostDocument&) = delete;
    ~HostDocument() { TyxCloseDoc(handle); }

    operator TyxHandle() const { return handle; }
    tyx::DocData& Data() const { return *tyx::HandleTarget::Find(handle).document; }
    template <class Object = tyx::TyxObject> const Object& Last() const
    {
        return dynamic_cast<const Object&>(*Data().layout.GetPage().objects.back());
    }

    std::string Bytes(int exportType) const; // through a memory stream
    bool Read(std::string_view bytes) const;
    std::string PdfPages() const; // an uncompressed PDF without what differs each time

    /// Pages are told apart by a line whose start is their mark, in centimetres; 0 is a page without one.
    void Mark(int mark) const { TyxLine(handle, mark, 1, 100, 1); }
    void MarkPages(std::initializer_list<int> marks) const; // from the current page on
    std::vector<int> Marks() const;

private:
    TyxHandle handle;
};

namespace tyx {

inline void PrintTo(const Rect& rect, std::ostream* out)
{
    *out << rect.left << ' ' << rect.top << ' ' << rect.right << ' ' << rect.bottom;
}

}

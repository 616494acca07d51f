#include "pagelib/devices/pdf/PdfOutline.h"
#include "pagelib/devices/pdf/PdfOutput.h"

namespace tyx {

void DalPDFOutlineNode::WriteChildren(PdfText& out) const
{
    if (first) out << "/First " << *first << "\n/Last " << *last << '\n';
}

void DalPDFOutlineItem::Write(PdfObjectText& out) const
{
    out << "<<\n";
    out.WriteString("/Title", bookmark.title);
    out.Line("/Parent", *parent);
    if (previous) out.Line("/Prev", *previous);
    if (next) out.Line("/Next", *next);
    WriteChildren(out);
    WriteDestination(out);
    if (childCount > 0) out.Line("/Count", IsOpen() ? childCount : -childCount);
    if (hasLooks) {
        out.Line("/C [", PdfText::Components{bookmark.color}, ']');
        out.Line("/F", (bookmark.style & PdfBookmark::Bold ? 2 : 0) + (bookmark.style & PdfBookmark::Italic ? 1 : 0));
    }
    out << ">>\n";
}

void DalPDFOutlineItem::WriteDestination(PdfText& out) const
{
    const auto write = [&](const auto&... view) { out.Line("/Dest [", page, view..., ']'); };
    switch (bookmark.destination) {
    case PdfBookmark::Xyz: return write("/XYZ", place.left, place.top, PdfText::Fixed{bookmark.zoom, 6});
    case PdfBookmark::Fit: return write("/Fit");
    case PdfBookmark::FitH: return write("/FitH", place.top);
    case PdfBookmark::FitV: return write("/FitV", place.left);
    case PdfBookmark::FitR: return write("/FitR", place.left, place.top, place.right, place.bottom);
    case PdfBookmark::FitB: return write("/FitB");
    case PdfBookmark::FitBH: return write("/FitBH", place.top);
    case PdfBookmark::FitBV: return write("/FitBV", place.left);
    }
}

void DalPDFOutlineDictionary::Link(DalPDFOutlineNode& item, DalPDFOutlineNode& parent)
{
    item.parent = &parent;
    item.previous = parent.last;
    (parent.last ? parent.last->next : parent.first) = &item;
    parent.last = &item;
    ++parent.childCount;
}

std::vector<DalPDFObject*> DalPDFOutlineDictionary::GetObjects()
{
    std::vector<DalPDFObject*> objects;
    for (DalPDFOutlineNode* node = IsEmpty() ? nullptr : this; node;) {
        objects.push_back(node);
        if (node->first) {
            node = node->first;
            continue;
        }
        while (node && !node->next) node = node->parent;
        if (node) node = node->next;
    }
    return objects;
}

void DalPDFOutlineDictionary::Write(PdfObjectText& out) const
{
    out << "<<\n/Type /Outlines\n";
    WriteChildren(out);
    if (const auto open = std::ranges::count_if(items, &DalPDFOutlineItem::IsOpen)) out.Line("/Count", open);
    out << ">>\n";
}

}

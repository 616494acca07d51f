#pragma once
#include "pagelib/devices/pdf/DalPDFObject.h"
#include <deque>

namespace tyx {

/// How an entry of the outline looks, and how it shows its place.
struct PdfBookmark {
    enum Destination { Xyz = 1, Fit, FitH, FitV, FitR, FitB, FitBH, FitBV }; // any other leads nowhere
    enum Style { Bold = 1, Italic = 2, Open = 4 };

    std::string title;
    int destination = Fit;
    Color color = black;
    int style = 0;
    double zoom = 0;
};

/// The outline or one of its entries: what has entries below it.
class DalPDFOutlineNode : public DalPDFObject {
protected:
    void WriteChildren(PdfText& out) const;

private:
    friend class DalPDFOutlineDictionary;
    friend class DalPDFOutlineItem;

    DalPDFOutlineNode *parent = nullptr, *previous = nullptr, *next = nullptr, *first = nullptr, *last = nullptr;
    int childCount = 0;
};

class DalPDFOutlineItem : public DalPDFOutlineNode {
public:
    /// `place` is in points from the bottom left of the page. Colour and style came with PDF 1.4.
    DalPDFOutlineItem(PdfBookmark bookmark, const DalPDFObject& page, const Rect& place, bool hasLooks)
        : bookmark(std::move(bookmark)), page(page), place(place), hasLooks(hasLooks)
    {}

    bool IsOpen() const { return bookmark.style & PdfBookmark::Open; }
    void Write(PdfObjectText& out) const override;

private:
    void WriteDestination(PdfText& out) const;

    PdfBookmark bookmark;
    const DalPDFObject& page;
    Rect place;
    bool hasLooks;
};

class DalPDFOutlineDictionary : public DalPDFOutlineNode {
public:
    DalPDFOutlineItem& Add(DalPDFOutlineItem* parent, auto&&... arguments) // those of the item
    {
        DalPDFOutlineItem& item = items.emplace_back(arguments...);
        Link(item, parent ? static_cast<DalPDFOutlineNode&>(*parent) : *this);
        return item;
    }
    bool IsEmpty() const { return items.empty(); }
    std::vector<DalPDFObject*> GetObjects(); // itself, then each entry before those below it; none when it is empty
    void Write(PdfObjectText& out) const override;

private:
    static void Link(DalPDFOutlineNode& item, DalPDFOutlineNode& parent);

    std::deque<DalPDFOutlineItem> items;
};

}

#pragma once
#include "pagelib/base/RfwStream.h"
#include "pagelib/devices/pdf/DalPDFObject.h"
#include <deque>
#include <memory>

namespace tyx {

/// The operators of a page. They wait in a spool until the page is written.
class DalPDFContentStream : public DalPDFObject {
public:
    void Keep(std::string_view operators, RfwStream& spool); // at the spool's position
    void Write(PdfObjectText& out) const override;

private:
    RfwStream* spool = nullptr;
    int64_t start = 0, size = 0;
};

/// The resources that a page uses, each once.
class DalPDFResourceContainer : public DalPDFObject {
public:
    void Write(PdfObjectText& out) const override;

    std::vector<DalPDFNamedResource*> members;
};

class DalPDFPage : public DalPDFObject {
public:
    DalPDFPage(const DalPDFObject& tree, Size size) : tree(tree), size(size) {}

    void Write(PdfObjectText& out) const override;
    std::vector<DalPDFObject*> GetDependents() override;
    void DropResources(); // once it is written, only its number is needed

    DalPDFContentStream content;
    DalPDFResourceContainer resources;
    std::vector<std::unique_ptr<DalPDFNamedResource>> ownResources; // which no other page can use

private:
    const DalPDFObject& tree;
    Size size; // in a document's units
};

class DalPDFPageTree : public DalPDFObject {
public:
    void Write(PdfObjectText& out) const override;

    std::deque<DalPDFPage> pages;
};

}

#pragma once
#include "pagelib/devices/pdf/DalPDFObject.h"

namespace tyx {

/// Tells the reader of a linearized file which bytes each page needs. Offsets count as if this object were not there.
class DalPDFHintStream : public DalPDFObject {
public:
    /// Objects that follow each other, by number and in the file.
    struct Group {
        int64_t firstNumber = 0, count = 0, offset = 0, length = 0;
    };
    struct Page {
        Group own;
        std::vector<int64_t> shared; // indexes into sharedLengths
    };

    void Write(PdfObjectText& out) const override;

    std::vector<Page> pages;
    std::vector<int64_t> sharedLengths; // of each object of the first page, then of those that later pages share
    Group shared, outlines;
};

}

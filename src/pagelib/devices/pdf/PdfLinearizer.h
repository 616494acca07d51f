#pragma once
#include "pagelib/devices/pdf/DalPDFHintStream.h"
#include "pagelib/devices/pdf/PdfFile.h"

namespace tyx {

/// Writes the end of a PDF of one page or more for fast web view: a reader shows the first page from the front of the
/// file, and finds each other by the hints. The front tells where the body's objects are, so the body is spooled first.
///
///     header, linearization dictionary, cross references of the first page, catalog, encryption, hints
///     body: first page with the outline, each other page, what those share, page tree, information
///     cross references of all the rest
class PdfLinearizer {
public:
    explicit PdfLinearizer(PdfFile& file);
    void Write();

private:
    using Objects = std::vector<DalPDFObject*>;
    struct Page {
        Objects own, shared;
    };
    /// Positions in the file. They are written with ten digits, so that the front is as long before they are known.
    struct Layout {
        int64_t hints = 0, body = 0, mainTable = 0, beforeEntries = 0, end = 0;
    };

    void AssignObjectsToPages();
    void Renumber();
    void WriteBody();
    DalPDFHintStream::Group GroupOf(const Objects& objects) const;
    void FillHints();
    std::string Format(const DalPDFObject& object) const;
    std::string FormatDictionary() const;
    std::string FormatFront() const;
    std::string FormatMainTable() const;
    int64_t OffsetInBody(int number) const { return layout.body + body.PlaceOf(number).offset; }

    PdfFile& file;
    std::unique_ptr<RfwStream> spool;
    PdfOutput body;
    std::vector<Page> pages;
    Objects sharedObjects; // by later pages alone
    int dictionaryNumber = 0;
    DalPDFHintStream hints;
    Layout layout;
};

}

#pragma once
#include "pagelib/devices/pdf/PdfText.h"
#include <vector>

namespace tyx {

class PdfObjectText;

/// A numbered object of a PDF. Objects refer to each other by pointer, because fast web view numbers them anew.
class DalPDFObject {
public:
    DalPDFObject() = default;
    DalPDFObject(const DalPDFObject&) = delete;
    virtual ~DalPDFObject() = default;

    virtual void Write(PdfObjectText& out) const = 0;                 // what stands between "obj" and "endobj"
    virtual std::vector<DalPDFObject*> GetDependents() { return {}; } // what a page that has this one needs too

    int number = 0;
};

/// Writes a reference: "12 0 R".
inline PdfText& operator<<(PdfText& text, const DalPDFObject& object) { return text << object.number << " 0 R"; }

/// An object that the content of a page calls by a name, such as "F1".
class DalPDFNamedResource : public DalPDFObject {
public:
    enum class Kind { Font, Pattern, ColorSpace, Shading, XObject };

    DalPDFNamedResource(Kind kind, std::string name) : kind(kind), name(std::move(name)) {}

    const Kind kind;
    const std::string name;
    size_t lastPage = 0; // the last that listed it, from 1
};

}

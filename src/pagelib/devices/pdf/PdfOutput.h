#pragma once
#include "pagelib/base/RfwStream.h"
#include "pagelib/devices/pdf/DalPDFObject.h"

namespace tyx {

class DalPDFEncryptionDictionary;

/// What is done to the streams and strings of a file.
struct PdfCoding {
    bool compression = false;
    const DalPDFEncryptionDictionary* encryption = nullptr;
};

/// The text of one object, which knows how its strings and its stream are coded.
///
///     const std::string packed = out.Pack(data);
///     out << "<<\n" << out.Length(packed) << out.Filters();
///     out.EndWithStream(packed);
class PdfObjectText : public PdfText {
public:
    PdfObjectText(const PdfCoding& coding, int number) : coding(coding), number(number) {}

    void WriteString(std::string_view key, std::string_view text); // an entry that readers show: Windows-1252
    std::string Encipher(std::string data) const;
    std::string Pack(std::string_view data) const; // compressed and enciphered, as far as the file is
    static std::string Length(std::string_view packed);
    std::string_view Filters() const { return coding.compression ? "/Filter [ /FlateDecode ]\n" : ""; }
    void EndWithStream(std::string_view packed) { *this << ">>\nstream\n" << packed << "\r\nendstream\n"; }
    void EndWithImageData(std::string data); // which is enciphered, but neither compressed nor copied

private:
    friend class PdfOutput;

    const PdfCoding& coding;
    int number;
    std::string imageData;
};

/// Writes objects one after the other into a stream, and remembers where each went.
class PdfOutput {
public:
    struct Place {
        int64_t offset = 0, length = 0;
    };

    PdfOutput(RfwStream& stream, const PdfCoding& coding) : stream(stream), coding(coding) {}

    void Write(std::string_view text);
    void Write(const DalPDFObject& object);
    int64_t Tell() const { return position; } // from the first byte that it wrote
    Place PlaceOf(int number) const { return number < std::ssize(places) ? places[number] : Place(); }
    RfwStream& GetStream() const { return stream; }

private:
    RfwStream& stream;
    const PdfCoding& coding;
    int64_t position = 0;
    std::vector<Place> places;
};

}

#pragma once
#include "pagelib/devices/pdf/DalPDFObject.h"
#include "pagelib/devices/pdf/PdfSettings.h"

namespace tyx {

std::string Md5(std::string_view bytes); // 16 bytes

/// The standard security handler of PDF 1.3 (revision 2) and 1.4 (revision 3). RC4 and MD5 are the format's choice.
class DalPDFEncryptionDictionary : public DalPDFObject {
public:
    DalPDFEncryptionDictionary(const PdfSettings& settings, std::string_view fileId);

    std::string Encipher(std::string data, int objectNumber) const;
    void Write(PdfObjectText& out) const override;

private:
    std::string KeyFrom(std::string_view secret) const;
    std::string InAllPasses(const std::string& key, std::string data) const;

    bool isRevision3;
    size_t keySize; // in bytes
    int32_t permissions;
    std::string ownerValue, userValue, fileKey;
};

}

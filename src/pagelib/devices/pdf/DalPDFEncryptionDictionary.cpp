#include "pagelib/devices/pdf/DalPDFEncryptionDictionary.h"
#include "pagelib/devices/pdf/PdfOutput.h"
#include <array>
#include <numeric>
#include <QCryptographicHash>

namespace tyx {

namespace {

constexpr std::string_view padding{"\x28\xBF\x4E\x5E\x4E\x75\x8A\x41\x64\x00\x4E\x56\xFF\xFA\x01\x08"
                                   "\x2E\x2E\x00\xB6\xD0\x68\x3E\x80\x2F\x0C\xA9\xFE\x64\x53\x69\x7A",
    32};

std::string Padded(std::string password) { return password.append(padding).substr(0, padding.size()); }

std::string LowBytesFirst(uint32_t value, size_t count)
{
    return std::string{char(value), char(value >> 8), char(value >> 16), char(value >> 24)}.substr(0, count);
}

std::string Rc4(std::string_view key, std::string data)
{
    std::array<uint8_t, 256> box;
    std::iota(box.begin(), box.end(), 0);
    uint8_t i = 0, j = 0;
    for (size_t k = 0; k < box.size(); ++k) std::swap(box[k], box[j += box[k] + key[k % key.size()]]);
    j = 0;
    for (char& byte : data) {
        j += box[++i];
        std::swap(box[i], box[j]);
        byte ^= box[uint8_t(box[i] + box[j])];
    }
    return data;
}

}

std::string Md5(std::string_view bytes)
{
    return QCryptographicHash::hash(QByteArrayView(bytes), QCryptographicHash::Md5).toStdString();
}

DalPDFEncryptionDictionary::DalPDFEncryptionDictionary(const PdfSettings& settings, std::string_view fileId)
    : isRevision3(settings.IsVersion14()),
      keySize(isRevision3 ? std::clamp(settings.keyLength, 40, 128) / 8 : 5),
      permissions((settings.permissions | (isRevision3 ? 0xFFFFF0C0 : 0xFFFFFFC0)) & ~3)
{
    // An empty owner's password would open the file to anybody, with all rights.
    const std::string user = Padded(settings.userPassword);
    const std::string owner = settings.ownerPassword.empty() ? user : Padded(settings.ownerPassword);
    ownerValue = InAllPasses(KeyFrom(owner), user);
    fileKey = KeyFrom((user + ownerValue + LowBytesFirst(permissions, 4)).append(fileId));

    std::string known(padding);
    if (isRevision3) known.replace(0, 16, Md5(std::string(padding).append(fileId)));
    userValue = InAllPasses(fileKey, known);
}

// For the owner's key too only the key's bytes are hashed again: readers refuse the password of a short key otherwise.
std::string DalPDFEncryptionDictionary::KeyFrom(std::string_view secret) const
{
    std::string key = Md5(secret).substr(0, keySize);
    for (int round = 0; isRevision3 && round < 50; ++round) key = Md5(key).substr(0, keySize);
    return key;
}

std::string DalPDFEncryptionDictionary::InAllPasses(const std::string& key, std::string data) const
{
    for (int pass = 0; pass < (isRevision3 ? 20 : 1); ++pass) {
        std::string passKey = key;
        for (char& byte : passKey) byte ^= pass;
        data = Rc4(passKey, std::move(data));
    }
    return data;
}

std::string DalPDFEncryptionDictionary::Encipher(std::string data, int objectNumber) const
{
    const std::string generation(2, '\0');
    const std::string objectKey = Md5(fileKey + LowBytesFirst(objectNumber, 3) + generation).substr(0, keySize + 5);
    return Rc4(objectKey, std::move(data));
}

void DalPDFEncryptionDictionary::Write(PdfObjectText& out) const
{
    out << "<<\n/Filter /Standard\n";
    if (isRevision3) out.Line("/R 3\n/V 2\n/Length", keySize * 8);
    else out.Line("/R 2\n/V 1");
    out.Line("/O", PdfText::Literal{ownerValue});
    out.Line("/U", PdfText::Literal{userValue});
    out.Line("/P", permissions);
    out << ">>\n";
}

}

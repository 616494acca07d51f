#pragma once
#include "pagelib/core/objects/TyxPicture.h"
#include "pagelib/export/PictureFolder.h"
#include "pagelib/export/xml/XmlFields.h"

/// What follows a picture's frame block, and where its bytes are: in the file's dictionary, or in a file of their own.
/// The element says how the picture is turned and which page it shows, so each source is stored once, as it is.
namespace tyx {

class XmlPictureWriter {
public:
    XmlPictureWriter(RfwStream& target, CCompactXMLNode& dictionary, const ExportOptions& options);

    TyxError StoreThoseOf(const TyxPage& page);
    void Write(const XmlFieldWriter& out, const CTyxPicture& picture) const; // nothing for one that is not stored
    void Keep() { folder.Keep(); }                                           // when the export is whole

private:
    void Embed(const ImageDataSource& source); // both leave out a picture whose bytes are gone
    TyxError WriteFile(const CTyxPicture& picture);

    const std::string fileName;
    CCompactXMLNode& dictionary;
    const ExportOptions& options;
    PictureFolder folder;
    std::map<std::string, std::string> namesBySource;
    std::map<std::string, int> embeddedNames; // and how often another source has asked for each
};

class XmlPictureReader {
public:
    explicit XmlPictureReader(const CCompactXMLNode* dictionary); // which may be null

    void Read(const XmlFieldReader& in, CTyxPicture& picture); // one that cannot be loaded leaves its error

private:
    ImageDataSource::Ptr GetSource(const std::string& xmlFile, const std::string& name, PictureType type);

    std::map<std::string_view, std::string_view> embedded; // in base64, by name
    std::map<std::pair<std::string, PictureType>, ImageDataSource::Ptr> sources;
};

}

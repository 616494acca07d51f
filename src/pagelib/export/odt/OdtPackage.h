#pragma once
#include "pagelib/export/odt/OdtValues.h"
#include "pagelib/export/odt/ZipWriter.h"
#include "pagelib/export/WrittenPictures.h"
#include <set>

namespace tyx {

/// content.xml, as it is before the first page.
struct COdtContent : CCompactXMLDocument {
    COdtContent();

    OdtNode &root, &fontFaces, &automaticStyles;
};

/// styles.xml, as it is before the first page.
struct COdtStyles : CCompactXMLDocument {
    COdtStyles();

    OdtNode &root, &fontFaces, &styles, &automaticStyles, &masterStyles;
};

/// The archive of an OpenDocument text. Pictures go into it at once, its five parts at the end. A failure shows in the
/// stream.
class OdtPackage {
public:
    explicit OdtPackage(RfwStream& target);

    void DeclareFont(const std::string& name);          // in UTF-8; once, however often it is asked for
    std::string AddPicture(const PictureFile& picture); // its reference; none for an empty one
    void AddPage(const OdtNode& paragraph) { pages.Add(paragraph.Serialize()); }
    void Complete();

    COdtContent content;
    COdtStyles styles;

private:
    void AddFontFace(const std::string& name, std::string_view family);
    void AddContent();

    ZipWriter archive;
    std::set<std::string> fonts;
    Deflater pages; // they wait for their styles, which stand before them
    unsigned pictureCount = 0;
};

}

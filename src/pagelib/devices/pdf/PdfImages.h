#pragma once
#include "pagelib/devices/Dal.h"
#include "pagelib/devices/pdf/PdfFile.h"
#include <map>

namespace tyx {

class ImageDataSource;

/// The images of a file. Their pixels are asked for when they are written, one at a time after the last page; one
/// that has none then is a white dot. Both operations put the image on the current page, and answer its name.
class PdfImages {
public:
    explicit PdfImages(PdfFile& file) : file(file) {}

    const std::string& Use(const DalPicture& picture); // upright, and once for the whole file
    const std::string& Add(Dal::BitmapMaker make);

private:
    PdfFile& file;
    // With its page, whether white is clear, and the detail of a metafile.
    using Key = std::tuple<std::shared_ptr<const ImageDataSource>, int, bool, int>;
    std::map<Key, DalPDFNamedResource*> pictures;
};

}

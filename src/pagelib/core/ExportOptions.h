#pragma once
#include "pagelib/devices/pdf/PdfSettings.h"

namespace tyx {

struct HtmlOptions {
    double scale = 0.75, wordSpacing = 0;
    bool rtfLineSpacing = false, copyImages = true, pageBorders = false, pageSeparators = false;
};

struct OdtOptions {
    int textWidthScale = 100, lineHeight = 100; // hundredths
    double textPtSizeScale = 0.98;
    bool autoTextboxHeight = true, positionProtect = true;
};

/// What the writers of all formats read. Unlike the drawing state, these belong to the whole document.
struct ExportOptions {
    std::int16_t type = 0; // a DocWriteKind, or 0 for that of the file name
    int mailAttachmentType = 2;
    std::int16_t compression = 1;
    std::int16_t pictureQuality = 0, pictureResolution = 300;
    bool nonPrintableObjects = false, xmlPictures = false;
    std::int16_t encryption = 0;
    PdfSettings pdf; // its title, author and other texts serve all formats
    HtmlOptions html;
    OdtOptions odt;
};

}

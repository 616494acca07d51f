#pragma once
#include "pagelib/devices/pictures/Image.h"

/// The pictures of all documents. Who asks for the same picture in the same way gets the same image, and images of the
/// same picture have the same source. The last 1024 that came from files are kept when nobody uses them any more.
namespace tyx::ImageDataSourceList {

Image::Ptr GetImage(ImageDataSource::Ptr source, const PictureRequest& request); // null for what is no picture

/// Each document has one. When it ends, so do the unused pictures that native files held.
struct OpenDocument {
    OpenDocument();
    OpenDocument(const OpenDocument&) = delete;
    ~OpenDocument();
};
bool IsAnyDocumentOpen();

}

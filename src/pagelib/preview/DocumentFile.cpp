#include "pagelib/preview/DocumentFile.h"
#include "pagelib/devices/WaitCursor.h"
#include "pagelib/export/DocFormats.h"
#include <filesystem>
#include <unistd.h>
#include <utility>

namespace tyx {

namespace {

bool LivesIn(const DocData& document, const std::string& path)
{
    std::error_code error;
    return std::filesystem::equivalent(document.layout.GetFileName(), path, error);
}

/// Pages, and all that reading a file changes beside them, out of the document's way.
class Content {
public:
    explicit Content(DocData& document)
        : document(document),
          layout(document),
          settings(document.settings),
          unitFactor(document.unitFactor),
          landscape(document.landscape),
          coarseRendering(document.coarseRendering),
          nonPrintableObjects(document.exportOptions.nonPrintableObjects)
    {}

    void Exchange()
    {
        layout.Swap(document.layout);
        std::swap(settings, document.settings);
        std::swap(unitFactor, document.unitFactor);
        std::swap(landscape, document.landscape);
        std::swap(coarseRendering, document.coarseRendering);
        std::swap(nonPrintableObjects, document.exportOptions.nonPrintableObjects);
    }

private:
    DocData& document;
    TyxLayout layout;
    DocSettings settings;
    double unitFactor;
    bool landscape, coarseRendering, nonPrintableObjects;
};

TyxError ReadXml(DocData& document, const std::string& path)
{
    // Its pages are shown as they were saved, without this document's header over their own.
    auto header = std::exchange(document.header, {}), footer = std::exchange(document.footer, {});
    const TyxError error = ReadDocByExtension(document, path);
    document.header = std::move(header);
    document.footer = std::move(footer);
    return error;
}

TyxError LiveIn(DocData& document, const std::string& path)
{
    std::error_code error;
    if (std::filesystem::file_size(path, error) == 0) return TyxError::BadFormat; // it would become a new document
    if (error) return TyxError::CannotOpen;
    const bool asked = document.fileReadOnly;
    document.fileReadOnly |= access(path.c_str(), W_OK) != 0;
    const bool opened = document.layout.OpenDocumentFile(path);
    document.fileReadOnly = asked;
    return opened ? TyxError::None : document.lastError;
}

}

TyxError OpenInPlace(DocData& document, const std::string& path)
{
    if (LivesIn(document, path)) return TyxError::None;
    const WaitCursor waiting;
    Content aside(document);
    aside.Exchange();
    document.lastError = TyxError::None;
    const bool isXml = WriteKindOf(0, path) == DocWriteKind::Xml;
    TyxError error = isXml ? ReadXml(document, path) : LiveIn(document, path);
    if (error == TyxError::PictureNotLoaded) error = TyxError::None; // it stands as a crossed box

    aside.Exchange(); // the old pages again, whose file is completed with their own settings
    if (error != TyxError::None) return error;
    const bool isComplete = document.layout.Close();
    aside.Exchange();
    return isComplete ? TyxError::None : document.lastError;
}

TyxError SaveAs(DocData& document, const std::string& path)
{
    if (LivesIn(document, path)) return TyxError::FileInUse;
    return WriteDocByExtension(document, path, {}, OlderFile::Replaced);
}

}

#pragma once
#include "pagelib/devices/pdf/DalPDFEncryptionDictionary.h"
#include "pagelib/devices/pdf/PdfCatalog.h"
#include "pagelib/devices/pdf/PdfOutput.h"
#include <optional>
#include <unordered_map>

namespace tyx {

/// The objects of a PDF and the order in which they are written: each page when it ends, what pages share after the
/// last. For fast web view everything waits for the end.
class PdfFile {
public:
    PdfFile(RfwStream& stream, PdfSettings settings); // writes the header

    const PdfSettings& GetSettings() const { return settings; }
    bool IsGood() const { return output.GetStream().IsGood(); }

    void StartPage(Size size);
    void EndPage(std::string_view operators);
    void End();

    /// Makes and numbers an object that lives as long as the file, and is written once.
    template <class Object> Object& Add(auto&&... arguments)
    {
        pool.push_back(std::make_unique<Object>(std::forward<decltype(arguments)>(arguments)...));
        pool.back()->number = ++lastNumber;
        return static_cast<Object&>(*pool.back());
    }
    void UseOnPage(DalPDFNamedResource& resource);
    void AddToPage(std::unique_ptr<DalPDFNamedResource> resource); // with its dependents, it is written with the page
    std::string NewName(std::string_view prefix);                  // "F1", "F2"
    DalPDFOutlineItem& AddOutlineItem(DalPDFOutlineItem* parent, const PdfBookmark& bookmark, const Rect& place);

private:
    friend class PdfLinearizer;

    DalPDFPage& GetPage() { return catalog.pageTree.pages.back(); }
    bool IsLinearized() const { return settings.flags & PdfSettings::FastWebView; }
    std::unique_ptr<RfwStream> MakeSpool(PdfSettings::Flag onDisk) const;
    void Report(size_t done, size_t total) const;
    void WritePage(DalPDFPage& page);
    void WriteSharedObjects();
    void WriteTrailer();
    void WriteTrailerReferences(PdfText& out) const;
    void WriteId(PdfText& out) const;
    static void WriteCrossReferences(PdfText& out, int first, int end, const std::function<int64_t(int)>& offsetOf);

    PdfSettings settings;
    std::string fileId;
    std::optional<DalPDFEncryptionDictionary> encryption;
    PdfCoding coding;
    PdfOutput output;
    std::unique_ptr<RfwStream> pageSpool;
    DalPDFCatalog catalog;
    DalPDFInfoDictionary info{settings};
    std::vector<std::unique_ptr<DalPDFObject>> pool;
    std::unordered_map<std::string, int> nameCounts;
    int lastNumber = 0;
};

}

#pragma once
#include "pagelib/base/RfwFileStream.h"
#include "pagelib/core/FileDictionary.h"
#include "pagelib/core/NativeHeader.h"
#include "pagelib/core/TyxPage.h"
#include <optional>

namespace tyx {

/// A document file in the library's own format: a header, then page records that are linked both ways, each with its
/// objects in a chain of blocks. Pages are numbered from 1. A file that was written opens again only after Complete.
class NativeFile {
public:
    explicit NativeFile(DocData& document) : document(document) {}

    TyxError Open(const std::string& path, bool readOnly); // a missing or empty file is made, unless it is to be read
    TyxError OpenRead(RfwStream& source);                  // a stream stays the caller's, and outlives this
    TyxError OpenWrite(RfwStream& target);                 // as a new file
    TyxError Complete();                                   // with the pages that were written

    NativeHeader& GetHeader() { return header; }
    std::string GetName() const { return stream->GetName(); }
    bool IsReadOnly() const { return readOnly || !header.IsCurrent(); }

    int GetPageCount() const { return int(offsets.size()); }
    std::optional<TyxPage> ReadPage(int number);
    void InsertPage(int number); // it is in the file once it was written
    TyxError WritePage(int number, const TyxPage& page);
    TyxError RemovePage(int number);

private:
    struct Block {
        std::int64_t offset, capacity, used;
    };
    StoredFormat GetFormat() const { return {header.version, header.level}; }
    StreamContext ContextOf(RfwStream& records);
    bool FindPages();
    std::vector<Block> FindBlocks(std::int64_t first);
    std::string ReadBlocks(std::int64_t first);
    void RewriteBlocks(std::int64_t first, std::string_view data);
    void AppendBlock(std::string_view data);
    std::pair<std::int64_t, std::int64_t> NeighboursOf(int number) const;
    void Link(std::int64_t previous, std::int64_t next);
    TyxError Flush();

    DocData& document;
    std::unique_ptr<RfwFileStream> ownFile;
    RfwStream* stream = nullptr;
    bool readOnly = false;
    NativeHeader header;
    std::optional<FileDictionary> dictionary;
    std::vector<std::int64_t> offsets; // of the pages; 0 until one is written
};

}

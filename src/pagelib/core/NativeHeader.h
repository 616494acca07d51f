#pragma once
#include "pagelib/base/RfwStream.h"
#include "pagelib/base/TyxError.h"
#include "pagelib/core/DocSettings.h"

namespace tyx {

class DocData;

/// The first bytes of a native file. Versions 0 to 4 are read, 4 is written.
struct NativeHeader {
    static constexpr int currentVersion = 4, currentLevel = 3000, size = 135;

    int version = currentVersion; // of the file's structure
    int level = currentLevel;     // of the objects' records
    std::uint32_t checksumLength = 228;
    int pageCount = 0;
    std::int64_t firstPage = 0, lastPage = 0, dictionary = 0; // offsets; 0 for none

    DocSettings settings;
    bool landscape = false; // of all pages, in version 0
    bool compressed = false, coarseRendering = false, exportsNonPrintable = false;
    std::uint32_t layoutFlags = 1;

    bool IsCurrent() const { return version == currentVersion && level == currentLevel; }

    void TakeFrom(const DocData& document); // all but the compression, which the pages in the file already have
    void ApplyTo(DocData& document) const;

    TyxError Read(RfwStream& stream);
    void Write(RfwStream& stream) const;
    void WriteChecksum(RfwStream& stream) const; // it reaches into the first page, so it comes last
};

}

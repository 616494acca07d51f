#pragma once
#include "image/codecs/Bytes.h"
#include <optional>
#include <QSize>

/// What the headers of a JPEG-2000 picture announce. OpenJPEG allocates and works for all of it before it looks for the
/// data, so they are read here first.
struct CodeStream {
    QSize size;       // of the first component
    int channels = 0; // components, or the columns of a palette when those are more
    double samples = 0, tiles = 0;

    static std::optional<CodeStream> Read(CByteReader& in, bool isInBoxes); // up to the sizes

    /// Goes on through the other headers. False when they cut the picture into more pieces than the file can hold.
    bool IsPlausible(CByteReader& in) const;

private:
    bool FindInBoxes(CByteReader& in);
    bool ReadSizes(CByteReader& in);
    bool IsPlausibleStyle(CByteReader& in, bool hasPrecincts, int layers) const;
};

#pragma once
#include "core/LateLibrary.h"
#include "image/codecs/Bytes.h"
#include <tiffio.h>

/// The functions of libtiff. It is loaded when the first TIFF file is met: with the libraries of all its compressions
/// it would cost every start of the program more than a millisecond.
struct LibTiff : LateLibrary {
    LibTiff() : LateLibrary("tiff", 6) {}
    LATE_FUNCTION(TIFF, OpenOptionsAlloc);
    LATE_FUNCTION(TIFF, OpenOptionsFree);
    LATE_FUNCTION(TIFF, OpenOptionsSetMaxSingleMemAlloc);
    LATE_FUNCTION(TIFF, OpenOptionsSetErrorHandlerExtR);
    LATE_FUNCTION(TIFF, OpenOptionsSetWarningHandlerExtR);
    LATE_FUNCTION(TIFF, ClientOpenExt);
    LATE_FUNCTION(TIFF, Close);
    LATE_FUNCTION(TIFF, NumberOfDirectories);
    LATE_FUNCTION(TIFF, SetDirectory);
    LATE_FUNCTION(TIFF, WriteDirectory);
    LATE_FUNCTION(TIFF, GetField);
    LATE_FUNCTION(TIFF, SetField);
    LATE_FUNCTION(TIFF, IsTiled);
    LATE_FUNCTION(TIFF, ComputeStrip);
    LATE_FUNCTION(TIFF, ReadEncodedStrip);
    LATE_FUNCTION(TIFF, ComputeTile);
    LATE_FUNCTION(TIFF, ReadEncodedTile);
    LATE_FUNCTION(TIFF, RGBAImageBegin);
    LATE_FUNCTION(TIFF, RGBAImageGet);
    LATE_FUNCTION(TIFF, RGBAImageEnd);
    LATE_FUNCTION(TIFF, DefaultStripSize);
    LATE_FUNCTION(TIFF, WriteScanline);
    LATE_FUNCTION(TIFF, WriteRawStrip);
};
const LibTiff& libTiff();

/// A TIFF file that the library has open, in silence. Null when it could not be opened.
class CTiffFile {
public:
    explicit CTiffFile(CByteReader& in);
    explicit CTiffFile(CByteWriter& out); // pages are added to those that it holds
    CTiffFile(const CTiffFile&) = delete;
    ~CTiffFile();
    operator TIFF*() const { return tiff; }

    template <class Value> Value Get(int tag, Value otherwise) const // of exactly the type that the tag has
    {
        libTiff().GetField(tiff, tag, &otherwise);
        return otherwise;
    }
    template <class... Values> bool Set(int tag, Values... values) { return libTiff().SetField(tiff, tag, values...); }

private:
    void Open(const char* mode);
    qint64 Size() const { return in ? in->Size() : out->bytes.size(); }
    static tmsize_t Read(thandle_t file, void* to, tmsize_t count);
    static tmsize_t Write(thandle_t file, void* from, tmsize_t count);
    static toff_t Seek(thandle_t file, toff_t offset, int origin);

    CByteReader* in = nullptr;
    CByteWriter* out = nullptr;
    quint64 position = 0; // may lie beyond the end
    TIFF* tiff = nullptr;
};

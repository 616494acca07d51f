#pragma once
#include "image/codecs/Bytes.h"
#include <QLibrary>
#include <tiffio.h>

/// The functions of libtiff. It is loaded when the first TIFF file is met: with the libraries of all its compressions
/// it would cost every start of the program more than a millisecond.
struct LibTiff {
    QLibrary library{"tiff", 6};
    bool isComplete = true;
    QFunctionPointer Find(const char* name);

#define FUNCTION(name) decltype(&TIFF##name) name = reinterpret_cast<decltype(&TIFF##name)>(Find("TIFF" #name))
    FUNCTION(OpenOptionsAlloc);
    FUNCTION(OpenOptionsFree);
    FUNCTION(OpenOptionsSetMaxSingleMemAlloc);
    FUNCTION(SetErrorHandler);
    FUNCTION(SetWarningHandler);
    FUNCTION(ClientOpenExt);
    FUNCTION(Close);
    FUNCTION(NumberOfDirectories);
    FUNCTION(SetDirectory);
    FUNCTION(WriteDirectory);
    FUNCTION(GetField);
    FUNCTION(SetField);
    FUNCTION(IsTiled);
    FUNCTION(ComputeStrip);
    FUNCTION(ReadEncodedStrip);
    FUNCTION(ComputeTile);
    FUNCTION(ReadEncodedTile);
    FUNCTION(RGBAImageBegin);
    FUNCTION(RGBAImageGet);
    FUNCTION(RGBAImageEnd);
    FUNCTION(DefaultStripSize);
    FUNCTION(WriteScanline);
#undef FUNCTION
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

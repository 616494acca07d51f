#include "image/codecs/tiff/TiffFile.h"
#include "image/RasterImage.h"

const LibTiff& libTiff()
{
    static const LibTiff functions;
    return functions;
}

CTiffFile::CTiffFile(CByteReader& in) : in(&in)
{
    if (in.Peek(2) == "II" || in.Peek(2) == "MM") Open("rmD"); // not mapped; the list of strips only when it is needed
}

CTiffFile::CTiffFile(CByteWriter& out) : out(&out) { Open("a"); }

CTiffFile::~CTiffFile()
{
    if (tiff) libTiff().Close(tiff);
}

void CTiffFile::Open(const char* mode)
{
    const LibTiff& lib = libTiff();
    if (!lib.isComplete) return;
    TIFFOpenOptions* options = lib.OpenOptionsAlloc();
    const auto keepSilent = [](TIFF*, void*, const char*, const char*, va_list) { return 1; }; // for this file alone
    lib.OpenOptionsSetErrorHandlerExtR(options, keepSilent, nullptr);
    lib.OpenOptionsSetWarningHandlerExtR(options, keepSilent, nullptr);
    lib.OpenOptionsSetMaxSingleMemAlloc(options, 2 * CRasterImage::maxBytes);
    const auto close = [](thandle_t) { return 0; };
    const auto size = [](thandle_t file) { return toff_t(static_cast<CTiffFile*>(file)->Size()); };
    tiff = lib.ClientOpenExt("TIFF IMAGE", mode, this, Read, Write, Seek, close, size, nullptr, nullptr, options);
    lib.OpenOptionsFree(options);
}

tmsize_t CTiffFile::Read(thandle_t file, void* to, tmsize_t count)
{
    CTiffFile& self = *static_cast<CTiffFile*>(file);
    if (self.position >= quint64(self.Size())) return 0;
    count = std::min<qint64>(count, self.Size() - self.position);
    if (self.in) count = self.in->Seek(self.position) ? self.in->ReadSome(to, count) : 0;
    else memcpy(to, self.out->bytes.constData() + self.position, count);
    self.position += count;
    return count;
}

tmsize_t CTiffFile::Write(thandle_t file, void* from, tmsize_t count)
{
    CTiffFile& self = *static_cast<CTiffFile*>(file);
    if (!self.out) return 0;
    self.out->Zeros(std::max<qint64>(self.position + count - self.Size(), 0));
    std::copy_n(static_cast<const char*>(from), count, self.out->bytes.data() + self.position);
    self.position += count;
    return count;
}

toff_t CTiffFile::Seek(thandle_t file, toff_t offset, int origin)
{
    CTiffFile& self = *static_cast<CTiffFile*>(file);
    return self.position = offset + (origin == SEEK_CUR ? self.position : origin == SEEK_END ? self.Size() : 0);
}

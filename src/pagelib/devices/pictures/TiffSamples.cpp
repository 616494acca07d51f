#include "pagelib/devices/pictures/TiffSamples.h"
#include "pagelib/base/RfwMemoryStream.h"
#include <algorithm>
#include <memory>
#include <tiffio.h>

namespace tyx {

namespace {

RfwStream& Of(thandle_t stream) { return *static_cast<RfwStream*>(stream); }

toff_t Seek(thandle_t stream, toff_t offset, int origin)
{
    const toff_t size = Of(stream).GetSize(), from = origin == SEEK_SET   ? 0
                                                     : origin == SEEK_CUR ? Of(stream).Tell()
                                                                          : size;
    Of(stream).SeekSet(std::min(from + offset, size));
    return Of(stream).Tell();
}

TIFF* Open(RfwStream& bytes)
{
    return TIFFClientOpen(
        "",
        "r",
        &bytes,
        [](thandle_t stream, void* to, tmsize_t count) { return tmsize_t(Of(stream).Read(to, count)); },
        [](thandle_t, void*, tmsize_t) { return tmsize_t(0); },
        Seek,
        [](thandle_t) { return 0; },
        [](thandle_t stream) { return toff_t(Of(stream).GetSize()); },
        nullptr,
        nullptr);
}

}

// Through the library that FreeImage uses, so that both make the same of a damaged directory.
std::optional<TiffSamples> TiffSamples::Read(std::string_view bytes, int page)
{
    RfwStaticMemoryStream stream(bytes);
    const std::unique_ptr<TIFF, decltype(&TIFFClose)> tiff(Open(stream), TIFFClose);
    if (!tiff || (page > 1 && !TIFFSetDirectory(tiff.get(), page - 1))) return std::nullopt;
    const auto field = [&](std::uint32_t tag, std::uint16_t value) {
        TIFFGetField(tiff.get(), tag, &value);
        return value;
    };
    const int samples = field(TIFFTAG_SAMPLESPERPIXEL, 1), colors = field(TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_MINISBLACK);
    const bool inPlanes = field(TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG) == PLANARCONFIG_SEPARATE;
    const bool areUnsigned = field(TIFFTAG_SAMPLEFORMAT, SAMPLEFORMAT_UINT) == SAMPLEFORMAT_UINT;
    if (const int bits = field(TIFFTAG_BITSPERSAMPLE, 1); bits < 8 && (inPlanes || samples > (bits == 4 ? 2 : 1)))
        return std::nullopt;
    if (colors == PHOTOMETRIC_PALETTE && (samples > 2 || !areUnsigned)) return std::nullopt;
    if (colors == PHOTOMETRIC_SEPARATED && (samples < 4 || !areUnsigned)) return std::nullopt;

    std::uint16_t extraCount = 0, *extras = nullptr;
    TIFFGetField(tiff.get(), TIFFTAG_EXTRASAMPLES, &extraCount, &extras);
    return TiffSamples{colors == PHOTOMETRIC_MINISWHITE, extraCount > 0 && extras[0] == EXTRASAMPLE_ASSOCALPHA};
}

}

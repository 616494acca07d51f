#include "image/codecs/jpeg/RasterImageJPG.h"
#include "image/codecs/LongJump.h"
#include <cstdio>
#include <jpeglib.h>

#include <jerror.h> // after jpeglib.h, whose settings decide the numbers

namespace {

using enum CRasterImageJPG::Option;

struct Errors : jpeg_error_mgr {
    std::jmp_buf place;
    char text[JMSG_LENGTH_MAX] = "";

    Errors()
    {
        jpeg_std_error(this);
        output_message = [](j_common_ptr) {};
        error_exit = [](j_common_ptr jpeg) {
            Errors& self = *static_cast<Errors*>(jpeg->err);
            self.format_message(jpeg, self.text);
            std::longjmp(self.place, 1);
        };
    }
};

struct Source : jpeg_source_mgr {
    CByteReader& in;
    JOCTET buffer[16384];

    explicit Source(CByteReader& in)
        : jpeg_source_mgr{nullptr, 0, Nothing, Fill, Skip, jpeg_resync_to_restart, Nothing}, in(in)
    {}
    static void Nothing(j_decompress_ptr) {}

    static boolean Fill(j_decompress_ptr jpeg)
    {
        Source& self = *static_cast<Source*>(jpeg->src);
        if (self.in.Size() == 0) ERREXIT(jpeg, JERR_INPUT_EMPTY);
        self.next_input_byte = self.buffer;
        self.bytes_in_buffer = self.in.ReadSome(self.buffer, sizeof buffer);
        if (self.bytes_in_buffer == 0) self.buffer[0] = 0xFF, self.buffer[1] = JPEG_EOI, self.bytes_in_buffer = 2;
        return true;
    }

    static void Skip(j_decompress_ptr jpeg, long count)
    {
        Source& self = *static_cast<Source*>(jpeg->src);
        const long held = std::clamp<long>(count, 0, self.bytes_in_buffer);
        self.next_input_byte += held, self.bytes_in_buffer -= held;
        if (count > held) self.in.Skip(count - held);
    }
};

struct Destination : jpeg_destination_mgr {
    CByteWriter out;
    JOCTET buffer[4096];

    Destination() : jpeg_destination_mgr{buffer, sizeof buffer, [](j_compress_ptr) {}, Empty, Finish} {}

    static boolean Empty(j_compress_ptr jpeg)
    {
        jpeg->dest->free_in_buffer = 0;
        Finish(jpeg);
        return true;
    }

    static void Finish(j_compress_ptr jpeg)
    {
        Destination& self = *static_cast<Destination*>(jpeg->dest);
        self.out.Write(self.buffer, sizeof buffer - self.free_in_buffer);
        self.next_output_byte = self.buffer, self.free_in_buffer = sizeof buffer;
    }
};

struct Decompressor : jpeg_decompress_struct {
    Errors errors;
    Source source;

    explicit Decompressor(CByteReader& in) : jpeg_decompress_struct{}, source(in) { err = &errors; }
    ~Decompressor() { jpeg_destroy_decompress(this); }

    bool ReadHeader()
    {
        return CatchJump(errors.place, [this] {
            jpeg_create_decompress(this);
            src = &source;
            mem->max_memory_to_use = 2 * CRasterImage::maxBytes; // a progressive file is held whole, at two a sample
            jpeg_read_header(this, true);
        });
    }
};

struct Compressor : jpeg_compress_struct {
    Errors errors;
    Destination destination;

    Compressor() : jpeg_compress_struct{} { err = &errors; }
    ~Compressor() { jpeg_destroy_compress(this); }
};

// ---- Reading

int CountScans(CByteReader in)
{
    enum { FirstWithLength = 0xC0, FirstRestart = 0xD0, StartOfImage = 0xD8, EndOfImage, StartOfScan };
    in.isBigEndian = true;
    int scans = 0;
    for (int before = 0, code = 0; !in.Failed(); before = code) {
        code = in.U8();
        if (before != 0xFF || code < FirstWithLength || code == 0xFF) continue;
        if (code >= FirstRestart && code <= StartOfImage) continue;
        if (code == EndOfImage) break;
        scans += code == StartOfScan;
        in.Skip(in.U16() - 2);
    }
    return scans;
}

// The whole picture is gone over once for each scan, and a scan that says nothing takes a few bytes.
bool HasTooManyScans(Decompressor& jpeg, const CByteReader& in)
{
    constexpr qint64 mostBlocks = 40'000'000; // of 8 x 8 pixels: two seconds
    const qint64 blocks = (jpeg.image_width + 7LL) / 8 * ((jpeg.image_height + 7LL) / 8);
    return jpeg_has_multiple_scans(&jpeg) && blocks * CountScans(in) > mostBlocks;
}

void Configure(Decompressor& jpeg, const CRasterImage& image, int dither)
{
    const quint32 option = image.GetCodecOption(ImageType::Jpeg);
    if (option & DecodeGray) jpeg.out_color_space = JCS_GRAYSCALE;
    if (option & DecodeQuantized) jpeg.quantize_colors = true, jpeg.desired_number_of_colors = image.GetJpegQuality();
    if (option & DecodeDithered) jpeg.dither_mode = J_DITHER_MODE(std::clamp<int>(dither, JDITHER_NONE, JDITHER_FS));
    if (option & DecodeOnePass) jpeg.two_pass_quantize = false;
    if (option & DecodeNoFancyUpsampling) jpeg.do_fancy_upsampling = false;
    if (jpeg.out_color_space == JCS_RGB && !jpeg.quantize_colors) jpeg.out_color_space = JCS_EXT_BGR;
    jpeg.scale_denom = std::max(image.GetJpegScale(), 1);
    jpeg_calc_output_dimensions(&jpeg);
}

void SetResolution(const Decompressor& jpeg, const ExifInfo& exif, CRasterImage& image)
{
    if (!exif.isExif) {
        const bool isPerCentimetre = jpeg.density_unit == 2;
        image.SetXDPI(isPerCentimetre ? DpiOfPerCentimetre(jpeg.X_density) : jpeg.X_density);
        image.SetYDPI(isPerCentimetre ? DpiOfPerCentimetre(jpeg.Y_density) : jpeg.Y_density);
    } else if (exif.resolutionUnit != 0) {
        image.SetXDPI(exif.xResolution / exif.resolutionUnit);
        image.SetYDPI(exif.yResolution / exif.resolutionUnit);
    }
}

// Of one, three or four samples. The four inks of print are stored inverted.
template <class Sample> QRgb ColorOf(int count, Sample sample)
{
    if (count < 3) return qRgb(sample(0), sample(0), sample(0));
    const int light = count == 4 ? sample(3) : 255;
    return qRgb(light * sample(0) / 255, light * sample(1) / 255, light * sample(2) / 255);
}

void ReadPixels(Decompressor& jpeg, CRasterImage& image)
{
    jpeg_start_decompress(&jpeg);
    if (!jpeg.quantize_colors) image.SetGrayPalette();
    else image.SetImportantColors(jpeg.actual_number_of_colors);
    for (int i = 0; jpeg.quantize_colors && i < jpeg.actual_number_of_colors; ++i)
        image.SetPaletteColor(i, ColorOf(jpeg.out_color_components, [&](int c) { return jpeg.colormap[c][i]; }));

    const int count = jpeg.output_components;
    JSAMPARRAY samples = jpeg.mem->alloc_sarray(j_common_ptr(&jpeg), JPOOL_IMAGE, jpeg.output_width * count, 1);
    for (int line = 0; line < image.GetHeight(); ++line) {
        uchar* row = image.GetLine(line);
        const bool isAsStored = 8 * count == image.GetBpp();
        jpeg_read_scanlines(&jpeg, isAsStored ? &row : samples, 1);
        for (int x = 0; !isAsStored && x < image.GetWidth(); ++x)
            ToBgr(ColorOf(count, [&](int c) { return samples[0][count * x + c]; }), row + 3 * x);
    }
    jpeg_finish_decompress(&jpeg);
}

// ---- Writing

void Compress(Compressor& jpeg, const CRasterImage& image, int smoothing)
{
    jpeg_create_compress(&jpeg);
    jpeg.dest = &jpeg.destination;
    jpeg.image_width = image.GetWidth(), jpeg.image_height = image.GetHeight();
    jpeg.input_components = image.IsIndexed() ? 1 : 3;
    jpeg.in_color_space = image.IsIndexed() ? JCS_GRAYSCALE : JCS_EXT_BGR;
    jpeg_set_defaults(&jpeg);

    const quint32 option = image.GetCodecOption(ImageType::Jpeg);
    if (option & EncodeArithmetic) jpeg.arith_code = true;
    else if (option & EncodeOptimized) jpeg.optimize_coding = true;
    if (option & EncodeGray) jpeg_set_colorspace(&jpeg, JCS_GRAYSCALE);
    if (option & EncodeSmoothed) jpeg.smoothing_factor = smoothing;
    jpeg_set_quality(&jpeg, image.GetJpegQuality(), option & EncodeBaseline);
    if (option & EncodeProgressive) jpeg_simple_progression(&jpeg);
    jpeg.density_unit = 1;
    jpeg.X_density = std::min(image.GetXDPI(), 0xFFFF), jpeg.Y_density = std::min(image.GetYDPI(), 0xFFFF);

    jpeg_start_compress(&jpeg, true);
    for (int line = 0; line < image.GetHeight(); ++line) {
        uchar* row = const_cast<uchar*>(image.GetLine(line)); // only read
        jpeg_write_scanlines(&jpeg, &row, 1);
    }
    jpeg_finish_compress(&jpeg);
}

}

QSize CRasterImageJPG::ReadSize(CByteReader& in)
{
    Decompressor jpeg(in);
    return jpeg.ReadHeader() ? QSize(jpeg.image_width, jpeg.image_height) : QSize();
}

bool CRasterImageJPG::Decode(CByteReader& in, CRasterImage& image)
{
    const CByteReader start = in;
    CByteReader ahead = start;
    exif = {};
    exif.Decode(ahead);

    Decompressor jpeg(in);
    if (!jpeg.ReadHeader()) return Fail(jpeg.errors.text);
    if (HasTooManyScans(jpeg, start)) return Fail("Too many scans in jpg file");
    if (!CatchJump(jpeg.errors.place, [&] { Configure(jpeg, image, dither); })) return Fail(jpeg.errors.text);
    if (!image.Create(jpeg.output_width, jpeg.output_height, 8 * jpeg.output_components, ImageType::Jpeg)) return false;
    SetResolution(jpeg, exif.GetInfo(), image);
    return CatchJump(jpeg.errors.place, [&] { ReadPixels(jpeg, image); }) || Fail(jpeg.errors.text);
}

bool CRasterImageJPG::Encode(const CRasterImage& image, CByteWriter& out)
{
    if (image.IsIndexed() && !image.IsGrayScale()) return Fail("JPEG can save only RGB or GreyScale images");
    if (image.GetBpp() < 8) {
        CRasterImage gray = image;
        return gray.ToGrayScale() ? Encode(gray, out) : Fail(gray.GetLastError());
    }
    Compressor jpeg;
    if (!CatchJump(jpeg.errors.place, [&] { Compress(jpeg, image, smoothing); })) return Fail(jpeg.errors.text);
    if (!exif.GetInfo().isExif) {
        out.Write(jpeg.destination.out.bytes);
        return true;
    }
    CByteReader written(jpeg.destination.out.bytes);
    exif.DiscardAllButExif();
    return (exif.Decode(written, CExifReader::ReadImage) && exif.Encode(out)) || Fail(exif.GetLastError());
}
